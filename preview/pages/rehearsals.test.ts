/*
 * Checks rehearsal polls on two levels: the reading of times and the suggestions as plain
 * functions, and the rest through requests to an app over a sample town. The tests share that one
 * town, so replies, a removed membership and a moved clock carry over to the tests that follow.
 * `as` signs a person in and returns helpers that read a poll or act on it, while `toldOf` looks
 * into the town for the notices a person got.
 */
import { expect, test } from 'vitest';
import type { BandRehearsalList, BandRehearsalPoll } from '../../site/records/rehearsal-records.ts';
import { visit } from '../../testing/visits.ts';
import { sampleId } from '../sample/sample-people.ts';
import { createApp } from '../server/app.ts';
import { hour } from '../server/clock.ts';
import { keyOf } from '../server/http.ts';
import { openTown } from '../server/town.ts';
import { suggestion, timesFrom, windowsFrom } from './rehearsal-times.ts';

const town = openTown();
const app = createApp(town);
const polls = '/bands/velvet-hinge/rehearsals';
const zone = 'America/Los_Angeles';

const as = async (username: string) => {
  const { call } = await visit(app, username);
  const read = async (id: string) => (await call<BandRehearsalPoll>('GET', `${polls}/${id}`)).body;
  // Reads the poll first and sends its current revision, so these calls are not refused as
  // outdated. A `revision` in `sent` would override it.
  const move = async (id: string, action: string, sent = {}) =>
    call<BandRehearsalPoll>('POST', `${polls}/${id}/${action}`, { revision: (await read(id)).revision, ...sent });
  return { call, read, move };
};

/**
 * Counts a person's notices about one poll. The poll's id is the last part of the link that
 * `addressOf` builds.
 */
const toldOf = (username: string, id: string) =>
  [...town.notices.values()].filter(({ account, href }) => account === sampleId(username) && href.endsWith(id)).length;

// The first two rows fall on days when the clocks change in the zone, so they depend on both the
// date and `zone`.
test.each([
  ['a repeated hour without its occurrence', { date: '2027-11-07', start: '01:30', end: '03:00' }, /comes twice/],
  ['a skipped hour', { date: '2027-03-14', start: '02:30', end: '04:00' }, /does not exist/],
  ['past midnight without an end date', { date: '2027-05-01', start: '22:00', end: '01:00' }, /must end after/],
  ['no end', { date: '2027-05-01', start: '22:00' }, /Give every time/],
])('a time is refused: %s', (_, row, message) => expect(() => timesFrom([row], zone)).toThrow(message));

test('the two occurrences of a repeated hour lie an hour apart', () => {
  // Start and end read the same on the clock. Only the folds tell them apart, which shows that
  // both reach the instants.
  const [time] = timesFrom(
    [{ date: '2027-11-07', start: '01:30', startFold: 'earlier', end: '01:30', endFold: 'later' }],
    zone,
  );
  expect(time && time.to - time.from).toBe(hour);
});

// In turn: two windows that join up, a window that covers half, a short busy stretch inside a free
// one, a busy stretch that outranks a free one, and a window that only touches the end.
test.each([
  ['available 18:00 20:00, available 20:00 22:00', 'available'],
  ['available 18:00 20:00', 'maybe'],
  ['available 18:00 22:00, unavailable 20:00 20:30', 'maybe'],
  ['available 18:00 22:00, unavailable 19:00 21:00', 'unavailable'],
  ['unavailable 21:00 23:00', undefined],
])('for 7 to 9 PM, %s suggests %s', (windows, state) => {
  const date = '2027-05-01';
  // Turns 'available 18:00 20:00, …' into one row per window, all on the same day as the time
  // asked about.
  const rows = windows
    .split(', ')
    .map((row) => row.split(' '))
    .map(([state, start, end]) => ({ state, date, start, end }));
  const [time] = timesFrom([{ date, start: '19:00', end: '21:00' }], zone);
  expect(time && suggestion(time, windowsFrom(rows, zone))).toBe(state);
});

