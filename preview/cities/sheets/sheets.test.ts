/*
 * Runs imports of show sheets through the app and checks what they do to the shows, the stored
 * files and the rights to read. `bringIn` asks for a preview and hands back an `apply` that is
 * tied to it, so a test can change the town between the two steps. The town is fresh for each
 * test, and it is read directly where the routes do not tell enough. It already holds the sample
 * sheets, so expectations about whole lists have to leave those out.
 */
import { beforeEach, expect, test } from 'vitest';
import type { SheetImportPlan, SheetList } from '../../../site/records/sheet-records.ts';
import { visit } from '../../../testing/visits.ts';
import { createApp } from '../../server/app.ts';
import { openTown, type Town } from '../../server/town.ts';
import { archivedShows, sha256Of } from './imported-sheets.ts';

const base = '/workspace/staff/notion-sheets';
let town: Town;
beforeEach(() => {
  town = openTown();
});
/**
 * Builds a new app for each sign-in. That works because the state is in the town, which they
 * share.
 */
const as = async (username: string) => (await visit(createApp(town), username)).call;
const dateOf = (show: string) => town.shows.get(show)?.date;
/** Later than any sample show, whatever the day. */
const farDay = () => town.clock.day(400);

/**
 * The matches are sent with `apply` only, so the preview shows the plan before anybody has chosen
 * a show.
 */
const bringIn = async (records: object[], matches = {}) => {
  const call = await as('sol');
  const snapshot = { records };
  const plan = (await call<SheetImportPlan>('POST', `${base}/preview`, { snapshot })).body;
  const apply = () => call('POST', `${base}/apply`, { snapshot, signature: plan.signature, matches });
  return { call, plan, apply };
};

test('each entry makes, fills, waits or is archived, and a second import makes nothing twice', async () => {
  const far = farDay();
  // One record for each way an entry can go: `a` and `b` are far from any show, `c` has the title
  // and date of one, `d` and `e` compete for another, and `g` and `h` are long past. The status of
  // `b` runs to 120,000 characters, to show that long text gets through.
  const records = [
    { id: 'a', title: 'Far Off', date: far, properties: { Venue: 'The yard' } },
    { id: 'b', title: 'Far Off Too', date: far, status: 'Long. '.repeat(20_000) },
    { id: 'c', title: 'exit sign', date: dateOf('exit-sign'), properties: { Venue: 'Elsewhere' } },
    { id: 'd', title: 'Carnival?', date: dateOf('rust-carnival') },
    { id: 'e', title: 'Other carnival', date: dateOf('rust-carnival') },
    { id: 'f', title: 'Coats', date: dateOf('coat-check-blues') },
    { id: 'g', title: 'Long ago', date: '2019-05-04' },
    { id: 'h', title: 'Never was', date: '2019-05-05', status: 'Cancelled' },
  ];
  const shows = town.shows.size;
  const { plan, apply } = await bringIn(records, { d: 'rust-carnival' });
  expect(plan.summary).toEqual({ create: 2, merge: 1, review: 2, archive: 3 });
  expect(plan.calendar).toMatchObject({ source: 3, new: 1, excluded: 1, review: 1 });
  // Importing `a` alone changes the town, so the plan made before it no longer holds and is
  // refused with 409.
  await (await bringIn(records.slice(0, 1))).apply();
  expect((await apply()).status).toBe(409);

  // The other seven are planned as before, which shows that the import of `a` did not disturb
  // them. Choosing a show for `d` settles it and leaves only `e` waiting.
  const rest = await bringIn(records.slice(1), { d: 'rust-carnival' });
  expect(rest.plan.items).toEqual(plan.items.slice(1));
  expect((await rest.apply()).body).toEqual({ count: 7, needsReview: ['e'] });
  // The complete snapshot again, with `a` and `b` already made: the town still has just two shows
  // more than at the start.
  await (await bringIn(records)).apply();
  expect(town.shows.size).toBe(shows + 2);
  const made = town.productions.get(town.importedSheets.get('a')?.workspaceId ?? '');
  expect(made).toMatchObject({ lead: '', privateDraft: true, dateRequest: { requestedVenue: 'The yard' } });
  // A merge links the sheet but does not carry its venue, “Elsewhere”, into the existing show.
  expect(town.productions.get('exit-sign')?.dateRequest.requestedVenue).toBe('');
  expect(town.importedSheets.get('d')?.workspaceId).toBe('rust-carnival');
  // The pattern takes ids of one letter, which skips the sample history. `h` is missing because it
  // was cancelled.
  expect(archivedShows(town).flatMap(({ id }) => /^sheet:(\w)$/.exec(id)?.[1] ?? [])).toEqual(['g']);
});

