/** A show's lines and transactions as one private table. */

import { hoursLabel } from '../../../site/money/shared/line-terms.ts';
import type { FinanceExport, FinancePreview } from '../../../site/records/finance-records.ts';
import { fold } from '../../../site/shows/shared/fold-text.ts';
import type { Acting } from '../../operations/desk-news.ts';
import { csvOf } from '../../server/csv.ts';
import type { Sent } from '../../server/desk-records.ts';
import { refuse } from '../../server/http.ts';
import type { Plan } from '../../server/two-steps.ts';
import { reasonFrom } from '../closeouts.ts';
import { auditLine } from './audit-line.ts';
import { financeOf, type ReckonedLine } from './figures.ts';
import { financeRights } from './rights.ts';
import { payeesOf, unresolvedOf } from './settlements.ts';

/**
 * An unknown amount stays blank, so that it cannot be taken for zero: 12345 gives `123.45`, 0
 * gives `0.00` and `null` gives an empty cell.
 */
const inDollars = (cents: number | null): string => (cents === null ? '' : (cents / 100).toFixed(2));

/**
 * The keys are the header and their order is the order of the columns, so a column is added or
 * moved here alone.
 */
const columns: Record<string, (reckoned: ReckonedLine) => string> = {
  'Cost ID': ({ line }) => line.id,
  Payee: ({ line }) => line.terms.payee,
  Category: ({ line }) => line.terms.category,
  Basis: ({ line }) => line.terms.basis,
  Status: ({ status }) => status,
  Currency: ({ line }) => line.terms.currency,
  Due: ({ line }) => line.terms.due,
  'Approved hours': ({ line: { hours } }) => (hours?.status === 'approved' ? hoursLabel(hours.minutes) : ''),
  Formula: ({ calculation }) => calculation.formula,
  'Payable USD': ({ amount }) => inDollars(amount),
  'Paid USD': ({ paid }) => inDollars(paid),
  'Outstanding USD': ({ outstanding }) => inDollars(outstanding),
  // Corrected payments stay in the cell and are marked, so the history remains readable even
  // though it is not a plain sum.
  Transactions: ({ line }) =>
    line.payments
      .map(
        (one) =>
          `${one.paidOn} ${one.direction} ${inDollars(one.amount)} ${one.reference}${one.reversed ? ' (corrected)' : ''}`,
      )
      .join('; '),
  Evidence: ({ line }) => line.terms.evidence,
};

/**
 * Checks the right to sign before any figure is calculated. The rows are fixed while planning,
 * together with the `basis` they rest on, and `apply` only turns them into a file.
 */
export const plannedExport = (
  { town, account, show }: Acting,
  sent: Sent,
): Plan<Omit<FinancePreview, 'signature'>, FinanceExport> => {
  if (!financeRights(town, account, show.id).sign)
    refuse(403, 'Only the show’s lead and administrators export its finances.');
  const finance = financeOf(town, show);
  const reason = reasonFrom(sent);
  const { payable, variance, basis, all } = finance;
  const notice = 'The file names payees and amounts. Keep it private; this export is written down.';
  // Uses `all` and not `lines`, so voided lines are exported with their status and any money
  // already paid on them.
  const rows = [Object.keys(columns), ...all.map((line) => Object.values(columns).map((column) => column(line)))];
  const name = fold(`finance ${show.title} ${show.date}`).replaceAll(' ', '-');
  return {
    revision: basis,
    preview: { payable, variance, reason, notice, rows: payeesOf(finance), unresolved: unresolvedOf(finance) },
    audit: auditLine(show, 'export', 'exported the finances', reason),
    apply: () => ({
      csv: csvOf(rows),
      filename: `${name}.csv`,
    }),
  };
};
