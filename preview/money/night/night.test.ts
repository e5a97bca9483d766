/*
 * Exercises the door tally, the cash worksheet and the incidents of a show through the app's
 * routes, with a newly opened town for each test. Requests are sent as a named user, and the
 * status codes and the views read back are checked. Some steps change the town directly instead,
 * such as admitting a person or raising the door sales. Within a test the steps build on each
 * other: later lines count on the revisions, entries and signatures that earlier ones left.
 */
import { beforeEach, expect, test } from 'vitest';
import type { CashSettlement, DoorTally, ShowIncidents } from '../../../site/records/night-records.ts';
import { visit } from '../../../testing/visits.ts';
import { admit } from '../../book/participation/admit.ts';
import { reliabilityOf } from '../../booking/band-figures.ts';
import { sampleOn } from '../../cities/sample-work.ts';
import { admitGuest, guestsAtDoor } from '../../operations/day/door.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { createApp } from '../../server/app.ts';
import { openTown, type Town } from '../../server/town.ts';
import { salesOf } from '../sales.ts';

let town: Town;
beforeEach(() => {
  town = openTown();
});

const tonight = 'low-tide-signal';
/**
 * This show has sales totals, without which a worksheet cannot be prepared.
 */
const yesterday = 'coat-check-blues';

/**
 * Each visitor gets an own app around the same `town`, so what one posts the others can read.
 * `post` gives just the status.
 */
const tabAs = async <View>(username: string, show: string, tab: string) => {
  const { call } = await visit(createApp(town), username);
  const address = `/workspace/staff/show/${show}/${tab}`;
  return {
    read: async () => (await call<View>('GET', address)).body,
    post: async (sent: object) => (await call('POST', address, sent)).status,
  };
};

test('the tally counts verified entries and logged ones, each once', async () => {
  const door = await tabAs<DoorTally>('tomas.r', tonight, 'door-tally');
  const before = await door.read();
  // The count goes as text, as from a form. Each call gets a new operation id unless the test
  // passes one to repeat.
  const log = (kind: string, count: number, operationId: string = crypto.randomUUID()) =>
    door.post({ action: 'record', kind, count: `${count}`, note: 'Clicker', operationId });
  admit(town, { show: tonight, account: sampleId('juno.park'), admission: 'cash' });
  admitGuest(
    sampleOn(town, 'tomas.r', tonight),
    guestsAtDoor(town, tonight).find(({ admitted }) => !admitted)?.id ?? '',
  );
  // The second post repeats the operation id: it succeeds too, but adds nothing to the tally.
  expect([await log('cash', 3, 'one'), await log('cash', 3, 'one')]).toEqual([200, 200]);
  // Refused are more exits than people inside, more re-entries than people outside, and a count of
  // zero.
  expect([await log('exit', 999), await log('reentry', 999), await log('cash', 0), await log('exit', 2)]).toEqual([
    400, 400, 400, 200,
  ]);
  // Five came in: one cash admission, one guest and three logged for cash. Two left, so three more
  // are inside.
  const { cash = 0, guest = 0 } = before.counts;
  expect(await door.read()).toMatchObject({
    admissions: before.admissions + 5,
    inside: before.inside + 3,
    counts: { cash: cash + 4, guest: guest + 1 },
  });

  const lead = await tabAs<DoorTally>('ines.k', tonight, 'door-tally');
  const capacity = { action: 'capacity', revision: before.configRevision, capacity: '1' };
  // Door staff may not set the capacity. The lead's second try fails because it still names the
  // old capacity as its revision.
  expect([await door.post(capacity), await lead.post(capacity), await lead.post(capacity)]).toEqual([403, 200, 409]);
  // With a capacity of 1 the remainder drops below zero, and it is reported that way.
  expect((await door.read()).remaining).toBe(1 - before.inside - 3);
  const early = await tabAs('ines.k', 'exit-sign', 'door-tally');
  expect(await early.post({ action: 'record', kind: 'cash', count: '1', note: 'x', operationId: 'two' })).toBe(409);
});

