/*
 * Runs staffing requests through the app against an in-memory town and checks both the answers and
 * the stored records. A fresh town is opened before each test, and the helpers read that one
 * shared variable, so they work only inside a test. `as` gives a visitor whose calls carry the
 * current revision, while `offer` supplies valid form data that a test bends in one place. Several
 * visitors in a test act on the same town, so what a lead sends is what the worker then answers.
 * Time moves only when a test sets the town's clock, and some tests edit stored records directly
 * to reach a state.
 */
import { beforeEach, expect, test } from 'vitest';
import type { CrewMonthView } from '../../../site/records/open-work-records.ts';
import type { CrewShift, ShiftList, ShiftSwapList, StaffReliability } from '../../../site/records/shift-records.ts';
import { visit } from '../../../testing/visits.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { createApp } from '../../server/app.ts';
import { hour } from '../../server/clock.ts';
import { ownedBy } from '../../server/http.ts';
import { showRights } from '../../server/rights.ts';
import { openTown, type Town } from '../../server/town.ts';
import { spanOf } from '../local-time.ts';
import type { Shift } from './shifts.ts';
import { completeTerms } from './terms.ts';

let town: Town;
beforeEach(() => {
  town = openTown();
});

/**
 * Each visitor gets an app of their own, but all are built over the current `town`, so one
 * visitor's change is visible to the next. Nothing here checks the status; the tests do that.
 */
const as = async (username: string) => {
  const { call } = await visit(createApp(town), username);
  const read = async (id: string) => (await call<CrewShift>('GET', `/workspace/shifts/${id}`)).body;
  const act = async (id: string, action: string, more = {}) => {
    // The revision is read from the store just before sending, so a call is up to date unless a
    // test says otherwise. `more` is spread last, which lets a test replace `revision` or drop
    // `confirmTerms`. An unknown id still sends the request, without a revision.
    const { revision } = town.shifts.get(id) ?? {};
    return call<CrewShift>('POST', `/workspace/shifts/${id}`, { action, revision, confirmTerms: 'true', ...more });
  };
  const swaps = async () => (await call<ShiftSwapList>('GET', '/workspace/shifts/swaps')).body.items;
  const swap = (id: string, action: string, more = {}) => {
    // The id may belong to a swap or to a shift: `request` is sent with the id of the shift to
    // hand over, the later answers with that of the swap. The revision must come from the matching
    // record.
    const { revision } = town.shiftSwaps.get(id) ?? town.shifts.get(id) ?? {};
    return call<{ id: string }>('POST', `/workspace/agency/shift-swap/${id}`, { action, revision, ...more });
  };
  return { call, read, act, swaps, swap };
};

/**
 * This is a function because the date and the deadline come from the town, which is replaced
 * before each test. With no changes it is an unpaid door shift of four hours, to be answered by
 * noon five days ahead.
 */
const offer = (more = {}) => ({
  eventId: 'exit-sign',
  role: 'door',
  owner: sampleId('gus.m'),
  date: town.shows.get('exit-sign')?.date,
  call: '19:00',
  out: '23:00',
  location: 'Front table',
  briefing: 'Stamp wrists.',
  compensation: 'unpaid',
  timeZone: 'America/Los_Angeles',
  deadlineLocal: `${town.clock.day(5)}T12:00`,
  ...more,
});
/**
 * Reads only the last notice of a person, so an assertion has to follow the step that sent it,
 * before another notice arrives.
 */
const lastNotice = (username: string) => ownedBy(town.notices, sampleId(username)).at(-1)?.text;

