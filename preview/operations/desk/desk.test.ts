/*
 * Drives the desk through its HTTP routes and checks both the answers and the records behind them.
 * Each test gets a newly opened town, and every signed-in user of a test works on that same town,
 * so one person's write shows in another's next view. Most writes name a record together with the
 * revision that the sender last saw, which makes the order of reads and writes matter: a record
 * from an old view is refused after a change. Where a test needs a state that the desk does not
 * set up, it edits the town's records or clock directly.
 */
import { beforeEach, expect, test } from 'vitest';
import { dayLabel } from '../../../site/kit/time/labels.ts';
import { sceneZone } from '../../../site/kit/time/scene-clock.ts';
import { dayAfter } from '../../../site/kit/time/show-days.ts';
import type {
  AgencySaved,
  CrewShortlist,
  ShowChangePreview,
  ShowOperationsView,
} from '../../../site/records/operations-records.ts';
import type { PayChangeRequest } from '../../../site/records/pay-change-records.ts';
import { visit } from '../../../testing/visits.ts';
import { sourcesOf } from '../../money/finance/sources.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { createApp } from '../../server/app.ts';
import { ownedBy } from '../../server/http.ts';
import { openTown, type Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { instantOf } from '../../staffing/local-time.ts';
import type { Shift } from '../../staffing/shifts/shifts.ts';
import { changeNoticesFor } from '../changes/changes.ts';

/**
 * The helpers read this variable when they are called, so they must not run before beforeEach has
 * filled it.
 */
let town: Town;
beforeEach(() => {
  town = openTown();
});

const draft = 'untitled-spring-thing';
/**
 * The content starts with a PDF header, unlike the HTML upload that a later test expects to be
 * refused.
 */
const pdf = { base64: btoa('%PDF-1.4'), name: 'note.pdf' };

/**
 * Signs a user in and binds the helpers to one show. Signing in succeeds even for people without
 * access to the desk; the refusal comes with the first request.
 */
const desk = async (username: string, show: string) => {
  const { call } = await visit(createApp(town), username);
  const address = `/workspace/agency/show/${show}`;
  const view = async () => (await call<ShowOperationsView>('GET', address)).body;
  /** Returns the error message, or undefined if the write was accepted. */
  const send = async (kind: string, sent: object, record?: { id: string; revision: number }) => {
    // Without a record the write carries revision 0 and no id, which is how these tests create
    // something. Fields in sent are spread last, so a caller can supply its own revision, as the
    // batch of offers does.
    const named = { revision: record?.revision ?? 0, id: record?.id };
    return (await call<AgencySaved & { error?: string }>('POST', `${address}/${kind}`, { ...named, ...sent })).body
      .error;
  };
  // A change is sent in two steps: the preview returns a reviewRevision, and the proposal must
  // hand it back.
  const propose = async (wish: object) => {
    const { reviewRevision } = (await call<ShowChangePreview>('POST', `${address}/change-preview`, wish)).body;
    return send('change', { ...wish, reviewRevision });
  };
  return { call, address, view, send, propose };
};

test('a co-promoter gets no money, assigns nothing and decides nothing; crew get no desk', async () => {
  const rafa = await desk('rafa.d', 'rust-carnival');
  const view = await rafa.view();
  // Searching the whole serialized answer also catches a money field nested inside another record.
  // Fields that are undefined vanish from JSON, so they do not match.
  expect(JSON.stringify(view).match(/"(?:guarantee|ledger|closeout)"/g)).toBeNull();
  // The bodies are empty, yet the answer is 403 for each kind, so the refusal rests on missing
  // rights and not on the missing fields.
  for (const kind of [
    'budget',
    'cost',
    'sales',
    'closeout',
    'shift',
    'partner',
    'campaign',
    'commission',
    'booking-gap',
  ])
    expect((await rafa.call('POST', `${rafa.address}/${kind}`, {})).status, kind).toBe(403);
  expect(await rafa.send('change', { status: 'applied' }, view.changes[0])).toMatch(/Only an administrator/);
  expect(await rafa.send('hold', { status: 'released' }, view.holds[0])).toMatch(/Only an administrator/);
  // Rafa's form has no guarantee, and saving it keeps the amount that he cannot see.
  expect(await rafa.send('offer', { note: 'Called them.' }, view.offers[0])).toBeUndefined();
  // The amount is read from the town because this user's view does not contain it.
  expect(town.offers.get(view.offers[0]?.id ?? '')).toMatchObject({ guarantee: 45_000, note: 'Called them.' });
  // The view still has the offer's revision from before the first save, so a second save with it
  // counts as out of date.
  expect(await rafa.send('offer', { note: 'Again.' }, view.offers[0])).toMatch(/changed since/);
  const tomas = await desk('tomas.r', 'rust-carnival');
  expect((await tomas.call('GET', tomas.address)).status).toBe(403);
  // This offer belongs to another show. Sending its id to the draft's address must not reach it.
  expect(await (await desk('rafa.d', draft)).send('offer', {}, view.offers[1])).toMatch(/no longer on this show/);
});

test('a staffing manager works the crew tab, and reads nothing else of the desk', async () => {
  const faye = await desk('faye.o', 'rust-carnival');
  const tomas = await desk('tomas.r', 'rust-carnival');
  const { body } = await faye.call<ShowOperationsView>('GET', faye.address);
  // The right to assign shifts is reported as assign here, while the other records arrive as the
  // empty values of crewAlone.
  expect([body.rights.assign, body.offers, body.partners, body.ledger]).toEqual([true, [], [], undefined]);
  const open = body.shifts.find(({ data }) => data.status === 'needed');
  // The crew tab is not just readable: the staffing manager's edit of an open shift is accepted
  // too.
  expect(await faye.send('shift', { briefing: 'Ask for Jo.' }, open)).toBeUndefined();
  expect((await tomas.call('GET', tomas.address)).status).toBe(403);
});

test('a finance reader reads the budget, and neither the crew nor any other record', async () => {
  const show = 'coat-check-blues';
  const ruth = await desk('ruth.n', show);
  expect((await ruth.call('GET', ruth.address)).status).toBe(403);
  // Puts the reader in a finance position on this show. The same request was refused with 403 just
  // before, so this position is what opens the view.
  Object.assign(town.productions.get(show)?.positions ?? {}, { finance: [sampleId('ruth.n')] });
  const { ledger, rights, ...view } = await ruth.view();
  expect([ledger?.lines.length, rights.financial, rights.edit]).toEqual([8, true, false]);
  // Someone who neither manages nor assigns shifts gets empty members and shifts. The closeout
  // stays undefined, because that branch of the view does not add it.
  expect([view.members, view.shifts, view.offers, view.closeout]).toEqual([[], [], [], undefined]);
  expect((await ruth.call('POST', `${ruth.address}/cost`, {})).status).toBe(403);
  // Joining the team moves the reader to the managers' branch of the view. The ledger stays,
  // because it follows the finance position, but financial is now false as that branch does not
  // overwrite it, and so there is no closeout.
  town.productions.get(show)?.team.push(sampleId('ruth.n'));
  const promoting = await ruth.view();
  expect([promoting.ledger?.lines.length, promoting.rights.financial, promoting.closeout]).toEqual([
    8,
    false,
    undefined,
  ]);
});

test('a draft is booked, approved, and loses its approval when the booking changes', async () => {
  const rafa = await desk('rafa.d', draft);
  const sol = await desk('sol', draft);
  let view = await rafa.view();
  expect(view.holds.map((hold) => hold.displayStatus)).toEqual([
    'expired',
    'held',
    'requested',
    'released',
    'requested',
  ]);
  // The request for approval is refused while the checklist has open points. The steps below
  // settle them, and the same request then passes.
  expect(await rafa.send('announcement', { status: 'review_requested' })).toMatch(/checklist first: date approved/);
  expect(await sol.send('hold', { status: 'confirmed' }, view.holds[1])).toBeUndefined();
  // Venue and date come from the hold just confirmed, so the other show asks for exactly the slot
  // that is taken.
  const { venueId, date } = view.holds[1]?.data ?? {};
  expect(await (await desk('sol', 'something-with-lanterns')).send('hold', { venueId, date, status: 'held' })).toMatch(
    /reserved for another/,
  );
  await rafa.send('offer', { status: 'confirmed' }, view.offers[1]);
  await rafa.send('offer', { status: 'declined' }, view.offers[2]);
  // Show time and age are written into the record directly, because this test is about the booking
  // and not about editing the show.
  Object.assign(town.shows.get(draft) ?? {}, { showTime: '19:00', age: 'All ages' });
  expect(await rafa.send('announcement', { status: 'review_requested' })).toBeUndefined();
  // The view is loaded again to get the announcement that was just requested, with its current
  // revision. The event now has the date of the confirmed hold.
  view = await sol.view();
  expect(view.event).toMatchObject({ date, venue: 'Dry Dock 4', lineup: 'Marrow / Velvet Hinge', published: false });
  await sol.send('announcement', { status: 'approved' }, view.booking.announcement);
  expect((await rafa.view()).booking).toMatchObject({
    stage: 'Approved to announce',
    announcement: { data: { current: true } },
  });
  // Withdrawing an offer changes the booking that was approved. The announcement record remains,
  // but it no longer counts as current.
  await rafa.send('offer', { status: 'withdrawn' }, view.offers[0]);
  expect((await rafa.view()).booking.announcement?.data.current).toBe(false);
});

test('a confirmed hold does not bring back a date that was corrected after the request', async () => {
  const rafa = await desk('rafa.d', draft);
  const { event, venues } = await rafa.view();
  // Venues are sorted by name on the desk, so this is the last one by name. Which venue it is does
  // not matter to the test.
  const venueId = venues.at(-1)?.id;
  expect(await rafa.send('hold', { venueId, date: event.date, status: 'requested' })).toBeUndefined();
  const date = dayAfter(event.date, 1);
  // The date moves by one day in the show and in the date request, while the hold made above keeps
  // the old one. Confirming that hold must not copy its date back.
  Object.assign(town.shows.get(draft) ?? {}, { date });
  Object.assign(town.productions.get(draft)?.dateRequest ?? {}, { dates: [date] });
  const sol = await desk('sol', draft);
  // The new hold is the last in the list, and it is read again through the administrator's view so
  // that its current revision is sent.
  expect(
    await sol.send('hold', { status: 'confirmed', note: 'By phone.' }, (await sol.view()).holds.at(-1)),
  ).toBeUndefined();
  expect((await rafa.view()).event.date).toBe(date);
});

test('a batch adds all of its artists or none, and a public bill names whom it confirms', async () => {
  const ines = await desk('ines.k', 'exit-sign');
  const { revision, event } = await ines.view();
  const row = { slot: 'primary', status: 'confirmed', conflictChecked: true };
  // A row with newArtist asks for a band that does not exist yet, so the batch writes both a band
  // and an offer.
  const created = {
    ...row,
    newArtist: { name: 'Wet Cement', hometown: 'MV', genres: (await ines.view()).rosterGenres.slice(0, 1) },
  };
  // Counted before the refused batches, to show that none of them leaves a new band behind.
  const bands = town.bands.size;
  // Each batch starts with a valid new band and fails on its second row. If rows were stored one
  // by one, the first would already be saved. The last case repeats the same new band.
  const faults: [object, RegExp][] = [
    [{ ...row, artistId: 'marrow', proof: 'javascript:alert(1)' }, /https/],
    [{ ...row, artistId: 'marrow', base64: btoa('<html>') }, /Choose a PDF/],
    [created, /selected twice/],
  ];
  for (const [item, refusal] of faults)
    expect(await ines.send('offers', { revision, items: [created, item] })).toMatch(refusal);
  expect([town.bands.size, (await ines.view()).offers]).toEqual([bands, []]);
  // Both rows are valid now, and only the second carries a file, which is why the confirmation is
  // read from the second offer.
  await ines.send('offers', { revision, items: [created, { ...row, artistId: 'marrow', ...pdf }] });
  const view = await ines.view();
  // Confirmed bands are added behind the existing bill in the order of the rows, and the event and
  // confirmedBands must agree on it.
  const lineup = `${event.lineup} / Wet Cement / Marrow`;
  expect([view.event.lineup, view.confirmedBands.join(' / ')]).toEqual([lineup, lineup]);
  expect((await ines.call('GET', `${ines.address}/confirmation/${view.offers[1]?.id}`)).body).toMatchObject(pdf);
});

test('money: commitments need an administrator, room in the budget and a receipt; a closed show stays closed', async () => {
  // Only the desk's own expenses count here.
  for (const { id, history } of town.payLines.values()) if (history[0]?.action === 'create') town.payLines.delete(id);
  const rafa = await desk('rafa.d', 'coat-check-blues');
  const sol = await desk('sol', 'coat-check-blues');
  // Amounts are in cents. The net of 121,360 less the 30,340 share and the 25,000 expense leaves
  // 66,020 remaining, without the 1,875 line. Break-even is 26,875 divided by 825 a ticket, or
  // 32.6, rounded up to 33.
  const { ledger, closeout } = await rafa.view();
  // 25% of $1,213.60 beside $250.00 and $18.75; $268.75 at three quarters of $11.00 a ticket.
  expect([closeout?.net, ledger?.projectedCost, ledger?.breakEven, closeout?.remaining]).toEqual([
    121_360, 57_215, 33, 66_020,
  ]);
  const line = { payee: 'Ice', category: 'other', basis: 'fixed', paymentPurpose: 'reimbursement', amount: '$12.00' };
  const paid = { status: 'paid', paidOn: town.clock.day(), reference: 'Cash' };
  // The lead's side may record an expense but not commit to it. The same line, sent by an
  // administrator, gets as far as the budget and receipt checks.
  expect(await rafa.send('cost', { ...line, status: 'committed' })).toMatch(/administrator approves/);
  expect(await rafa.send('budget', { cap: '9000' }, ledger?.budget)).toMatch(/Only an administrator/);
  // With the projected $572.15, another $600.00 would come to $1,172.15, which is above the
  // approved $1,100.00.
  expect(await sol.send('cost', { ...line, amount: '600', status: 'committed' })).toMatch(
    /approved budget of \$1,100.00/,
  );
  // At $12.00 the line would fit the budget, so the refusal here comes from the missing receipt
  // alone.
  expect(await sol.send('cost', { ...line, ...paid })).toMatch(/Receipt required/);
  // The same payment details are accepted for a line that is already in the ledger.
  expect(await sol.send('cost', paid, ledger?.lines[2])).toBeUndefined();
  expect(await sol.send('closeout', { status: 'closed', media: 'none', credits: 'none' })).toMatch(
    /exceptions are still open/,
  );
  // This show is already closed, so even an estimate, which commits nobody, is refused.
  const closed = await desk('sol', 'last-warm-night');
  expect(await closed.send('cost', { ...line, status: 'estimate' })).toMatch(/is closed/);
  // Applies the pilot action from the closed show's closeout. Its effect shows only in the
  // production drafted next, whose notes mention it.
  await closed.send('production_pilot', { apply: true }, (await closed.view()).closeout?.actions.pilot);
  await sol.call('POST', '/workspace/drafts', {
    title: 'Next One',
    preset: 'normal',
    preferredDates: [town.clock.day(60)],
  });
  // A Map keeps the order of insertion, so the last production is the one just drafted.
  expect([...town.productions.values()].at(-1)?.notes).toMatch(/input lists/);
});

test('the lead hears of every decision about money, and an exact share survives an edit', async () => {
  const sol = await desk('sol', 'rust-carnival');
  const { budget, lines: [, generator, share, posters] = [] } = (await sol.view()).ledger ?? {};
  // This is the town's own record and not a copy, so the later edits can be read through the same
  // variable.
  const stored = town.payLines.get(share?.id ?? '');
  // 1255 basis points are 12.55%, a share that would be lost if the edit rounded to whole
  // percents.
  Object.assign(stored?.terms ?? {}, { percentBps: 1255, splitPool: 'gross' });
  // Notices that existed before are counted and cut off below, so just those caused by these
  // writes are compared.
  const heard = ownedBy(town.notices, sampleId('ines.k')).length;
  await sol.send('cost', { percent: '12.55', note: 'As agreed.' }, share);
  await sol.send('cost', { amount: '420' }, generator);
  await sol.send('cost', { status: 'void' }, posters);
  await sol.send('budget', { cap: '3000' }, budget);
  // The request sends neither the pool nor basis points: the pool stays as it was, the percent
  // text becomes 1255 again, and the note is stored as evidence.
  expect(stored?.terms).toMatchObject({ percentBps: 1255, splitPool: 'gross', evidence: 'As agreed.' });
  // Four writes give three notices. The edit of the share left its percentage as it was, so it is
  // not announced.
  expect(
    ownedBy(town.notices, sampleId('ines.k'))
      .slice(heard)
      .map(({ text }) => text),
  ).toEqual([
    'Rust Carnival: the expense for Generator hire changed from $380.00 to $420.00',
    'Rust Carnival: the expense for Rafael Duarte is void',
    'Rust Carnival: the approved budget is $3,000.00',
  ]);
});

test('a refused shift leaves nothing behind; an open role goes to confirmed on the lead’s record', async () => {
  const ines = await desk('ines.k', 'exit-sign');
  const owner = sampleId('gus.m');
  const sent = {
    role: 'door',
    date: town.shows.get('exit-sign')?.date,
    call: '19:00',
    out: '23:00',
    owner,
    status: 'confirmed',
  };
  // Taken before the refused write, because a shift or notice stored ahead of the check would
  // raise one of these counts.
  const before = [town.shifts.size, town.notices.size];
  expect(await ines.send('shift', sent)).toMatch(/Record how/);
  expect([town.shifts.size, town.notices.size]).toEqual(before);
  // Looks the shift up at each call, so every write sends the latest revision.
  const open = () => town.shifts.get('exit-sign-open');
  const shortlist = async () => {
    const path = '/workspace/staff/show/exit-sign/coverage?id=exit-sign-open';
    const { members } = (await ines.call<CrewShortlist>('GET', path)).body;
    return members.map(({ username }) => username);
  };
  // Members who are asked for other work in these hours come after those who are free.
  expect((await shortlist()).indexOf('tomas.r')).toBeGreaterThan(0);
  // This creates a separate stage shift, since no record is passed. It records work agreed outside
  // the desk, which is why a reason is given; without one the first attempt was refused.
  const stage = { ...sent, role: 'stage', owner: sampleId('tomas.r'), reason: 'Said yes.' };
  expect(await ines.send('shift', stage)).toBeUndefined();
  // Naming a person without a status is refused, so an open role cannot get a worker silently.
  expect(await ines.send('shift', { owner }, open())).toMatch(/Set the status to offered/);
  expect(await ines.send('shift', { ...sent, backup: owner, reason: 'Yes.' }, open())).toMatch(/their own backup/);
  expect(
    await ines.send('shift', { ...sent, backup2: sampleId('lena.w'), reason: 'Said yes on the phone.' }, open()),
  ).toBeUndefined();
  // Only the second backup was filled in, and it ends up as the first entry of the list, with no
  // gap before it.
  expect(open()).toMatchObject({
    status: 'confirmed',
    backups: [sampleId('lena.w')],
    terms: { call: '19:00', payoutRate: 2200 },
  });
  // Closing a shift and changing its hours in one write is refused, and so is closing it under
  // another person's name.
  for (const status of ['completed', 'cancelled'])
    expect(await ines.send('shift', { out: '23:30', status }, open())).toMatch(/cannot get new terms/);
  const other = { owner: sampleId('lena.w'), status: 'cancelled', reason: 'Ill.' };
  expect(await ines.send('shift', other, open())).toMatch(/cannot get another crew member/);
  // The worker agreed to 23:00, so that stays in force. The new end waits in pending, and the
  // shift remains confirmed.
  await ines.send('shift', { out: '23:30' }, open());
  expect(open()).toMatchObject({ status: 'confirmed', terms: { out: '23:00' }, pending: { terms: { out: '23:30' } } });
});

test('whoever stepped in on the night is put on record the next day, and can be paid', async () => {
  const show = 'coat-check-blues';
  const rafa = await desk('rafa.d', show);
  const owner = sampleId('gus.m');
  // The show's date has already passed by the town's clock, as the first refusal below shows, so
  // this shift can only be recorded as done.
  const date = town.shows.get(show)?.date;
  const sent = {
    role: 'door',
    date,
    call: '19:00',
    out: '23:00',
    owner,
    payoutBasis: 'flat',
    expectedPayout: '80',
    reason: 'Stepped in.',
  };
  const told = () => ownedBy(town.notices, owner).map(({ text }) => text.split(':')[0]);
  const before = told().length;
  expect(await rafa.send('shift', { ...sent, status: 'confirmed' })).toMatch(/already be over/);
  // Work recorded after the fact needs a reason as well, and an empty one does not count.
  expect(await rafa.send('shift', { ...sent, status: 'completed', reason: '' })).toMatch(/Record how/);
  expect(await rafa.send('shift', { ...sent, status: 'completed' })).toBeUndefined();
  // A single write tells the worker two things, first the confirmation and then the completion, as
  // if both steps had been taken in turn.
  expect(told().slice(before)).toEqual(['Shift confirmed', 'Shift marked done']);
  // The finished shift must turn up among the sources for pay, where the 80 dollars typed in are
  // 8000 cents.
  const source = sourcesOf(town, town.shows.get(show) as ShowRecord).find(({ payeeId }) => payeeId === owner);
  expect(source?.terms).toMatchObject({ basis: 'flat', amount: 8000 });
});

test('nobody is confirmed on terms they did not accept, and a new recipient inherits nothing', async () => {
  const ines = await desk('ines.k', 'rust-carnival');
  const [table, sign] = (await ines.view()).partners;
  // This partner has not answered an offer, so nobody else can confirm on their behalf.
  expect(await ines.send('partner', { status: 'confirmed' }, table)).toMatch(/answers an offer before/);
  // New pay arrives together with the confirmation. An earlier answer does not cover these terms,
  // so the partner has to answer again.
  expect(await ines.send('partner', { status: 'confirmed', payoutBasis: 'flat', expectedPayout: '40' }, sign)).toMatch(
    /need a new answer/,
  );
  const bea = await desk('bea.o', 'rust-carnival');
  const mara = await desk('mara.voss', 'rust-carnival');
  const file = `/workspace/agency/partner-file/${sign?.id}`;
  // The partner uploads a file with the revision from the first view. The refused confirmation
  // before it has not raised that revision.
  await bea.call('POST', file, { ...pdf, revision: sign?.revision });
  // The file is open to the lead, while a person who is not yet the partner gets 404, which does
  // not reveal that it exists.
  expect([(await ines.call('GET', file)).status, (await mara.call('GET', file)).status]).toEqual([200, 404]);
  // The record is read from the town again, since the upload has changed it after the view was
  // loaded.
  await ines.send(
    'partner',
    { type: 'photographer', owner: sampleId('mara.voss'), status: 'offered' },
    town.partners.get(sign?.id ?? ''),
  );
  // The answer and the file belonged to the former recipient and are cleared. The pay belongs to
  // the offer and stays at 8000 cents.
  expect(town.partners.get(sign?.id ?? '')).toMatchObject({
    answer: '',
    attachment: undefined,
    pay: { expectedPayout: 8000 },
  });
});

test('an applied change moves what was chosen, and makes approvals stale', async () => {
  const ines = await desk('ines.k', 'exit-sign');
  const sol = await desk('sol', 'exit-sign');
  const { event, publishing } = await ines.view();
  // Sets the starting point: the release pack is approved and current, so its later change to not
  // current is caused by the applied change.
  expect(publishing[0]).toMatchObject({ current: true, data: { status: 'approved' } });
  const date = dayAfter(event.date, 7);
  // A revision that does not match the preview is refused, so nobody can send a change whose
  // effects they have not seen in their present state.
  expect(await ines.send('change', { date, reviewRevision: 'another' })).toMatch(/Preview it again/);
  expect(await ines.propose({ date, time: '21:30', drop: 'Harbor Nerves' })).toBeUndefined();
  await ines.propose({ venueId: 'kiln-yard' });
  // The newest proposal comes first, so the later venue change is other, and change is the one to
  // be applied.
  const [other, change] = (await sol.view()).changes;
  // The due dates are kept as they were before the change, to compare them afterwards.
  const [inputs, haze, newsletter] = ['inputs', 'haze', 'newsletter'].map(
    (key) => town.tasks.get(`exit-sign-${key}`)?.due ?? '',
  );
  // Just these deadlines and shifts are chosen to move. The haze task and the sound shift are left
  // out on purpose and must stay put.
  const chosen = {
    deadlineIds: ['exit-sign-inputs', 'exit-sign-newsletter'],
    shiftIds: ['exit-sign-stage', 'exit-sign-door'],
  };
  expect(await sol.send('change', { status: 'applied', ...chosen }, change)).toBeUndefined();

  // The dropped band is gone from the bill, and the new date marks the show as rescheduled.
  expect(town.shows.get('exit-sign')).toMatchObject({
    date,
    showTime: '21:30',
    occurrence: { state: 'rescheduled' },
    artistIds: ['moth-department', 'velvet-hinge'],
  });
  // The chosen task moves by the same seven days as the show, while the one not chosen keeps its
  // date.
  expect(['inputs', 'haze'].map((key) => town.tasks.get(`exit-sign-${key}`)?.due)).toEqual([
    dayAfter(inputs ?? '', 7),
    haze,
  ]);
  // The moved deadline falls at 17:00 local time in the scene's zone. The expected instant is
  // computed from the new day instead of adding seven times 24 hours, which would be off across a
  // clock change.
  const atFive = instantOf('deadline', dayAfter(newsletter ?? '', 7), '17:00', sceneZone);
  expect(town.tasks.get('exit-sign-newsletter')?.dueAt).toBe(atFive);
  // The stage worker keeps the agreed date until they accept the pending one. The door shift is
  // merely offered, so its terms change at once. The open shift moves without being chosen, and
  // the sound shift stays.
  expect(['stage', 'door', 'open', 'sound'].map((key) => town.shifts.get(`exit-sign-${key}`))).toMatchObject([
    { terms: { date: event.date }, pending: { terms: { date, call: '18:00', out: '00:30' } } },
    { status: 'offered', terms: { date, call: '20:00' }, pending: undefined },
    { terms: { date } },
    { terms: { date: event.date } },
  ]);
  // The venue proposal was previewed against the show as it stood before, so applying the first
  // one makes it stale.
  expect(await sol.send('change', { status: 'applied' }, other)).toMatch(/show changed since/);

  const lena = await desk('lena.w', 'exit-sign');
  // Acknowledging twice must count once, which the single ack checked below confirms.
  for (const _ of [1, 2]) await lena.call('POST', `/workspace/agency/change-ack/${change?.id}`, {});
  expect(changeNoticesFor(town, sampleId('lena.w'))).toMatchObject([{ seen: true, delivery: { inApp: 'recorded' } }]);
  const view = await ines.view();
  // The unapplied venue proposal is newer and still comes first, so the applied change is second.
  const applied = view.changes[1];
  const approved = view.campaign.find(({ data }) => data.status === 'approved');
  expect([applied?.acks, applied?.data.work.length, view.publishing[0]?.current, approved?.data.approval]).toEqual([
    1,
    2,
    false,
    { current: false },
  ]);
  // The item still reads approved, but its approval was given before the change, so publishing it
  // is refused.
  expect(await ines.send('campaign', { status: 'published', evidence: 'Posted.' }, approved)).toMatch(/approve again/);
  await ines.send('change', { action: 'remind' }, applied);
  const reminded = (username: string) =>
    ownedBy(town.notices, sampleId(username)).some(({ text }) => text.includes('still needs'));
  // The person who has acknowledged the change is left alone, and the one who has not gets the
  // reminder.
  expect([reminded('lena.w'), reminded('kit.a')]).toEqual([false, true]);
});

test('a partner asks for other pay; new terms end that request, and an approved one confirms the offer', async () => {
  const ines = await desk('ines.k', 'rust-carnival');
  const bea = await desk('bea.o', 'rust-carnival');
  // Taken from the town and not from the view, so its revision follows the writes below and the
  // final check sees the result.
  const sign = town.partners.get((await ines.view()).partners[1]?.id ?? '');
  const address = `/workspace/pay-changes/partner/${sign?.id}`;
  // Loads both revisions right before each action, so a 409 below comes from the state of the
  // request and not from an old revision.
  const send = async ({ call }: typeof bea, action: string, rate = '') => {
    const { revision, offerRevision } = (await call<PayChangeRequest>('GET', address)).body;
    const pay = { basis: 'flat', rate, method: 'cash' };
    return (await call('POST', address, { action, revision, offerRevision, confirm: true, ...pay })).status;
  };
  // A request for other pay is refused until the partner has been offered the work.
  expect(await send(bea, 'request', '120')).toBe(409);
  await ines.send('partner', { status: 'offered' }, sign);
  expect(await send(bea, 'request', '120')).toBe(200);
  // Changing the brief ends the request for 120, so the lead has nothing left to approve and gets
  // 409.
  await ines.send('partner', { brief: 'Three signs, not one.' }, sign);
  expect(await send(ines, 'approve')).toBe(409);
  await send(bea, 'request', '200');
  // The co-promoter tries first and gets 404, and that attempt leaves the request open for the
  // lead. Approval also confirms the partner, at 200 dollars or 20,000 cents.
  expect([await send(await desk('rafa.d', 'rust-carnival'), 'approve'), await send(ines, 'approve')]).toEqual([
    404, 200,
  ]);
  expect(sign).toMatchObject({ status: 'confirmed', pay: { expectedPayout: 20_000, paymentMethod: 'cash' } });
});

test('terms that wait for their worker follow every later change of the show', async () => {
  const sol = await desk('sol', 'exit-sign');
  const { date } = (await sol.view()).event;
  const stage = () => town.shifts.get('exit-sign-stage');
  // Days are counted from the original date and not from the last move. The newest proposal comes
  // first, so the one just sent is the one applied.
  const moveTo = async (days: number) => {
    await sol.propose({ date: dayAfter(date, days) });
    const [change] = (await sol.view()).changes;
    expect(await sol.send('change', { status: 'applied', shiftIds: ['exit-sign-stage'] }, change)).toBeUndefined();
  };
  await moveTo(7);
  await moveTo(9);
  // After moves to day 7 and day 9 the pending date is day 9, and not day 16 or a stale day 7.
  expect(stage()?.pending?.terms.date).toBe(dayAfter(date, 9));
  // Back on the original date, the worker's agreed terms fit again, so nothing is left to answer
  // and pending is removed.
  await moveTo(0);
  expect(stage()).toMatchObject({ terms: { date }, pending: undefined });
  await moveTo(2);
  // The crew tab's form shows the agreed date and sends it back. The new date must stay all the same.
  expect(await sol.send('shift', { date, briefing: 'Bring gloves.' }, stage())).toBeUndefined();
  // The resent old date does not cancel the waiting one, and the new briefing joins the same
  // pending terms.
  expect(stage()?.pending?.terms).toMatchObject({ date: dayAfter(date, 2), briefing: 'Bring gloves.' });
});

test('terms that nobody answered in time are no part of what is asked or recorded later', async () => {
  const ines = await desk('ines.k', 'exit-sign');
  const stage = () => town.shifts.get('exit-sign-stage') as Shift;
  // Moves the town's clock to the deadline for answering the pending terms, which must exist when
  // this is called.
  const letRunOut = () => town.clock.set(Date.parse(stage().pending?.terms.responseUntil ?? ''));
  // The agreed terms are kept here, because both later checks expect the end time to fall back to
  // them.
  const { out, briefing } = stage().terms;
  await ines.send('shift', { out: '23:55' }, stage());
  letRunOut();
  expect(await ines.send('shift', { briefing: 'Bring gloves.' }, stage())).toBeUndefined();
  // The 23:55 end lapsed unanswered. The next request is built on the agreed end, so it asks for
  // the new briefing alone.
  expect(stage().pending).toMatchObject({ version: 3, terms: { out, briefing: 'Bring gloves.' } });
  letRunOut();
  // The status is set by hand so that the shift can be confirmed again. Confirming must record the
  // agreed terms and discard the lapsed briefing.
  stage().status = 'accepted';
  expect(await ines.send('shift', { status: 'confirmed' }, stage())).toBeUndefined();
  expect(stage()).toMatchObject({ status: 'confirmed', terms: { out, briefing }, pending: undefined });
});

test('a change moves a set, warns of the set of a dropped band, and leaves earlier work and closed shows alone', async () => {
  const sol = await desk('sol', 'rust-carnival');
  const { schedule, event, changes } = await sol.view();
  // Collects the shifts in the stored proposal whose old time is not on the show's day. There are
  // none, so work on earlier days is not offered for moving.
  expect(changes[0]?.data.shifts.filter(({ old }) => !old.startsWith(dayLabel(event.date)))).toEqual([]);
  // The change names a set by its position in the schedule, so the position is looked up by the
  // activity.
  const setStep = schedule.entries.findIndex(({ activity }) => activity === 'Owl Tax');
  await sol.propose({ setStep, setTime: '00:05', drop: 'Gravel Psalm' });
  const [change] = (await sol.view()).changes;
  // Dropping a band does not delete its set. The proposal only warns that the set remains, and
  // somebody has to deal with it.
  expect(change?.data.scheduleWarnings.join()).toMatch(/Gravel Psalm keeps the 8:00 PM set/);
  expect(await sol.send('change', { status: 'applied' }, change)).toBeUndefined();
  const moved = (await sol.view()).schedule.entries.find(({ activity }) => activity === 'Owl Tax');
  // 00:05 belongs to the night of the show, so it is stored as the following day with dayOffset 1.
  // The end is on record 65 minutes later, at 01:10.
  expect(moved).toMatchObject({ time: '00:05', end: '01:10', dayOffset: 1 });
  expect(await (await desk('sol', 'last-warm-night')).propose({ date: town.clock.day(9) })).toMatch(/is closed/);
});

test('a declined gap keeps a band from being confirmed; a handoff is verified once it is recorded', async () => {
  const sol = await desk('sol', 'rust-carnival');
  const ines = await desk('ines.k', 'exit-sign');
  // Picks a backup offer that has a short gap to another date of the band, since there is nothing
  // to decide without one.
  const offer = (await sol.view()).offers.find(({ gap, data }) => gap && data.slot === 'backup');
  const decision = { artistId: offer?.rosterId, basis: offer?.gap?.basis, status: 'declined', reason: 'Too close.' };
  // The basis stands for the dates that were seen when deciding. If it does not match the present
  // ones, the decision is refused.
  expect(await sol.send('booking-gap', { ...decision, basis: 'other dates' })).toMatch(/dates of this band changed/);
  expect(await sol.send('booking-gap', decision)).toBeUndefined();
  // Ticking conflictChecked does not get round the declined gap.
  expect(await sol.send('offer', { status: 'confirmed', conflictChecked: true }, offer)).toMatch(
    /declined the booking gap/,
  );

  const [pack] = (await ines.view()).publishing;
  const verify = (channel: string) => ines.send('publishing-pack', { action: 'verify', channel, note: 'Seen.' }, pack);
  // The handoff to Discord is not recorded yet, so it cannot be verified. The one to Instagram is,
  // and the same request succeeds.
  expect([await verify('Discord'), await verify('Instagram')]).toEqual([
    expect.stringMatching(/Record the Discord/),
    undefined,
  ]);
  expect((await ines.view()).publishing[0]?.preflight?.channels[1]?.status).toBe('Verified');
});

test('a short gap is open from the day a band is billed, and its approval holds while the other show comes no closer', async () => {
  const { call: asRafa } = await visit(createApp(town), 'rafa.d');
  const request = { title: 'Salt', preset: 'normal', preferredDates: [town.clock.day(40)], requestId: 'salt' };
  const { eventId } = (await asRafa<{ eventId: string }>('POST', '/workspace/drafts', request)).body;
  const rafa = await desk('rafa.d', eventId);
  const sol = await desk('sol', eventId);
  const other = town.shows.get('exit-sign') as ShowRecord;
  // Takes the first band of the other show, which will be billed on both. The new draft is 40 days
  // from today.
  const [artistId = ''] = other.artistIds;
  // Puts a changed copy in the Map and counts from today, so each call sets the date afresh.
  const moveOther = (days: number) => town.shows.set(other.id, { ...other, date: town.clock.day(days) });
  // Removes the band from the remaining shows, so that only one other date can cause a gap.
  // Setting an existing key while looping over a Map adds no entry, so the loop ends.
  for (const show of town.shows.values())
    if (show !== other) town.shows.set(show.id, { ...show, artistIds: show.artistIds.filter((id) => id !== artistId) });
  // Picks the checklist point by position; the label in the first check confirms that it is the
  // one about booking gaps.
  const gapCheck = async () => (await rafa.view()).booking.checklist[3];

  // Day 43 is three days after the draft's day 40, well within a week.
  moveOther(43);
  // The band is not billed on the draft yet, so no particular gap is named, although the point is
  // still open.
  expect(await gapCheck()).toEqual({ label: 'Booking gaps approved', done: false });
  await rafa.send('offer', { artistId, slot: 'primary', status: 'confirmed' });
  expect(await gapCheck()).toMatchObject({ label: expect.stringMatching(/plays again within a week/), done: false });
  // The basis is read after the band was billed, since the approval applies to the dates as they
  // stand now.
  const basis = (await sol.view()).offers[0]?.gap?.basis;
  expect(
    await sol.send('booking-gap', { artistId, basis, status: 'approved', reason: 'Other crowd.' }),
  ).toBeUndefined();
  // The approval was given at a distance of three days. It holds at three and at five days, on day
  // 43 and day 45, but lapses on day 41, when one day is left.
  for (const [days, done] of [
    [43, true],
    [45, true],
    [41, false],
  ] as const) {
    moveOther(days);
    expect(await gapCheck(), `${days}`).toMatchObject({ done });
  }
});

test('a commission makes a task for each format, and a repeated upload only one', async () => {
  const rafa = await desk('rafa.d', draft);
  const order = {
    owner: sampleId('bea.o'),
    promoter: 'Rafa',
    due: town.clock.day(9),
    formats: ['Main flyer', 'Print flyer'],
  };
  // An undefined field is dropped from the JSON body, so this order arrives without formats.
  expect(await rafa.send('commission', { ...order, formats: undefined })).toMatch(/at least one/);
  expect(await rafa.send('commission', order)).toBeUndefined();
  // The same formats are already on order, so a second identical commission is refused and adds no
  // tasks.
  expect(await rafa.send('commission', order)).toMatch(/already being made/);
  const flyer = {
    format: 'Instagram story',
    promoter: 'Rafa',
    base64: btoa('\x89PNG\r\n'),
    name: 'story.png',
    operationId: 'one',
  };
  // Both uploads carry the same operationId, so the second is taken as a repeat of the first.
  for (const _ of [1, 2]) await rafa.call('POST', `/workspace/shows/${draft}/upload-flyer`, flyer);
  // Two commissioned formats and one upload make three pieces of artwork. A fourth would mean that
  // the repeated upload was stored again.
  expect((await rafa.view()).promo.artwork.map(({ progress }) => progress)).toEqual([
    'offered',
    'offered',
    'draft_submitted',
  ]);
});
