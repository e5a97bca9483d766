/** What the team of a band or venue does with its tagged photos: featuring, choosing page images, reposting. */
import { Hono } from 'hono';
import type { MediaUse } from '../../site/records/media-records.ts';
import type {
  PagePhotoMenu,
  PagePhotoSettings,
  PagePhotos,
  PhotoPage,
  PhotoRepost,
  PhotoRepostOptions,
  RepostList,
  RepostState,
  TaggedPhoto,
} from '../../site/records/photo-records.ts';
import type { Account } from '../account/people.ts';
import { isArchived, pageCard } from '../pages/teams.ts';
import {
  body,
  type Call,
  checkRevision,
  type Env,
  entryOf,
  keyOf,
  member,
  refuse,
  text,
  texts,
  yesOrNo,
} from '../server/http.ts';
import { isAdministrator, pageRights } from '../server/rights.ts';
import type { Town } from '../server/town.ts';
import { withoutEmpty } from '../server/without-empty.ts';
import { photoFor } from './album.ts';
import { permits, type StoredMedia } from './media.ts';
import { mentions, slice } from './media-rules.ts';
import { asPhoto } from './photo-view.ts';
import { featuredPhotos, isTagged, pagesIn, settingsOf, usedPhoto } from './tagged-photos.ts';

/**
 * One entry for each pair of page and photo, so a page cannot repost the same photo twice.
 */
export const stores = () => ({
  /** By page and photo. */
  reposts: new Map<string, { id: string; page: string; photo: string; at: number }>(),
});

/**
 * The refusal in the PUT route spells this number out as a word, so change the two together.
 */
const mostFeatured = 3;
const repostsAtOnce = 4;
const photosAtOnce = 12;

/**
 * Pages of other kinds get no card, and the callers treat them like pages that do not exist.
 */
const cardFor = (town: Town, page: string): PhotoPage | undefined => {
  const { kind, id = '', name = '', href = '' } = pageCard(town, page) ?? {};
  return kind === 'artist' || kind === 'venue' ? { kind, id, name, href } : undefined;
};

/* ---- Reposts ---- */

export const repost = (town: Town, page: string, photo: string, at = town.clock.now()): void => {
  // Reposting again keeps the first id and time, so the photo does not jump to the top. The page
  // `venue:pier` and the photo `p1` give the id `repost-venue-pier-p1`.
  const key = keyOf(page, photo);
  if (!town.reposts.has(key))
    town.reposts.set(key, { id: `repost-${page.replace(':', '-')}-${photo}`, page, photo, at });
};

/**
 * Both the sort key and the cursor. ISO times in UTC sort as text in order of time, and the id
 * settles ties between reposts of the same moment.
 */
const placeOf = ({ created, id }: PhotoRepost): string => `${created} ${id}`;

/** The reposts that a viewer may see, newest first: those of one page, or of all. */
export const repostsFor = (town: Town, viewer: Account | undefined, only?: string): PhotoRepost[] =>
  [...town.reposts.values()]
    .flatMap(({ id, page, photo: photoId, at }) => {
      // Permission is checked for this viewer at each reading. A repost whose photo may no longer
      // be used drops out of the list, while its entry stays in the store.
      const photo = (only ?? page) === page && usedPhoto(town, viewer, page, photoId, 'shared_repost');
      const repostedBy = photo && cardFor(town, page);
      return photo && repostedBy ? { id, created: new Date(at).toISOString(), photo, repostedBy } : [];
    })
    .sort((a, b) => (placeOf(a) < placeOf(b) ? 1 : -1));

/** The cursor is a point in time, so reposts that are added or removed do not shift the next page. */
const repostList = (town: Town, viewer: Account | undefined, page: string, cursor = ''): RepostList => {
  // Strictly less, so the last repost of the previous part is not repeated.
  const older = repostsFor(town, viewer, page).filter((each) => !cursor || placeOf(each) < cursor);
  // The last repost of this part becomes the cursor if more follow. Nine reposts come as 4, 4 and
  // 1; exactly four come with an empty cursor.
  const last = older[repostsAtOnce - 1];
  return { items: older.slice(0, repostsAtOnce), next: last && older.length > repostsAtOnce ? placeOf(last) : '' };
};

/** The photo sections of a page's details. */
export const pagePhotos = (town: Town, viewer: Account | undefined, page: string): PagePhotos => {
  const reposts = repostList(town, viewer, page);
  return {
    ...withoutEmpty({ featuredPhotos: featuredPhotos(town, viewer, page) }),
    ...(reposts.items.length && { reposts }),
  };
};

/**
 * Administrators need not belong to the team, but they too need a confirmed account and a page
 * that is not archived.
 */
const mayRepost = (town: Town, account: Account, page: string): boolean =>
  account.verified && !isArchived(town, page) && (pageRights(town, account, page).member || isAdministrator(account));

/* ---- The photo menu ---- */

const pageOf = (call: Call) => {
  const key = `${call.req.param('kind')}:${call.req.param('id')}`;
  const account = member(call);
  return { key, account, page: cardFor(call.var.town, key) ?? refuse(404, 'This page is not available.') };
};

/**
 * Goes through pageOf first, so a page that does not exist answers 404 before the right to edit is
 * considered.
 */
const editedPage = (call: Call) => {
  const asked = pageOf(call);
  const { edit } = pageRights(call.var.town, asked.account, asked.key);
  return edit ? asked : refuse(403, 'Only editors of this page can choose its photos.');
};

