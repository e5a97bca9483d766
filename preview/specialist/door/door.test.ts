/*
 * Runs the door through its HTTP calls against a sample town, and checks both the answers and the
 * records they leave behind. Each test signs workers in with doorAs, looks somebody up, and admits
 * them with the function that the lookup returns. That function keeps the lookup's operation id,
 * so calling it twice stands for a device that sends again, while a new lookup stands for a new
 * arrival. Many tests look people up first and then move the clock or the show, to imitate entries
 * that waited on a device.
 */
import { beforeEach, expect, test } from 'vitest';
import { dayAfter } from '../../../site/kit/time/show-days.ts';
import type { DoorRoster, DoorShowList, DoorVerdict, OpenedDoor } from '../../../site/records/door-records.ts';
import { visit } from '../../../testing/visits.ts';
import { issueCode } from '../../book/participation/checkin-codes.ts';
import { tallyOf } from '../../money/night/tally.ts';
import { guestsAtDoor } from '../../operations/day/door.ts';
import { progressOf } from '../../operations/day/progress.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { createApp } from '../../server/app.ts';
import { hour } from '../../server/clock.ts';
import { keyOf } from '../../server/http.ts';
import { openTown, type Town } from '../../server/town.ts';
import { recordEdit } from '../../shows/show-edits.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { uncoveredRoles } from '../../staffing/shifts/views.ts';

/**
 * Opened anew before each test, so entries, clock changes and edits do not carry over.
 */
let town: Town;
beforeEach(() => {
  town = openTown();
});

const tonight = 'low-tide-signal';
const juno = sampleId('juno.park');
/**
 * A complete and acceptable set of answers for a paid entry. Tests change single fields to see
 * which ones are refused.
 */
const terms = {
  admission: 'paid',
  evidence: 'Seen',
  verifiedIdentity: true,
  confirmedAdmission: true,
  moneyCollected: false,
};
/**
 * Imported tickets are kept in the same collection, so the type is needed to count entries alone.
 */
const entries = () =>
  [...town.participation.values()].filter(({ show, type }) => show === tonight && type === 'verified_entry');

/**
 * The opening is returned even if it was refused, so that a test can check its status. The token
 * from it goes with each later call.
 */
const doorAs = async (username: string) => {
  const { call } = await visit(createApp(town), username);
  const opened = await call<OpenedDoor>('POST', '/workspace/door/open', { eventId: tonight, confirmed: true });
  const { contextToken } = opened.body;
  const post = <Answer = DoorVerdict>(action: string, sent: object) =>
    call<Answer>('POST', `/workspace/door/${action}`, { contextToken, ...sent });
  const look = async (kind: string, value: string) => {
    // One id serves the lookup and the admissions that follow from it.
    const asked = { kind, value, operationId: crypto.randomUUID() };
    const admit = (more = {}) => post('admit', { ...asked, ...terms, ...more });
    return { ...(await post('lookup', asked)).body, admit };
  };
  return { call, opened, post, look };
};

test('a door opens to its crew on the night, and its token serves nobody else', async () => {
  const worker = await doorAs('tomas.r');
  const colleague = await doorAs('lena.w');
  const admin = await doorAs('sol');
  const shows = async ({ call }: typeof admin) => (await call<DoorShowList>('GET', '/workspace/door')).body.shows;
  expect(await shows(worker)).toContainEqual(expect.objectContaining({ id: tonight, open: true, assigned: true }));
  const reasons = Object.fromEntries((await shows(admin)).map(({ id, reason }) => [id, reason]));
  expect(reasons).toMatchObject({ 'rust-carnival': 'Not show day', 'last-warm-night': 'Door window ended' });
  // The show is missing from the list altogether, rather than listed with a reason for being
  // closed.
  expect(reasons).not.toHaveProperty('surprise-party-for-gerald');
  expect((await admin.post('open', { eventId: 'rust-carnival', confirmed: true })).status).toBe(409);
  expect((await doorAs('juno.park')).opened.status).toBe(403);
  // The worker's opening is spread over the colleague's own token and replaces it, so this tries a
  // token that was given to somebody else.
  expect((await colleague.post('show-overview', worker.opened.body)).status).toBe(403);
  // The list is emptied in place after the door was opened: a token that was good a moment ago
  // must stop working with the permission.
  town.accounts.get(sampleId('tomas.r'))?.permissions.splice(0);
  expect((await worker.post('roster', { confirmed: true })).status).toBe(403);
});

