/** Facts from records outside finance that the finance pages show. */
import type { FinanceShowView } from '../../../site/records/finance-records.ts';
import { identityConflictsOf } from '../../cities/integrations/decisions.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';

/**
 * Describes how far the ticket sales of a show are reported. A dispute over the ticket identity is
 * looked for first and hides the totals even when there is a report. Without a dispute, a show
 * with no report gives undefined.
 */
export const ticketFinanceOf = (town: Town, show: ShowRecord): FinanceShowView['ticketFinance'] => {
  const report = town.sellerTotals.get(show.id);
  const disputed = identityConflictsOf(town).find(({ owners }) => owners.some(({ id }) => id === show.id));
  if (disputed) {
    const issue = 'Another show holds the same ticket identity. No orders are shown until that is reviewed.';
    const { lastSuccess = '', checkedAt = '' } = report ?? {};
    return { state: 'identity_review', providerId: disputed.id, lastSuccess, checkedAt, issue, period: show.date };
  }
  if (!report) return undefined;
  const { totals, providerId, lastSuccess, checkedAt, issue } = report;
  // Totals with an issue are `stale` and without one `reconciled`. Without totals, an issue means
  // `failed`, and no issue means that the report is still awaited.
  const state = totals ? (issue ? 'stale' : 'reconciled') : issue ? 'failed' : 'awaiting_report';
  return { state, totals, providerId, lastSuccess, checkedAt, issue, period: show.date };
};

export { sharedStatementOf, statementsFor } from '../partner/statements.ts';
