/** A file of the library as pages show it. */
import type { CommunityPhoto } from '../../site/records/photo-records.ts';
import type { Account } from '../account/people.ts';
import { mayMeet, seesSection } from '../server/rights.ts';
import type { Town } from '../server/town.ts';
import type { StoredMedia } from './media.ts';

/** A credit links to the photographer only if these two may meet and the photographer accepts tags. */
export const takesCredit = (town: Town, viewer: Account | undefined, photographer: Account): boolean =>
  mayMeet(town, viewer, photographer) && seesSection(town, viewer, photographer, 'tags');

/**
 * Names come from the town's records first, and from the text stored with the photo when an id
 * matches nothing there. Fields spread in behind a condition are missing from the answer when it
 * fails, not sent empty.
 */
export const asPhoto = (town: Town, viewer: Account | undefined, media: StoredMedia): CommunityPhoto => {
  const { id, url, caption, eventIds, credits } = media;
  const { bandId, venueId, genres } = credits;
  const band = town.bands.get(bandId)?.name ?? credits.band;
  const venue = town.venues.get(venueId)?.name ?? credits.venue;
  const credit = credits.credit || media.creatorName;
  // Empty parts drop out, so a band and a credit alone read "Marrow • Lino".
  const label = [band, venue, credit].filter(Boolean).join(' • ');
  const photographer = town.accounts.get(credits.photographerId);
  const isLinked = photographer && takesCredit(town, viewer, photographer);
  // A photo in the portfolio belongs to the account that stored it; any other has an owner only
  // when its photographer may be linked. The owner is still named only if mayMeet allows it.
  const owner = town.portfolio.has(id) ? town.accounts.get(media.account) : isLinked && photographer;
  return {
    id,
    src: url,
    preview: `${url}/preview`,
    alt: media.alt || label || 'Photo',
    label,
    ...(caption && { caption }),
    genres,
    eventIds,
    band,
    bandId,
    venue,
    venueId,
    credit,
    ...(isLinked && { photographerId: photographer.id, photographerUsername: photographer.username }),
    ...(owner && mayMeet(town, viewer, owner) && { owner: owner.username }),
  };
};
