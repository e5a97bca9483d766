/** The portfolio photos that credit a band or a venue, and those that its page has chosen for itself. */
import type { MediaUse } from '../../site/records/media-records.ts';
import type { CommunityPhoto, PageImages, PagePhotoSettings } from '../../site/records/photo-records.ts';
import type { Account } from '../account/people.ts';
import type { ShowsMedia, Town } from '../server/town.ts';
import { isPortfolioPhoto } from './album.ts';
import { mediaUrl, permits, type StoredMedia } from './media.ts';
import { asPhoto } from './photo-view.ts';

export const stores = () => ({
  /** By page, as in `artist:<id>`. A choice outlasts its photo, so that restoring a hidden file brings it back. */
  pagePhotos: new Map<string, PagePhotoSettings>(),
});

export const settingsOf = (town: Town, page: string): PagePhotoSettings =>
  town.pagePhotos.get(page) ?? { featured: [], photoId: '', bannerId: '', revision: 0 };

/** The pages that a photo credits. A credit that is only text refers to no page. */
export const pagesIn = ({ credits: { bandId, venueId } }: StoredMedia): string[] =>
  [bandId && `artist:${bandId}`, venueId && `venue:${venueId}`].filter(Boolean);

/** Whether a photo credits a page and is open to everybody. A page reuses no others. */
export const isTagged = (town: Town, viewer: Account | undefined, page: string, media: StoredMedia): boolean =>
  pagesIn(media).includes(page) && isPortfolioPhoto(town, undefined, media) && isPortfolioPhoto(town, viewer, media);

/** A tagged photo, while its creator permits this use of it. */
export const usedPhoto = (
  town: Town,
  viewer: Account | undefined,
  page: string,
  id: string,
  use: MediaUse,
): CommunityPhoto | undefined => {
  const media = town.media.get(id);
  return media && permits(media, use) && isTagged(town, viewer, page, media) ? asPhoto(town, viewer, media) : undefined;
};

export const featuredPhotos = (town: Town, viewer: Account | undefined, page: string): CommunityPhoto[] =>
  settingsOf(town, page).featured.flatMap((id) => usedPhoto(town, viewer, page, id, 'shared_feature') ?? []);

const attribution = ({ credit = '', photographerUsername }: CommunityPhoto) => ({
  photographer: credit,
  credit,
  ...(photographerUsername && { photographerUsername }),
});

/** Images that replace those of a page's record: chosen tagged photos come first, and a hidden upload is removed. */
export const pageImages = (town: Town, viewer: Account | undefined, page: string): PageImages => {
  const { photoId, bannerId } = settingsOf(town, page);
  const [photo, banner] = [photoId, bannerId].map((id) => usedPhoto(town, viewer, page, id, 'page_image'));
  const upload = town.pageLooks.get(page)?.photo;
  return {
    ...(upload && !mediaUrl(town, upload) && { photoUrl: '' }),
    ...(photo && { photoUrl: photo.preview ?? photo.src, photoAttribution: attribution(photo) }),
    ...(banner && { bannerUrl: banner.src, bannerAttribution: attribution(banner) }),
  };
};

/** A page's images are shown wherever the page is named, to visitors too. */
export const showsMedia: ShowsMedia = (town, viewer, media) =>
  [...town.pagePhotos].some(
    ([page, { photoId, bannerId }]) =>
      [photoId, bannerId].includes(media) && usedPhoto(town, viewer, page, media, 'page_image'),
  );
