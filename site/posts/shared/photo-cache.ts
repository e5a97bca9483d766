/** The photos that pages have drawn. The viewer opens only photos that it finds here. */
import type { State } from '../../kit/room.ts';
import type { CommunityPhoto } from '../../records/photo-records.ts';

/** A page that draws a `view-photo` button hands its photo over here, or the viewer will not open it. */
export const rememberPhotos = (state: Pick<State, 'photoCache'>, photos: readonly CommunityPhoto[]): void => {
  state.photoCache ??= new Map();
  for (const photo of photos) state.photoCache.set(photo.id, photo);
};

/** A photo from the cache, the page that was opened last, the member's own page or the catalogue. */
export const findPhoto = (
  { photoCache, viewedProfile, session, catalogue }: State,
  id: string,
): CommunityPhoto | undefined =>
  photoCache?.get(id) ??
  [viewedProfile?.portfolio, session.profile?.portfolio, catalogue?.photos]
    .flatMap((photos) => photos ?? [])
    .find((photo) => photo.id === id);
