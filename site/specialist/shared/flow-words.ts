/*
 * Holds labels and small rules for crew messages, seats, decisions, saved views and lineup offers.
 * Tables typed as a `Record` over a union must name each of its members, so a new kind does not
 * compile until it has a label here.
 */
import type { LineupOffer } from '../../records/deal-records.ts';
import type { DecisionKind, DispatchAudience, SavedView, SeatRole, ViewColumn } from '../../records/flow-records.ts';
import type { TaskKind } from '../../records/task-records.ts';

export const dispatchAudiences: Record<DispatchAudience, string> = {
  all: 'All assigned crew',
  door: 'Door',
  production: 'Stage and sound',
  media: 'Photo and video',
  vendors: 'Vendors',
  promo: 'Street team',
};

export const seatLabels: Record<SeatRole, string> = {
  promoter: 'Promoter',
  flyer: 'Flyer artist',
  photo: 'Photographer',
  door: 'Door lead',
};

/** The periods for comparing past shows, in days. */
export const comparedPeriods = { 30: '30 days', 90: '90 days', 180: '180 days', 365: 'One year' };

export const afterLastStep = 'After completing the role';

/**
 * Goes by the wording of the step: for the door role, "Scan tickets" matches in any letter case,
 * so renaming a step can change the result.
 */
export const asksForCode = (role: SeatRole, step: string): boolean => role === 'door' && /scan/i.test(step);

export const decisionLabels: Record<DecisionKind, string> = {
  flyer: 'Flyers',
  coverage: 'Photo coverage',
  promo: 'Promotion',
  decision: 'General tasks',
  date: 'Date and venue',
  phase: 'Phase reports',
  expense: 'Expenses',
};

export const viewColumns: Record<ViewColumn, string> = {
  show: 'Show or venue',
  date: 'Date',
  owner: 'Owner',
  status: 'Status',
};

/** The record filters for each type of view, in addition to none. */
export const filtersOfType: Record<SavedView['type'], SavedView['filter'][]> = {
  shows: [],
  work: [],
  decisions: ['flyer', 'date', 'expense'],
  coverage: ['photo'],
};

export const stepKinds: Record<TaskKind, string> = {
  decision: 'General decision',
  promo: 'Promotion',
  flyer: 'Flyer',
  coverage: 'Photo coverage',
};

export const mostSteps = 30;

/**
 * Starts with Monday at 0, unlike `Date.getDay`, where 0 is Sunday.
 */
export const weekdayNames = ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday', 'Sunday'];

/**
 * `Object.keys` returns plain strings; the cast restores the key type. The order is that of the
 * table, except that whole-number keys come first, ascending.
 */
export const keysOf = <Key extends string>(table: Record<Key, unknown>): Key[] => Object.keys(table) as Key[];

/**
 * Only a primary slot can need a replacement, and only once its offer was declined or withdrawn.
 */
export const needsReplacing = ({ slot, status }: Pick<LineupOffer, 'slot' | 'status'>): boolean =>
  slot === 'primary' && ['declined', 'withdrawn'].includes(status);

/**
 * An offer that already has terms is ruled out, even if its status would still qualify.
 */
export const isEligibleBackup = ({ slot, status, terms }: LineupOffer): boolean =>
  slot === 'backup' && ['candidate', 'contacted', 'offered'].includes(status) && !terms;
