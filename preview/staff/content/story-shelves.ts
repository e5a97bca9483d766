/** Galleries and editorials on the Content Desk. Archiving takes them out of their stores and leaves the draft. */
import { path } from '../../../site/kit/answers.ts';
import type { GalleryFields, StoryFields } from '../../../site/records/content-records.ts';
import { publishResource, resourceKinds } from '../../cities/scene/resource-rules.ts';
import { linkIn, textIn } from '../../pages/drafted-page.ts';
import { photoFor, publishShowPhoto } from '../../posts/album.ts';
import { blankStoryFacts, storyLabels } from '../../posts/stories.ts';
import { oneOf, refuse } from '../../server/http.ts';
import { packEntries } from '../../shows/packs.ts';
import { checkChosen } from './choices.ts';
import { counted, requiredText, type Shelf } from './shelf.ts';

/**
 * Lets the desk list, read, publish and archive two kinds of record, held in town.galleries and
 * town.stories. Being in the store is what makes a record public here: live reports whatever it
 * finds as published, and archiving deletes it. Each publish makes its checks first and returns a
 * sentence for the preview with a function that writes, so the stores stay unchanged until that
 * function runs. The earlier fields come along as before, so that choices already public can be
 * told from new ones.
 */
export const galleryShelf: Shelf<GalleryFields & { sceneId: string }> = {
  kind: 'gallery',
  noun: 'gallery',
  blank: { title: '', sceneId: '', eventId: '', images: [], imageAlts: {} },
  own: ['sceneId'],
  ids: (town) => town.galleries.keys(),
  // The store keeps photos as a list of ids, while the editor's fields hold images as objects with
  // an id, so the list is converted here and back again in publish.
  live(town, id) {
    const gallery = town.galleries.get(id);
    return gallery && { entry: { ...gallery, images: gallery.photos.map((id) => ({ id })) }, published: true };
  },
  row: (town, { eventId, images }) => ({
    date: town.shows.get(eventId)?.date,
    summary: counted(images.length, 'photo'),
  }),
  links: (_, id, published) => (published ? [{ href: path`#/gallery/${id}`, label: 'Open published gallery' }] : []),
  publish(town, { id, entry: { title, eventId, images, imageAlts }, before, actor }) {
    const photos = [...new Set(images.map(({ id }) => id))];
    const placed = before.images.map(({ id }) => id);
    if (!photos.length) refuse(400, 'Choose at least one credited photo.');
    checkChosen(town, actor, 'photo', photos, placed);
    checkChosen(town, actor, 'event', [eventId], [before.eventId]);
    for (const alt of Object.values(imageAlts)) textIn(alt, 'Image description', 600);
    const gallery = { id, title: textIn(title, 'Name', 200), photos, eventId, imageAlts };
    // Only photos that are neither in the gallery already nor found by photoFor count as uploads.
    // Of three photos, one placed, one found and one only in town.media, the last alone is
    // published, and the preview says "1 private upload".
    const uploads = photos.flatMap((id) =>
      placed.includes(id) || photoFor(town, actor, id) ? [] : (town.media.get(id) ?? []),
    );
    const run = () => {
      // Uploads are published before the gallery is stored, so a failure here leaves no gallery
      // pointing at photos that are still private.
      for (const media of uploads) publishShowPhoto(town, media);
      town.galleries.set(id, gallery);
    };
    const own = uploads.length ? ` This publishes ${counted(uploads.length, 'private upload')}.` : '';
    return [
      `Members see this gallery of ${counted(photos.length, 'photo')}, each with its original credits.${own}`,
      run,
    ];
  },
  archive: (town, id) => [
    'The gallery closes and stays here as a private draft. Its photos stay wherever else they are published.',
    () => town.galleries.delete(id),
  ],
};

/**
 * The undefined resourceOwnerId and resource must stay listed in the blank: shaped walks the
 * blank's keys, so a key left out would be dropped from what an editor sends.
 */
