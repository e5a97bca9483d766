/*
 * Exercises the merging of duplicate shows against a fresh sample town: users act through the
 * app's HTTP routes, and the tests then compare the answers with the rows in the town's stores.
 * The `desk` helper ties the steps together, since a merge has to carry the token of a preview
 * made with the same choices. One test leaves the app aside and applies the row changes of
 * `repoint` directly, to find stores that still name a moved show. Refusals, undo and what the
 * public can see afterwards are covered too.
 */
import { beforeEach, expect, test } from 'vitest';
import type {
  DuplicateShowList,
  DuplicateShowPair,
  ShowMergePlan,
} from '../../../site/records/duplicate-show-records.ts';
import type { JournalView } from '../../../site/records/journal-records.ts';
import type { GuestShowView, SavedShows } from '../../../site/records/show-answers.ts';
import { visit } from '../../../testing/visits.ts';
import { confirmedLineup } from '../../booking/offers.ts';
import { putCredit } from '../../pages/organizations/organizer-credits.ts';
import { lineupNames } from '../../production/guide/lineup.ts';
import { changeProduction } from '../../production/productions.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { createApp } from '../../server/app.ts';
import { keyOf } from '../../server/http.ts';
import { openTown, type Town } from '../../server/town.ts';
import { pastShows } from '../../shows/listings.ts';
import { setSave } from '../../shows/saves.ts';
import { repoint, rowsOf } from '../../staff/records/relations.ts';

let town: Town;
let app: ReturnType<typeof createApp>;
// Merges, saves and edits write into the town, so a new town and an app bound to it keep one test
// from changing the start of the next.
beforeEach(() => {
  town = openTown();
  app = createApp(town);
});

/**
 * `path` chooses the desk that answers, by default the production one. `sent` is spread last, so a
 * test can replace the preset kind, action or reason.
 */
const desk = async (username: string, path = '/workspace/duplicate-shows') => {
  const { call } = await visit(app, username);
  const post = async <Answer>(action: string, sent: object) =>
    (await call<Answer>('POST', path, { kind: 'event', action, reason: 'The same night.', ...sent })).body;
  const preview = (keepId: string, mergeId: string, showChoices = {}) =>
    post<ShowMergePlan>('preview', { keepId, mergeId, showChoices });
  return {
    post,
    preview,
    list: async (query = '') => (await call<DuplicateShowList>('GET', `${path}?view=duplicate-shows&${query}`)).body,
    // Previews with `previewed` and then merges with `showChoices`. They are the same unless a
    // test passes both, which is how it sends a token that no longer fits. The result is the error
    // text, so `undefined` means that the merge went through.
    async merge(keepId: string, mergeId: string, showChoices = {}, previewed = showChoices) {
      const { token } = await preview(keepId, mergeId, previewed);
      return (await post('merge', { keepId, mergeId, showChoices, token, confirmSame: true })).error;
    },
  };
};

const keep = 'overdue-notices';
const other = 'loud-library-spring';

