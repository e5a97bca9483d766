/** The names of the kinds of shared page, of the rights on them and of the requests about them. */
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

/** The days until an offer of membership or ownership expires. */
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

/** A key that is not in its table is shown as it is. */
export const labelIn = (table: Record<string, string>, key: string): string =>
  Object.hasOwn(table, key) ? (table[key] as string) : key;

/** The booking rights have no table of their own. */
export const actionLabels = (actions: readonly string[] | null | undefined, between = ' · '): string =>
  (actions ?? [])
    .map((action) => labelIn(pageActions, action).replace('organization.booking.', 'Booking / '))
    .join(between);

/** Whether a request of this type is for rights on the page. Corrections and archival are not. */
export const asksForActions = (type: string): boolean => type !== 'correction' && type !== 'deletion';