test('an offer is accepted, confirmed and done; each step tells who acts next, and only confirmed opens the day', async () => {
  const lead = await as('ines.k');
  const worker = await as('gus.m');
  // Works out the rights anew on each call, so the same question can be asked before and after the
  // lead confirms.
  const opensDay = () => showRights(town, town.accounts.get(sampleId('gus.m')) as never, 'exit-sign').day;
  // Both sends carry the same `requestId`, so the second must answer with the shift that the first
  // one made instead of adding another.
  const send = () => lead.call<CrewShift>('POST', '/workspace/shifts', offer({ requestId: 'one' }));
  const { id } = (await send()).body;
  expect((await send()).body.id).toBe(id);
  expect(lastNotice('gus.m')).toMatch(/^New shift offer: Door · Exit Sign/);

  // Three refusals with three meanings: the wrong person (403), terms not confirmed (400) and an
  // outdated revision (409). None of them may change the shift, or the acceptance that follows
  // would fail.
  expect((await lead.act(id, 'accept')).status).toBe(403);
  expect((await worker.act(id, 'accept', { confirmTerms: undefined })).status).toBe(400);
  expect((await worker.act(id, 'accept', { revision: 0 })).status).toBe(409);
  expect((await worker.act(id, 'accept', { note: 'Private' })).body.status).toBe('accepted');
  expect(lastNotice('ines.k')).toMatch(/^Gus Moreau accepted/);
  expect(opensDay()).toBe(false);

  expect((await worker.act(id, 'confirm')).status).toBe(403);
  // Missing door access is reported beside the confirmation and does not prevent it.
  expect((await lead.act(id, 'confirm')).body).toMatchObject({ status: 'confirmed', doorReadiness: 'missing_access' });
  expect(opensDay()).toBe(true);
  // The two calls differ only in the note: without one, the lead cannot complete this shift.
  expect((await lead.act(id, 'complete')).status).toBe(400);
  expect((await lead.act(id, 'complete', { note: 'Fine' })).body.status).toBe('completed');
  expect((await lead.act(id, 'cancel', { note: 'Late' })).status).toBe(409);
  // Strangers get 404, as `shiftFor` hides the shift from them. The lead's 403 above is different:
  // they may see the shift but not answer for the worker.
  for (const stranger of ['ruth.n', 'tomas.r']) expect((await (await as(stranger)).act(id, 'reopen')).status).toBe(404);
});

test('offers that cannot be sent say why', async () => {
  const lead = await as('ines.k');
  // Each row changes a valid offer and gives a part of the refusal it must cause. The rows share
  // one town, so an offer that slipped through would stay there for the rows after it. The last
  // row relies on a door shift that the sample town already holds.
  const cases: [object, string][] = [
    [{ compensation: '' }, 'Choose the compensation'],
    [{ compensation: 'paid', payoutBasis: 'flat', rate: '50' }, 'require admin approval'],
    [{ owner: sampleId('juno.park') }, 'not verified for the role Door'],
    [{ requirements: ['first_aid'] }, 'no current verification for: First aid'],
    [{ deadlineLocal: `${town.clock.day(-1)}T12:00` }, 'deadline has passed'],
    [{ deadlineLocal: `${town.clock.day(90)}T12:00` }, 'after the end'],
    [{ start: '23:30' }, 'work start'],
    [{ timeZone: 'Mars/Olympus' }, 'time zone'],
    [{ eventId: 'kite-hospital-in-daylight' }, 'cancelled'],
    [{ owner: sampleId('tomas.r'), call: '19:30' }, 'already has this Door shift'],
  ];
  for (const [more, refusal] of cases)
    expect((await lead.call('POST', '/workspace/shifts', offer(more))).body.error).toContain(refusal);
  // 400 and not 409: nobody has changed anything, so the page must not report a newer version.
  const called = offer({ eventId: 'kite-hospital-in-daylight' });
  expect((await lead.call('POST', '/workspace/shifts', called)).status).toBe(400);
  const { id } = (await lead.call<CrewShift>('POST', '/workspace/shifts', offer())).body;
  // The show is cancelled after the offer went out, by editing its record. Shifts do not store
  // this, so the acceptance has to look at the show. It gets 409, unlike the 400 above, because
  // something did change after the offer was sent. Reopening is refused as well while the show
  // stays cancelled.
  Object.assign(town.shows.get('exit-sign') ?? {}, { status: 'cancelled' });
  expect((await (await as('gus.m')).act(id, 'accept')).status).toBe(409);
  await lead.act(id, 'cancel', { note: 'No show' });
  expect((await lead.act(id, 'reopen')).status).toBe(400);
  expect((await (await as('ruth.n')).call('POST', '/workspace/shifts', offer())).status).toBe(403);
});

