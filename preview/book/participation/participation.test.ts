/*
 * Checks who ends up with credit when codes, reports, corrections and ticket imports reach the
 * ledger, partly through the routes of the app and partly by direct calls. All tests share one
 * town and one app, and nothing is cleared between them, so a later test meets the records that an
 * earlier one left. The two tests that move the clock set it back before they compare results, so
 * a failed comparison does not leave the others at the wrong time.
 */
import { expect, test } from 'vitest';
import { newActivity } from '../../../site/production/shared/run-of-show-rows.ts';
import type { JournalView } from '../../../site/records/journal-records.ts';
import type { CheckinCode, ParticipationList, ProviderImport } from '../../../site/records/participation-records.ts';
import type { Made } from '../../../site/records/plain-answers.ts';
import type { RunOfShowRow } from '../../../site/records/run-of-show-records.ts';
import { visit } from '../../../testing/visits.ts';
import { setRunOfShow } from '../../production/run-of-show/run-of-show.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { createApp } from '../../server/app.ts';
import { hour } from '../../server/clock.ts';
import { keyOf, ownedBy } from '../../server/http.ts';
import { openTown } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { admit } from './admit.ts';
import { isCheckinOpen } from './checkin-codes.ts';
import { setAttendance } from './ledger.ts';

const town = openTown();
const app = createApp(town);
const as = async (username: string) => (await visit(app, username)).call;
const show = 'low-tide-signal';
/**
 * Reads the derived attendance, not the records, so it also proves that the ledger carried a
 * change through.
 */
const attended = (username: string, at = show) => town.attendance.has(keyOf(sampleId(username), at));

test('a code admits once, at its own show and in its time; a re-entry adds nothing', async () => {
  const theo = await as('theo.l');
  const juno = await as('juno.park');
  const fresh = async () => (await theo<CheckinCode>('POST', '/checkin-code', { eventId: show })).body;
  // Calls `admit` directly, as the door would, so a refusal arrives as a thrown error rather than
  // a status.
  const door = ({ code }: CheckinCode, at = show) => admit(town, { show: at, code, admission: 'cash' });
  const replaced = await fresh();
  const good = await fresh();
  // Asking for the second code ended the first, although nobody had used it.
  expect(() => door(replaced)).toThrow(/expired/);
  // The refusal at the wrong show must not use the code up, because the next line admits with the
  // same one.
  expect(() => door(good, 'exit-sign')).toThrow(/another show/);
  expect(door(good).stickers).toEqual(expect.arrayContaining([`show-${show}`, 'attendance-iron']));
  expect(() => door(good)).toThrow(/already used/);
  // The receipt is real but belongs to another member, so it is answered as if it did not exist.
  expect((await juno('GET', `/checkin-status?receipt=${good.receipt}`)).status).toBe(404);
  // A new code for a member who is already in is accepted, but brings no stickers. The count at
  // the end shows that it added no record either.
  const again = await fresh();
  expect(door(again)).toMatchObject({ alreadyCheckedIn: true, stickers: [] });
  expect((await theo('GET', `/checkin-status?receipt=${again.receipt}`)).body).toMatchObject({
    verified: true,
    alreadyCheckedIn: true,
  });
  expect(ownedBy(town.participation, sampleId('theo.l'))).toHaveLength(1);
});

// An end of 02:00 comes before the start at 21:00, so it means March 6: 01:30 is still open and
// 02:30 is not. Without an end, the door is open at 03:30 and closed at 04:30. The last row is the
// evening before the show.
test.each([
  ['2027-03-05T23:00', '02:00', true],
  ['2027-03-06T01:30', '02:00', true],
  ['2027-03-06T02:30', '02:00', false],
  ['2027-03-06T03:30', '', true],
  ['2027-03-06T04:30', '', false],
  ['2027-03-04T23:00', '', false],
])('at %s the door of a show on March 5 that ends at “%s” is open: %s', (at, endTime, isOpen) => {
  // The changed id keeps any planned sets of the real show out of the answer, so only the listed
  // times count.
  const night = {
    ...town.shows.get(show),
    id: 'no-sets-yet',
    date: '2027-03-05',
    showTime: '21:00',
    time: '',
    endTime,
  };
  town.clock.set(Date.parse(`${at}-08:00`));
  const answer = isCheckinOpen(town, night as Parameters<typeof isCheckinOpen>[1]);
  town.clock.set();
  expect(answer).toBe(isOpen);
});

