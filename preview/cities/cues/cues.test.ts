/*
 * Exercises the cue sheet, the role checks and the printed packet through their routes, signed in
 * as different members of the crew. The tests share one sample town and run in order, so clock
 * changes, finished cues and an edited run of show carry over from one to the next. Most updates
 * are built from a sheet that was read earlier, which lets a test send them late, twice or after
 * the show has changed. The expected results are status codes, error texts and a fresh read of the
 * sheet.
 */
import { expect, test } from 'vitest';
import type { CueSheetView, OutagePacketView } from '../../../site/records/cue-records.ts';
import { staffDesk } from '../../../testing/staff-desk.ts';
import { changeProduction } from '../../production/productions.ts';
import { keptRunOfShow, setRunOfShow } from '../../production/run-of-show/run-of-show.ts';
import { hour } from '../../server/clock.ts';

const { town, tool } = staffDesk();
const tonight = 'low-tide-signal';
const sheetOf = (username: string, show = tonight) => tool<CueSheetView>(username, `/show/${show}/cues`);

const minute = hour / 60;

/**
 * The time and the operation id are fixed when the update is built, not when it is posted. Posting
 * the same object twice is therefore a repeat, while a second call makes a new operation.
 */
const queued = ({ revision, date, next }: CueSheetView, action: string, more = {}) => ({
  action,
  revision: String(revision),
  step: String(next?.index),
  date,
  operationId: crypto.randomUUID(),
  at: town.clock.stamp(),
  ...more,
});

test('updates that waited count once and for their own time, whatever else happened to the show', async () => {
  const { view, post } = await sheetOf('ines.k');
  const sheet = await view();
  const start = queued(sheet, 'start');
  const finish = queued(sheet, 'finish');
  // This is other work on the production. The updates built above stay valid, since the sheet's
  // revision depends on the ids of the rows alone.
  changeProduction(town, tonight, '', 'Other work');
  // The device is offline until long after the night.
  town.clock.set(town.clock.now() + 35 * hour);
  const later = await sheetOf('ines.k');
  // The repeats are answered with 200 like the first copies, so a device can clear its queue
  // without knowing what had arrived.
  for (const update of [start, start, finish, start, finish]) expect((await later.post(update)).status).toBe(200);
  const { cues, remaining } = await later.view();
  // The start time is the one in the update, although it was posted 35 hours later.
  expect(cues[Number(start.step)]).toMatchObject({ status: 'done', startedAt: start.at });
  expect(remaining).toBe(sheet.remaining - 1);
  town.clock.set();
  // The old sheet still names the finished step, but this update has a new operation id, so it is
  // not taken for a repeat and is refused.
  expect((await post(queued(sheet, 'start'))).body.error).toMatch(/was started already/);
});

test('the delay grows while the next cue is overdue, and starting it changes nothing about that', async () => {
  const { view, post } = await sheetOf('ines.k');
  // With the clock at 20:03:40, five minutes more gives 20:08:05: the seconds are cut off before
  // the minutes are added.
  const delayAfter = async (minutes: number) => {
    // Early in a minute, so that the minute does not change between two reads.
    town.clock.set((Math.floor(town.clock.now() / minute) + minutes) * minute + 5000);
    return (await view()).delay ?? 0;
  };
  const late = await delayAfter(60);
  expect(late).toBeGreaterThan(30);
  expect(await delayAfter(5)).toBe(late + 5);
  const sheet = await view();
  await post(queued(sheet, 'start'));
  // Before the start the delay came from the overdue next cue, now it comes from the late start of
  // the same cue, and both give the same number.
  expect(await delayAfter(0)).toBe(late + 5);
  // Finishing the cue leaves none running, which the next test relies on when it expects running
  // to be null.
  await post(queued(sheet, 'finish'));
  town.clock.set();
});

test('an update is refused when its step or its date means something else now', async () => {
  const { view, post } = await sheetOf('ines.k');
  const sheet = await view();
  expect((await post(queued(sheet, 'start', { date: '2020-01-01' }))).status).toBe(409);
  // Dropping the first row shifts the position of the others, so a step number from the old sheet
  // would name a different activity.
  setRunOfShow(town, tonight, '', keptRunOfShow(town, tonight).rows.slice(1));
  expect((await post(queued(sheet, 'start'))).body.error).toMatch(/run of show changed/);
  expect((await view()).running).toBeNull();
});

test('crew tick the checks of their own team, and only the lead runs cues', async () => {
  const { view, post } = await sheetOf('tomas.r');
  const sheet = await view();
  expect([sheet.canCue, ...new Set(sheet.checklist.map(({ team }) => team))]).toEqual([false, 'door']);
  const tick = async (key: string, action: string, revision: number) => (await post({ key, action, revision })).status;
  // The calls are awaited one after another. The second "done" still sends revision 0 and succeeds
  // because the check is already done; "reopen" with revision 0 fails because the first tick
  // raised it to 1.
  expect([
    (await post(queued(sheet, 'start'))).status,
    await tick('lead-exits', 'done', 0),
    await tick('door-aid', 'done', 0),
    await tick('door-aid', 'done', 0),
    await tick('door-aid', 'reopen', 0),
  ]).toEqual([403, 403, 200, 200, 409]);
  // Revision 1 shows that the repeated tick wrote nothing.
  const { checklist } = await (await sheetOf('ines.k')).view();
  expect(checklist.find(({ key }) => key === 'door-aid')).toMatchObject({ done: true, revision: 1 });
  expect(await (await sheetOf('ines.k', 'rust-carnival')).view()).toMatchObject({ live: false, canCue: false });
  expect((await (await sheetOf('juno.park')).read()).status).toBe(403);
});

test('the packet names guests only on request, and only for the door and the producers', async () => {
  const packetOf = (username: string) => tool<OutagePacketView>(username, `/show/${tonight}/packet`);
  const door = await packetOf('tomas.r');
  const sound = await packetOf('kit.a');
  expect((await door.view()).text).toMatch(/RUN OF SHOW\n(Next day · )?\d\d:\d\d/);
  expect((await door.view()).text).not.toContain('Takeda');
  expect((await door.view('?guests=1')).text).toMatch(/Ruth Nakamura · Promoter\n.*Takeda/);
  expect([(await sound.view()).canPrintGuests, (await sound.read('?guests=1')).status]).toEqual([false, 403]);
});