test('new terms wait beside the agreement, keep what the form does not show, and go back to the lead', async () => {
  const lead = await as('ines.k');
  const worker = await as('omar.b');
  const id = 'rust-carnival-street';
  const { terms, revision } = await lead.read(id);
  // Starts from the terms as they were read, so the only intended differences are the end and the
  // deadline. Anything else in `differences` below would mean that saving had altered a field by
  // itself.
  const edit = { ...terms, out: '14:00', owner: sampleId('omar.b'), deadlineLocal: `${town.clock.day(2)}T12:00` };
  // Differs from the edit that succeeds next only in its owner: new terms cannot hand agreed work
  // to somebody else. The refusal must leave the revision alone, since the next call sends the
  // same one.
  const other = { ...edit, revision, owner: sampleId('sol') };
  expect((await lead.call('PUT', `/workspace/shifts/${id}`, other)).status).toBe(409);
  const { body } = await lead.call<CrewShift>('PUT', `/workspace/shifts/${id}`, { ...edit, revision });
  // The agreed end of 13:00 stays in force and the shift stays confirmed; 14:00 exists only in
  // `pending` until the worker answers.
  expect(body).toMatchObject({ status: 'confirmed', terms: { out: '13:00' } });
  expect(body.pending?.differences.sort()).toEqual(['out', 'responseUntil']);

  // `act` already sends `confirmTerms`, but these terms also need the worker's word on training
  // and breaks.
  expect((await worker.act(id, 'accept_changes')).body.error).toContain('training and breaks');
  const accepted = (await worker.act(id, 'accept_changes', { requirementsConfirmed: true })).body;
  // The status falls from confirmed to accepted, so the lead has to confirm again under the new
  // terms. Both agreements are kept, oldest first.
  expect(accepted).toMatchObject({ status: 'accepted', version: 2, terms: { preparation: terms.preparation } });
  expect(accepted.acceptedVersions.map((version) => version.terms.out)).toEqual(['13:00', '14:00']);
  expect((await (await as('kit.a')).act('exit-sign-sound', 'accept_changes')).body.error).toContain('deadline');
});

test('an offer takes new terms at once; accepted work asks for them once, however often they are saved', async () => {
  const lead = await as('ines.k');
  const worker = await as('gus.m');
  const { id } = (await lead.call<CrewShift>('POST', '/workspace/shifts', offer())).body;
  // Every edit is built from the plain offer and not from the previous edit, so a change has to be
  // repeated to survive. The revision is read anew because each save raises it.
  const edit = async (more: object) => {
    const { revision } = town.shifts.get(id) as Shift;
    return lead.call<CrewShift>('PUT', `/workspace/shifts/${id}`, { ...offer(more), revision });
  };
  const { body: edited } = await edit({ out: '22:00' });
  // Nobody has agreed yet, so the terms are replaced directly and nothing is left pending.
  expect([edited.terms.out, edited.pending]).toEqual(['22:00', undefined]);
  const desk = '/workspace/agency';
  const answer = { action: 'accept', id, revision: edited.revision };
  expect((await worker.call('POST', `${desk}/response/${id}`, answer)).status).toBe(200);

  expect((await edit({ out: '21:00' })).body.pending?.terms.out).toBe('21:00');
  const told = () => ownedBy(town.notices, sampleId('gus.m')).length;
  const before = told();
  // `terms` still holds the agreed end of 22:00, so the form sets 21:00 to equal what is already
  // pending. Another notice, or a pending number above 3, would mean that the worker was asked
  // again about the same terms.
  const { terms, revision } = town.shifts.get(id) as Shift;
  const form = { ...terms, out: '21:00', owner: sampleId('gus.m'), status: 'accepted', id, revision };
  expect((await lead.call('POST', `${desk}/show/exit-sign/shift`, form)).status).toBe(200);
  expect([told(), town.shifts.get(id)?.pending?.version]).toEqual([before, 3]);
});

