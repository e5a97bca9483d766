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

/** The rights of booking stand in no table. */
export const actionLabels = (actions: readonly string[] | null | undefined, between = ' · '): string =>
  (actions ?? [])
    .map((action) => labelIn(pageActions, action).replace('organization.booking.', 'Booking / '))
    .join(between);

/** Corrections and archival are about the page; they give the requester no right on it. */
export const asksForActions = (type: string): boolean => type !== 'correction' && type !== 'deletion';
