/** How delivered photos come into a show's public gallery, and leave it again. */
import { publishShowPhoto } from '../../posts/album.ts';
import { changeMedia } from '../../posts/media.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';

/**
 * Hanging photos adds them to a show's gallery, creating it if needed, and ties each file to the
 * show; taking them down reverses this where no other published batch still needs the photo. Both
 * directions share deliveredPhotos, which remembers the files that became show photos through a
 * delivery, so that removal leaves alone those that were show photos before.
 */
export const stores = () => ({
  /** Files that count as show photos only because a delivery was published. */
  deliveredPhotos: new Set<string>(),
});

export const galleryOf = (town: Town, show: string) =>
  town.galleries.get(`gallery-${show}`) ?? [...town.galleries.values()].find(({ eventId }) => eventId === show);

export const hangInGallery = (town: Town, show: ShowRecord, ids: string[]): void => {
  const gallery = galleryOf(town, show.id) ?? {
    id: `gallery-${show.id}`,
    title: `${show.title} in pictures`,
    eventId: show.id,
    photos: [],
  };
  town.galleries.set(gallery.id, { ...gallery, photos: [...new Set([...gallery.photos, ...ids])] });
  for (const media of ids.flatMap((id) => town.media.get(id) ?? [])) {
    // Asked before publishShowPhoto runs, while the store still tells whether the file was a show
    // photo already.
    if (!town.photos.has(media.id)) town.deliveredPhotos.add(media.id);
    publishShowPhoto(town, media, town.photos.get(media.id)?.scale);
    changeMedia(town, media, { eventIds: [...new Set([...media.eventIds, show.id])] });
  }
};

/** A photo stays wherever another batch has published it. */
export const takeFromGallery = (town: Town, show: string, ids: string[]): void => {
  const gallery = galleryOf(town, show);
  for (const id of ids) {
    // Counts each batch that still lists the id, so a batch being withdrawn must have dropped it
    // from publishedIds first.
    const others = [...town.photoBatches.values()].filter(({ publishedIds }) => publishedIds.includes(id));
    const media = town.media.get(id);
    if (others.some((batch) => batch.show === show)) continue;
    if (gallery) gallery.photos = gallery.photos.filter((one) => one !== id);
    // The mark survives while a batch of another show uses the photo.
    const isLastUse = !others.length && town.deliveredPhotos.delete(id);
    if (isLastUse) town.photos.delete(id);
    if (!media) continue;
    const visibility = isLastUse && !town.portfolio.has(id) ? 'private' : media.visibility;
    changeMedia(town, media, { visibility, eventIds: media.eventIds.filter((one) => one !== show) });
  }
  if (ids.length && gallery?.photos.length === 0) town.galleries.delete(gallery.id);
};
