/** The photos that pages have drawn. The viewer can only open photos from here. */
import type { State } from '../../kit/room.ts';
import type { CommunityPhoto } from '../../records/photo-records.ts';

/** Call it on every page with a `view-photo` button, or the viewer cannot open the photo. */
export const rememberPhotos = (state: Pick<State, 'photoCache'>, photos: readonly CommunityPhoto[]): void => {
  state.photoCache ??= new Map();
  for (const photo of photos) state.photoCache.set(photo.id, photo);
};

/** Finds a photo in the cache, on the last opened page, on the member's own page or in the catalogue. */
export const findPhoto = (
  { photoCache, viewedProfile, session, catalogue }: State,
  id: string,
): CommunityPhoto | undefined =>
  photoCache?.get(id) ??
  [viewedProfile?.portfolio, session.profile?.portfolio, catalogue?.photos]
    .flatMap((photos) => photos ?? [])
    .find((photo) => photo.id === id);
