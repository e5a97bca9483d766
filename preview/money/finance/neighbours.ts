/** What the finance pages tell of records that are kept elsewhere. */
import type { FinanceShowView } from '../../../site/records/finance-records.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';

export const ticketFinanceOf = (town: Town, show: ShowRecord): FinanceShowView['ticketFinance'] => {
  const report = town.sellerTotals.get(show.id);
  if (!report) return undefined;
  const { totals, providerId, lastSuccess, checkedAt, issue } = report;
  const state = totals ? (issue ? 'stale' : 'reconciled') : issue ? 'failed' : 'awaiting_report';
  return { state, totals, providerId, lastSuccess, checkedAt, issue, period: show.date };
};

export { sharedStatementOf, statementsFor } from '../partner/statements.ts';