test('an edit on the crew tab keeps the contact that another lead chose, and the deadline unless work begins before it', async () => {
  const lead = await as('ines.k');
  const worker = await as('gus.m');
  const { id, terms: sent } = (await lead.call<CrewShift>('POST', '/workspace/shifts', offer())).body;
  const stored = () => town.shifts.get(id) as Shift;
  // This form leaves out the contact, the deadline and other terms, so the server has to keep
  // those it already has. The role, date and hours come from the terms in force, even when newer
  // ones are pending.
  const onCrewTab = (edited: object) => {
    const { revision, status, terms } = stored();
    const { role, date, call, out } = terms;
    const form = { id, revision, status, owner: sampleId('gus.m'), role, date, call, out, ...edited };
    return lead.call('POST', '/workspace/agency/show/exit-sign/shift', form);
  };
  await onCrewTab({ briefing: 'Stamp both wrists.' });
  expect(stored().terms).toMatchObject({ briefing: 'Stamp both wrists.', responseUntil: sent.responseUntil });

  await worker.act(id, 'accept');
  const { revision } = stored();
  // Noon on day 6 differs from the offer's own deadline on day 5, so the test can tell a kept
  // deadline from one that was reset.
  const chosen = { contactId: sampleId('pilar.s'), deadlineLocal: `${town.clock.day(6)}T12:00` };
  const { body } = await lead.call<CrewShift>('PUT', `/workspace/shifts/${id}`, { ...offer(chosen), revision });
  await onCrewTab({ briefing: 'Stamp nobody.' });
  const { contactId, responseUntil } = body.pending?.terms ?? {};
  // Makes sure that the first save really stored a contact; otherwise the next check could compare
  // two undefined values and pass.
  expect(contactId).toBe(sampleId('pilar.s'));
  expect(stored().pending?.terms).toMatchObject({ briefing: 'Stamp nobody.', contactId, responseUntil });

  // Work now starts at 11:00 on day 6, an hour before the chosen deadline of 12:00, so that
  // deadline cannot stand. The new one must lie before the start; the stamps sort as text, and -1
  // means earlier.
  await onCrewTab({ date: town.clock.day(6), call: '11:00', out: '15:00' });
  const moved = stored().pending?.terms;
  expect(moved?.responseUntil.localeCompare(moved.startsAt)).toBe(-1);
});

test('an arrival in the wrong row is taken back on the crew tab', async () => {
  const lead = await as('ines.k');
  // This is the stored record itself, not a copy. `changeShift` writes into the same object, so
  // the checks at the end see the result without another read.
  const shift = town.shifts.get('low-tide-signal-sound') as Shift;
  const { id, revision, account: owner, terms } = shift;
  const { role, date, call, out } = terms;
  const form = { id, revision, status: 'confirmed', owner, role, date, call, out };
  expect((await lead.call('POST', '/workspace/agency/show/low-tide-signal/shift', form)).status).toBe(200);
  // Setting the status back is not enough: the time of arrival has to go too, or the record would
  // contradict itself.
  expect([shift.status, shift.arrivedAt]).toEqual(['confirmed', undefined]);
});

test('new terms outlast the arrival of their worker', async () => {
  const lead = await as('ines.k');
  const id = 'rust-carnival-street';
  const { terms, revision } = await lead.read(id);
  const edit = { ...terms, out: '14:00', owner: sampleId('omar.b'), deadlineLocal: `${town.clock.day(2)}T12:00` };
  await lead.call('PUT', `/workspace/shifts/${id}`, { ...edit, revision });
  // Arriving leaves the proposal open. Accepting it afterwards keeps `attended`, where a confirmed
  // shift would have gone back to `accepted`.
  expect((await lead.act(id, 'arrive')).body).toMatchObject({ status: 'attended', pending: { version: 2 } });
  const accepted = await (await as('omar.b')).act(id, 'accept_changes', { requirementsConfirmed: true });
  expect(accepted.body).toMatchObject({ status: 'attended', version: 2, terms: { out: '14:00' } });
});

