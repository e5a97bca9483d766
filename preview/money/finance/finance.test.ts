/*
 * Runs the finance pages, the agency desk, the flyer desk and the staff settlement against one
 * in-memory town, to check that they agree on what is owed and paid. A test signs people in with
 * `books`, writes through their handle and reads the result back from a view, a line or the town
 * itself. Most money writes go through a preview whose signature the confirmation must carry,
 * while a line's draft is saved in one call. Amounts are sent as dollar text and come back as
 * whole cents. Every write names the revision it was based on, so the order of calls within a test
 * matters.
 */
import { beforeEach, expect, test } from 'vitest';
import type { OfferTerms } from '../../../site/records/booking-records.ts';
import type {
  FinanceExport,
  FinanceIndex,
  FinanceLineView,
  FinanceSettlementView,
  FinanceShowView,
  FinanceSource,
} from '../../../site/records/finance-records.ts';
import type { CashSettlement } from '../../../site/records/night-records.ts';
import type { ShowOperationsView } from '../../../site/records/operations-records.ts';
import { visit } from '../../../testing/visits.ts';
import { addVersion, type Offer, standingTermsOf } from '../../booking/offers.ts';
import { join } from '../../pages/teams.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { createApp } from '../../server/app.ts';
import { rowsOn } from '../../server/desk-records.ts';
import { openTown, type Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { ledgerOf } from '../pay-lines.ts';

/**
 * Replaced before each test. The helpers read it when they are called, so a handle from `books`
 * belongs to the town of its own test.
 */
let town: Town;
beforeEach(() => {
  town = openTown();
});

const reason = 'Checked.';
const yesterday = 'coat-check-blues';
/**
 * The defaults of a saved line. A test sends only the terms that it is about, and these make the
 * rest of the form valid.
 */
const usual = { payee: 'Helper', category: 'crew', basis: 'flat', currency: 'USD', paymentPurpose: 'direct', reason };

/**
 * Turns an accepted commitment into the form that links it. Terms are in cents and the form takes
 * dollars, so 22,000 becomes "220"; a missing amount becomes "0". The percent and the pool of a
 * split are not carried over, so a test on a share adds them.
 */
const linking = ({ key, label, kind, payeeId, terms }: FinanceSource) => ({
  sourceKey: key,
  payee: label,
  category: kind,
  payeeId,
  basis: terms.basis,
  amount: String((terms.amount ?? 0) / 100),
});

/** An accepted commitment of this kind that no line has linked. */
const unlinkedIn = ({ sources, lines }: Pick<FinanceShowView, 'sources' | 'lines'>, wanted: string) =>
  sources.find(
    ({ key, kind, terms }) =>
      kind === wanted && terms.amount && !lines.some((line) => key.startsWith(`${line.terms.sourceId}:`)),
  ) as FinanceSource;

/**
 * Signs one person in for one show. Each call builds its own app over the same town, so two
 * handles see each other's writes, which the tests on separate duties need.
 */
const books = async (username: string, show = yesterday) => {
  const { call } = await visit(createApp(town), username);
  const address = `/workspace/finance/show/${show}`;
  // Read at the moment of each write, since an earlier write may have raised it. An id without a
  // line, such as "new", gives 0.
  const revisionOf = (id: string) => town.payLines.get(id)?.revision ?? 0;
  // Writes without a preview. What is sent comes last and so overrides the defaults, even the
  // revision. The body holds either the id or an error, and a test that expects a refusal reads
  // the latter.
  const save = async (sent: object, id = 'new') =>
    (
      await call<{ id: string }>('POST', `${address}/line/${id}`, {
        ...usual,
        action: 'save',
        revision: revisionOf(id),
        ...sent,
      })
    ).body;
  /** Previews a write. Returns the function that confirms it, which can be called several times. */
  const look = async <Answer>(path: string, intent: string, sent: object) => {
    // The same fields go into the preview and the confirmation, because the signature stands for
    // exactly this content.
    const signed = { reason, intent, ...sent };
    const { body } = await call<{ signature: string }>('POST', address + path, { ...signed, action: 'preview' });
    const confirmation = {
      ...signed,
      action: intent,
      preview: body.signature,
      confirm: true,
      requestId: body.signature,
    };
    // A refused preview is returned as it is, so a test need not know which of the two steps
    // refused. The signature doubles as the request id, so confirming twice repeats one request
    // instead of making a second one.
    return async () =>
      (body.error ? body : (await call('POST', address + path, confirmation)).body) as Answer & typeof body;
  };
  /** The following return the refusal, or nothing if the write succeeds. */
  const record = async (id: string, intent: string, sent: object = {}) =>
    (await (await look(`/line/${id}`, intent, { revision: revisionOf(id), ...sent }))()).error;
  // The date comes from the town's clock, not the computer's, so a payment falls on the town's own
  // day.
  const transaction = (amount: string, reference: string, direction = 'payout') => ({
    amount,
    reference,
    direction,
    paidOn: town.clock.day(),
  });
  const settlement = async () => (await call<FinanceSettlementView>('GET', `${address}/settlement`)).body;
  return {
    call,
    address,
    save,
    look,
    record,
    transaction,
    settlement,
    // These readers return the body whatever the status, so a refused page shows up as an `error`
    // in it.
    view: async () => (await call<FinanceShowView>('GET', address)).body,
    line: async (id: string) => (await call<FinanceLineView>('GET', `${address}/line/${id}`)).body,
    index: async (query = '') => (await call<FinanceIndex>('GET', `/workspace/finance${query}`)).body,
    pay: (id: string, ...made: Parameters<typeof transaction>) => record(id, 'payment', transaction(...made)),
    // Fetches the current revision first, so it signs what stands now. A test of an outdated
    // signature has to use `look` with a fixed revision instead.
    settle: async (intent: string) =>
      (await (await look('/settlement', `${intent}_settlement`, { revision: (await settlement()).revision }))()).error,
  };
};

test('every basis comes to the cent, and what cannot be said leaves the totals unresolved', async () => {
  // In cents the lines come to 25,000 + 30,340 + 1875 + 8800 + 16,000 + 10,480 = 92,495. Less the
  // 6000 paid, 86,495 is outstanding, and the variance is the net less the payable: 121,360 -
  // 92,495 = 28,865.
  const sol = await books('sol');
  // The lines are $250.00, 25% of $1,213.60, $18.75, 4 hours at $22.00, $160.00, and $40.00 with 5% of $1,296.00.
  expect(await sol.view()).toMatchObject({
    agreedPayable: 92_495,
    actualPaid: 6000,
    outstanding: 86_495,
    variance: 28_865,
    revenue: { gross: 129_600, net: 121_360 },
  });
  // Each row holds the terms sent, the payable and the projection. Hours count in whole minutes:
  // 1.67 hours are 100 minutes, which at $25.00 make 4167 and not 4175. Planned hours give only a
  // projection. 12.55% of 121,360 is 15,230.68, rounded to 15,231. A flat sum plus a split without
  // a pool, another currency and an unknown basis give null rather than a partial sum, while a
  // benefit is a known 0.
  const cases: [object, number | null, number | null][] = [
    [{ amount: '$19.99', rate: 'not read', percent: '900' }, 1999, 1999],
    [{ basis: 'hourly', rate: '25', plannedHours: '1.67' }, null, 4167],
    [{ basis: 'split', percent: '12.55', splitPool: 'net' }, 15_231, 15_231],
    [{ basis: 'split', percent: '33.33', splitPool: 'custom', customPool: '100.01' }, 3333, 3333],
    [{ basis: 'flat_plus_split', amount: '10', percent: '1' }, null, null],
    [{ basis: 'benefit', amount: '10' }, 0, 0],
    [{ amount: '10', currency: 'eur' }, null, null],
    [{ basis: 'unknown' }, null, null],
  ];
  for (const [terms, payable, projected] of cases) {
    const { line } = await sol.line((await sol.save(terms)).id);
    // The terms are compared with themselves so that a failure shows which row it was.
    expect([terms, line.calculation.amount, line.projection.amount]).toEqual([terms, payable, projected]);
  }
  // One line without an amount is enough to make the sums null. What was paid is a matter of
  // record and stays 6000.
  expect(await sol.view()).toMatchObject({ agreedPayable: null, outstanding: null, variance: null, actualPaid: 6000 });
  expect(await sol.settle('prepare')).toMatch(/Resolve or void these lines/);
});

test('the net is reconciled only with its policy, which the desk’s totals then keep', async () => {
  const sol = await books('sol', 'low-tide-signal');
  const ines = await books('ines.k', 'low-tide-signal');
  // Without the sample's sales the first count is sent at revision 0 and becomes revision 1, which
  // the policy below builds on.
  town.sales.clear();
  const totals = { presale: '1000', door: '250.50', other: '0', refunds: '25', fees: '40.25', paidAttendance: '90' };
  const onDesk = (sent: object) => sol.call('POST', '/workspace/agency/show/low-tide-signal/sales', sent);
  await onDesk({ ...totals, source: 'Count', revision: 0 });
  // Gross is 1000 + 250.50 + 0. Refunds and fees alone do not make a net: it stays null until a
  // policy says how deductions are treated.
  expect((await sol.view()).revenue).toMatchObject({ gross: 125_050, net: null });
  const policy = { revision: 1, reason, policyNote: 'Tax is apart.', taxDeduction: '85.25', excluded: '100' };
  const send = async ({ call, address }: typeof sol, sent: object) =>
    (await call('POST', `${address}/revenue`, { ...policy, ...sent })).body.error;
  expect(await send(ines, { policy: 'recorded_deductions' })).toMatch(/administrators/);
  // This policy contradicts the tax and the exclusion that are sent with it, so it is refused
  // instead of dropping them.
  expect(await send(sol, { policy: 'no_separate_deduction' })).toMatch(/Deductions are entered/);
  expect(await send(sol, { policy: 'recorded_deductions', revision: 0 })).toMatch(/changed since/);
  expect(await send(sol, { policy: 'recorded_deductions' })).toBeUndefined();
  // The desk sends only the door, at the revision that the policy left. Gross becomes 1260.50, and
  // the deductions of 25, 40.25, 85.25 and 100 still apply: 1260.50 - 250.50 = 1010.00. If the
  // desk's write lost the policy, the net would be null again.
  await onDesk({ door: '260.50', revision: 2 });
  expect((await sol.view()).revenue.net).toBe(101_000);
});

test('a share that was paid is owed again when more is reconciled, in finance and on the desk', async () => {
  const show = 'last-warm-night';
  const sol = await books('sol', show);
  // Found before the totals change and used for its id only. The status is read afresh from the
  // ledger each time.
  const share = ledgerOf(town, show).lines.find(({ data }) => data.basis === 'split');
  const standsAfter = async (door: string) => {
    const { sales } = await sol.view();
    const policy = { policy: 'no_separate_deduction', policyNote: 'As before.', reason };
    await sol.call('POST', `${sol.address}/revenue`, { ...policy, door, revision: sales?.revision });
    const { status, outstanding } = (await sol.line(share?.id ?? '')).line;
    // The first two values are from finance and the last from the desk's ledger. The status has to
    // follow the amount in both: $12.00 is open with 700 at the door, and nothing with 660.
    return [status, outstanding, ledgerOf(town, show).lines.find(({ id }) => id === share?.id)?.data.status];
  };
  expect(await standsAfter('700')).toEqual(['committed', 1200, 'committed']);
  expect(await standsAfter('660')).toEqual(['paid', 0, 'paid']);
});

test('every page has the same net after commitments, and paying a share does not move the break-even point', async () => {
  const sol = await books('sol');
  const desk = `/workspace/agency/show/${yesterday}`;
  // Break-even and net from the desk's ledger, then the remainder of its closeout, then the net of
  // the staff's cash settlement.
  const figures = async () => {
    const { ledger, closeout } = (await sol.call<ShowOperationsView>('GET', desk)).body;
    const { source } = (await sol.call<CashSettlement>('GET', `/workspace/staff/show/${yesterday}/settlement`)).body;
    return [ledger?.breakEven, ledger?.netAfterCommitments, closeout?.remaining, source.net];
  };
  expect(await figures()).toEqual([73, 30_740, 30_740, 30_740]);
  // The share is paid through the desk. Its payment must not turn it into a fixed cost, or the
  // break-even point would rise from 73.
  const share = ledgerOf(town, yesterday).lines.find(({ data }) => data.percent === 25);
  const payment = { status: 'paid', paidOn: town.clock.day(), reference: 'Transfer' };
  await sol.call('POST', `${desk}/cost`, { id: share?.id, revision: share?.revision, ...payment });
  expect(await figures()).toEqual([73, 30_740, 30_740, 30_740]);
  // With $200.00 less at the door, the bands are owed $50.00 and $10.00 less.
  await sol.call('POST', `${desk}/sales`, { revision: 1, door: '184' });
  // The net falls by 200 - 50 - 10 = $140.00, from 30,740 to 16,740. The break-even point stays,
  // as it does not depend on what was sold.
  expect(await figures()).toEqual([73, 16_740, 16_740, 16_740]);
});

test('a payment is recorded once, never beyond what is owed, and its corrections stay on record', async () => {
  const sol = await books('sol');
  const { id } = await sol.save({ amount: '50' });
  const confirm = await sol.look(`/line/${id}`, 'payment', { revision: 1, ...sol.transaction('20', 'A') });
  // The second confirmation carries the same request id, so it succeeds without paying again:
  // $30.00 is still outstanding below.
  expect([await confirm(), await confirm()]).toEqual([{}, {}]);
  // A new preview makes this a new request, so here it is the reference, already used on the line,
  // that stops the double payment.
  expect(await sol.pay(id, '20', 'A')).toMatch(/recorded already/);
  expect(await sol.pay(id, '30.01', 'B')).toMatch(/Only \$30.00 is outstanding/);
  expect(await sol.record(id, 'void')).toMatch(/Only an unpaid line/);
  // Once money has moved, the terms are fixed, or the recorded payments could exceed the line.
  expect((await sol.save({ amount: '10' }, id)).error).toMatch(/Payments are recorded/);
  expect(await sol.pay(id, '30', 'B')).toBeUndefined();
  expect((await sol.line(id)).line).toMatchObject({ status: 'paid', paid: 5000, outstanding: 0 });
  // A refund is limited to what was paid, here 20 + 30.
  expect(await sol.pay(id, '50.01', 'C', 'refund')).toMatch(/Only \$50.00/);
  await sol.pay(id, '25', 'C', 'refund');
  const [first, second] = (await sol.line(id)).line.payments;
  // After the refund, 25 remains paid. Taking back B's 30 would leave 20 - 25, below zero, so the
  // refund would have to be reversed first.
  expect(await sol.record(id, 'reverse_payment', { paymentId: second?.id, reference: 'D' })).toMatch(/refund first/);
  // Taking back A's 20 leaves 30 - 25 = $5.00 paid and $45.00 open. All three payments stay
  // listed, and the first is only marked as reversed.
  await sol.record(id, 'reverse_payment', { paymentId: first?.id, reference: 'D' });
  const { line } = await sol.line(id);
  expect(line).toMatchObject({ status: 'committed', paid: 500, outstanding: 4500 });
  expect(line.payments.map(({ reversed }) => Boolean(reversed))).toEqual([true, false, false]);
});

test('the desk keeps the terms that it cannot show, and pays only what is left', async () => {
  const sol = await books('sol');
  // Four hours at $22.00 are $88.00, of which $60.00 is paid.
  const door = rowsOn(town.payLines, yesterday).find(({ terms }) => terms.basis === 'hourly');
  const desk = `/workspace/agency/show/${yesterday}`;
  const send = async (sent: object) =>
    (await sol.call('POST', `${desk}/cost`, { id: door?.id, revision: door?.revision, ...sent })).body.error;
  // The desk has one status per row, so a partly paid line appears as two rows with the same id:
  // 6000 paid and 2800 committed.
  const { ledger } = (await sol.call<ShowOperationsView>('GET', desk)).body;
  expect(ledger?.payables.filter(({ id }) => id === door?.id)).toMatchObject([
    { status: 'paid', amount: 6000 },
    { status: 'committed', amount: 2800 },
  ]);
  expect(await send({ status: 'void' })).toMatch(/Payments are recorded/);
  const payment = { status: 'paid', paidOn: town.clock.day(), reference: 'Rest' };
  // The desk may send the amount back but not change it. 5 differs from the $88.00 that the line
  // comes to, while 88 matches and pays the remaining $28.00.
  expect(await send({ ...payment, amount: '5' })).toMatch(/set in Pay & finance/);
  expect(await send({ ...payment, amount: '88' })).toBeUndefined();
  const { line } = await sol.line(door?.id ?? '');
  expect(line).toMatchObject({ paid: 8800, outstanding: 0, terms: { basis: 'hourly', rate: 2200 } });
  // The amount from the desk must not be stored as a flat one, or the line would have two sources
  // for its sum.
  expect(line.terms.amount).toBeUndefined();
});

test('a payee sees only their own line and submits its hours; somebody else approves them', async () => {
  const show = 'low-tide-signal';
  const tomas = await books('tomas.r', show);
  const faye = await books('faye.o', show);
  const lena = await books('lena.w', show);
  const sol = await books('sol', show);
  // The payee finds the line in their own list, since the view of the whole show is refused to
  // them below.
  const id = (await tomas.index('?q=low+tide')).own.items[0]?.id ?? '';
  expect(await tomas.record(id, 'submit_hours', { hours: '5', evidence: 'The sign-in sheet.' })).toBeUndefined();
  expect((await faye.index()).hoursQueue.items).toContainEqual(expect.objectContaining({ id }));
  expect([(await tomas.view()).error, (await lena.line(id)).error]).toEqual([expect.any(String), expect.any(String)]);
  // Neither the payee nor the person who approves hours may receive this wording, so the whole
  // answer is searched and not just the fields shown.
  expect(JSON.stringify([await tomas.line(id), await faye.line(id)])).not.toMatch(/from the agreement/);
  expect([(await tomas.line(id)).own, (await faye.line(id)).hoursOnly]).toEqual([true, true]);
  // The payee may report hours but not accept them. The check is on who is paid, so it holds
  // whatever else the person may do.
  expect(await tomas.record(id, 'approve_hours', { hours: '9' })).toMatch(/your own pay/);
  expect(await faye.pay(id, '1', 'A')).toMatch(/cannot record/);
  expect(await sol.pay(id, '1', 'A')).toMatch(/not approved yet/);
  // The approved hours count, not the 5 submitted. The result, 3667, is 100 minutes at $22.00;
  // 1.67 times 22 would give 3674.
  expect(await faye.record(id, 'approve_hours', { hours: '1.67' })).toBeUndefined();
  expect((await tomas.index('?q=low+tide')).own.items).toMatchObject([{ id, amount: 3667 }]);
  // Someone who can pay others is still refused on their own line, in finance and also through the
  // desk.
  const own = await sol.save({ amount: '5', payeeId: sampleId('sol') });
  expect(await sol.pay(own.id, '5', 'A')).toMatch(/your own pay/);
  const onDesk = { id: own.id, revision: 1, status: 'committed' };
  expect((await sol.call('POST', `/workspace/agency/show/${show}/cost`, onDesk)).body.error).toMatch(/your own pay/);
  const kit = await books('kit.a');
  // Unpaid work first, then the newest.
  expect((await kit.index()).own.items.slice(0, 2).map(({ event, outstanding }) => [event.id, outstanding])).toEqual([
    [yesterday, 16_000],
    ['last-warm-night', 0],
  ]);
  expect((await kit.index('?page=2')).own).toMatchObject({ page: 2, more: false });
});

test('a commitment is linked once, on its accepted terms, and an amendment is adopted before it is paid', async () => {
  const ines = await books('ines.k', 'rust-carnival');
  const sol = await books('sol', 'rust-carnival');
  const { sources, lines } = await ines.view();
  const free = unlinkedIn({ sources, lines }, 'artist');
  // A linked line must repeat the accepted pay, so a different amount is refused before the
  // correct link is made.
  expect((await ines.save({ ...linking(free), amount: '1' })).error).toMatch(/not the pay/);
  const { id } = await ines.save(linking(free));
  expect((await ines.save(linking(free))).error).toMatch(/already has a line/);
  expect(await ines.record(id, 'commit')).toMatch(/cannot record/);

  // The sample has one line whose commitment was amended after it was linked. Such a line cannot
  // be paid until it takes over the new terms.
  const { id: changed = '', terms } = lines.find(({ sourceChanged }) => sourceChanged) ?? {};
  // A key is the commitment's id, a colon and its version. Searching by id and colon finds the
  // current version, and cannot match a longer id that begins the same way.
  const amendment = sources.find(({ key }) => key.startsWith(`${terms?.sourceId}:`));
  expect(await sol.pay(changed, '150', 'A')).toMatch(/source changed/);
  // This commitment belongs to the line saved above, so no second line may adopt it.
  expect(await sol.record(changed, 'adopt_source', { sourceKey: free.key })).toMatch(/already has a line/);
  expect(await sol.record(changed, 'adopt_source', { sourceKey: amendment?.key })).toBeUndefined();
  expect((await sol.line(changed)).line).toMatchObject({ sourceChanged: false, amount: 20_000 });
});

/** A confirmed band of the carnival, as if it had accepted these terms. */
const bandOn = async (terms: Partial<OfferTerms>) => {
  const sol = await books('sol', 'rust-carnival');
  // Removes the version from the key, which leaves the id of the offer.
  const id = unlinkedIn(await sol.view(), 'artist').key.replace(/:\w+$/, '');
  const offer = town.offers.get(id) as Offer;
  const show = town.shows.get('rust-carnival') as ShowRecord;
  // Starts from the standing terms and replaces only those given. The new version becomes the
  // pending one, so it has to be added before the next line accepts it.
  addVersion(town, offer, 'production_offer', { ...standingTermsOf(show, offer), ...terms });
  offer.acceptedVersionId = offer.pendingVersionId;
  // Read again at each call, so that a test sees the sources as they are after it changes the
  // offer. One offer can give two, its pay and its expenses.
  const sources = async () => (await sol.view()).sources.filter(({ key }) => key.startsWith(id));
  return { sol, offer, sources };
};

test('a band’s deposit is paid before its share is known, and its expenses are owed up to their cap', async () => {
  const share = { basis: 'split', guarantee: null, percent: 10, splitBasis: 'Net', deposit: 10_000 } as const;
  const { sol, sources } = await bandOn({ ...share, expenses: 'Taxi', expensesCap: 5000 });
  const [pay, expenses] = (await sources()) as [FinanceSource, FinanceSource];
  expect([pay.evidence, expenses.evidence].join()).toMatch(/deposit \$100\.00.*up to \$50\.00: Taxi/);
  // The net is not known yet, so the share has no amount. The deposit of $100.00 is then the
  // limit: 100.01 is refused and 100 goes through.
  const { id } = await sol.save({ ...linking(pay), percent: '10', splitPool: 'net' });
  expect(await sol.pay(id, '100.01', 'A')).toMatch(/Only \$100\.00/);
  expect(await sol.pay(id, '100', 'A')).toBeUndefined();
  // The cap is a limit and not the sum owed, so a lower actual amount such as 42 is accepted.
  expect((await sol.save({ ...linking(expenses), amount: '50.01' })).error).toMatch(/up to \$50\.00/);
  expect((await sol.save({ ...linking(expenses), amount: '42' })).error).toBeUndefined();
});

test('a band that was paid a part and then withdraws is settled on that part', async () => {
  const { sol, offer, sources } = await bandOn({ basis: 'flat', guarantee: 30_000 });
  const linked = linking((await sources())[0] as FinanceSource);
  const { id } = await sol.save(linked);
  await sol.pay(id, '100', 'Deposit');
  // The same line, detached from its commitment and reduced to the part that was paid.
  const manual = { ...linked, sourceKey: '', amount: '100' };
  // While the offer stands, reducing the line would hide the $200.00 still owed, so the rule on
  // recorded payments applies.
  expect((await sol.save(manual, id)).error).toMatch(/Payments are recorded/);
  offer.status = 'withdrawn';
  // The withdrawal opens the exception, but only to an administrator. Afterwards the line is for
  // $100.00, all of it paid.
  expect((await (await books('ines.k', 'rust-carnival')).save(manual, id)).error).toMatch(/Only an administrator/);
  await sol.save(manual, id);
  expect((await sol.line(id)).line).toMatchObject({ status: 'paid', outstanding: 0, sourceChanged: false });
  await sol.save({ ...manual, due: town.clock.day() }, id);
  offer.status = 'confirmed';
  // If the band is confirmed again, the settled line still counts as the line of its commitment,
  // so a new one cannot pay the $100.00 a second time.
  expect((await sol.save(linking((await sources())[0] as FinanceSource))).error).toMatch(/already has a line/);
});

test('a commission’s payment is one record for the flyer desk and for finance', async () => {
  const sol = await books('sol', 'rust-carnival');
  const poster = rowsOn(town.tasks, 'rust-carnival').find(({ commission }) => commission?.payment);
  const source = (await sol.view()).sources.find(({ key }) => key.startsWith(`${poster?.id}:`)) as FinanceSource;
  const { id } = await sol.save(linking(source));
  // The flyer desk's payment came along as evidence. Until somebody reviews it, the line takes no
  // payment, as that would be the second one.
  expect(await sol.pay(id, '220', 'Again')).toMatch(/recorded as paid already/);
  // The import makes the evidence a real payment of 22,000, the fee of the version that was paid,
  // and clears `legacy`. `followOnFlyer` skips a line that still has it, so the reversal below
  // reaches the commission only after this step.
  await sol.record(id, 'import_legacy', { ...sol.transaction('', 'Transfer 0412'), evidence: 'Bank statement' });
  const { line } = await sol.line(id);
  expect(line).toMatchObject({ status: 'paid', legacy: false, paid: 22_000 });
  await sol.record(id, 'reverse_payment', { paymentId: line.payments[0]?.id, reference: 'Bounced' });
  expect(poster?.commission?.payment?.state).toBe('due');
  const onDesk = { action: 'payment', revision: poster?.revision, state: 'recorded_paid', reference: 'B', note: 'B' };
  // With a line in finance, the desk no longer sets the state itself. It gets it from the line, as
  // the next payment shows.
  expect((await sol.call('POST', `/workspace/flyers/${poster?.id}`, onDesk)).body.error).toMatch(/Pay & finance/);
  await sol.pay(id, '220', 'Transfer 0413');
  expect(poster?.commission?.payment).toMatchObject({ state: 'recorded_paid', reference: 'Transfer 0413' });
});

test('what was agreed and paid on the flyer desk outlasts an amendment, and an ended claim is paid once', async () => {
  const sol = await books('sol', 'rust-carnival');
  const wren = await books('wren.i');
  // Takes the revision and the terms from the task at each call, so an amendment changes only the
  // fields that it names.
  const onDesk = async ({ call }: typeof sol, id: string, action: string, sent: object = {}) => {
    const { revision, commission } = town.tasks.get(id) ?? {};
    const usual = { ...commission?.terms, action, revision, reason, note: reason, reference: 'B', confirm: true };
    return (await call('POST', `/workspace/flyers/${id}`, { ...usual, ...sent })).body.error;
  };
  const source = async (id: string) =>
    (await sol.view()).sources.find(({ key }) => key.startsWith(`${id}:`)) as FinanceSource;
  const poster = 'rust-carnival-poster';
  const gate = 'rust-carnival-gate';
  await onDesk(sol, poster, 'amend', { fee: '100', creditName: 'Wren' });
  expect(await onDesk(wren, poster, 'decline')).toBeUndefined();
  // A declined amendment leaves the earlier agreement in force, so the fee is 220 and not 100.
  expect((await source(poster)).terms.amount).toBe(22_000);
  await onDesk(sol, poster, 'amend', { fee: '300', creditName: 'Wren' });
  await onDesk(wren, poster, 'accept');
  expect(await onDesk(sol, poster, 'payment', { state: 'due' })).toBeUndefined();
  // The payment was for the first version, so `paidOnFlyerDesk` looks up that version's fee. The
  // line shows 22,000 as paid although the accepted fee is now 300 and the current state is due.
  expect(town.payLines.get((await sol.save(linking(await source(poster)))).id)?.legacy).toEqual({ amount: 22_000 });

  const { id } = await sol.save(linking(await source(gate)));
  await sol.pay(id, '110', 'Advance');
  await onDesk(sol, gate, 'amend', { fee: '90', creditName: 'Wren', brief: 'Smaller.' });
  await onDesk(wren, gate, 'decline');
  // Declining ended the claim, so its commission now sits among the attempts. The advance still
  // belongs to it there.
  const [attempt] = town.tasks.get(gate)?.commission?.open?.attempts ?? [];
  expect(await onDesk(sol, gate, 'prior_payment', { attemptId: attempt?.id, state: 'due' })).toMatch(/Pay & finance/);
  // The payee no longer holds the task, so `followOnFlyer` finds the attempt by its artist and
  // sets the payment there to due.
  await sol.record(id, 'reverse_payment', { paymentId: town.payLines.get(id)?.payments[0]?.id, reference: 'Bounced' });
  expect(attempt?.commission.payment?.state).toBe('due');
});

test('two people sign a settlement, and only the figures that both saw', async () => {
  const rafa = await books('rafa.d');
  const sol = await books('sol');
  expect(await sol.settle('approve')).toMatch(/No prepared version/);
  await rafa.settle('prepare');
  expect(await rafa.settle('approve')).toMatch(/Somebody else/);
  // Previewed now and confirmed after a line is added. The signature covers the old figures, so it
  // must not approve the new ones.
  const late = await sol.look('/settlement', 'approve_settlement', { revision: 1 });
  await rafa.save({ amount: '1' });
  expect((await late()).error).toMatch(/inputs changed/);
  // The new line made the first preparation outdated. Preparing again replaces it, which is why a
  // single version, number 1, is found at the end.
  await rafa.settle('prepare');
  expect(await sol.settle('approve')).toBeUndefined();
  // Payments by the desk and by finance both leave the settlement current, since it fixes what is
  // payable and not what is paid.
  const [room, , tape] = (await sol.view()).lines;
  const onDesk = { id: room?.id, revision: 1, status: 'paid', paidOn: town.clock.day(), reference: 'A' };
  expect((await sol.call('POST', `/workspace/agency/show/${yesterday}/cost`, onDesk)).status).toBe(200);
  expect(await sol.pay(tape?.id ?? '', '18.75', 'B')).toBeUndefined();
  expect((await rafa.settlement()).stale, 'paying what was signed changes nothing in it').toBe(false);
  // A new line does change the payable. The approved version keeps its 92,595, the first 92,495
  // plus the $1.00 line, and is only marked as stale.
  await rafa.save({ amount: '2' });
  expect(await rafa.settlement()).toMatchObject({
    status: 'approved',
    stale: true,
    versions: [{ version: 1, snapshot: { payable: 92_595 } }],
  });
});

test('a reader changes and exports nothing; no exported cell can run; a closed show is still paid', async () => {
  // This position lets the person read the show's finances without being its lead or an
  // administrator.
  Object.assign(town.productions.get(yesterday)?.positions ?? {}, { finance: [sampleId('dev.p')] });
  const dev = await books('dev.p');
  const rafa = await books('rafa.d');
  expect((await dev.view()).rights).toMatchObject({ admin: false, edit: false });
  expect((await dev.save({ amount: '1' })).error).toMatch(/lead and administrators/);
  expect((await (await dev.look('/export', 'export', {}))()).error).toMatch(/lead and administrators/);
  await rafa.save({ payee: '=SUM("A1")', amount: '1', evidence: '@x' });
  const { csv } = await (await rafa.look<FinanceExport>('/export', 'export', {}))();
  // An apostrophe before "=" and "@" makes a spreadsheet read the cell as text, and quotes within
  // a cell are doubled.
  expect(csv).toMatch(/"'=SUM\(""A1""\)".*"1\.00","0\.00","1\.00","","'@x"/);

  // An approved settlement does not block work that turns up late: a line can still be added and
  // paid.
  const closed = await books('sol', 'last-warm-night');
  expect(await closed.view()).toMatchObject({ outstanding: 0, settlement: { status: 'approved', stale: false } });
  expect(await closed.pay((await closed.save({ amount: '1' })).id, '1', 'Late')).toBeUndefined();
});

test('orders are not shown for a show whose ticket identity another holds too', async () => {
  const [link] = [...town.sourceLinks.values()].filter(
    ({ provider, show }) => provider === 'ticket' && show !== yesterday,
  );
  // A copy under another key, so the original link stays and two shows claim one ticket identity.
  // The orders cannot be assigned to either, so the totals are left out rather than shown twice.
  if (link) town.sourceLinks.set('double', { ...link, show: yesterday });
  const { ticketFinance } = await (await books('sol')).view();
  expect(ticketFinance).toMatchObject({ state: 'identity_review', providerId: link?.sourceId });
  expect(ticketFinance?.totals).toBeUndefined();
});

test('a show is not settled while somebody who worked has no line', async () => {
  // Joins before the books are read, as the people of a show are worked out from its pages and not
  // only from its lines.
  join(town, { account: sampleId('theo.l'), page: 'artist:low-tide-signal', role: 'Bass', positions: [] });
  const sol = await books('sol', 'low-tide-signal');
  const [tomas] = (await sol.view()).lines;
  // After this the lines are either void or paid, so the lines alone would give 0 outstanding. The
  // null comes from people who have no pay on record.
  await sol.record(tomas?.id ?? '', 'void');
  const { id } = await sol.save({ payee: 'Paper Lanterns', category: 'artist', amount: '80' });
  await sol.pay(id, '80', 'Cash');
  const { outstanding, unresolved, people } = await sol.view();
  expect(outstanding).toBeNull();
  expect(unresolved.join()).toMatch(/Mara Voss: pay not recorded/);
  expect(people.map((person) => person.id)).toContain(sampleId('theo.l'));
});

test('a commitment whose line was voided needs no review, and can be linked again', async () => {
  const sol = await books('sol', 'rust-carnival');
  const source = unlinkedIn(await sol.view(), 'flyer');
  // Searches for the evidence of this one source, since other things may be unresolved on the same
  // show.
  const isAsked = async () => (await sol.view()).unresolved.some((text) => text.includes(source.evidence));
  expect(await isAsked()).toBe(true);
  // Voiding counts as a decision on the commitment, so it is not asked about again. A void line
  // does not hold on to its source either, so the second link succeeds.
  expect(await sol.record((await sol.save(linking(source))).id, 'void')).toBeUndefined();
  expect([await isAsked(), (await sol.save(linking(source))).error]).toEqual([false, undefined]);
});
