/*
 * Exercises Record Review through the app's own routes and then looks straight into the stores of
 * the town to see what a decision did. Each test gets a fresh town, app and visitor, so tests may
 * change rows in place and do not depend on their order. Merges go through a helper that asks for
 * a preview and sends its token along, as the route demands; undoing picks the newest entry of the
 * history. The tests cover what a merge rewrites, what undoing restores, and when either is
 * refused.
 */
import { beforeEach, expect, test } from 'vitest';
import type { MergePreview, RecordList } from '../../../site/records/merge-records.ts';
import type { ShowDiscoveryCatalog } from '../../../site/records/show-answers.ts';
import { visit } from '../../../testing/visits.ts';
import { choose } from '../../account/identity.ts';
import type { Account } from '../../account/people.ts';
import { grantEarned } from '../../book/stickers.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { createApp } from '../../server/app.ts';
import { keyOf } from '../../server/http.ts';
import { openTown, type Town } from '../../server/town.ts';
import { setSave } from '../../shows/saves.ts';

let town: Town;
let app: ReturnType<typeof createApp>;
let sol: Awaited<ReturnType<typeof visit>>;
beforeEach(async () => {
  town = openTown();
  app = createApp(town);
  // Sol has to be an administrator: the records routes turn other accounts away, as one test below
  // checks with ida.g.
  sol = await visit(app, 'sol');
});

/**
 * The route refuses a decision without a reason, so one is filled in. A test can replace it, as
 * `sent` is spread last.
 */
const decide = <Answer>(sent: object) => sol.call<Answer>('POST', '/admin/records', { reason: 'Checked.', ...sent });
const list = async (query: string) => (await sol.call<RecordList>('GET', `/admin/records?${query}`)).body;
/**
 * `previewed` are the choices that the preview is asked for. If they differ from `choices`, the
 * token belongs to another plan and the merge should be refused.
 */
const merge = async (kind: string, keepId: string, mergeId: string, choices = {}, previewed = choices) => {
  // A refused preview has no token. The merge then still answers with the reason for that refusal,
  // because it plans before it compares tokens.
  const { token } = (await decide<MergePreview>({ action: 'preview', kind, keepId, mergeId, choices: previewed })).body;
  return decide({ action: 'merge', kind, keepId, mergeId, choices, token, confirmSame: true });
};
/**
 * Shows on different dates are not merged, so `other` gets the date of `one` first, directly in
 * its stored row.
 */
const onOneDate = (one: string, other: string) =>
  Object.assign(town.shows.get(other) ?? {}, { date: town.shows.get(one)?.date });
/**
 * The history is newest first and holds merges of all kinds. An undone merge stays in it, so
 * calling this twice tries the same merge again.
 */
const undo = async () => decide({ action: 'undo', id: (await list('')).history[0]?.id });

/** All stored records, without logs, sessions, revisions and the like, to compare before and after. */
const everything = () =>
  Object.entries(town).flatMap(([store, rows]) =>
    rows instanceof Map && !/^(?:merges|audit|notice|mail|sessions|present|answered|privateFiles|files)/.test(store)
      ? [...rows].map(([key, row]) => {
          // Only shows are compared without these fields; rows of other stores are compared whole.
          const { viewRevision, edits, publicChange, ...rest } = Object(row);
          return `${store} ${key} ${JSON.stringify(store === 'shows' ? rest : row)}`;
        })
      : [],
  );

test.each([
  ['artist', 'marrow', 'velvet-hinge'],
  ['venue', 'tin-cathedral', 'corner-cellar'],
])(
  'merging the %s %s and %s leaves nothing pointing at the merged one, and is undone whole',
  async (kind, keepId, mergeId) => {
    // Leaves a row that names the page as `kind:id`, the second spelling that is searched for
    // after the merge.
    choose(town, town.accounts.get(sampleId('marisol')) as Account, 'actingAs', `${kind}:${mergeId}`);
    // Sorted, because a row that was deleted and put back comes last in its map.
    const before = everything().sort();
    expect((await merge(kind, keepId, mergeId)).status).toBe(200);
    // The quotes keep longer ids that merely contain this one from matching.
    const pointing = everything().filter((row) => row.includes(`"${mergeId}"`) || row.includes(`"${kind}:${mergeId}"`));
    // Compares the names of stores, so that a failure says which ones still point at the merged
    // record.
    expect(new Set(pointing.map((row) => row.split(' ')[0]))).toEqual(new Set());
    expect((await undo()).status).toBe(200);
    expect(everything().sort()).toEqual(before);
    expect((await undo()).status).toBe(409);
  },
);

