/** What the kinds of shared page, the rights on them and the requests about them are called. */
import type { ClaimRelationship, ClaimType, PageAction, PageKind } from '../../records/page-team-records.ts';

export const pageKinds: Record<PageKind, string> = {
  artist: 'Band / artist',
  venue: 'Venue',
  promoter: 'Promoter organization',
  partner: 'Partner organization',
  vendor: 'Vendor brand',
  media_team: 'Media organization',
  service: 'Studio / scene service organization',
};

/** An offer of membership or ownership waits so many days for its answer. */
export const pageOfferDays = 7;

export const pageActions = {
  'organization.edit': 'Edit page content',
  'organization.publish': 'Publish as this page',
  'organization.manage': 'Manage team access',
  'organization.owner': 'Own this page',
} satisfies Partial<Record<PageAction, string>>;

/** The same in a list, where a line must do. */
const pageActionsInBrief: Record<keyof typeof pageActions, string> = {
  'organization.edit': 'edit',
  'organization.publish': 'publish',
  'organization.manage': 'manage the team',
  'organization.owner': 'own',
};

export const claimTypes: Record<ClaimType, string> = {
  represent: 'I represent this page',
  member: 'I’m a member',
  correction: 'Suggest a correction',
  recovery: 'Request ownership recovery',
  deletion: 'Request page archival',
};

export const relationships: Record<ClaimRelationship, string> = {
  member: 'Member / performer / contributor',
  manager: 'Manager',
  representative: 'Representative',
};

export const newPartnerTypes = {
  publisher: 'Publisher',
  label: 'Label',
  booking_agency: 'Booking agency',
  ticket_provider: 'Ticket provider',
  other: 'Other partner',
};

export const keysOf = <Key extends string>(table: Record<Key, unknown>): Key[] => Object.keys(table) as Key[];

/** A key that its table does not know is shown as it is. */
export const labelIn = (table: Record<string, string>, key: string): string =>
  Object.hasOwn(table, key) ? (table[key] as string) : key;

/** The rights of booking stand in neither table. */
const rightIn = (table: Record<string, string>, action: string): string =>
  labelIn(table, action).replace('organization.booking.', 'Booking / ');

export const actionLabels = (actions: readonly string[], between = ' · '): string =>
  actions.map((action) => rightIn(pageActions, action)).join(between);

export const actionsInBrief = (actions: readonly string[]): string => {
  if (keysOf(pageActions).every((action) => actions.includes(action))) return 'full control';
  return actions.map((action) => rightIn(pageActionsInBrief, action).toLowerCase()).join(', ');
};

/** Corrections and archival are about the page; they give the requester no right on it. */
export const asksForActions = (type: string): boolean => type !== 'correction' && type !== 'deletion';
