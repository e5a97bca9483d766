/*
 * Checks the shared statement through the app's own routes, as different users of the sample town,
 * and the arithmetic of settle directly. The shared show starts with version 2 waiting: K.X.'s
 * organizer has approved it and the partner's has not. Each visitor gets helpers that read the
 * page, take a step or submit a full statement, and the tests compare the status of each step and
 * then the page that follows. Steps build on one another within a test, so their order matters.
 */
import { beforeEach, expect, test } from 'vitest';
import type { PartnerSettlement, StatementFile } from '../../../site/records/partner-settlement-records.ts';
import { visit } from '../../../testing/visits.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { createApp } from '../../server/app.ts';
import { changeRow, rowsOn } from '../../server/desk-records.ts';
import { openTown, type Town } from '../../server/town.ts';
import { type Sales, salesOf } from '../sales.ts';
import { settle } from './statement-figures.ts';

let town: Town;
// Tests clear sales, delete a credit and change the lead, so each one needs a town of its own.
beforeEach(() => {
  town = openTown();
});

const show = 'coat-check-blues';
const address = `/workspace/finance/show/${show}/partner-settlement`;
const pair = (kx: number, partner: number) => ({ kx, partner });
const none = pair(0, 0);

const statementAs = async (username: string) => {
  const { call } = await visit(createApp(town), username);
  const read = async () => (await call<PartnerSettlement>('GET', address)).body;
  // Reads the page first to send the current revision and version number. A refusal then comes
  // from the rule under test and not from an outdated page. Values passed in replace these
  // defaults, as the try with version 1 does.
  const step = async (action: string, more = {}) => {
    const { revision, pending } = await read();
    return (await call('POST', address, { action, revision, version: pending?.number, confirm: true, ...more })).status;
  };
  // A valid statement by default: K.X. received the whole net revenue and no cost is shared. A
  // test changes just the part it is about. A reader who is not sent the net revenue submits 0
  // instead.
  const submit = async (more = {}) => {
    const words = { agreement: 'Halves', scope: 'Tickets', revenueEvidence: 'Report', revisionNote: 'Again' };
    const amounts = { revenue: pair(((await read()).netRevenue ?? 0) / 100, 0), fixed: none, transfers: none };
    return step('submit', {
      organizationId: 'loud-library',
      profitPercent: '50',
      lossPercent: '8.04',
      ...words,
      ...amounts,
      ...more,
    });
  };
  return { call, read, step, submit };
};

// Amounts are cents, with 60 percent of a profit and 50 percent of a loss for K.X. In the third
// case the result is 1,000 and the guarantee 3,000, so 2,000 are lost and halved: K.X. gets 3,000
// - 1,000 = 2,000, the partner -1,000. The partner holds all receipts and owes K.X. 2,000.
test.each([
  [
    'a profit, after a guarantee and a transfer',
    { revenue: pair(100_001, 0), fixed: pair(0, 10_000), transfers: pair(5000, 0) },
    pair(54_001, 46_000),
    { from: 'kx', amount: 41_000 },
  ],
  ['a loss that K.X. paid', { expenses: pair(1001, 0) }, pair(-501, -500), { from: 'partner', amount: 500 }],
  [
    'a guarantee larger than the result',
    { revenue: pair(0, 1000), fixed: pair(3000, 0) },
    pair(2000, -1000),
    { from: 'partner', amount: 2000 },
  ],
  ['nothing left to send', { revenue: pair(600, 400) }, pair(600, 400), { amount: 0 }],
])('%s', (_, figures, allocation, remaining) => {
  const settled = settle({
    profitBps: 6000,
    lossBps: 5000,
    revenue: none,
    expenses: none,
    fixed: none,
    transfers: none,
    ...figures,
  });
  expect([settled.allocation, settled.remaining]).toEqual([allocation, remaining]);
});

test('a version is released only with both approvals, and stays when its source changes', async () => {
  const sol = await statementAs('sol');
  const rafa = await statementAs('rafa.d');
  const ruth = await statementAs('ruth.n');
  // In turn: the partner's approval is missing, finance has no side to approve for, and K.X.'s
  // side has approved already.
  expect([await sol.step('release'), await sol.step('approve'), await rafa.step('approve')]).toEqual([409, 403, 409]);
  expect([await ruth.step('approve', { confirm: false }), await ruth.step('approve', { version: 1 })]).toEqual([
    400, 409,
  ]);
  // The calls run one after another, so the partner's organizer is refused the release for lack of
  // rights, when both approvals are there.
  expect([await ruth.step('approve'), await ruth.step('release'), await sol.step('release')]).toEqual([200, 403, 200]);
  const file = () => ruth.call<StatementFile>('GET', `${address}/release/2`);
  const released = (await file()).body;
  expect(released.body).toMatch(/Remaining transfer: K\.X\. owes Loud Library \$/);
  // Version 1 was sent back for a change and never released, so it has no file.
  expect((await ruth.call('GET', `${address}/release/1`)).status).toBe(404);

  // Changes the net revenue under a released version. The page asks for an amendment, but the
  // version and its file keep their figures.
  changeRow(salesOf(town, show) as Sales, { other: 500 });
  expect(await ruth.read()).toMatchObject({ releasedNeedsAmendment: true, released: [{ number: 2, stale: false }] });
  expect((await file()).body).toEqual(released);
});

