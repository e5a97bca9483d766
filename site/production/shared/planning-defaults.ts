/** The choices and limits for presets, rules and plans, for the forms and the server. */
import type { PhaseId, PromoterRules } from '../../records/production-records.ts';

export const crewRoles = ['show_lead', 'door', 'sound', 'stage', 'photo', 'video', 'vendor', 'street_team', 'other'];

/** In the order in which a show goes through them. */
export const phaseIds: PhaseId[] = [
  'proposal',
  'assets',
  'promo',
  'structure',
  'public',
  'content',
  'final',
  'showweek',
  'postshow',
];

export const usualCrew = ['door', 'sound', 'stage', 'photo'];

/** Days from the show. */
export const offsetRange = { min: -180, max: 90 };

/** Every rule is a whole number from 1 to its maximum. */
export const ruleFields: [rule: keyof PromoterRules, label: string, most: number][] = [
  ['normalMin', 'Normal show / minimum bands', 100],
  ['normalMax', 'Normal show / maximum bands', 100],
  ['nightMin', 'Night fest / minimum bands', 100],
  ['nightMax', 'Night fest / maximum bands', 100],
  ['dayMax', 'Day fest / maximum bands', 100],
  ['lineupPercent', 'Phase 2 / confirmed lineup percent', 100],
  ['guestSlots', 'Guest slots per band', 100],
  ['guestCutoffHours', 'Guestlist cutoff / hours before show', 720],
];