test('a lead may move hourly work, but longer hours are more money and an administrator’s to send', async () => {
  const lead = await as('ines.k');
  const id = 'exit-sign-door';
  const { terms, revision, owner } = await lead.read(id);
  // Reading gives the owner as a record, but the form wants an id. The revision is taken once, so
  // the second send works only if the refused first one changed nothing.
  const edit = {
    ...terms,
    start: '',
    revision,
    owner: owner?.id,
    rate: '22',
    deadlineLocal: `${town.clock.day(2)}T12:00`,
  };
  const send = (call: string, out: string) => lead.call('PUT', `/workspace/shifts/${id}`, { ...edit, call, out });
  // At a rate of 22, 12:00 to 23:30 is 11.5 hours and comes to 253, while 19:00 to 23:00 is 4
  // hours and comes to 88. Only the larger sum is refused to the lead.
  expect((await send('12:00', '23:30')).status).toBe(403);
  expect((await send('19:00', '23:00')).status).toBe(200);
});

test('an offer runs out by the clock; its place is reopened once, without the old worker’s words', async () => {
  const lead = await as('ines.k');
  const id = 'rust-carnival-declined';
  const reopened = (await lead.act(id, 'reopen')).body;
  expect(reopened).toMatchObject({ status: 'needed', terms: { role: 'stage' } });
  // Searches the whole answer and not one field, so the old worker's reason is caught wherever it
  // might have been copied.
  expect(JSON.stringify(reopened)).not.toContain('sister');
  // The old shift is reopened a second time and must lead to the same new place, so a repeated
  // click does not create two.
  expect((await lead.act(id, 'reopen')).body.id).toBe(reopened.id);

  // Nobody acts on the offer here. Moving the clock one hour past the deadline is enough for the
  // next read to show it as expired.
  town.clock.set(Date.parse((await lead.read('rust-carnival-photo')).terms.responseUntil) + hour);
  expect((await (await as('mara.voss')).read('rust-carnival-photo')).status).toBe('expired');
});

test('an overlap on the same show must be acknowledged; one on another show blocks', async () => {
  const lead = await as('ines.k');
  const worker = await as('kit.a');
  const send = async (more = {}) =>
    (await lead.call<CrewShift>('POST', '/workspace/shifts', offer({ owner: sampleId('kit.a'), ...more }))).body.id;
  // `offer` takes its date from the first show even when `eventId` names another, so both offers
  // cover the same evening and hours.
  const same = await send();
  const elsewhere = await send({ eventId: 'rust-carnival' });
  expect((await worker.act(elsewhere, 'accept')).body.error).toContain('Schedule conflict');
  expect((await worker.act(same, 'accept')).status).toBe(409);
  // The acknowledgement is a value that the worker gets by reading the shift. Sending it back
  // turns the 409 above into a 200.
  expect((await worker.act(same, 'accept', { scheduleAck: (await worker.read(same)).schedule.ack })).status).toBe(200);
});

test('a shift stays the worker’s until the replacement accepts and the lead approves', async () => {
  const lead = await as('ines.k');
  const worker = await as('dev.p');
  const other = await as('harriet');
  const id = 'rust-carnival-stage';
  // A trailing `@` is refused, while a name with a leading `@` is understood. The later request
  // fails for another reason: one is already open for this shift.
  expect((await worker.swap(id, 'request', { replacement: 'kit.a@' })).status).toBe(400);
  const request = (await worker.swap(id, 'request', { replacement: '@harriet', note: 'For staff' })).body.id;
  expect((await worker.swap(id, 'request', { replacement: 'ida.g' })).status).toBe(409);
  expect(JSON.stringify(await other.swaps())).not.toContain('For staff');
  const notes = (username: string) => ownedBy(town.notices, sampleId(username)).map(({ note }) => note);
  // The note is for those who staff the show. It must be missing from the replacement's notices as
  // well as from their list of swaps; since `tellOfShift` gives one note to everybody it
  // addresses, the two sides cannot be told in one call with it.
  expect([notes('ines.k').at(-1), notes('harriet').includes('For staff')]).toEqual(['For staff', false]);
  // Approval comes last: before the replacement has accepted, even the lead gets 403. After that
  // acceptance the original worker still holds the shift, until the approval cancels it and
  // confirms a new one for the replacement.
  expect((await lead.swap(request, 'approve')).status).toBe(403);
  expect((await other.swap(request, 'accept')).status).toBe(200);
  expect((await worker.read(id)).status).toBe('accepted');

  expect((await lead.swap(request, 'approve')).status).toBe(200);
  expect((await worker.read(id)).cancelReason).toContain('Harriet Bloom');
  const { items } = (await other.call<ShiftList>('GET', '/workspace/shifts')).body;
  expect(items).toMatchObject([{ status: 'confirmed', terms: { role: 'stage', payoutRate: 2000 } }]);

  // The sample town holds another swap for this person, whose shift changed after it was
  // requested. It is found by its flag, and it can no longer be accepted.
  const changed = (await other.swaps()).find((swap) => swap.changed);
  expect((await other.swap(changed?.id ?? '', 'accept')).body.error).toContain('Original shift changed');
});