test('a last set that slips past the listed end keeps the door open', () => {
  // Keeps the id of the show, unlike the test above, so that the sets planned below are found.
  const night = {
    ...town.shows.get('low-tide-signal'),
    date: '2027-03-05',
    showTime: '21:00',
    time: '',
    endTime: '23:30',
  };
  const isOpen = () => isCheckinOpen(town, night as ShowRecord);
  const set = { ...newActivity, time: '23:10', end: '23:55' };
  const plan = (value: RunOfShowRow) => setRunOfShow(town, 'low-tide-signal', '', [{ id: 'last', value }]);
  // At 00:20 the listed end of 23:30 is long past. A set that ends at 23:55 does not hold the door
  // open, but one that ends at 00:35 does.
  town.clock.set(Date.parse('2027-03-06T00:20-08:00'));
  plan(set);
  // Must be read before the second plan, which changes the same row.
  const before = isOpen();
  plan({ ...set, time: '23:50', end: '00:35' });
  const after = isOpen();
  town.clock.set();
  expect([before, after]).toEqual([false, true]);
});

test('a reversal keeps the sticker and makes the journal note private, and both come back', async () => {
  const juno = await as('juno.park');
  const account = sampleId('juno.park');
  // Needs a memory with a note, from a show that the member attended. Without one, `night` would
  // be empty, `setAttendance` would find nothing to change and the first expectation would fail.
  const memory = ownedBy(town.memories, account).find((one) => attended('juno.park', one.show) && one.note);
  const night = memory?.show ?? '';
  // Switches the attendance and returns three facts: whether the memory is in the journal, whether
  // it is among the private notes, and whether the sticker is marked as reversed.
  const stands = async (active: boolean) => {
    expect(setAttendance(town, { account, show: night, active, by: sampleId('gus.m'), reason: 'Checked.' })).toBe(true);
    const { entries, privateNotes = [] } = (await juno<JournalView>('GET', '/show-journal')).body;
    const has = (list: JournalView['entries']) => list.some(({ id }) => id === memory?.id);
    return [has(entries), has(privateNotes), town.awards.get(keyOf(account, `show-${night}`))?.reversed];
  };
  // The third value is `true`, not undefined, so the award is still there and only marked.
  expect(await stands(false)).toEqual([false, true, true]);
  expect(await stands(true)).toEqual([true, false, false]);
});

test('a report becomes credit only by another reviewer’s approval, and is nobody else’s to read', async () => {
  const gus = await as('gus.m');
  const sol = await as('sol');
  const juno = await as('juno.park');
  const { id } = (
    await gus<Made>('POST', '/participation/report', { type: 'self_reported', eventId: show, evidence: 'There.' })
  ).body;
  // Serves twice with revision 1. A proposal does not raise the revision of the record, so the
  // second attempt gets past that check and fails because a request is already waiting.
  const wish = { revision: 1, type: 'verified_entry', status: 'accepted', reason: 'Paid.', evidence: 'Stamp.' };
  const review = `/participation/review/${(await gus<Made>('POST', `/participation/${id}/propose`, wish)).body.id}`;
  const approval = { revision: 1, decision: 'approve', result: 'Yes.' };
  expect((await gus('POST', `/participation/${id}/propose`, wish)).body.error).toMatch(/already awaiting/);
  for (const address of [`/participation/${id}`, review]) expect((await juno('GET', address)).status).toBe(404);
  expect((await juno('GET', '/participation/staff')).status).toBe(403);
  // This member is a reviewer, as the import test below relies on, but the credit would be their
  // own.
  expect((await gus('POST', review, approval)).status).toBe(403);
  expect(attended('gus.m')).toBe(false);
  await sol('POST', review, approval);
  expect(attended('gus.m')).toBe(true);
  // The same approval again meets a request that is no longer pending.
  expect((await sol('POST', review, approval)).status).toBe(409);

  const seen = async (who: typeof gus, revision: number) =>
    (await who('POST', `/participation/${id}/seen`, { revision })).body.unread;
  // The reviewer's look does not mark the record as read for its owner, and neither does the
  // owner's own look at revision 1, as the approval raised it to 2. Only the third call clears it.
  await seen(sol, 2);
  expect([await seen(gus, 1), await seen(gus, 2)]).toEqual([1, 0]);

  // Type and status already match the record, so the owner is the only difference. `personId`
  // counts because the record is a verified entry by now and a reviewer sends it. The same
  // reviewer may also approve, as neither side is their own credit.
  const transfer = { ...wish, revision: 2, personId: sampleId('quill') };
  await sol(
    'POST',
    `/participation/review/${(await sol<Made>('POST', `/participation/${id}/propose`, transfer)).body.id}`,
    approval,
  );
  expect([attended('gus.m'), attended('quill')]).toEqual([false, true]);
  // The new owner must not read the reason and evidence that came from the former one.
  expect(JSON.stringify(await (await as('quill'))('GET', `/participation/${id}`))).not.toMatch(/Paid\.|There\./);
});

