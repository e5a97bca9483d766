/** Turns the input of finance into a shared statement: checks it, and calculates who owes whom. */
import { moneyLabel } from '../../../site/kit/forms/money.ts';
import { typedCents } from '../../../site/money/shared/payout-terms.ts';
import { bothSides } from '../../../site/money/shared/statement-facts.ts';
import type {
  Pair,
  SharedStatement,
  StatementSource,
  StatementSubmission,
} from '../../../site/records/partner-settlement-records.ts';
import { read, type Sent } from '../../server/desk-records.ts';
import { refuse } from '../../server/http.ts';

type Figures = Pick<SharedStatement, 'profitBps' | 'lossBps' | 'revenue' | 'expenses' | 'fixed' | 'transfers'>;

/** Calculates each side's part. K.X.'s share is rounded, for a loss as for a profit; the co-promoter gets the rest. */
export const settle = ({ profitBps, lossBps, revenue, expenses, fixed, transfers }: Figures) => {
  // All amounts are cents. With receipts of 100,001, a fixed 10,000 for the partner and a 60
  // percent share, the residual is 90,001, K.X. gets 54,001 and the partner 46,000. The partner's
  // part is a subtraction, so both parts always add up to the result.
  const result = bothSides(revenue) - bothSides(expenses);
  const residual = result - bothSides(fixed);
  // The sign is taken off before rounding because Math.round moves halves upwards: half of a loss
  // of 1,001 becomes -501 here, where rounding -500.5 directly would give -500.
  const share = Math.sign(residual) * Math.round((Math.abs(residual) * (residual < 0 ? lossBps : profitBps)) / 10_000);
  const allocation = { kx: fixed.kx + share, partner: result - fixed.kx - share };
  // What K.X. holds after its costs and the earlier transfers, less what it is due. A positive
  // rest is owed to the partner, a negative one by the partner.
  const surplus = revenue.kx - expenses.kx - transfers.kx + transfers.partner - allocation.kx;
  const remaining: SharedStatement['remaining'] = surplus
    ? { from: surplus > 0 ? 'kx' : 'partner', amount: Math.abs(surplus) }
    : { amount: 0 };
  return { result, residual, allocation, remaining };
};

/** Net receipts are negative if fees were charged on refunded tickets. */
const signedCents = (typed: unknown): number | undefined => {
  // Accepts a hyphen or a true minus sign. Unreadable input stays undefined, so that pairFrom
  // refuses it, and a typed -0 stays a plain 0.
  const [, size] = /^\s*[-−](.+)/.exec(String(typed)) ?? [];
  const cents = typedCents(size ?? typed);
  return size && cents ? -cents : cents;
};

/**
 * Object turns a missing pair into an empty object, so it ends in the refusal and not in a type
 * error. A 0 passes, because just null and undefined are refused.
 */
const pairFrom = (sent: unknown, what: string, centsOf = typedCents): Pair => {
  const amount = (typed: unknown) =>
    centsOf(typed) ?? refuse(400, `Enter both parties’ ${what} like 1200 or 1200.50, without a comma, and 0 for none.`);
  return { kx: amount(Object(sent).kx), partner: amount(Object(sent).partner) };
};

/**
 * Returns hundredths of a percent: 8.04 becomes 804. Rounding is needed because the product comes
 * out just under 804 in floating point. The pattern admits three digits, so 100.01 is stopped by
 * the comparison.
 */
const shareFrom = (sent: unknown, what: string): number => {
  const typed = String(sent ?? '').trim();
  return /^\d{1,3}(\.\d{0,2})?$/.test(typed) && Number(typed) <= 100
    ? Math.round(Number(typed) * 100)
    : refuse(400, `Enter the ${what} share from 0 to 100 percent, with up to two decimals.`);
};

const passage = (sent: unknown, refusal: string): string => read.needed(read.passage, refusal)(sent);

/** The shared costs, with the names that finance chose for the partner, not those in the ledger. */
const linesFrom = (sent: unknown, costs: StatementSource['costs']) => {
  // Anything but an array counts as no shared costs, which is allowed. A null row becomes an empty
  // object and fails at the lookup below.
  const rows: Sent[] = Array.isArray(sent) ? sent.map(Object) : [];
  if (new Set(rows.map(({ id }) => id)).size < rows.length) refuse(400, 'Include each expense once.');
  return rows.map((row) => {
    // The amount comes from the recorded cost, never from the request. The request decides just
    // how it was split between the payers, and the split must match to the cent.
    const cost = costs.find(({ id }) => id === row.id) ?? refuse(409, 'A chosen expense is no longer a recorded cost.');
    const paid = pairFrom(row.paid, `amounts paid for ${cost.label}`);
    if (bothSides(paid) !== cost.amount)
      refuse(400, `The amounts paid for ${cost.label} must add up to ${moneyLabel(cost.amount)}.`);
    return {
      id: cost.id,
      amount: cost.amount,
      paid,
      label: read.line(row.label) || refuse(400, `Enter the partner-facing label of ${cost.label}.`),
      evidence: passage(row.evidence, `Summarize the evidence for ${cost.label}.`),
    };
  });
};

/** Returns the statement, and the ids of its costs in the order of its expenses. */
export const statementFrom = (
  sent: Sent<StatementSubmission>,
  partner: string,
  net: number,
  costs: StatementSource['costs'],
) => {
  const lines = linesFrom(sent.expenses, costs);
  const paidBy = (side: keyof Pair) => lines.reduce((sum, { paid }) => sum + paid[side], 0);
  const figures: Figures = {
    profitBps: shareFrom(sent.profitPercent, 'profit'),
    lossBps: shareFrom(sent.lossPercent, 'loss'),
    revenue: pairFrom(sent.revenue, 'net receipts', signedCents),
    fixed: pairFrom(sent.fixed, 'guarantee or bonus allocations'),
    transfers: pairFrom(sent.transfers, 'earlier transfers'),
    expenses: { kx: paidBy('kx'), partner: paidBy('partner') },
  };
  // Expenses need no such check against the ledger here, as linesFrom has compared each line with
  // its cost.
  if (bothSides(figures.revenue) !== net)
    refuse(400, `The two net receipts must add up to the current net revenue of ${moneyLabel(net)}.`);
  const transferEvidence = read.passage(sent.transferEvidence);
  // Evidence is required as soon as the transfers add up to something other than 0.
  if (bothSides(figures.transfers) && !transferEvidence) refuse(400, 'Summarize the evidence for the prior transfers.');
  const statement: SharedStatement = {
    partner: { name: partner },
    ...figures,
    ...settle(figures),
    transferEvidence,
    agreement: passage(sent.agreement, 'Enter the shared terms or the agreed reference.'),
    scope: passage(sent.scope, 'Say which income and costs are included and excluded.'),
    revenueEvidence: passage(sent.revenueEvidence, 'Summarize the revenue evidence.'),
    revisionNote: passage(sent.revisionNote, 'Say why this version is being submitted.'),
    lines: lines.map(({ id, ...line }) => line),
  };
  // The cost ids are kept apart from the lines, so the statement itself can be shown to the
  // partner. The index is the one link between the two lists, so neither may be sorted or filtered
  // alone.
  return { statement, costIds: lines.map(({ id }) => id) };
};