test.each([
  ['artist', 'the-gutter-almanac', 'gutter-almanac', 'kiln-song', 'The Gutter Almanac, Wednesday’s Bees'],
  ['venue', 'the-greenhouse-3', 'greenhouse-3', 'lie-down-concert', 'The Greenhouse #3'],
])(
  'the shows of a merged %s call it by the name that is left, and nobody is told of an edit',
  async (kind, keepId, mergeId, show, named) => {
    setSave(town, sampleId('juno.park'), show, true);
    const before = structuredClone(town.shows.get(show));
    const heard = town.notices.size;
    expect((await merge(kind, keepId, mergeId)).status).toBe(200);
    // Bands are named in the subtitle and venues in `venue`, so all values are looked through. One
    // of them has to equal the expected text as a whole.
    expect(Object.values(town.shows.get(show) ?? {})).toContain(named);
    expect(town.shows.get(show)?.edits).toEqual(before?.edits);
    expect((await undo()).status).toBe(200);
    // The revision does not go back with the rest, since each write raises it: 3 becomes 4 with
    // the merge and 5 with the undoing.
    expect(town.shows.get(show)).toEqual({ ...before, viewRevision: expect.any(Number) });
    expect(town.notices.size).toBe(heard);
  },
);

test('two bands on one bill are named there once after they were merged', async () => {
  // “New York” stands there twice on purpose. Only the repeated band may be dropped, not other
  // repeated words of the subtitle.
  const bill = { artistIds: ['marrow', 'velvet-hinge'], subtitle: 'New York, New York, Marrow, Velvet Hinge' };
  Object.assign(town.shows.get('exit-sign') ?? {}, bill);
  expect((await merge('artist', 'marrow', 'velvet-hinge')).status).toBe(200);
  expect(town.shows.get('exit-sign')).toMatchObject({
    artistIds: ['marrow'],
    subtitle: 'New York, New York, Marrow',
  });
});

test('a merge of shows can be undone after the staff desks and both shows were opened', async () => {
  const [pair] = (await list('kind=event')).items;
  expect((await merge('event', `${pair?.a.id}`, `${pair?.b.id}`)).status).toBe(200);
  const pages = ['/admin/overview', '/workspace/staff/vendors', '/workspace/flow/month', '/workspace/flow/views'];
  const shows = [pair?.a.id, pair?.b.id].flatMap((id) => [`/events/${id}`, `/workspace/shows/${id}`]);
  // Opening pages can change rows of stores such as `desks` without anybody editing them. Undoing
  // has to pass over those instead of refusing.
  for (const page of [...pages, ...shows]) await sol.call('GET', page);
  expect((await undo()).status).toBe(200);
});

test('a kept page without a photo takes that of the merged one, and a venue’s directions can be chosen', async () => {
  const upload = { accent: 'gold', photo: 'photo-low-tide-signal-1' };
  // The kept page has an accent but no photo, so the result should combine its own “rose” with the
  // photo of the other.
  town.pageLooks.set('artist:velvet-hinge', upload).set('artist:first-practice', { accent: 'rose', photo: '' });
  const { photoUrl } = town.bands.get('velvet-hinge') ?? {};
  expect((await merge('artist', 'first-practice', 'velvet-hinge')).status).toBe(200);
  expect(town.bands.get('first-practice')?.photoUrl).toBe(photoUrl);
  expect(town.pageLooks.get('artist:first-practice')).toEqual({ ...upload, accent: 'rose' });
  expect((await undo()).status).toBe(200);

  // Read before the merge, which deletes the row of this venue.
  const { locationInstructions } = town.venues.get('bramble-house') ?? {};
  const pair = { kind: 'venue', keepId: 'corner-cellar', mergeId: 'bramble-house', choices: {} };
  const { conflicts } = (await decide<MergePreview>({ action: 'preview', ...pair })).body;
  // The address of a private venue is empty, and the preview puts this explanation in its place.
  expect(conflicts.find(({ field }) => field === 'address')?.merge).toMatch(/address is withheld/);
  await merge('venue', 'corner-cellar', 'bramble-house', { locationInstructions: 'merge' });
  // Empty directions would make the next check prove nothing.
  expect(locationInstructions).toBeTruthy();
  expect(town.venues.get('corner-cellar')).toMatchObject({ address: '', locationInstructions });
});

