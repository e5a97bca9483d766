/*
 * Sends requests to the run-of-show routes as members would, and checks the replies, the saved
 * rows and the warnings. One town and one app serve the whole suite, so the town is started again
 * before each test. An editor reads the rows when it opens and keeps sending that same base
 * afterwards. Two editors opened before a change therefore behave like two browser tabs whose
 * edits have to be merged.
 */
import { beforeEach, expect, test } from 'vitest';
import type { ShowLiveUpdate } from '../../../site/records/live-records.ts';
import type { FieldHistory } from '../../../site/records/production-records.ts';
import type {
  RunOfShow,
  RunOfShowRow,
  ScheduleOptions,
  ScheduleSaved,
} from '../../../site/records/run-of-show-records.ts';
import { visit } from '../../../testing/visits.ts';
import { createApp } from '../../server/app.ts';
import { openTown, startAgain } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { keptRunOfShow, runOfShowOf } from './run-of-show.ts';
import { conflictsOf } from './warnings.ts';

const town = openTown();
const app = createApp(town);
beforeEach(() => startAgain(town));

const show = 'rust-carnival';
const address = `/workspace/agency/show/${show}/schedule`;
const live = `/workspace/shows/${show}/live`;

/** A member with the editor open on the rows as they are now. */
const editor = async (username: string) => {
  const { call } = await visit(app, username);
  const base = keptRunOfShow(town, show).rows;
  const change = (at: number, cells: Partial<RunOfShowRow>) => {
    const next = base.map(({ id, value }, place) => ({ id, value: place === at ? { ...value, ...cells } : value }));
    return call<ScheduleSaved>('POST', address, { patch: { base, next, moved: [] } });
  };
  return { call, change };
};

test('two editors merge by cell, rows sort by start, and a refused patch changes nothing', async () => {
  const ines = await editor('ines.k');
  const rafa = await editor('rafa.d');
  // Place 3 is the 8 PM set. At 23:30 it sorts behind the set that begins at 23:10, which moves it
  // to place 7 and makes the two overlap.
  await ines.change(3, { time: '23:30', end: '23:50' });
  const { body } = await rafa.change(3, { notes: 'Bring the goat' });
  expect(body.liveRows[7]?.value).toMatchObject({ time: '23:30', notes: 'Bring the goat' });
  expect(body.conflicts).toEqual(['Owl Tax overlaps Gravel Psalm at 11:30 PM.']);
  // This editor's base still has 20:00 while the saved cell says 23:30, so both changed the same
  // cell and the merge refuses.
  expect((await rafa.change(3, { time: '20:05' })).status).toBe(409);
  expect((await rafa.change(0, { activity: '' })).status).toBe(400);
  expect((await rafa.change(0, { end: '25:00' })).status).toBe(400);
  // Sending the saved notes again changes nothing, so an equal body, revision included, shows that
  // the three refusals left no trace.
  expect((await rafa.change(3, { notes: 'Bring the goat' })).body).toEqual(body);
});

test('crew read it, only its producers write, and a fan sees nothing', async () => {
  const crew = await editor('mara.voss');
  const fan = await editor('juno.park');
  const { rights, schedule } = (await crew.call<RunOfShow>('GET', address)).body;
  // The curfew is read from the venue's text, 12:30 AM; being before 07:00, it counts as the next
  // day.
  expect([rights.edit, schedule.logistics]).toEqual([false, { curfew: '00:30', curfewNextDay: true }]);
  const refused = [crew.change(0, { notes: 'x' }), crew.call('GET', live), fan.call('GET', `${live}?scope=schedule`)];
  expect((await Promise.all(refused)).map(({ status }) => status)).toEqual([403, 403, 403]);
});