const menuOf = (call: Call): PagePhotoMenu => {
  const { town } = call.var;
  const { key, account, page } = editedPage(call);
  const { q = '', filter = 'all', offset } = call.req.query();
  const settings = settingsOf(town, key);
  const isReposted = ({ id }: StoredMedia) => town.reposts.has(keyOf(key, id));
  // `all` has no entry here, so the lookup finds nothing and each tagged photo passes. An unknown
  // filter name does the same.
  const filters: Record<string, (media: StoredMedia) => boolean> = {
    featured: ({ id }) => settings.featured.includes(id),
    reposted: isReposted,
  };
  // Newest first. Portfolio entries without a stored media record drop out, and the filters run
  // before the list is cut into parts, so a part is not thinned out afterwards.
  const tagged = [...town.portfolio.values()]
    .sort((a, b) => b.at - a.at)
    .flatMap(({ id }) => town.media.get(id) ?? [])
    .filter(
      (media) =>
        isTagged(town, account, key, media) && (entryOf(filters, filter)?.(media) ?? true) && mentions(town, media, q),
    );
  const { items, next, total } = slice(tagged, offset, photosAtOnce);
  // A chosen image that may no longer be used shows as null here, although its id is still in the
  // settings.
  const image = (id: string) => usedPhoto(town, account, key, id, 'page_image') ?? null;
  const photos = items.map((media): TaggedPhoto => {
    const isImage = permits(media, 'page_image');
    return {
      ...asPhoto(town, account, media),
      reposted: isReposted(media),
      permissions: { profile: isImage, banner: isImage, repost: permits(media, 'shared_repost') },
    };
  });
  const selected = {
    featuredPhotos: featuredPhotos(town, account, key),
    photo: image(settings.photoId),
    banner: image(settings.bannerId),
  };
  return { page, settings, selected, photos, next, total };
};

export const routes = new Hono<Env>()
  .get('/shared-pages/:kind/:id/photos', (call) => call.json(menuOf(call)))
  .put('/shared-pages/:kind/:id/photos', async (call) => {
    const { town } = call.var;
    const { key, account } = editedPage(call);
    const sent = await body<PagePhotoSettings>(call);
    const held = settingsOf(town, key);
    checkRevision(
      sent.revision,
      held.revision,
      'Someone else changed this page’s photo choices since you opened them.',
    );
    // Repeats are removed before counting, so four ids with one given twice count as three.
    const featured = [...new Set(texts(sent.featured))];
    if (featured.length > mostFeatured) refuse(400, 'Choose up to three featured photos.');
    // An empty id means no image and passes. Otherwise the two refusals tell a photo that is gone
    // or no longer tagged from one whose photographer has not permitted this use.
    const check = (id: string, use: MediaUse, what: string) => {
      if (!id || usedPhoto(town, account, key, id, use)) return;
      const media = town.media.get(id);
      if (!media || !isTagged(town, account, key, media))
        return refuse(400, `A photo chosen as ${what} is no longer available.`);
      refuse(
        400,
        `The photographer has not permitted “${media.caption || asPhoto(town, account, media).alt}” as ${what}.`,
      );
    };
    // The raised revision makes other open copies of these choices outdated.
    const next = { featured, photoId: text(sent.photoId), bannerId: text(sent.bannerId), revision: held.revision + 1 };
    // Photos that were featured before are not checked again, so one that has lost its permission
    // does not block a change to the others.
    for (const id of featured) if (!held.featured.includes(id)) check(id, 'shared_feature', 'a featured photo');
    // The same holds for the two images: an unchanged one is left alone, and clearing one passes
    // the check.
    for (const field of ['photoId', 'bannerId'] as const)
      if (next[field] !== held[field]) check(next[field], 'page_image', 'a page image');
    // Stored after all checks, so a refused request leaves the held choices untouched.
    town.pagePhotos.set(key, next);
    return call.json(next);
  })
  .get('/shared-pages/:kind/:id/reposts', (call) => {
    // Reading the reposts does not need the right to edit the page.
    const { key, account } = pageOf(call);
    return call.json(repostList(call.var.town, account, key, call.req.query('cursor')));
  })
  .post('/shared-pages/:kind/:id/reposts', async (call) => {
    const { town } = call.var;
    const { key, account } = pageOf(call);
    if (!mayRepost(town, account, key))
      refuse(403, 'Only approved members of a tagged band or venue can repost this photo.');
    const sent = await body<RepostState & { photoId: string }>(call);
    const photo = text(sent.photoId);
    const reposted = yesOrNo(sent.reposted, 'Say whether to repost.');
    // Taking a repost back does not look at the photo, so it works even after the photo is gone or
    // its permission has ended.
    if (!reposted) town.reposts.delete(keyOf(key, photo));
    else if (usedPhoto(town, account, key, photo, 'shared_repost')) repost(town, key, photo);
    else refuse(403, 'This photo is not available for reposts by this page.');
    return call.json({ reposted } satisfies RepostState);
  })
  .get('/photos/:id/repost-options', (call) => {
    const { town } = call.var;
    const account = member(call);
    const id = call.req.param('id');
    // The record is read after photoFor has found the photo for this account; otherwise the answer
    // is 404.
    const media = photoFor(town, account, id) && town.media.get(id);
    // Starts from the pages tagged in the photo and leaves out those this account may not repost
    // for. If none remain, the answer is an empty list, not an error.
    const pages = pagesIn(media ?? refuse(404, 'This photo is no longer available.')).flatMap((key) => {
      const page = cardFor(town, key);
      const isOffered = page && mayRepost(town, account, key) && usedPhoto(town, account, key, id, 'shared_repost');
      return isOffered
        ? { kind: page.kind, id: page.id, name: page.name, reposted: town.reposts.has(keyOf(key, id)) }
        : [];
    });
    return call.json({ pages } satisfies PhotoRepostOptions);
  });
