/** A show's budget, and its actual sales as recorded by an administrator. */
import { moneyLabel } from '../../site/kit/forms/money.ts';
import type { SalesPolicy } from '../../site/records/finance-records.ts';
import type { BudgetData, SalesData } from '../../site/records/operations-records.ts';
import { staffDecided } from '../operations/desk-news.ts';
import type { ShowAtWork } from '../production/productions.ts';
import { fieldsFrom, onlyRow, read, rowsOn, type Sent, type ShowRow, saveRow } from '../server/desk-records.ts';
import { refuse } from '../server/http.ts';
import type { Town } from '../server/town.ts';
import type { Pools } from './line-amounts.ts';

/**
 * A show's budget row. `cap` is the approved limit that only an administrator may send, while
 * `ticketNet` and `expected` feed the revenue estimate. Any of the three may be empty.
 */
export interface Budget extends ShowRow, BudgetData {
  at: string;
}

export interface Sales extends ShowRow, SalesData {
  /** The accounting policy. The operations desk has no fields for it and leaves it as it is. */
  finance?: SalesPolicy | undefined;
  by: string;
  at: string;
}

export const stores = () => ({ budgets: new Map<string, Budget>(), sales: new Map<string, Sales>() });

/**
 * Takes the first row found for the show, so the callers count on one budget per show.
 * `saveBudget` keeps to that by passing the existing row on to `saveRow`.
 */
export const budgetOf = (town: Town, show: string): Budget | undefined => rowsOn(town.budgets, show)[0];

export const salesOf = (town: Town, show: string): Sales | undefined => rowsOn(town.sales, show)[0];

const grossOf = ({ presale, door, other }: Pick<SalesData, 'presale' | 'door' | 'other'>): number =>
  presale + door + other;

/** `null` until sales are recorded. */
export const netRevenue = (town: Town, show: string): number | null => {
  // Works in cents. With 100000 presale, 50000 at the door, 5000 refunds, 3000 fees, 8000 tax and
  // 2000 excluded, the result is 132000. Without a policy both deductions count as 0, which gives
  // 142000.
  const sales = salesOf(town, show);
  if (!sales) return null;
  const { taxDeduction = 0, excluded = 0 } = sales.finance ?? {};
  return grossOf(sales) - sales.refunds - sales.fees - taxDeduction - excluded;
};

export const projectedRevenue = (town: Town, show: string): number | null => {
  const { ticketNet, expected } = budgetOf(town, show) ?? {};
  // The loose comparison covers a show without a budget as well as an emptied field. A real 0
  // still counts: 1200 cents times 0 expected guests gives 0, not `null`.
  return ticketNet == null || expected == null ? null : ticketNet * expected;
};

export const poolsOf = (town: Town, show: string): Pools => {
  const sales = salesOf(town, show);
  // Both figures hang on the same sales row, so they are `null` together or numbers together.
  return { net: netRevenue(town, show), gross: sales ? grossOf(sales) : null };
};

/** The net revenue only counts as reconciled if there is an accounting policy: how tax was treated is never guessed. */
export const reconciledPools = (town: Town, show: string): Pools => {
  const { net, gross } = poolsOf(town, show);
  return { net: salesOf(town, show)?.finance ? net : null, gross };
};

/** The recorded revenue; until there is any, the budget's estimate. */
export const projectedPools = (town: Town, show: string): Pools => {
  const { net, gross } = poolsOf(town, show);
  const expected = projectedRevenue(town, show);
  // `??` lets a recorded 0 stand instead of replacing it with the estimate. Net and gross fall
  // back to the same figure, since a budget knows only the net price of a ticket.
  return { net: net ?? expected, gross: gross ?? expected };
};

export const saveBudget = (work: ShowAtWork, sent: Sent): Budget => {
  const { town, show, rights } = work;
  const before = onlyRow(town.budgets, show.id, sent);
  // Tests whether the field was sent, not whether it differs. Other staff must leave `cap` out
  // altogether, because even the unchanged amount is refused.
  if (sent.cap !== undefined && !rights.admin) refuse(403, 'Only an administrator sets the approved budget.');
  const readers = { cap: read.cents, ticketNet: read.cents, expected: read.count, note: read.text };
  const fields = fieldsFrom(sent, readers, before);
  // A missing row and an empty cap both compare as `null`, so a first budget without a cap
  // announces nothing. Removing an existing cap does.
  if (fields.cap !== (before?.cap ?? null))
    staffDecided(work, 'budget', `the approved budget is ${moneyLabel(fields.cap, { empty: 'removed' })}`, 'budget');
  return saveRow(town.budgets, show.id, before, { ...fields, at: town.clock.stamp() });
};

/**
 * One reader for the five totals. It refuses an empty field, so `grossOf` and `netRevenue` add up
 * numbers and never meet a `null`.
 */
const total = read.needed(read.cents, 'Enter every total. Use 0 where there was nothing.');

const salesFields = {
  presale: total,
  door: total,
  other: total,
  refunds: total,
  fees: total,
  paidAttendance: read.needed(read.count, 'Enter the paid attendance.'),
  source: read.needed(read.text, 'Name the source of these totals.'),
};

const policyFrom = (sent: Sent): SalesPolicy => {
  // No earlier row is passed in, so a policy is read as a whole from what was sent. Nothing
  // carries over from the policy it replaces.
  const { policy, policyNote, ...deducted } = fieldsFrom(sent, {
    policy: read.choice(['no_separate_deduction', 'recorded_deductions'], 'Choose the recorded treatment.'),
    taxDeduction: read.cents,
    excluded: read.cents,
    policyNote: read.needed(read.text, 'Explain what is included and excluded.'),
  });
  const taxDeduction = deducted.taxDeduction ?? 0;
  const excluded = deducted.excluded ?? 0;
  if (policy === 'no_separate_deduction' && taxDeduction + excluded > 0)
    refuse(400, 'Deductions are entered. Choose “Recorded deductions below”, or clear them.');
  // Looks at the values as entered, because the defaults above have already turned empty fields
  // into 0. The chain is `null` only if both are empty: a typed 0 for tax with no excluded revenue
  // passes.
  if (policy === 'recorded_deductions' && (deducted.taxDeduction ?? deducted.excluded) === null)
    refuse(400, 'Enter the recorded tax deduction or the excluded revenue.');
  return { policy, taxDeduction, excluded, policyNote };
};

/** Saves the sales. The desk sends only the totals, finance also its policy and a reason. */
export const saveSales = (work: ShowAtWork, sent: Sent): Sales => {
  const { town, account, show } = work;
  const before = onlyRow(town.sales, show.id, sent);
  const fields = fieldsFrom(sent, salesFields, before);
  // A request without a policy keeps the recorded one, so the desk can correct totals without
  // wiping what finance entered.
  const finance = sent.policy === undefined ? before?.finance : policyFrom(sent);
  if (fields.refunds > grossOf(fields)) refuse(400, 'Refunds cannot be more than was taken.');
  // Applies to a kept policy too. If 50000 was deducted and the desk now lowers the gross to
  // 40000, the save is refused until finance changes the policy.
  if (finance && finance.taxDeduction + finance.excluded > grossOf(fields))
    refuse(400, 'The recorded deductions cannot be more than was taken.');
  // Comes after the last check, so a refused save announces nothing. The desk sends no reason, and
  // the required source then stands in for it.
  staffDecided(work, 'sales', 'the ticket totals were reconciled', 'closeout', read.text(sent.reason) || fields.source);
  return saveRow(town.sales, show.id, before, { ...fields, finance, by: account.id, at: town.clock.stamp() });
};