test('each way of looking up reaches its verdicts, and lets nobody in', async () => {
  const { look } = await doorAs('tomas.r');
  const before = entries().length;
  // A second code is issued to the same member right after this one. The first is then expected to
  // count as expired, although the clock has not moved.
  const stale = issueCode(town, juno).code;
  const elsewhere = issueCode(town, juno, 'basement-weather').code;
  // The pairs cover near misses: capitals in a ticket number, a part of a handle, a doubled space
  // in a name, a single first name and a walk-up without any name.
  const cases = [
    ['code', stale, 'expired'],
    ['code', elsewhere, 'wrong_event'],
    ['code', 'nonsense', 'needs_review'],
    ['member', '@juno.park', 'valid'],
    ['member', 'juno', 'needs_review'],
    ['ticket', 'IT_7001', 'valid'],
    ['ticket', 'it_7003', 'needs_review'],
    ['ticket', 'it_8101', 'wrong_event'],
    ['guest', 'wen  takeda', 'valid'],
    ['guest', 'Odile', 'already_admitted'],
    ['walkup', '', 'valid'],
  ] as const;
  // The value is compared along with the status so that a failure shows which lookup went wrong.
  for (const [kind, value, status] of cases) expect([value, (await look(kind, value)).status]).toEqual([value, status]);
  expect(entries()).toHaveLength(before);
});

test('guests and the holders of a benefit who share a name are told apart', async () => {
  // Two members get the first name of a listed guest. The first still holds a usable benefit and
  // the second has come in already.
  for (const username of ['mara.voss', 'omar.b'])
    Object.assign(town.profiles.get(sampleId(username)) ?? {}, { display_name: 'Wen Voss' });
  const { look } = await doorAs('tomas.r');
  const { choices = [] } = await look('guest', 'Wen');
  expect(choices.map(({ name }) => name)).toEqual([
    'Wen Takeda · Paper Lanterns',
    'Wen Voss · @mara.voss',
    'Wen Voss · @omar.b',
  ]);
  // Each id from the choices is looked up again in the same way, as a worker's tap would do, and
  // must now lead to one person.
  const answers = await Promise.all(choices.map(({ id }) => look('guest', id)));
  expect(answers).toMatchObject([
    { status: 'valid', admission: 'guest' },
    { status: 'valid', admission: 'voucher', person: { username: 'mara.voss' } },
    { status: 'already_admitted' },
  ]);
});

test('a seat, a guest and a member each come in once, at whichever door', async () => {
  const one = await doorAs('tomas.r');
  const other = await doorAs('lena.w');
  // This ticket has several seats, so its number alone gives choices. The first is used here, and
  // for the shared surname below the second.
  const [seat] = (await one.look('ticket', 'it_7002')).choices ?? [];
  const [, guest] = (await one.look('guest', 'Nakamura')).choices ?? [];
  const before = entries().length;
  for (const [kind, value] of [
    ['ticket', seat?.id],
    ['guest', guest?.id],
    ['member', 'juno.park'],
  ] as [string, string][]) {
    // Both doors look the person up before either admits, so both hold a valid verdict and only
    // the admission itself can stop the second entry.
    const here = await one.look(kind, value);
    const there = await other.look(kind, value);
    // The repeated call at the first door has the same operation and gets its first answer back.
    // The other door has its own operation and learns that the entry exists.
    const answers = [await here.admit(), await here.admit(), await there.admit()];
    expect(answers.map(({ body }) => body.status)).toEqual(['admitted', 'admitted', 'already_admitted']);
    // The same operation with a different admission is a conflict, not a repetition, and must not
    // change what was recorded.
    expect((await here.admit({ admission: 'comp' })).status).toBe(409);
  }
  // Twelve admission calls leave three entries: one for the seat, one for the guest and one for
  // the member.
  expect(entries()).toHaveLength(before + 3);
  expect(town.attendance.has(keyOf(juno, tonight))).toBe(true);
  expect(guestsAtDoor(town, tonight).find(({ id }) => id === guest?.id)?.admitted).toBe(true);
  const { entries: roster } = (await one.post<DoorRoster>('roster', { confirmed: true })).body;
  // Only the seat that was chosen is marked. The other seat of the same ticket remains free.
  expect(roster.filter(({ kind }) => kind === 'ticket').map(({ admitted }) => admitted)).toEqual([false, true, false]);
});

