/** What a creator can permit, and what a file needs before it is published. */
import { sought } from '../../site/kit/words.ts';
import type { MediaPermissions, MediaUse } from '../../site/records/media-records.ts';
import { oneOf, refuse, texts } from '../server/http.ts';
import type { Town } from '../server/town.ts';
import { permits, type StoredMedia } from './media.ts';

/**
 * Holds the rules for what a file's creator permits and what must be complete before it is
 * published, along with the search and paging of the library. The checks refuse by throwing, so
 * callers run them before they store anything. This list is also the order in which permitted uses
 * are kept.
 */
export const mediaUses: readonly MediaUse[] = [
  'video_thumbnail',
  'portfolio',
  'site_feature',
  'event_gallery',
  'shared_feature',
  'shared_repost',
  'page_image',
];

/**
 * Filtering the known uses drops unknown names and duplicates from what was sent.
 */
export const permissionsFrom = (sent: Partial<MediaPermissions>): MediaPermissions => ({
  rightsAttestation: oneOf(['', 'creator', 'authorized'], sent.rightsAttestation ?? '', 'Choose your permission.'),
  permittedUses: mediaUses.filter((use) => texts(sent.permittedUses).includes(use)),
});

export const hasCredits = ({ credits: { band, noBand, venue, credit } }: StoredMedia): boolean =>
  Boolean((band || noBand) && venue && credit);

/**
 * Stops at the first unmet condition, so the member learns of one problem at a time.
 */
export const checkPublishable = (media: StoredMedia): void => {
  if (media.hidden) refuse(400, 'Restore a hidden photo before publishing it.');
  if (!permits(media, 'portfolio')) refuse(400, 'Confirm that the creator permits this photo in a portfolio.');
  if (!hasCredits(media)) refuse(400, 'Complete the band, venue and photographer credits before publishing.');
};

/** Whether every word of a search is in a file's texts, credits or shows. */
export const mentions = (town: Town, media: StoredMedia, search: string): boolean => {
  const { band, venue, credit, genres } = media.credits;
  const shows = media.eventIds.map((id) => town.shows.get(id)?.title);
  const bands = media.artistIds.map((id) => town.bands.get(id)?.name);
  const words = sought(
    [media.creatorName, media.caption, media.alt, band, venue, credit, genres, shows, bands].join(' '),
  );
  // Words match as parts and in any field: 'jaz' finds 'jazz', and two words may come from the
  // caption and a band's name.
  return sought(search)
    .split(/\s+/)
    .every((word) => words.includes(word));
};

/** One page of a list, and the offset of the next. */
export const slice = <Item>(all: Item[], offset: string | undefined, size: number) => {
  // A negative or unreadable offset starts at 0. Of 60 files at 24 a page, offset 24 gives next
  // 48, and offset 48 gives the last 12 and null.
  const from = Math.max(0, Math.trunc(Number(offset)) || 0);
  return {
    items: all.slice(from, from + size),
    total: all.length,
    next: from + size < all.length ? from + size : null,
  };
};