test('two productions become one as it was previewed, and two again', async () => {
  const ruth = await desk('ruth.n');
  // Cloned, because the comparison after the undo would prove nothing if both sides were the same
  // changed objects.
  const before = structuredClone([town.productions.get(keep), town.productions.get(other)]);
  const open = async (id: string) =>
    (await visit(app, 'ruth.n')).call('POST', '/workspace/desk/preferences', { action: 'visit', id });
  await open(other);
  const credit = { role: 'co_promoter', state: 'pending', reason: '', date: '', proposer: '' } as const;
  // Each show is credited to a different page. Two credits of one page would become one, and the
  // count of 2 below would not be reached.
  for (const show of [keep, other]) putCredit(town, { ...credit, show, page: `promoter:${show}` });
  const credited = () => [keep, other].map((show) => town.organizerCredits.get(show)?.length);
  expect((await ruth.list()).items.map(({ a, b }) => [a.id, b.id])).toEqual([[keep, other]]);
  // The preview had no choice for the times, so it kept doors at 19:00. Asking for the other
  // show's times gives doors at 19:30 and thus other rows, which the token does not match.
  expect(await ruth.merge(keep, other, { times: 'merge' }, {})).toMatch(/changed since the preview/);
  expect(await ruth.merge(keep, other, { times: 'merge' })).toBeUndefined();
  // Values that only the merged show had are kept.
  expect(town.shows.get(keep)).toMatchObject({ title: 'Overdue Notices', doorsTime: '19:30', age: 'All ages' });
  // Both drafts have a capacity, 140 and 120, so the kept show's 140 stays. Only the merged one
  // has notes, so those are taken over.
  expect(town.productions.get(keep)).toMatchObject({ capacity: 140, notes: before[1]?.notes });
  expect(credited()).toEqual([2, undefined]);

  // Opening another show in between does not prevent the undo.
  await open('daylight-stand-in');
  const { history, total } = await ruth.list();
  expect(total).toBe(0);
  // The merge is missing from the history of another user, who therefore cannot undo it. This must
  // run before ruth's own undo, while there is still a merge to undo.
  expect((await (await desk('rafa.d')).post('undo', { id: history[0]?.id })).error).toMatch(/not in the history/);
  expect((await ruth.post('undo', { id: history[0]?.id })).error).toBeUndefined();
  expect([town.productions.get(keep), town.productions.get(other)]).toEqual(before);
  expect(credited()).toEqual([1, 1]);
  // After the undo the pair would be suspected again. It is marked as distinct with the ids in the
  // opposite order to the list, and has to disappear all the same.
  await ruth.post('distinct', { keepId: other, mergeId: keep });
  expect((await ruth.list()).total).toBe(0);
});

test('two drafts that become one play with the bands that were confirmed on either', async () => {
  const { call } = await visit(app, 'sol');
  const offer = { slot: 'primary', status: 'confirmed', conflictChecked: true };
  for (const [show, artistId] of [
    [keep, 'marrow'],
    [other, 'owl-tax'],
  ])
    expect((await call('POST', `/workspace/agency/show/${show}/offer`, { ...offer, artistId })).status).toBe(200);
  // Each draft has an offer to a different band. The same band on both would block the merge.
  expect(await (await desk('ruth.n')).merge(keep, other)).toBeUndefined();
  const show = town.shows.get(keep) ?? expect.unreachable();
  expect(lineupNames(town, show)).toEqual(expect.arrayContaining(['Marrow', 'Owl Tax']));
  expect(lineupNames(town, show)).toEqual(confirmedLineup(town, show));
});

test('a merge moves every row that names the show, in whichever store', () => {
  const asItIs = [
    // History keeps the original ids.
    ...['audit', 'notices', 'cutovers', 'importSources', 'importPlans'],
    // The records themselves, and others with the same id.
    ...['shows', 'deskFiles', 'showSeries', 'bandDocuments'],
  ];
  // Shows that share their id with a band are left out, because the text search below could not
  // tell which of the two a row means.
  const ids = [...town.shows.keys()].filter((id) => !town.bands.has(id));
  // Gives every saved desk view a show to name, so that the views are part of the check.
  for (const { views } of town.desks.values()) for (const { fields } of views) fields.show = 'exit-sign';
  // Moves each show to a made-up id such as `kept 0`, which contains no old id. Whatever still
  // matches afterwards is a reference that `repoint` did not cover.
  for (const id of ids)
    for (const { store, key, after } of repoint(town, 'event', id, `kept ${ids.indexOf(id)}`).changes)
      after === undefined ? rowsOf(town, store).delete(key) : rowsOf(town, store).set(key, after);
  // The quotes make an id match only as a whole JSON string, not as a part of a longer one.
  const named = new RegExp(`"(?:${ids.join('|')})"`);
  const left = Object.entries(town).filter(
    ([name, rows]) => rows instanceof Map && !asItIs.includes(name) && named.test(JSON.stringify([...rows.values()])),
  );
  expect(left.map(([name]) => name)).toEqual([]);
});