test('a poll carries the rows only when they are news, and a silent tab is forgotten', async () => {
  const ines = await editor('ines.k');
  const rafa = await editor('rafa.d');
  const poll = async (token = '') =>
    (await ines.call<ShowLiveUpdate>('GET', `${live}?scope=schedule&token=${token}`)).body;
  await rafa.call('POST', live, { tab: 'one', phase: 'structure', field: 'schedule' });
  const { token, presence } = await poll();
  expect(presence).toMatchObject([{ field: 'schedule' }]);
  // With no further sign from the tab, thirty seconds are enough to drop it from the presence
  // list.
  town.clock.set(town.clock.now() + 30_000);
  // A schedule in the reply would fail this comparison: the token says that the caller already has
  // these rows.
  expect(await poll(token)).toEqual({ token, presence: [], canEdit: true, revision: expect.any(Number) });
  await rafa.change(0, { notes: 'Late' });
  expect(await poll(token)).toMatchObject({ scheduleEditor: presence[0]?.name, schedule: expect.any(Array) });
});

test('the history brings back a removed row, and then a field of it', async () => {
  const { call, change } = await editor('ines.k');
  const before = runOfShowOf(town, show);
  const base = (await change(0, { time: '14:00' })).body.liveRows;
  await call('POST', address, { patch: { base, next: base.slice(1) } });
  const [removal, edit] = (await call<FieldHistory>('GET', `${address}-history`)).body.entries;
  expect(edit?.changes).toEqual([{ field: 'time', label: 'Load-in · Start', before: '15:00', after: '14:00' }]);
  const statuses = [];
  // The edit cannot be undone while its row is gone, hence the 409. Restoring the removal brings
  // the row back with 14:00, and then the edit can return it to 15:00.
  for (const entry of [edit, removal, edit])
    statuses.push((await call('POST', address, { restore: { id: entry?.id, index: 0 } })).status);
  expect([statuses, runOfShowOf(town, show)]).toEqual([[409, 200, 200], before]);
});

test('templates keep the show’s own doors, start and curfew, and raise no warning', async () => {
  const { call } = await editor('ines.k');
  const night = { loadIn: '15:00', curfew: '00:30', nextDay: true };
  const find = (more: object) => call<ScheduleOptions>('POST', `${address}-options`, { ...night, ...more });
  const { choices } = (await find({ count: '6' })).body;
  // With music from 20:00, six standard sets take 5 × 30 + 45 minutes plus five changeovers of 15,
  // 270 in total, and end exactly at 00:30. Long sets need 385 minutes and drop out.
  expect(choices.map(({ id, last, buffer }) => [id, last, buffer])).toEqual([
    ['standard', '00:30', 0],
    ['backline', '23:00', 90],
  ]);
  for (const { rows } of choices) expect(conflictsOf(town, show, rows)).toEqual([]);
  const record = town.shows.get(show) as ShowRecord;
  town.shows.set(show, { ...record, doorsTime: '18:40', showTime: '20:05' });
  expect(conflictsOf(town, show, runOfShowOf(town, show))).toEqual([
    'The show says doors at 6:40 PM, the run of show says 7:00 PM.',
  ]);
  const [{ rows } = { rows: [] }] = (await find({ count: '4' })).body.choices;
  const startOf = (wanted: string) => rows.find(({ kind }) => kind === wanted)?.time;
  expect(['doors', 'set', 'curfew'].map(startOf)).toEqual(['18:40', '20:05', '00:30']);
  expect((await find({ count: '12' })).body.choices).toEqual([]);
  // Tonight's sample show begins at the moment of the test, so it gets fixed times.
  const tonight = town.shows.get('low-tide-signal') as ShowRecord;
  town.shows.set(tonight.id, { ...tonight, doorsTime: '19:00', showTime: '20:00' });
  const ofThree = '/workspace/agency/show/low-tide-signal/schedule-options';
  // Three is below the typed minimum of four, and passes because it equals the length of the
  // lineup.
  expect((await call<ScheduleOptions>('POST', ofThree, { ...night, count: '3' })).body.choices).not.toEqual([]);
  // Without the next day, 00:30 is minute 30 and lies before load-in at minute 900.
  for (const wrong of [{ count: '2' }, { count: '13' }, { nextDay: false }, { loadIn: '' }])
    expect((await find(wrong)).status).toBe(400);
});
