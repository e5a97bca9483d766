/** What a show plans to take and spend, and what an administrator found that it took. */
import { moneyLabel } from '../../site/kit/forms/money.ts';
import type { BudgetData, SalesData } from '../../site/records/operations-records.ts';
import { staffDecided } from '../operations/desk-news.ts';
import type { ShowAtWork } from '../production/productions.ts';
import { fieldsFrom, onlyRow, read, rowsOn, type Sent, type ShowRow, saveRow } from '../server/desk-records.ts';
import { refuse } from '../server/http.ts';
import type { Town } from '../server/town.ts';

export interface Budget extends ShowRow, BudgetData {
  at: string;
}

export interface Sales extends ShowRow, SalesData {
  /** The accounting policy. The operations desk has no fields for it and leaves it as it is. */
  finance?: { policy: string; taxDeduction: number; excluded: number; policyNote: string };
  by: string;
  at: string;
}

export const stores = () => ({ budgets: new Map<string, Budget>(), sales: new Map<string, Sales>() });

export const budgetOf = (town: Town, show: string): Budget | undefined => rowsOn(town.budgets, show)[0];

export const salesOf = (town: Town, show: string): Sales | undefined => rowsOn(town.sales, show)[0];

/** Nothing while no sales are recorded. */
export const netRevenue = (town: Town, show: string): number | null => {
  const sales = salesOf(town, show);
  if (!sales) return null;
  const { taxDeduction = 0, excluded = 0 } = sales.finance ?? {};
  return sales.presale + sales.door + sales.other - sales.refunds - sales.fees - taxDeduction - excluded;
};

export const projectedRevenue = (town: Town, show: string): number | null => {
  const { ticketNet, expected } = budgetOf(town, show) ?? {};
  return ticketNet == null || expected == null ? null : ticketNet * expected;
};

export const saveBudget = (work: ShowAtWork, sent: Sent): Budget => {
  const { town, show, rights } = work;
  const before = onlyRow(town.budgets, show.id, sent);
  if (sent.cap !== undefined && !rights.admin) refuse(403, 'Only an administrator sets the approved budget.');
  const readers = { cap: read.cents, ticketNet: read.cents, expected: read.count, note: read.text };
  const fields = fieldsFrom(sent, readers, before);
  if (fields.cap !== (before?.cap ?? null))
    staffDecided(work, 'budget', `the approved budget is ${moneyLabel(fields.cap, { empty: 'removed' })}`, 'budget');
  return saveRow(town.budgets, show.id, before, { ...fields, at: town.clock.stamp() });
};

const total = read.needed(read.cents, 'Enter every total. Use 0 where there was nothing.');

const salesFields = {
  ...{ presale: total, door: total, other: total, refunds: total, fees: total },
  paidAttendance: read.needed(read.count, 'Enter the paid attendance.'),
  source: read.needed(read.text, 'Name the source of these totals.'),
};

export const saveSales = (work: ShowAtWork, sent: Sent): Sales => {
  const { town, account, show } = work;
  const before = onlyRow(town.sales, show.id, sent);
  const fields = fieldsFrom(sent, salesFields, before);
  if (fields.refunds > fields.presale + fields.door + fields.other)
    refuse(400, 'Refunds cannot be more than was taken.');
  staffDecided(work, 'sales', 'the ticket totals were reconciled', 'closeout', fields.source);
  return saveRow(town.sales, show.id, before, { ...fields, by: account.id, at: town.clock.stamp() });
};