test('a ticket report credits attendees and never buyers, counts no seat twice, and yields to staff', async () => {
  const gus = await as('gus.m');
  const eventId = 'coat-check-blues';
  const seat = (ticketId: string, admitted: boolean, more = {}) => ({
    ticketId,
    admitted,
    orderState: 'valid',
    identityEvidence: 'Seen.',
    ...more,
  });
  // Seat 1 is an admission with an attendee and a different buyer. Seat 2 was bought but not used.
  // Seat 3 was refunded, with no times to tell whether that came after the admission. Seat 4 was
  // scanned a day before its refund, so the admission stands, without a name.
  const rows = [
    seat('1', true, { personId: sampleId('booker'), buyerId: sampleId('harriet') }),
    seat('2', false, { personId: sampleId('ida.g'), purchaseConfirmed: true }),
    seat('3', true, { personId: sampleId('ruth.n'), orderState: 'refunded' }),
    seat('4', true, { orderState: 'refunded', scanAt: '2020-01-01T20:00Z', refundAt: '2020-01-02T09:00Z' }),
  ];
  const about = {
    eventId,
    externalEventId: 'ev_1',
    eventMappingConfirmed: true,
    report: 'Box office',
    exportedAt: town.clock.stamp(-hour),
  };
  const preview = (sent = rows) => gus<Made>('POST', '/participation/provider/preview', { ...about, rows: sent });
  const read = async (id: string) => (await gus<ProviderImport>('GET', `/participation/provider/${id}`)).body;
  const apply = ({ id, revision }: ProviderImport) =>
    gus('POST', `/participation/provider/${id}/apply`, { revision, confirmed: true });
  const total = async () =>
    (await gus<ParticipationList>('GET', `/participation/staff?eventId=${eventId}`)).body.admissionSummary?.total ?? 0;

  // Neither row names a seat, so both become seat `1` of the same ticket.
  expect((await preview([seat('1', true), seat('1', true)])).body.error).toMatch(/Row 2 repeats/);
  expect((await preview([seat('1', true, { scanAt: '2020-01-01 20:00' })])).body.error).toMatch(/time zone/);
  // The samples may already hold admissions for this show, so later totals are compared with this
  // one.
  const before = await total();
  const first = await read((await preview()).body.id);
  expect(first.result).toEqual({ purchases: 1, admissions: 2, needsReview: 1, protected: 0 });
  expect(await total()).toBe(before);
  // Counts the open notices that lead to the first import: one after the preview, none once it is
  // applied.
  const waysBack = () =>
    [...town.notices.values()].filter(({ href, dismissed }) => href.endsWith(first.id) && !dismissed).length;
  expect(waysBack()).toBe(1);
  await apply(first);
  expect(waysBack()).toBe(0);
  expect(['booker', 'harriet', 'ida.g', 'ruth.n'].map((one) => attended(one, eventId))).toEqual([
    true,
    false,
    false,
    false,
  ]);

  // The same report again finds its seats in the ledger and has nothing to add.
  const second = await read((await preview()).body.id);
  expect(second.result).toMatchObject({ purchases: 0, admissions: 0 });
  // Staff now decide about the record of seat 1. That turns its decision into a protected one, so
  // the revision in `second` is out of date and applying it gives 409.
  setAttendance(town, {
    account: sampleId('booker'),
    show: eventId,
    active: false,
    by: sampleId('sol'),
    reason: 'Wrong.',
  });
  expect((await apply(second)).status).toBe(409);
  // Reading the import again brings the revision that fits the new decisions, and the reversed
  // entry stays reversed.
  expect((await apply(await read(second.id))).body).toMatchObject({ status: 'applied', result: { protected: 1 } });
  // The first import added two admissions, staff reversed one, and the second import added none,
  // which leaves one more than before.
  expect(await total()).toBe(before + 1);
});
