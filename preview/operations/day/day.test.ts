/*
 * These tests act as members of the sample town, send requests to the real app and check both its
 * answers and the records behind them. They share one town, which is reset before each test, so
 * they must not run side by side. `atShow` signs a member in and reads or posts for one show.
 * Where a request can't bring about a state, such as another hour or a cancelled show, the test
 * changes the town directly.
 */
import { beforeEach, expect, test } from 'vitest';
import { startInstant } from '../../../site/kit/time/show-clock.ts';
import { dayAfter } from '../../../site/kit/time/show-days.ts';
import type { DoorAnswer, ShowDayView } from '../../../site/records/show-day-records.ts';
import { visit } from '../../../testing/visits.ts';
import { issueCode } from '../../book/participation/checkin-codes.ts';
import { changeEvidence, type Evidence, setAttendance } from '../../book/participation/ledger.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { createApp } from '../../server/app.ts';
import { hour } from '../../server/clock.ts';
import { ownedBy } from '../../server/http.ts';
import { openTown, startAgain } from '../../server/town.ts';
import { guestEntryOf } from './door.ts';

const town = openTown();
const app = createApp(town);
// The app was built around this one object, so the reset has to happen inside it. A fresh town
// would leave the app working on the old one.
beforeEach(() => startAgain(town));

const tonight = 'low-tide-signal';

/**
 * `read` keeps the status for tests of refusals, while `day` returns just the body.
 */
const atShow = async (username: string, show = tonight) => {
  const { call } = await visit(app, username);
  const address = `/workspace/agency/show/${show}`;
  const read = () => call<ShowDayView>('GET', `${address}/day`);
  return {
    read,
    day: async () => (await read()).body,
    post: (end: string, body: object) => call<DoorAnswer>('POST', `${address}/${end}`, body),
  };
};

test('each sees their part of the day, and an update reaches its audience alone', async () => {
  // The four values are the counts of notices, guests and vendors, and whether the member can read
  // a briefing that is not their own.
  const seen = async (username: string) => {
    const { notices, guests, vendors, crew } = await (await atShow(username)).day();
    return [notices.length, guests.length, vendors.length, crew.some(({ briefing, mine }) => briefing && !mine)];
  };
  // Only the lead reads the briefings of others. The door sees guests but no vendors, the sound
  // engineer neither, and the last member all three vendors but no guests.
  expect(await Promise.all(['ines.k', 'tomas.r', 'kit.a', 'mara.voss'].map(seen))).toEqual([
    [3, 3, 3, true],
    [2, 3, 0, false],
    [2, 0, 0, false],
    [1, 0, 3, false],
  ]);
  const lead = await atShow('ines.k');
  const sound = await atShow('kit.a');
  const fan = await atShow('juno.park');
  const update = { title: 'Guest line moves', audience: 'door', status: 'open', operationId: 'one' };
  // Each request fails at a different check: no part in the day, no right to post updates, no door
  // access. The last one names no guest, which doesn't matter because access is checked first. The
  // refused update doesn't use up its `operationId` either, so the lead can send the same one
  // below.
  const refused = [fan.read(), sound.post('day_note', update), sound.post('door', { type: 'guest' })];
  expect((await Promise.all(refused)).map(({ status }) => status)).toEqual([403, 403, 403]);

  const { basis } = await lead.day();
  // Both posts carry the same `operationId`, so the door hears of the update once, and the sound
  // engineer, who is not in its audience, not at all.
  for (const _ of [1, 2]) await lead.post('day_note', update);
  const told = (name: string) =>
    ownedBy(town.notices, sampleId(name)).filter(({ text }) => text.includes('Guest line'));
  expect([told('tomas.r').length, told('kit.a').length]).toEqual([1, 0]);
  expect((await lead.day()).basis).not.toBe(basis);
});

test('one activity runs at a time, the night outlasts midnight, and what still runs can always be finished', async () => {
  const date = town.shows.get('rust-carnival')?.date ?? '';
  const at = (days: number, time: string) => town.clock.set(startInstant(dayAfter(date, days), time));
  // The current revision is read anew before each step, and `behind` makes it older, as from a
  // page that was not reloaded.
  const log = async (step: number, status: string, behind = 0) => {
    const lead = await atShow('ines.k', 'rust-carnival');
    const revision = (await lead.day()).revision - behind;
    return (await lead.post('day-progress', { type: 'schedule', step, status, revision })).status;
  };
  // The clock has not been moved to the show's date yet, so nothing can be started.
  expect(await log(0, 'running')).toBe(409);
  at(0, '23:30');
  // Starting step 7 again from an old revision passes as a repeat, since it is running already.
  // Step 6 is refused as long as 7 runs.
  expect([await log(7, 'running'), await log(7, 'running', 1), await log(6, 'running')]).toEqual([200, 200, 409]);
  at(1, '00:20');
  // At 00:20 the night still counts as the show's day. Finishing from an old revision is refused,
  // and once step 7 is done, step 6 may start.
  expect([await log(7, 'done', 1), await log(7, 'done'), await log(6, 'running')]).toEqual([409, 200, 200]);
  // By the next morning nothing new can start, but step 6, still running, can be finished.
  at(1, '11:00');
  expect([await log(6, 'done'), await log(8, 'running')]).toEqual([200, 409]);
});