test('a merged show hands its attendance over, keeps its stickers and leads to the kept one', async () => {
  const juno = sampleId('juno.park');
  const [keep, merged] = [...town.attendance.values()]
    .filter(({ account }) => account === juno)
    .map(({ show }) => show);
  // The first two shows that Juno attended are on different days, which is reason enough to
  // refuse.
  expect((await merge('event', `${keep}`, `${merged}`)).body.error).toMatch(/same date/);
  onOneDate(`${keep}`, `${merged}`);
  await merge('event', `${keep}`, `${merged}`);
  // Goes through the earned stickers again now that the attendance has moved. The sticker of the
  // merged show has to survive that.
  grantEarned(town, juno);
  expect([keep, merged].map((show) => town.attendance.has(keyOf(juno, `${show}`)))).toEqual([true, false]);
  expect(town.awards.get(keyOf(juno, `show-${merged}`))?.reversed).toBeFalsy();
  const { body } = await sol.call('GET', `/workspace/duplicate-shows/destination?show=${merged}`);
  expect(body.destination).toBe(`#/event/${keep}`);
});

test('two shows that each have their money counted are not merged', async () => {
  // With the dates equal, the refusal can only come from the money.
  onOneDate('coat-check-blues', 'low-tide-signal');
  expect((await merge('event', 'coat-check-blues', 'low-tide-signal')).body.error).toMatch(/Both shows have/);
});

test('a merge does only what was previewed, and is not undone over a later edit', async () => {
  const pair = ['artist', 'gutter-almanac', 'the-gutter-almanac'] as const;
  // Previewed without choices but sent with one, so the planned changes and thus the token differ.
  expect((await merge(...pair, { name: 'merge' }, {})).status).toBe(409);
  await merge(...pair, { name: 'merge' });
  const kept = town.bands.get('gutter-almanac');
  expect(kept).toMatchObject({ name: 'The Gutter Almanac', genres: ['Folk', 'Slowcore'] });
  // Edits the stored row itself. The journal holds its own copy, so undoing notices the
  // difference.
  Object.assign(kept ?? {}, { bio: 'Written afterwards.' });
  expect((await undo()).status).toBe(409);
  expect((await (await visit(app, 'ida.g')).call('GET', '/admin/records')).status).toBe(403);
});

test('pairs that were kept apart, and rooms of one site, are suggested no more', async () => {
  // Pages count from 0 and hold 20 pairs, so page 1 of 21 pairs has a single one.
  const { total, items } = await list('kind=event&page=1');
  expect([total, items.length]).toEqual([21, 1]);
  // The two ids are sent the other way round, as their order must not matter.
  await decide({ action: 'distinct', kind: 'event', keepId: items[0]?.b.id, mergeId: items[0]?.a.id });
  expect((await list('kind=event')).total).toBe(20);
  expect((await list('kind=venue&q=greenhouse')).total).toBe(1);
  for (const id of ['greenhouse-3', 'the-greenhouse-3']) {
    const { token } = (await sol.call('GET', `/admin/records/venue-site?id=${id}`)).body;
    const sent = { action: 'venue-site', id, token, siteId: 'garden', siteName: 'Botanic Garden', room: id };
    // The first answer changes the site and room, so the same token is out of date the second
    // time. The second venue may repeat the site's name because it is the one already stored.
    expect([(await decide(sent)).status, (await decide(sent)).status]).toEqual([200, 409]);
  }
  expect((await list('kind=venue&q=greenhouse')).total).toBe(0);
});

test('search, also on the shows page, finds a genre by its aliases', async () => {
  const found = async () => JSON.stringify((await sol.call('GET', '/search?kind=artist&q=sludgecore')).body.items);
  expect(await found()).not.toContain('Marrow');
  await decide({
    action: 'genres',
    label: 'Doom',
    aliases: ['', ' Sludgecore '],
    revision: (await list('')).genres?.revision,
  });
  expect(await found()).toContain('Marrow');
  const { events } = (await sol.call<ShowDiscoveryCatalog>('GET', '/show-discovery')).body;
  // The show keeps its own genre; only the text that is searched gains the alias.
  const doom = events.find(({ genres }) => genres.includes('Doom'));
  expect(doom?.searchText).toContain('Sludgecore');
});