test('strangers see nothing, players no drafts, and only managers move a poll', async () => {
  expect((await (await as('sol')).call('GET', polls)).status).toBe(403);
  const jude = await as('jude.w');
  const { requests, more } = (await jude.call<BandRehearsalList>('GET', polls)).body;
  // Requests come in order of their last change, newest first. `more` is true because the past
  // polls do not fit on the first page.
  expect([requests.map(({ id }) => id), more]).toEqual([['new-songs', 'clock-change', 'harmonies'], true]);
  // The draft answers 404 and not 403, so a player does not learn that it exists.
  expect((await jude.call('GET', `${polls}/spring-set`)).status).toBe(404);
  expect((await jude.move('new-songs', 'close')).status).toBe(403);
});

test('an edit keeps the replies to the times that stay, and a reply that came meanwhile stops a confirmation', async () => {
  const marisol = await as('marisol');
  const cass = await as('cass.t');
  const before = await marisol.read('harmonies');
  // Sends the poll back as it was read, but without its deadline and its first time. The remaining
  // times match by their instants and keep their ids.
  const edited = (await marisol.move('harmonies', 'edit', { ...before, deadline: '', slots: before.slots.slice(1) }))
    .body;
  expect(edited).toMatchObject({ slots: [{ complete: true }], retired: [{ date: before.slots[0]?.date }] });
  // Everybody had answered the time that was removed, so the whole group is marked stale.
  expect(edited.participants.every(({ stale }) => stale)).toBe(true);

  const slotId = edited.slots[0]?.id ?? '';
  // The edit left Cass's reply at revision 1, which is what this second reply has to name.
  const replied = await cass.move('harmonies', 'respond', { responseRevision: 1, answers: { [slotId]: 'maybe' } });
  // The reply leaves the poll's revision alone, so the revision check cannot tell the manager
  // about it. The refusal on the next line comes from the unresolved required reply.
  expect(replied.body.revision).toBe(edited.revision);
  expect((await marisol.move('harmonies', 'confirm', { slotId, acknowledged: false })).status).toBe(409);
  const confirmed = await marisol.move('harmonies', 'confirm', { slotId, acknowledged: true });
  expect(confirmed.body.event?.acknowledged).toBe(true);
});

test('a reminder reaches only those whose reply is missing; whoever left the band is not counted', async () => {
  const marisol = await as('marisol');
  // One more notice is expected for Cass, whose reply is missing, and none for Jude, who has
  // answered.
  const before = [toldOf('cass.t', 'new-songs') + 1, toldOf('jude.w', 'new-songs')];
  await marisol.move('new-songs', 'remind');
  expect([toldOf('cass.t', 'new-songs'), toldOf('jude.w', 'new-songs')]).toEqual(before);

  // Ends the membership but leaves the poll untouched. Cass moves to `missing`, and the first time
  // becomes complete because the unanswered required reply no longer counts.
  town.memberships.delete(keyOf(sampleId('cass.t'), 'artist:velvet-hinge'));
  const { missing, slots } = await marisol.read('new-songs');
  expect([missing.length, slots[0]?.complete]).toEqual([1, true]);
});

test('a confirmed rehearsal is recalled once, and its calendar entry follows a cancellation', async () => {
  const marisol = await as('marisol');
  const before = toldOf('jude.w', 'full-set');
  // Puts the clock exactly on the reminder's instant, which `due` already treats as reached.
  town.clock.set((await marisol.read('full-set')).event?.reminderAt ?? 0);
  await marisol.read('full-set');
  expect(toldOf('jude.w', 'full-set')).toBe(before + 1);

  const entry = async () =>
    (await marisol.call<{ calendar: string }>('GET', `${polls}/full-set/calendar`)).body.calendar;
  expect(await entry()).toContain('STATUS:CONFIRMED');
  const { event, previousEvent } = (await marisol.move('full-set', 'cancel')).body;
  // Cancelling copies the event to `previousEvent` and leaves `event` standing, so both name the
  // same slot.
  expect(previousEvent?.slot).toEqual(event?.slot);
  // The entry can still be fetched after the cancellation, now with the status that takes it off.
  expect(await entry()).toContain('STATUS:CANCELLED');
});
