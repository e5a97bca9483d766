/** A member's own files: finding them, their details and permission, changes to many at once, deleting. */
import { Hono } from 'hono';
import { HTTPException } from 'hono/http-exception';
import type {
  MediaBulkAction,
  MediaBulkChange,
  MediaFields,
  MediaLibraryResult,
} from '../../site/records/media-records.ts';
import type { Account } from '../account/people.ts';
import { isPhotographer, publish, withdraw } from '../account/portfolio.ts';
import {
  body,
  type Call,
  checkRevision,
  type Env,
  entryOf,
  member,
  oneOf,
  ownedBy,
  refuse,
  text,
  texts,
} from '../server/http.ts';
import type { Town } from '../server/town.ts';
import { catalogueShows } from '../shows/listings.ts';
import { changeMedia, creditsFrom, mediaItem, type StoredMedia } from './media.ts';
import { checkPublishable, hasCredits, mentions, permissionsFrom, slice } from './media-rules.ts';

/**
 * Lets members list, edit, bulk-change and delete the files they own. Each route that touches a
 * file finds it through ownFile, compares the revision the caller saw, and works out the new
 * values before it stores them with changeMedia. That order matters: edited and the bulk actions
 * refuse by throwing, so a refused request leaves the stored files as they were. Portfolio entries
 * are handled apart from the file's fields, by publish and withdraw.
 */
const filesAtOnce = 24;
const mostSelected = 20;

/**
 * A hidden file appears under neither private nor public, whatever its visibility.
 */
const filters: Record<string, (media: StoredMedia) => boolean> = {
  private: ({ hidden, visibility }) => !hidden && visibility === 'private',
  public: ({ hidden, visibility }) => !hidden && visibility === 'public',
  hidden: ({ hidden }) => Boolean(hidden),
  permission_pending: ({ rightsAttestation }) => !rightsAttestation,
};

/** The shows that photos can be linked to: first those up to today, the latest at the top, then upcoming ones. */
const linkableShows = (town: Town, account: Account): MediaLibraryResult['events'] => {
  const today = town.clock.day();
  const shows = catalogueShows(town, account)
    .map(({ id, title, date }) => ({ id, title, date }))
    .sort((a, b) => a.date.localeCompare(b.date));
  // Dates are compared as text. With today the 10th, shows on the 8th, 10th, 12th and 15th come
  // out as 10, 8, 12, 15.
  return [...shows.filter(({ date }) => date <= today).reverse(), ...shows.filter(({ date }) => date > today)];
};

const showsFrom = (town: Town, account: Account, sent: unknown, linked: string[] = []): string[] => {
  // Shows already linked to the photo stay acceptable after they leave the catalogue, so saving an
  // old photo with its links unchanged is not refused.
  const known = new Set([...linkableShows(town, account).map(({ id }) => id), ...linked]);
  const ids = [...new Set(texts(sent))];
  return ids.every((id) => known.has(id)) ? ids : refuse(400, 'One of these shows is no longer listed.');
};

/** The caller's own file. The refusal does not tell whether another member has a file with this id. */
const ownFile = (call: Call, id: unknown = call.req.param('id')): StoredMedia => {
  const account = member(call);
  const media = call.var.town.media.get(String(id));
  return media?.account === account.id ? media : refuse(404, 'This file is no longer in your library.');
};

const changedElsewhere = 'This photo was changed since you opened it.';

/** Takes the fields that were sent; those left out stay as they are. */
const edited = (town: Town, account: Account, media: StoredMedia, sent: Partial<MediaFields>): StoredMedia => {
  // Works on a copy, because any later step may refuse. Sent permissions are laid over the stored
  // ones first, so a change to the caption alone keeps them.
  const next = { ...media, ...permissionsFrom({ ...media, ...sent }) };
  for (const [field, longest] of [
    ['creatorName', 500],
    ['caption', 600],
    ['alt', 500],
  ] as const)
    if (field in sent) next[field] = text(sent[field], longest);
  // An empty list counts as sent and clears the links; only a missing or null value leaves them
  // alone.
  if (sent.credits) next.credits = creditsFrom(town, sent.credits);
  if (sent.eventIds) next.eventIds = showsFrom(town, account, sent.eventIds, media.eventIds);
  // Unknown bands are dropped quietly, whereas an unknown show refuses the whole change.
  if (sent.artistIds) next.artistIds = [...new Set(texts(sent.artistIds))].filter((id) => town.bands.has(id));
  // Only a real change of visibility needs a photographer; sending the current value again passes
  // for everybody.
  if (sent.visibility && sent.visibility !== media.visibility) {
    if (!isPhotographer(town, account)) refuse(403, 'Portfolio posting is available to photographers.');
    next.visibility = oneOf(['private', 'public'], sent.visibility, 'Choose a visibility.');
  }
  if (next.rightsAttestation) {
    if (next.permittedUses.length && !next.creatorName) refuse(400, 'Name the creator before choosing public uses.');
    next.legacy = false;
  } else {
    // A permission can always be withdrawn; giving one needs a confirmation of the rights.
    const allowsMore =
      next.permittedUses.some((use) => !media.permittedUses.includes(use)) ||
      (next.visibility === 'public' && media.visibility !== 'public');
    // Tested before the next line makes the file private, or a request to go public would be
    // dropped without a word. Going from two permitted uses to one of them passes; adding a third
    // is refused.
    if (allowsMore) refuse(400, 'Confirm your permission before choosing public uses.');
    next.visibility = 'private';
  }
  // Binds only portfolio photos whose credits were complete before this change, so one that
  // already lacked some can still be edited.
  if (next.visibility === 'public' && town.portfolio.has(media.id) && hasCredits(media) && !hasCredits(next))
    refuse(400, 'A portfolio photo keeps its band, venue and photographer credits.');
  return next;
};