test('another source or another approver outdates the approvals', async () => {
  const sol = await statementAs('sol');
  const ruth = await statementAs('ruth.n');
  const changes = [
    () => changeRow(salesOf(town, show) as Sales, { other: 500 }),
    () => Object.assign(town.productions.get(show) ?? {}, { lead: sampleId('ines.k') }),
  ];
  // Each round submits anew, which takes up the source and the approvers as the round before left
  // them. Staleness can then come just from the change made in this round.
  for (const change of changes) {
    expect([await sol.submit(), await ruth.step('approve')]).toEqual([200, 200]);
    change();
    expect(await ruth.read()).toMatchObject({
      pending: { stale: true, approvals: { partner: { current: false } } },
      canRequestChanges: false,
    });
    // Refused because the version is stale; the approval for K.X. is missing as well.
    expect(await sol.step('release')).toBe(409);
  }
});

test('figures that do not agree with the ledger are refused', async () => {
  const sol = await statementAs('sol');
  const [{ id = '', amount = 0 } = {}] = (await sol.read()).costs ?? [];
  const line = { id, label: 'Room', evidence: 'Invoice', paid: pair(amount / 100, 0) };
  // In order: receipts that miss the net revenue, a blank amount, a share above 100, transfers
  // without evidence, an organization that is no accepted co-promoter, a split that misses the
  // cost, and one cost twice.
  for (const more of [
    { revenue: pair(1, 0) },
    { fixed: { kx: '0', partner: '' } },
    { profitPercent: '100.01' },
    { transfers: pair(5, 0) },
    { organizationId: 'k-x-presents' },
    { expenses: [{ ...line, paid: pair(1, 0) }] },
    { expenses: [line, line] },
  ])
    expect(await sol.submit(more), JSON.stringify(more)).toBe(400);
  // The same line passes unchanged, which shows that the refusals above came from the altered
  // values.
  expect(await sol.submit({ expenses: [line] })).toBe(200);
  expect((await sol.read()).pending?.statement).toMatchObject({ lossBps: 804, expenses: pair(amount, 0) });
});

test('no statement can be written before there is something to share, and the page says what is missing', async () => {
  const sol = await statementAs('sol');
  town.sales.clear();
  expect(await sol.read()).toMatchObject({ canSubmit: false, blockers: [{ label: /Reconcile the revenue/ }] });
  // The second blocker is the one that settlementView adds itself for an administrator when no
  // co-promoter is left.
  town.organizerCredits.delete(show);
  expect((await sol.read()).blockers).toMatchObject([{}, { label: /Credit a co-promoter/ }]);
});

// The refunds push the net revenue below 0. Receipts of 0 no longer match it, while the default
// negative receipts do. K.X. carried the whole loss, so the partner sends its half, 2,920 cents.
test('fees that are left after every ticket was refunded are shared as a loss', async () => {
  changeRow(salesOf(town, show) as Sales, { refunds: 129_600 });
  const sol = await statementAs('sol');
  expect([await sol.submit({ revenue: none }), await sol.submit({ lossPercent: '50' })]).toEqual([400, 200]);
  expect((await sol.read()).pending?.statement.remaining).toEqual({ from: 'partner', amount: 2920 });
});

test('the co-promoter is sent nothing of the ledger, and others nothing at all', async () => {
  const ruth = await statementAs('ruth.n');
  const told = JSON.stringify(await ruth.read());
  const ledger = rowsOn(town.payLines, show).flatMap(({ id, terms }) => [id, terms.payee]);
  // The quotes around costs make it match a key of the reply. The bare word also occurs in the
  // agreement text, which the partner may read.
  for (const secret of ['netRevenue', '"costs"', 'draftLines', 'choices', sampleId('sol'), ...ledger])
    expect(told).not.toContain(secret);
  // The rights are checked before any figure is read, so this is a 403 and not a 400.
  expect(await ruth.submit()).toBe(403);
  for (const username of ['ines.k', 'juno.park'])
    expect((await (await statementAs(username)).call('GET', address)).status).toBe(403);
});
