/**
 * The positions of a show and who has them. Each is stored where its right is read from: the lead, the team, a
 * permission or the production's own list.
 */
import type { Account } from '../account/people.ts';
import { managesTeam } from '../crew/promoter-team.ts';
import { type ShowAtWork, showsWith } from '../production/productions.ts';
import type { Town } from '../server/town.ts';

export interface Slot {
  key: string;
  label: string;
  tool?: string;
  single?: boolean;
  /** The permission that holders get for this show. */
  grants?: string;
  /** Holders must be verified for one of these. */
  needs?: string[];
  /** Whether the member may change this position, where the right to assign is not enough. */
  changedBy?(work: ShowAtWork): boolean;
}

export const slots: Slot[] = [
  {
    key: 'lead',
    label: 'Show lead',
    single: true,
    needs: ['show_lead', 'promoter'],
    changedBy: ({ rights }) => rights.global,
  },
  { key: 'promoter', label: 'Co-promoter', tool: 'sheet', needs: ['promoter'], changedBy: (work) => managesTeam(work) },
  { key: 'staffing', label: 'Staffing' },
  { key: 'door', label: 'Door', grants: 'checkin' },
  { key: 'technical', label: 'Technical lead', single: true },
  { key: 'vendors', label: 'Vendor coordinator' },
  { key: 'marketing', label: 'Media coordinator' },
  { key: 'photography', label: 'Photographer' },
  { key: 'video', label: 'Video crew' },
  { key: 'flyers', label: 'Flyer artist' },
  { key: 'volunteer', label: 'Volunteer' },
  { key: 'audit', label: 'Show auditor', grants: 'show_auditor', changedBy: ({ rights }) => rights.global },
  { key: 'finance', label: 'Finance reader', changedBy: ({ rights }) => rights.admin },
];

export const isHolder = (town: Town, show: string, { key, grants }: Slot, { id, permissions }: Account): boolean => {
  if (grants) return permissions.some(({ capability, event_id }) => capability === grants && event_id === show);
  const { lead, team = [], positions = {} } = town.productions.get(show) ?? {};
  return key === 'lead' ? lead === id : (key === 'promoter' ? team : (positions[key] ?? [])).includes(id);
};

export const holdersOf = (town: Town, show: string, slot: Slot): Account[] =>
  [...town.accounts.values()].filter((account) => isHolder(town, show, slot, account));

/** Every position of a member, the earliest show first. */
export const positionsOf = (town: Town, account: Account) =>
  showsWith(town, account, 'positions').flatMap((show) =>
    slots.filter((slot) => isHolder(town, show.id, slot, account)).map(({ key, label }) => ({ show, key, label })),
  );
