/** Sample pictures, drawn by code and kept in somebody's library like any upload. */
import type { PhotoCredit } from '../../site/records/media-records.ts';
import { hangPhoto } from '../art/darkroom.ts';
import type { PhotoOrder, Shot } from '../art/photos.ts';
import { sampleId } from '../sample/sample-people.ts';
import type { Town } from '../server/town.ts';
import { pastShows, publicListing } from '../shows/listings.ts';
import { publishShowPhoto } from './album.ts';
import { addMedia, creditsFrom, type StoredMedia } from './media.ts';
import { mediaUses } from './media-rules.ts';

/**
 * An id, an account and a shot are required. Whatever else a stored file or a drawing order holds
 * may be set as well, and samplePicture sorts out which is which.
 */
type Sample = Pick<StoredMedia, 'id' | 'account'> &
  Partial<StoredMedia> &
  Pick<PhotoOrder, 'shot'> &
  Partial<PhotoOrder>;

/** A drawn picture in an account's library. Without a `seed`, its looks follow from its id. */
export const samplePicture = (
  town: Town,
  { shot, seed, width = 1200, height = 800, ...media }: Sample,
): StoredMedia => {
  // Starting from 7, each step multiplies by 31 and adds the letter's code, and the remainder
  // keeps the seed below 9973. The id `a` gives 7 × 31 + 97 = 314. A seed of 0 counts as given and
  // stays.
  seed ??= [...media.id].reduce((sum, letter) => sum * 31 + letter.charCodeAt(0), 7) % 9973;
  const drawn = hangPhoto({ shot, seed, width, height });
  // The file size is made up but steady: 1200 × 800 with seed 314 gives 240000 + 2826 bytes.
  // `media` comes last, so a size or any other field set by the caller wins.
  return addMedia(town, { drawn, bytes: Math.round((width * height) / 4) + seed * 9, ...media });
};

/** The credits of a photographer who allows every use but the public home page. */
export const creditedTo = (town: Town, username: string, pictured: Partial<PhotoCredit>) => {
  // `pictured` is spread after the photographer, so a caller can empty that id and name somebody
  // by `credit` alone, as fillAlbum does. The creator's name is then taken from the finished
  // credits.
  const credits = creditsFrom(town, { photographerId: sampleId(username), ...pictured });
  const permittedUses = mediaUses.filter((use) => use !== 'site_feature');
  return { credits, creatorName: credits.credit, rightsAttestation: 'creator', permittedUses };
};

/**
 * Callers pick from this list by position, modulo its length. Reordering it changes which picture,
 * alt text and caption land on albums, photographers' files and video stills alike.
 */
export const shots: [Shot, alt: string, caption: string][] = [
  ['stage', 'The band in front of a wall of light', ''],
  ['singer', 'Somebody sings with both hands on the microphone', 'Third song, first goosebumps.'],
  ['crowd', 'The whole room with its hands up', 'Nobody saw the photographer.'],
  ['drummer', 'The drummer as a shadow, sticks in the air', ''],
  ['hands', 'A hand on the neck of a guitar', 'The new tattoo was still healing.'],
  ['room', 'A set for rows of chairs, under string lights', ''],
];

/** Someone was at the latest shows with a camera. */
export const fillAlbum = (town: Town): void => {
  // At most twelve shows get pictures, and their position decides the rest: how many, who took
  // them and which motifs they show.
  for (const [index, show] of pastShows(town).slice(0, 12).entries()) {
    // The first three shows get five pictures, which is also what earns them a gallery below. The
    // others get two.
    const count = index < 3 ? 5 : 2;
    // Every third show, at index 2, 5, 8 and 11, goes to the other photographer.
    const byMara = index % 3 !== 2;
    const taken = Array.from({ length: count }, (_, turn) => {
      // Each show starts one motif further on, so neighbors don't look alike. Show 5 takes shot 5
      // and then wraps around to shot 0.
      const [shot, alt, caption] = shots[(index + turn) % shots.length] as (typeof shots)[number];
      // The last two fields must stay below the spread of creditedTo, which sets both itself and
      // leaves out `site_feature`. A show without artists yields an empty band id, because the
      // remainder by zero finds no entry.
      const media = samplePicture(town, {
        id: `photo-${show.id}-${turn + 1}`,
        // Dev Okafor has no account; staff keep the pictures he gave them.
        account: sampleId(byMara ? 'mara.voss' : 'sol'),
        at: Date.parse(`${show.date}T23:00:00-08:00`),
        shot,
        seed: index * 7 + turn,
        alt,
        caption,
        eventIds: [show.id],
        ...creditedTo(town, 'mara.voss', {
          bandId: show.artistIds[turn % show.artistIds.length] ?? '',
          venueId: show.venueId ?? '',
          venue: publicListing(show).venue ?? '',
          genres: show.genres,
          ...(!byMara && { photographerId: '', credit: 'Dev Okafor' }),
        }),
        rightsAttestation: byMara ? 'creator' : 'authorized',
        permittedUses: ['site_feature', 'event_gallery'],
      });
      // Just the opening picture of shows 0, 4 and 8 is hung big.
      publishShowPhoto(town, media, turn === 0 && index % 4 === 0 ? 'big' : undefined);
      return media.id;
    });
    // The first picture of each show also joins the site's own photos. This fits the
    // `site_feature` use granted above.
    if (taken[0]) town.sitePhotos.add(taken[0]);
    if (count > 2)
      town.galleries.set(`gallery-${show.id}`, {
        id: `gallery-${show.id}`,
        title: `${show.title} in pictures`,
        photos: taken,
      });
  }
};
