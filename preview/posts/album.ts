/** Photos that were taken at shows, and the galleries made of them. */
import { Hono } from 'hono';
import type { CommunityPhoto, Gallery } from '../../site/records/photo-records.ts';
import type { ShowPhotos } from '../../site/records/show-answers.ts';
import type { Account } from '../account/people.ts';
import { hangPhoto } from '../art/darkroom.ts';
import type { Shot } from '../art/photos.ts';
import { sampleId } from '../sample/sample-people.ts';
import { type Env, member, refuse } from '../server/http.ts';
import { mayMeet } from '../server/rights.ts';
import type { Town } from '../server/town.ts';
import { pastShows, publicListing } from '../shows/listings.ts';

export const stores = () => ({
  photos: new Map<string, CommunityPhoto>(),
  galleries: new Map<string, Omit<Gallery, 'images'> & { photos: string[] }>(),
  /** Photos that the public home page shows. */
  sitePhotos: new Set<string>(),
});

const shots: [Shot, alt: string, caption: string][] = [
  ['stage', 'The band in front of a wall of light', ''],
  ['singer', 'Somebody sings with both hands on the microphone', 'Third song, first goosebumps.'],
  ['crowd', 'The whole room with its hands up', 'Nobody saw the photographer.'],
  ['drummer', 'The drummer as a shadow, sticks in the air', ''],
  ['hands', 'A hand on the neck of a guitar', 'The new tattoo was still healing.'],
  ['room', 'A set for rows of chairs, under string lights', ''],
];

/** Someone was at the latest shows with a camera. */
export const fillAlbum = (town: Town): void => {
  for (const [index, show] of pastShows(town).slice(0, 12).entries()) {
    const count = index < 3 ? 5 : 2;
    const taken = Array.from({ length: count }, (_, turn) => {
      const [shot, alt, caption] = shots[(index + turn) % shots.length] as (typeof shots)[number];
      const id = `photo-${show.id}-${turn + 1}`;
      const bandId = show.artistIds[turn % show.artistIds.length] ?? '';
      const band = town.bands.get(bandId)?.name ?? '';
      const { venue = '' } = publicListing(show);
      const byMara = index % 3 !== 2;
      const credit = byMara ? 'Mara Voss' : 'Dev Okafor';
      town.photos.set(id, {
        id,
        ...hangPhoto({ shot, seed: index * 7 + turn, width: 1200, height: 800 }),
        alt,
        label: [band, venue, credit].join(' • '),
        ...(caption && { caption }),
        ...(turn === 0 && index % 4 === 0 && { scale: 'big' }),
        genres: show.genres,
        eventIds: [show.id],
        band,
        bandId,
        venue,
        venueId: show.venueId ?? '',
        credit,
        ...(byMara && { photographerId: sampleId('mara.voss') }),
      });
      return id;
    });
    if (taken[0]) town.sitePhotos.add(taken[0]);
    if (count > 2)
      town.galleries.set(`gallery-${show.id}`, {
        id: `gallery-${show.id}`,
        title: `${show.title} in pictures`,
        photos: taken,
      });
  }
};

/** The photos as a viewer is given them: each leads to its photographer only where those two may meet. */
export const photosFor = (town: Town, viewer: Account | undefined): CommunityPhoto[] =>
  [...town.photos.values()].map(({ photographerId = '', ...photo }) => {
    const photographer = town.accounts.get(photographerId);
    if (!photographer || !mayMeet(town, viewer, photographer)) return photo;
    const { username } = photographer;
    return { ...photo, photographerId, photographerUsername: username, owner: username };
  });

export const galleriesFor = (town: Town, viewer: Account): Gallery[] => {
  const shown = new Map(photosFor(town, viewer).map((photo) => [photo.id, photo]));
  return [...town.galleries.values()].map(({ photos, ...gallery }) => ({
    ...gallery,
    images: photos.flatMap((id) => shown.get(id) ?? []),
  }));
};

export const routes = new Hono<Env>()
  .get('/photos', (call) => {
    const { town } = call.var;
    if (call.req.query('destination') !== 'site') member(call);
    const photos = photosFor(town, call.var.account).filter(({ id }) => town.sitePhotos.has(id));
    return call.json({ photos } satisfies ShowPhotos);
  })
  .get('/media-associations', (call) => {
    const { type, id = '' } = call.req.query();
    const photos = photosFor(call.var.town, member(call)).filter(
      ({ eventIds }) => type === 'event' && eventIds?.includes(id),
    );
    return call.json({ photos } satisfies ShowPhotos);
  })
  .get('/galleries/:id', (call) => {
    const gallery = galleriesFor(call.var.town, member(call)).find(({ id }) => id === call.req.param('id'));
    return call.json(gallery ?? refuse(404, 'This gallery is not published.'));
  });