export const storyShelf: Shelf<StoryFields & { sceneId: string }> = {
  kind: 'editorial',
  noun: 'editorial',
  blank: {
    title: '',
    sceneId: '',
    credit: '',
    body: '',
    resourceOwnerId: undefined,
    editorial: { ...blankStoryFacts, resource: undefined },
  },
  ids: (town) => town.stories.keys(),
  live(town, id) {
    const entry = town.stories.get(id);
    return entry && { entry, published: true };
  },
  row: (town, { editorial: { kind, curatorCredit, eventIds, resource } }) => ({
    date: eventIds.flatMap((id) => town.shows.get(id)?.date ?? []).sort()[0],
    summary: `${(resource ? resourceKinds : storyLabels)[kind] ?? kind} / ${curatorCredit || 'Curator credit missing'}`,
  }),
  links: (_, id, published) =>
    published ? [{ href: path`#/editorial/${id}`, label: 'Read published editorial' }] : [],
  editorOf: (id, { editorial }) => editorial.resource && path`#/admin/resources/${id}`,
  publish(town, publishing) {
    const { id, entry, before, actor, creditConsent } = publishing;
    // Resources have rules of their own and leave here, before the editorial checks below.
    if (entry.editorial.resource) return publishResource(town, publishing);
    const { kind, curatorCredit, criteria, eventIds, heroId, heroAlt, links, validThrough, sceneEntries } =
      entry.editorial;
    textIn(entry.title, 'Name', 200);
    textIn(entry.credit, 'Writer credit', 300);
    oneOf(Object.keys(storyLabels), kind, 'Choose the editorial type.');
    requiredText(curatorCredit, 'Public curator credit', 300);
    requiredText(criteria, 'Why these shows were selected', 15_000);
    requiredText(entry.body, 'Story', 15_000);
    checkChosen(town, actor, 'event', eventIds, before.editorial.eventIds);
    // Only newly added shows must be public. A show that the published editorial already lists may
    // have closed since, and does not block a correction to the text.
    const closed = eventIds.find(
      (show) => !before.editorial.eventIds.includes(show) && !town.shows.get(show)?.published,
    );
    if (closed) refuse(400, `${town.shows.get(closed)?.title} is not a public show.`);
    checkChosen(town, actor, 'feature', [heroId], [before.editorial.heroId]);
    if (heroId) requiredText(heroAlt, 'Describe the editorial image', 600);
    for (const { label, url } of links)
      if (!linkIn(url, 'Related links') || !label) refuse(400, 'Related links: write each line as label | https URL.');
    // A past day is refused only when it is newly entered, so an expired editorial can still be
    // corrected. Today itself passes.
    if (validThrough && validThrough !== before.editorial.validThrough && validThrough < town.clock.day())
      refuse(400, 'The last day in discovery has passed. Choose an upcoming one, or none.');
    const isPack = kind === 'scene_pack';
    if (isPack && !packEntries(town, sceneEntries).length && !eventIds.length)
      refuse(400, 'Choose at least one band, venue, promoter or show for this scene pack.');
    if (!creditConsent) refuse(400, 'Confirm that you checked permission for the public credits.');
    // Publishing again keeps the stored time, so a correction does not make the editorial look
    // new. After archiving no stored time is left, and the next publication gets a fresh one.
    return [
      `Members read this editorial under Photos & Editorial, and find it on the pages of its related shows.${isPack ? ' A scene pack opens to visitors too.' : ''}`,
      () => town.stories.set(id, { ...entry, id, at: town.stories.get(id)?.at ?? town.clock.stamp() }),
    ];
  },
  archive: (town, id) => [
    `${town.stories.get(id)?.editorial.resource ? 'This resource can no longer be read' : 'Members can no longer read this editorial'}. It stays here as a private draft.`,
    () => town.stories.delete(id),
  ],
};