test('whoever came in on a night that was broken off comes in again once the show has moved', async () => {
  const arrivals = [
    ['ticket', 'it_7001'],
    ['guest', 'Wen Takeda'],
    ['member', 'juno.park'],
  ] as const;
  const before = await doorAs('tomas.r');
  // This guest is looked up before the move and admitted after it, to show that an old verdict
  // does not carry over to the new date.
  const waited = await (await doorAs('lena.w')).look('guest', 'Ruth');
  for (const [kind, value] of arrivals) await (await before.look(kind, value)).admit();
  const show = town.shows.get(tonight) as ShowRecord;
  // Moving the show by a week ends the night that had begun. The clock follows further down, so
  // that the door can open on the new day.
  recordEdit(town, show, { ...show, date: dayAfter(show.date, 7) });
  expect((await waited.admit()).body.status).toBe('needs_review');
  town.clock.set(town.clock.now() + 7 * 24 * hour);
  // The count inside, the progress of the day and the cover of the shifts start again, although
  // the earlier entries were made under the same show.
  expect(tallyOf(town, tonight).inside).toBe(0);
  expect(progressOf(town, tonight)).toEqual([]);
  expect(uncoveredRoles(town, tonight)).toContain('sound');
  const { look } = await doorAs('tomas.r');
  // The three who were in before and the one who waited each come in on the new night, and a
  // second lookup finds them on record. That makes the four inside at the end.
  for (const [kind, value] of [...arrivals, ['guest', 'Ruth']] as const) {
    const answers = [await (await look(kind, value)).admit(), await (await look(kind, value)).admit()];
    expect(answers.map(({ body }) => body.status)).toEqual(['admitted', 'already_admitted']);
  }
  expect(tallyOf(town, tonight).inside).toBe(4);
});

test('a walk-up whose answer was lost is told as on record, and somebody else of that name can come in', async () => {
  const { look } = await doorAs('tomas.r');
  expect(await look('walkup', 'Sam, green hat')).not.toHaveProperty('admittedAt');
  const { admittedAt } = (await (await look('walkup', 'Sam, green hat')).admit()).body;
  // A new lookup has a new operation, as when the first answer never arrived. It warns with the
  // earlier time but stays valid, because two people may give the same description.
  const again = await look('walkup', 'Sam, green hat');
  expect(again).toMatchObject({ status: 'valid', admittedAt, message: expect.stringContaining('already recorded') });
  expect((await again.admit()).body.status).toBe('admitted');
});

test('a refused admission writes nothing and leaves its operation free', async () => {
  // One admit function serves the whole test, so the refused attempts and the accepted one share
  // an operation id.
  const { admit } = await (await doorAs('tomas.r')).look('member', 'juno.park');
  const before = entries().length;
  // In turn: an admission this worker may not give, a voucher without a reservation, a missing
  // confirmation, an amount that is no number, and a checkbox text where true or false is needed.
  for (const [wrong, status] of [
    [{ admission: 'exception' }, 403],
    [{ admission: 'voucher' }, 400],
    [{ confirmedAdmission: false }, 400],
    [{ moneyCollected: true, amount: 'ten' }, 400],
    [{ moneyCollected: 'on', amount: '10' }, 400],
  ] as const)
    expect((await admit(wrong)).status).toBe(status);
  // A changed member is a verdict in a normal answer, not an error status, and it too leaves no
  // entry.
  expect((await admit({ expectedMemberId: sampleId('cass.t') })).body.status).toBe('needs_review');
  expect(entries()).toHaveLength(before);
  // Accepted under the id that was refused before. The amount is kept as 1250 cents and also
  // written into the evidence.
  expect((await admit({ admission: 'cash', amount: '12.50' })).body.status).toBe('admitted');
  expect([...town.doorEntries.values()].at(-1)?.cash).toBe(1250);
  expect(entries().at(-1)?.evidence).toBe('Seen\nCash collected: $12.50');
});

