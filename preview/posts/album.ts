/** Published photos: those in portfolios, those taken for shows, and the galleries made of them. */
import { Hono } from 'hono';
import type { CommunityPhoto, Gallery, PhotoView, SitePhoto } from '../../site/records/photo-records.ts';
import type { ShowPhotos } from '../../site/records/show-answers.ts';
import type { Account } from '../account/people.ts';
import { isInPortfolio, seesPortfolio } from '../account/portfolio.ts';
import { type Env, entryOf, member, refuse } from '../server/http.ts';
import { isAdministrator } from '../server/rights.ts';
import type { ShowsMedia, Town } from '../server/town.ts';
import { permits, type StoredMedia } from './media.ts';
import { asPhoto } from './photo-view.ts';

interface StoredGallery extends Omit<Gallery, 'images'> {
  photos: string[];
  /** The show to which staff have linked the gallery. */
  eventId?: string;
  /** By photo: the alt text in this gallery, in place of the photo's own. */
  imageAlts?: Record<string, string>;
}

export const stores = () => ({
  /** The files that were published as photos of a show, by their id in `media`. */
  photos: new Map<string, { id: string; scale?: 'big' }>(),
  galleries: new Map<string, StoredGallery>(),
  /** Show photos that the public home page shows. */
  sitePhotos: new Set<string>(),
});

/** Publishes a file as a photo of the shows it is linked to. It shows for as long as its creator permits galleries. */
export const publishShowPhoto = (town: Town, media: StoredMedia, scale?: 'big'): void => {
  media.visibility = 'public';
  town.photos.set(media.id, { id: media.id, ...(scale && { scale }) });
};

const isShowPhoto = (town: Town, media: StoredMedia): boolean =>
  town.photos.has(media.id) && media.visibility === 'public' && permits(media, 'event_gallery');

/** Whether a viewer finds a file in its owner's portfolio. */
export const isPortfolioPhoto = (town: Town, viewer: Account | undefined, media: StoredMedia): boolean => {
  const owner = town.accounts.get(media.account);
  return Boolean(owner && isInPortfolio(town, media) && seesPortfolio(town, viewer, owner));
};

const isPublished = (town: Town, viewer: Account | undefined, media: StoredMedia): boolean =>
  isShowPhoto(town, media) || isPortfolioPhoto(town, viewer, media);

const isOnSite = (town: Town, media: StoredMedia): boolean =>
  permits(media, 'site_feature') &&
  ((town.sitePhotos.has(media.id) && isShowPhoto(town, media)) || isPortfolioPhoto(town, undefined, media));

/** The files that pass a test, among those that were ever published. */
const photosWhere = (town: Town, viewer: Account | undefined, takes: (media: StoredMedia) => boolean) =>
  [...new Set([...town.photos.keys(), ...town.portfolio.keys()])].flatMap((id) => {
    const media = town.media.get(id);
    return media && takes(media) ? asPhoto(town, viewer, media) : [];
  });

/** The photos of the public home page, which draws them in three sizes. */
const sitePhotos = (town: Town, viewer: Account | undefined): SitePhoto[] =>
  photosWhere(town, viewer, (media) => isOnSite(town, media)).map((photo) => {
    const src = photo.src ?? '';
    const scale = town.photos.get(photo.id)?.scale;
    return { ...photo, src, thumbnail: `${src}/thumbnail`, ...(scale && { scale }) };
  });

/** One published photo, if the viewer may see it. */
export const photoFor = (town: Town, viewer: Account | undefined, id: string): CommunityPhoto | undefined => {
  const media = town.media.get(id);
  const isSeen = media && (isPublished(town, viewer, media) || (isAdministrator(viewer) && isInPortfolio(town, media)));
  return isSeen ? asPhoto(town, viewer, media) : undefined;
};

/** Every published photo that a viewer may see. */
export const publicPhotos = (town: Town, viewer: Account | undefined): CommunityPhoto[] =>
  photosWhere(town, viewer, (media) => isPublished(town, viewer, media));

/** The photos of shows, as the catalogue holds them. */
export const photosFor = (town: Town, viewer: Account | undefined): CommunityPhoto[] =>
  photosWhere(town, viewer, (media) => isShowPhoto(town, media));

const inGallery = (town: Town, viewer: Account, media: StoredMedia): boolean =>
  permits(media, 'event_gallery') && isPublished(town, viewer, media);

export const galleriesFor = (town: Town, viewer: Account): Gallery[] =>
  [...town.galleries.values()].map(({ id, title, photos, imageAlts = {} }) => ({
    id,
    title,
    images: photos.flatMap((id) => {
      const media = town.media.get(id);
      if (!media || !inGallery(town, viewer, media)) return [];
      return asPhoto(town, viewer, { ...media, alt: imageAlts[id] || media.alt });
    }),
  }));

/** The galleries that are about a show, or hold a photo of it. */
export const galleriesOfShow = (town: Town, viewer: Account, show: string): { id: string; title: string }[] =>
  galleriesFor(town, viewer)
    .filter(
      ({ id, images }) =>
        town.galleries.get(id)?.eventId === show || images.some(({ eventIds }) => eventIds?.includes(show)),
    )
    .map(({ id, title }) => ({ id, title }));

const links: Record<string, (media: StoredMedia) => string[]> = {
  event: ({ eventIds }) => eventIds,
  artist: ({ artistIds, credits }) => [credits.bandId, ...artistIds],
};

/** The gallery of a show (`event`) or of a band (`artist`). */
const linkedPhotos = (town: Town, viewer: Account, type: string, id: string): CommunityPhoto[] =>
  photosWhere(
    town,
    viewer,
    (media) => Boolean(id && entryOf(links, type)?.(media).includes(id)) && inGallery(town, viewer, media),
  );

export const showsMedia: ShowsMedia = (town, viewer, id) => {
  const media = town.media.get(id);
  return Boolean(
    media && (isOnSite(town, media) || (viewer?.entry === 'accepted' && isPublished(town, viewer, media))),
  );
};

export const routes = new Hono<Env>()
  .get('/photos', (call) => {
    const { town, account } = call.var;
    if (call.req.query('destination') !== 'site') member(call);
    return call.json({ photos: sitePhotos(town, account) } satisfies ShowPhotos);
  })
  .get('/photos/:id/view', (call) => {
    const photo = photoFor(call.var.town, member(call), call.req.param('id'));
    return call.json({ photo: photo ?? refuse(404, 'This photo is no longer available.') } satisfies PhotoView);
  })
  .get('/media-associations', (call) => {
    const { type = '', id = '' } = call.req.query();
    return call.json({ photos: linkedPhotos(call.var.town, member(call), type, id) } satisfies ShowPhotos);
  })
  .get('/galleries/:id', (call) => {
    const gallery = galleriesFor(call.var.town, member(call)).find(({ id }) => id === call.req.param('id'));
    return call.json(gallery ?? refuse(404, 'This gallery is not published.'));
  });