test('a replacement for benefit-only work is confirmed once they have a reservation of their own', async () => {
  const lead = await as('ines.k');
  const worker = await as('omar.b');
  const other = await as('harriet');
  const shift = town.shifts.get('rust-carnival-street') as Shift;
  const preparation = { ...shift.terms.preparation, benefitRewardId: 'free-entry' };
  // Edits the stored terms in place to make the work benefit-only, without raising the revision.
  Object.assign(shift.terms, { role: 'other', compensation: 'benefit', preparation });
  const request = (await worker.swap(shift.id, 'request', { replacement: 'harriet' })).body.id;
  await other.swap(request, 'accept');
  expect((await lead.swap(request, 'approve')).status).toBe(200);
  // The approval cancels the old shift as usual, but the new one, found through `next`, stops at
  // `accepted`. In the test above, the replacement for paid work was confirmed at once.
  expect([shift.status, (await other.read(shift.next ?? '')).status]).toEqual(['cancelled', 'accepted']);
});

test('lists page by twenty, and coverage is for those who staff the show', async () => {
  const list = async (username: string, query: string) =>
    (await as(username)).call<ShiftList>('GET', `/workspace/shifts?${query}`);
  expect((await list('tomas.r', 'view=history')).body).toMatchObject({ page: 1, hasMore: true, canManage: false });
  // A page beyond the end answers with the last one. Page 2 is the last at twenty a page, so this
  // history has 21 to 40 entries.
  expect((await list('tomas.r', 'view=history&page=9')).body).toMatchObject({ page: 2, hasMore: false });
  for (const username of ['tomas.r', 'ruth.n'])
    expect((await list(username, 'view=coverage&show=exit-sign')).status).toBe(403);
  // The plus sign is a space, so this searches for two words, which together leave one shift. The
  // search narrows the items, yet `missing` still names a role that was not searched for.
  const { body } = await list('faye.o', 'view=coverage&show=rust-carnival&q=lena+door');
  expect(body.items.map(({ id }) => id)).toEqual(['rust-carnival-door-late']);
  expect(body.missing).toContain('photo');
});

test('the month of open shifts names those of a show in the order of their call times', async () => {
  const { body } = await (await as('sol')).call<CrewMonthView>('GET', '/workspace/staff/coverage');
  const calls = body.entries.filter(({ show }) => show === 'Cry in Drop D').map(({ detail }) => detail);
  // The repeated 15:30 shows that two places with the same call time both stay in the list.
  expect(calls).toEqual(['15:30', '15:30', '17:00', '17:15']);
});