test('a show that was called off says so, and has nothing on', async () => {
  const lead = await atShow('ines.k');
  const { basis } = await lead.day();
  // The stored show is changed in place, without a request, so the next read has to pick it up by
  // itself.
  Object.assign(town.shows.get(tonight) ?? {}, { status: 'cancelled' });
  const { event, timing, basis: news } = await lead.day();
  expect([event.calledOff, timing?.rows.some(({ planned }) => planned)]).toEqual(['cancelled', false]);
  expect(news).not.toBe(basis);
});

test('an arrival counts once, for one’s own shift or from the lead, and not against a changed shift', async () => {
  const lena = await atShow('lena.w');
  const lead = await atShow('ines.k');
  const { crew, event } = await lena.day();
  // The details come from Lena's own view, which lists the shifts of colleagues too. That is how
  // she can try to log one that isn't hers.
  const arrival = (key: string, behind = 0) => {
    const { id, revision = 0 } = crew.find((shift) => shift.id === `${tonight}-${key}`) ?? {};
    return { type: 'arrival', id, shiftRevision: revision - behind, day: event.date };
  };
  // In order: somebody else's shift, an old revision, a wrong date, her own shift, and the lead
  // repeating that one. The repeat still carries the revision from before the arrival and passes,
  // because a recorded arrival returns before revisions are compared.
  const tries = [
    [lena, arrival('stage'), 403],
    [lead, arrival('stage', 1), 409],
    [lead, { ...arrival('stage'), day: '2020-01-01' }, 409],
    [lena, arrival('door-second'), 200],
    [lead, arrival('door-second'), 200],
  ] as const;
  // The tries run one after another, since the last needs the arrival recorded by the one before
  // it.
  for (const [who, sent, status] of tries) expect((await who.post('day-progress', sent)).status).toBe(status);
  expect(town.shifts.get(`${tonight}-door-second`)?.history.filter(({ to }) => to === 'attended')).toHaveLength(1);
});

test('what waited on a device happened when it was done, and never in the future', async () => {
  const lead = await atShow('ines.k');
  const { crew, event, guests } = await lead.day();
  const { id, revision } = crew.find((shift) => shift.id === `${tonight}-stage`) ?? {};
  const arrival = { type: 'arrival', id, shiftRevision: revision, day: event.date };
  // Only ten minutes ago: tonight's sample show may have begun just before, or at midnight.
  const at = town.clock.stamp(-hour / 6);
  expect((await lead.post('day-progress', { ...arrival, at })).status).toBe(200);
  expect(town.shifts.get(id ?? '')?.arrivedAt).toBe(at);

  const door = await atShow('tomas.r');
  // The result is the time stored in the ledger for this guest, not the one in the answer.
  const entered = async (guest: string | undefined, said: string) => {
    await door.post('door', { type: 'guest', guest, at: said });
    return town.participation.get(guestEntryOf(town, tonight, guest ?? '') ?? '')?.observedAt;
  };
  // A time in the past is kept as it was sent. One that lies an hour ahead is stored as no later
  // than now. Two different guests are used, so the first entry can't affect the second.
  expect(await entered(guests[1]?.id, at)).toBe(at);
  expect(Date.parse((await entered(guests[2]?.id, town.clock.stamp(hour))) ?? '')).toBeLessThan(town.clock.now() + 1);
});

test('the door lets a guest and a member in once, however often it is sent', async () => {
  const door = await atShow('tomas.r');
  const before = town.participation.size;
  const guest = { type: 'guest', guest: (await door.day()).guests[1]?.id };
  const isInAlready = async (at: string) => (await door.post('door', { ...guest, at })).body.already;
  const first = town.clock.stamp(-2);
  const later = town.clock.stamp(-1);
  // The second press repeats the time of the first and gets its answer again, "not in yet". The
  // third has a new time, counts as a new press and finds the guest inside.
  expect([await isInAlready(first), await isInAlready(first), await isInAlready(later)]).toEqual([false, false, true]);
  const account = sampleId('nadia.p');
  const { code } = issueCode(town, account);
  const member = { type: 'member', code, admission: 'cash', evidence: 'Paid $10', operationId: 'one' };
  for (const _ of [1, 2])
    expect((await door.post('door', member)).body).toEqual({ alreadyCheckedIn: false, creditStatus: 'accepted' });
  // A new `operationId` makes this a second use of the same code and not a repeat.
  expect((await door.post('door', { ...member, operationId: 'two' })).body.error).toContain('already used');
  // One entry for the guest and one for the member, despite six posts.
  expect(town.participation.size).toBe(before + 2);
  setAttendance(town, { account, show: tonight, active: false, by: sampleId('sol'), reason: 'Wrong person' });
  // A repeat reports the credit as it stands now, and not the "accepted" of the first answer.
  expect((await door.post('door', member)).body.creditStatus).toBe('reversed');

  // The wrong guest was marked as in, and then does come.
  const ticked = town.participation.get(guestEntryOf(town, tonight, guest.guest ?? '') ?? '') as Evidence;
  changeEvidence(town, ticked, { status: 'reversed' }, { action: 'correction_approved', reason: 'Wrong name' });
  expect((await door.day()).guests[1]?.admitted).toBe(false);
  // This press has no time, so it can't match an earlier one and be given that answer. The
  // reversed entry no longer counts as being in.
  expect((await door.post('door', guest)).body.already).toBe(false);
  expect((await door.day()).guests[1]?.admitted).toBe(true);
});