test('a worksheet is signed by a second person, for inputs that have not changed', async () => {
  const sheet = (username: string) => tabAs<CashSettlement>(username, yesterday, 'settlement');
  const lead = await sheet('rafa.d');
  const sol = await sheet('sol');
  const noor = await sheet('noor.h');
  // Reads the revision anew for each post, so no refusal below comes from an outdated one.
  const send = async (who: typeof sol, sent: object) =>
    who.post({ revision: (await sol.read()).record?.revision, ...sent });
  // 600.05 less 100 and 500.10 leaves 5 cents short, so signing needs a note.
  const count = { action: 'prepare', opening: '100', counted: '600.05', expected: '500.10' };
  const sign = { action: 'sign', note: 'A nickel.' };
  // Raises the door receipts by one cent in the stored sales, which makes a prepared worksheet
  // stale.
  const moreAtTheDoor = () =>
    Object.assign(salesOf(town, yesterday) ?? {}, { door: (salesOf(town, yesterday)?.door ?? 0) + 1 });

  expect(await send(sol, count)).toBe(200);
  // In turn: the preparer, somebody who is no administrator, and an administrator without a note
  // for the difference.
  expect([await send(sol, sign), await send(lead, sign), await send(noor, { action: 'sign' })]).toEqual([
    403, 403, 400,
  ]);
  moreAtTheDoor();
  expect([(await noor.read()).stale, await send(noor, sign)]).toEqual([true, 409]);
  // Preparing again takes in the new receipts, so the same signature now succeeds.
  expect([await send(lead, count), await send(noor, sign)]).toEqual([200, 200]);
  expect(await lead.read()).toMatchObject({ record: { data: { status: 'signed', difference: -5 } }, changes: [] });
  moreAtTheDoor();
  expect((await lead.read()).changes[0]).toEqual({
    label: 'Door receipts',
    before: 38_401,
    after: 38_402,
    money: true,
  });
  expect(await (await sheet('ines.k')).post(count)).toBe(403);
});

test('a restricted incident stays with administrators and the lead', async () => {
  const log = (username: string) => tabAs<ShowIncidents>(username, tonight, 'incidents');
  const door = await log('tomas.r');
  const colleague = await log('lena.w');
  const lead = await log('ines.k');
  const report = { category: 'safety', day: town.clock.day(-1), time: '21:00' };
  await door.post({ ...report, title: 'Loose cable' });
  await door.post({ ...report, title: 'Private matter', sensitive: true });
  const titles = async ({ read }: typeof door) => (await read()).records.map(({ data }) => data.title);
  // The reporter does not see the restricted incident either, although it came from the same
  // account.
  expect([await titles(door), await titles(colleague)]).toEqual([['Loose cable'], []]);
  expect(JSON.stringify([...town.notices.values()])).not.toContain('Private matter');

  // The latest report comes first in the list, so the restricted one is taken first.
  const [restricted, plain] = (await lead.read()).records.map(({ id, revision }) => ({ id, revision }));
  const handOver = { status: 'assigned', assignee: sampleId('lena.w') };
  expect(await door.post({ ...plain, ...handOver })).toBe(403);
  expect([await lead.post({ ...restricted, ...handOver }), await lead.post({ ...plain, ...handOver })]).toEqual([
    400, 200,
  ]);
  expect(await titles(colleague)).toEqual(['Loose cable']);
  // The answer is 404 rather than 403, so it does not reveal that the incident exists.
  expect(await colleague.post({ ...restricted, status: 'open' })).toBe(404);
});

test('an incident counts for a band at once, and for staff after the review of Operations', async () => {
  const lead = await tabAs<ShowIncidents>('rafa.d', yesterday, 'incidents');
  const operations = await tabAs<ShowIncidents>('ines.k', yesterday, 'incidents');
  const bandId = (await lead.read()).bands[0]?.id ?? '';
  const penalty = () => reliabilityOf(town, bandId, 1).penalty;
  const before = penalty();
  const report = { category: 'artist', day: town.clock.day(), time: '1:00', title: 'Late', bandId };
  expect(await lead.post(report)).toBe(400);
  await lead.post({ ...report, impact: 'high', staffId: sampleId('rafa.d'), staffScoreApproved: true });
  expect(penalty()).toBe(before + 1);

  const [{ id, data } = {}] = (await lead.read()).records;
  // The approval sent along with the lead's report was not stored.
  expect(data?.staffScoreApproved).toBe(false);
  expect(await lead.post({ id, revision: 1, staffScoreApproved: true })).toBe(403);
  expect(await operations.post({ id, revision: 1, staffScoreApproved: true, scoreVoided: true })).toBe(200);
  expect(await lead.post({ id, revision: 2, status: 'resolved', followup: 'Talked.' })).toBe(200);
  // Voiding the score takes the penalty back, and the approval outlasts the lead's later update.
  expect([penalty(), (await lead.read()).records[0]?.data.staffScoreApproved]).toEqual([before, true]);
});