/** Each checks one file and returns the change to make, so that nothing is changed when any file is refused. */
const bulkActions: Record<
  MediaBulkAction,
  (town: Town, account: Account, media: StoredMedia, sent: Partial<MediaBulkChange>) => Partial<StoredMedia>
> = {
  // Without shows in the request, the empty default clears the links of each selected photo.
  // Credits change only when sent.
  associate: (town, account, media, { eventIds = [], credits }) =>
    edited(town, account, media, { eventIds, ...(credits && { credits }) }),
  // Only checks; the bulk route does the publishing once the whole selection has passed.
  publish(town, account, media) {
    if (!isPhotographer(town, account)) refuse(403, 'Portfolio posting is available to photographers.');
    checkPublishable(media);
    return {};
  },
  hide: () => ({ hidden: true }),
  restore: (_town, _account, { blocked }) =>
    blocked
      ? refuse(403, 'Moderation has hidden this photo. You can appeal from your private decisions.')
      : { hidden: false },
};

/** With several photos, the refusal names those it is about, by their order in the selection that was confirmed. */
const forEachPhoto = <Item, Result>(items: Item[], work: (item: Item) => Result): Result[] => {
  const results: Result[] = [];
  const turns: number[] = [];
  let refusal: HTTPException | undefined;
  for (const [index, item] of items.entries())
    try {
      results.push(work(item));
    } catch (failure) {
      if (!(failure instanceof HTTPException)) throw failure;
      refusal ??= failure;
      // Only photos refused for the same reason as the first are counted. If 2 and 4 fail alike
      // and 3 for another reason, the message names photos 2, 4 and gives their reason; 3 comes up
      // on the next try.
      if (failure.message === refusal.message) turns.push(index + 1);
    }
  if (!refusal) return results;
  // A single photo needs no number, so its refusal goes out unchanged.
  if (items.length === 1) throw refusal;
  const photos = `${turns.length > 1 ? 'Photos' : 'Photo'} ${turns.join(', ')}`;
  throw new HTTPException(refusal.status, { message: `${photos} of your selection: ${refusal.message}` });
};

export const routes = new Hono<Env>()
  .get('/media-library', (call) => {
    const { town } = call.var;
    const account = member(call);
    const { q = '', filter = 'all', offset } = call.req.query();
    // A filter without an entry, such as the default 'all', lets every file through. The sort is
    // stable, so reversing first decides the order of files with equal times.
    const found = ownedBy(town.media, account.id)
      .filter((media) => (entryOf(filters, filter)?.(media) ?? true) && (!q || mentions(town, media, q)))
      .reverse()
      .sort((a, b) => b.at - a.at);
    const { items, ...rest } = slice(found, offset, filesAtOnce);
    return call.json({
      items: items.map(mediaItem),
      ...rest,
      events: linkableShows(town, account),
      artists: [...town.bands.values()]
        .map(({ id, name }) => ({ id, name }))
        .sort((a, b) => a.name.localeCompare(b.name)),
    } satisfies MediaLibraryResult);
  })
  .post('/media-library/bulk', async (call) => {
    const { town } = call.var;
    const account = member(call);
    const sent = await body<MediaBulkChange>(call);
    const action = oneOf(
      Object.keys(bulkActions) as MediaBulkAction[],
      sent.action,
      'Choose what to do with these photos.',
    );
    const items = Array.isArray(sent.items) ? sent.items : [];
    // The message spells out the limit, so it has to change together with mostSelected.
    if (!items.length || items.length > mostSelected) refuse(400, 'Select up to 20 photos at once.');
    const changes = forEachPhoto(items, (item) => {
      const media = ownFile(call, item?.id ?? '');
      checkRevision(item.revision, media.revision, 'One of these photos was changed since you selected it.');
      return [media, bulkActions[action](town, account, media, sent)] as const;
    });
    for (const [media, change] of changes) {
      changeMedia(town, media, change);
      if (action === 'publish') publish(town, media.id, town.clock.now());
    }
    return call.json({});
  })
  .get('/media-library/:id', (call) => call.json(mediaItem(ownFile(call))))
  .put('/media-library/:id', async (call) => {
    const { town } = call.var;
    const { revision, fields = {} } = await body<{ revision: number; fields: Partial<MediaFields> }>(call);
    const media = ownFile(call);
    checkRevision(revision, media.revision, changedElsewhere);
    // The default above covers fields that are absent; `??` covers those sent as null.
    changeMedia(town, media, edited(town, member(call), media, fields ?? {}));
    if (media.visibility === 'private') withdraw(town, media);
    return call.json(mediaItem(media));
  })
  .delete('/media-library/:id', async (call) => {
    const { town } = call.var;
    const { revision, confirmation } = await body(call);
    const media = ownFile(call);
    if (confirmation !== 'DELETE') refuse(400, 'Type DELETE to confirm.');
    checkRevision(revision, media.revision, changedElsewhere);
    withdraw(town, media);
    // These stores share the file's id as their key; one left out of this list would keep its
    // entry after the file is gone.
    for (const store of [town.media, town.privateFiles, town.photos, town.sitePhotos]) store.delete(media.id);
    return call.json({});
  });