test('a damaged file can be sent again, and a replaced one loses its parts', async () => {
  // The words set only the digest; the size stays at 4 bytes, so “good”, “evil” and “else” all fit
  // and differ by digest alone.
  const sheet = (words: string) => [
    { id: 'a', assets: [{ name: 'a.txt', bytes: 4, sha256: sha256Of(Buffer.from(words)) }] },
  ];
  const { call, apply } = await bringIn(sheet('good'));
  const upload = async (words: string) =>
    (await call('POST', `${base}/parts`, { parts: [{ sourceId: 'a', index: 1, part: 0, base64: btoa(words) }] }))
      .status;
  const isStored = async () => (await call<{ parts: string[] }>('GET', `${base}/parts`)).body.parts.includes('a:1:0');
  // The preview stores nothing, so there is no sheet yet to upload to.
  expect(await upload('good')).toBe(409);
  await apply();
  // The calls run from left to right. “evil” has the right length and is accepted, but its digest
  // is wrong, so the part is not listed as stored and would be sent again.
  expect([await upload('too long'), await upload('evil'), await isStored()]).toEqual([400, 200, false]);
  expect([await upload('good'), await isStored()]).toEqual([200, true]);
  // The new digest comes with the same size and part key. The old part must be dropped on import,
  // or it would pass for the new file.
  await (await bringIn(sheet('else'))).apply();
  expect((await call('GET', `${base}/a/assets`)).body).toMatchObject({ assets: [{ available: false }] });
});

test('the sheet of a working show is for its producers', async () => {
  const rafa = await as('rafa.d');
  const ruth = await as('ruth.n');
  // The same rule has to hold on the page, the list of files and the file itself.
  for (const end of ['', '/assets', '/file/1/0'])
    expect([
      (await rafa('GET', `${base}/spring-thing${end}`)).status,
      (await ruth('GET', `${base}/spring-thing${end}`)).status,
    ]).toEqual([200, 404]);
  // An empty list instead of a refusal: this member may read the archive, just not this sheet.
  expect((await ruth<SheetList>('GET', `${base}?q=spring`)).body).toMatchObject({ rows: [], canImport: false });
  expect((await rafa('POST', `${base}/preview`, {})).status).toBe(403);

  // The sheet keeps its link to the removed show, so it does not turn into open history but goes
  // to operations leads, like a sheet under review. Only `earlier-1`, without either, is open to
  // both.
  Object.assign(town.productions.get('untitled-spring-thing') ?? {}, { state: 'removed' });
  const sol = await as('sol');
  const answers = (sheet: string) =>
    Promise.all([sol, ruth].map(async (call) => (await call('GET', `${base}/${sheet}`)).status));
  expect(await answers('spring-thing')).toEqual([200, 404]);
  expect(await answers('green-light')).toEqual([200, 404]);
  expect(await answers('earlier-1')).toEqual([200, 200]);
});

test('no entry is matched with the show of a city pilot', async () => {
  // `Object.assign` returns the town's own show, so the show moves to the far day too. The record
  // then shares its title and date and would be a perfect match, were it not in a pilot; no other
  // show is near enough to blur the result.
  const show = Object.assign(town.shows.get('wheelbarrow-sessions') ?? {}, { date: farDay() });
  const { plan } = await bringIn([{ ...show, id: 'a' }]);
  expect(plan.items).toMatchObject([{ action: 'create', candidates: [] }]);
});