test('a voucher is used by its holder, also without their guest', async () => {
  // The reservation must allow a guest, since coming without one is the point of this test.
  const held = [...town.reservations.values()].find(
    ({ show, state, guests }) => show === tonight && state === 'confirmed' && guests,
  );
  const found = await (await doorAs('tomas.r')).look('benefit', `kx:benefit:${held?.id}`);
  expect(found).toMatchObject({ status: 'valid', admission: 'voucher', entitlement: { guests: 1 } });
  // Fewer guests than the benefit allows are accepted, and the reservation is used up all the
  // same.
  expect((await found.admit({ admission: 'voucher', benefitGuests: '0' })).body.status).toBe('admitted');
  expect(held?.state).toBe('redeemed');
});

test('an entry that waited keeps its verified code; one that comes after closing waits for review', async () => {
  const { look, opened } = await doorAs('tomas.r');
  // Looked up while the code is valid. A quarter of an hour later its entry must still be
  // accepted, because the lookup was remembered under its operation.
  const scanned = await look('code', issueCode(town, juno).code);
  const late = await look('member', 'cass.t');
  const at = town.clock.stamp();
  town.clock.set(town.clock.now() + hour / 4);
  // Sent again after a lost answer, the entry keeps the time of its first try.
  for (const again of [at, town.clock.stamp()])
    expect((await scanned.admit({ at: again })).body).toMatchObject({ status: 'admitted', admittedAt: at });
  // One second after the door closes, a new lookup is refused as expired, but an entry from an
  // earlier lookup is still taken in for review.
  town.clock.set(Date.parse(opened.body.event.closeAt) + 1000);
  const before = entries().length;
  expect((await look('walkup', '')).status).toBe('expired');
  expect([(await late.admit()).body.status, (await late.admit()).body.status]).toEqual([
    'needs_review',
    'needs_review',
  ]);
  // Sending it twice leaves one record, and while it waits for review it does not count as
  // attendance.
  expect(entries().slice(before)).toMatchObject([{ status: 'needs_review', account: sampleId('cass.t') }]);
  expect(town.attendance.has(keyOf(sampleId('cass.t'), tonight))).toBe(false);
});

test('entries sent after closing are kept once each, with their seat and their place on the guest list', async () => {
  const { look, opened } = await doorAs('tomas.r');
  // Each arrival is looked up twice, giving two operations for the same person or seat, as when
  // two devices both kept it.
  const waited = [
    await look('ticket', 'it_7001'),
    await look('ticket', 'it_7001'),
    await look('guest', 'Wen Takeda'),
    await look('guest', 'Wen Takeda'),
    await look('member', 'cass.t'),
    await look('member', 'cass.t'),
  ];
  town.clock.set(Date.parse(opened.body.event.closeAt) + 1000);
  const before = entries().length;
  for (const { admit } of waited) await admit();
  // The lengths must match as well, so six calls may leave only three entries. The empty object
  // stands for the guest, whose entry has neither a seat nor an account to compare.
  expect(entries().slice(before)).toMatchObject([
    { seat: expect.stringContaining('it_7001') },
    {},
    { account: sampleId('cass.t') },
  ]);
});

test.each(['benefit', 'member'])('a voucher found as %s and sent after closing is used, once', async (kind) => {
  const held = [...town.reservations.values()].find(
    ({ show, state, guests }) => show === tonight && state === 'confirmed' && guests,
  );
  const { look, opened } = await doorAs('tomas.r');
  // By handle, the lookup has to find the member's reservation itself; by id, it is given.
  const value = (kind === 'member' ? town.accounts.get(held?.account ?? '')?.username : held?.id) ?? '';
  const waited = [await look(kind, value), await look(kind, value)];
  town.clock.set(Date.parse(opened.body.event.closeAt) + hour);
  const before = entries().length;
  // The second call comes from another lookup of the same voucher and must add neither an entry
  // nor a second use.
  for (const { admit } of waited) await admit({ admission: 'voucher', benefitGuests: '1' });
  expect(entries().slice(before)).toMatchObject([{ status: 'needs_review', admission: 'voucher', guests: 1 }]);
  // The voucher is used up even though its entry still waits for review, so it cannot be used
  // again in the meantime.
  expect(held).toMatchObject({ state: 'redeemed', allocated: true });
});