// Each case gives the user, the show to keep, the show to merge and the expected refusal. The
// first pair shares its date, so the check of the dates lets it through to the one for cancelled
// shows.
test.each([
  ['ines.k', 'kite-hospital-in-daylight', 'daylight-stand-in', /cancelled/],
  ['ines.k', keep, 'exit-sign', /same date/],
  ['ines.k', 'low-tide-signal', 'basement-weather', /public listing/],
  ['rafa.d', keep, other, /not yours/],
  ['juno.park', keep, other, /show leads/],
])('%s cannot merge %s and %s', async (username, keepId, mergeId, refusal) => {
  changeProduction(town, 'basement-weather', '', '', { lead: sampleId('ruth.n') });
  // In the late evening, the sample show starts after midnight and so has the next day's date.
  Object.assign(town.shows.get('basement-weather') ?? {}, { date: town.shows.get('low-tide-signal')?.date });
  const reviewer = await desk(username);
  // The reason arrives as `blocked` on a pair that the desk describes, or as `error` if the
  // request itself is refused. The merge must then fail for the same reason, not just the
  // inspection.
  const { blocked, error } = await reviewer.post<DuplicateShowPair>('inspect', { keepId, mergeId });
  expect(error ?? blocked).toMatch(refusal);
  expect(await reviewer.merge(keepId, mergeId)).toMatch(refusal);
});

test('a listing that is merged into its private double keeps its facts, its links and what members made of it', async () => {
  const sol = await desk('sol', '/admin/records');
  const listed = pastShows(town).at(-1) ?? expect.unreachable();
  const gone = listed.id;
  const kept = `${listed.id}-import`;
  const account = sampleId('juno.park');
  // Text planted in the private double, to be searched for later in what a member is shown.
  Object.assign(town.shows.get(kept) ?? {}, { title: 'Not for the public', description: 'Not for the public.' });
  setSave(town, account, gone, true);
  town.plans.set(keyOf(account, gone), { account, show: gone, going: true, audience: 'only_you', revision: 1 });
  town.memories.clear();
  const memory = { account, revision: 1, lineup: '', photos: [], featured: false, sharePhotos: false };
  // Each note is the id of the show it was written for, so the journal entries can be told apart
  // after both belong to one show.
  for (const show of [gone, kept]) town.memories.set(show, { ...memory, id: show, show, note: show });

  expect((await sol.list('page=1')).page).toBe(1);
  // Only the merged show is public, so title, venue, times and tickets are not offered. The
  // description is, with the public side as its default.
  const { listing, showFields } = await sol.preview(kept, gone);
  expect([listing, showFields.map(({ id, choice }) => [id, choice])]).toEqual([true, [['description', 'merge']]]);
  // The choice for the title has no effect, since that detail is not offered. The listing's title
  // is expected below.
  expect(await sol.merge(kept, gone, { title: 'keep' })).toBeUndefined();

  // A visitor without an account follows the old id and has to arrive at the kept show.
  const { event } = (await (await visit(app)).call<GuestShowView>('GET', `/entry/shows/${gone}`)).body;
  expect(event).toMatchObject({ id: kept, title: listed.title, description: listed.description });
  const { call } = await visit(app, 'juno.park');
  expect(JSON.stringify((await call('GET', `/events/${kept}`)).body)).not.toContain('Not for the public');
  const saves = (await call<SavedShows>('GET', '/saves')).body;
  expect(saves.events.map(({ id }) => id)).toContain(kept);
  expect(saves.unavailable).not.toContainEqual({ id: gone });
  expect((await call('GET', `/plans/${kept}/going`)).body.plan).toMatchObject({ going: true });
  expect((await call('GET', `/workspace/closeout/archive/${gone}`)).body).toMatchObject({
    eventId: kept,
    state: 'approved',
  });
  const { entries } = (await call<JournalView>('GET', '/show-journal')).body;
  const written = entries.filter(({ note }) => note).map(({ note, event }) => [note, event?.archivedOccurrence]);
  // Both memories survive the merge, and only the one from the merged show is marked as an
  // archived occurrence.
  expect(Object.fromEntries(written)).toEqual({ [gone]: true, [kept]: undefined });
});
