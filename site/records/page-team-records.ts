/** Shared pages and the rights of their teams. */

export type PageKind = 'artist' | 'venue' | 'promoter' | 'partner' | 'vendor' | 'media_team' | 'service';

/** A right on a page, held apart from membership. */
export type PageAction =
  | 'organization.edit'
  | 'organization.publish'
  | 'organization.manage'
  | 'organization.owner'
  | `organization.booking.${string}`;