test('hours are real hours on the nights when the clocks change', () => {
  const span = (date: string, call: string, out: string, folds = {}) =>
    spanOf({ date, call, out, timeZone: 'America/Los_Angeles', ...folds });
  const night = (...hours: Parameters<typeof span>) => span(...hours).durationMinutes;
  // The repeated hour is paid: 270 minutes are 4.5 hours, and 4.5 times 2200 is 9900.
  expect(town.shifts.get('the-extra-hour-door')?.terms).toMatchObject({ durationMinutes: 270, expectedPayout: 9900 });
  // 22:00 to 04:00 looks like 360 minutes, but the clock skips from 02:00 to 03:00 that night,
  // which leaves 300. For the same reason 02:30 is refused below.
  expect(night('2027-03-13', '22:00', '04:00')).toBe(300);
  expect(() => night('2027-03-13', '22:00', '02:30')).toThrow('does not exist');
  expect(() => night('2027-11-06', '22:00', '01:30')).toThrow('occurs twice');
  // 01:30 comes twice that night, so the caller must say which is meant. The later one is 210
  // minutes by the clock plus the repeated 60, which makes 270.
  expect(night('2027-11-06', '22:00', '01:30', { endFold: 'later' })).toBe(270);
  const folds = { startFold: 'earlier', endFold: 'later' };
  // The end reads earlier than the call, yet it is not taken for the next day: from the first
  // 01:30 to the second 01:15 is 45 minutes.
  expect(night('2027-11-07', '01:30', '01:15', folds)).toBe(45);
  // That night has no hour twice, so the occurrence is dropped.
  expect(span('2027-11-06', '22:00', '01:30', folds)).toMatchObject({ startFold: '', endFold: 'later' });
});

test('hourly pay is rounded to the nearest cent, half a cent upwards', () => {
  const hours = { role: 'door', call: '18:00', out: '19:05' };
  const pay = { compensation: 'paid', payoutBasis: 'hourly', payoutRate: 1650 } as const;
  // 18:00 to 19:05 is 65 minutes, and 65 times 1650 divided by 60 is exactly 1787.5. Such a tie is
  // the case that shows which way the rounding goes.
  expect(completeTerms(town, 'exit-sign', { ...hours, ...pay }).expectedPayout).toBe(1788);
});

test('a batch goes out whole or not at all, and neither a retry nor a changed batch makes doubles', async () => {
  const manager = await as('faye.o');
  const { size } = town.shifts;
  // The offer's `unpaid` stays in force, because a row fills in pay fields without changing
  // `compensation`.
  const row = (role: string, more = {}) => ({
    ...offer(),
    role,
    payoutBasis: 'flat',
    expectedPayout: '$40.00',
    ...more,
  });
  const send = async (operationId: string, ...rows: object[]) =>
    (await manager.call('POST', '/workspace/staff/staffing', { eventId: 'exit-sign', rows, operationId })).body;
  // The first row is valid, so the unchanged size below proves that nothing is stored when a later
  // row fails. The id `a` is used again with other rows, and the second answer is about those
  // rows: a failed batch does not use up its id.
  expect((await send('a', row('door'), row('sound'))).error).toMatch(/^Offer 2: Gus Moreau is not verified/);
  expect((await send('a', row('door'), row('door'))).error).toMatch(/^Offer 2: This is the same as offer 1/);
  expect(town.shifts.size).toBe(size);
  // The second round repeats the same operation. It gets the same answer but adds no shifts, which
  // the final count of two more confirms.
  for (const _ of [1, 2]) expect(await send('b', row('door'), row('stage'))).toEqual({ sent: 2 });
  // Under a new id the repeated door row is recognised by the shift already stored, and the valid
  // row before it is held back too.
  expect((await send('c', row('other'), row('door'))).error).toMatch(/^Offer 2: Gus Moreau already has/);
  expect(town.shifts.size).toBe(size + 2);
});

test('reliability follows real shifts, and is private', async () => {
  const scores = async (username: string) =>
    (await as(username)).call<{ people: StaffReliability[] }>('GET', '/workspace/staff/staffing?view=reliability');
  const gus = async () => (await scores('faye.o')).body.people.find(({ username }) => username === 'gus.m');
  expect(await gus()).toBeUndefined();
  // Before the shift ends, the worker has no entry at all. One hour after its end it counts as
  // late, because nobody has completed it.
  town.clock.set(Date.parse(town.shifts.get('rust-carnival-security')?.terms.endsAt ?? '') + hour);
  expect(await gus()).toMatchObject({ score: 25, tasks: 1, completed: 0, late: 1 });
  await (await as('ines.k')).act('rust-carnival-security', 'complete', { note: 'Was there.' });
  // The lead's completion replaces the late mark, so the score follows the present state of the
  // shift and is not a penalty that stays.
  expect(await gus()).toMatchObject({ score: 100, worked: 1 });
  expect((await scores('rafa.d')).status).toBe(403);
});
