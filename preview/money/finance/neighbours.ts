/** What the finance pages tell of records that are kept elsewhere. */
import type { FinanceShowView } from '../../../site/records/finance-records.ts';
import type { ReportedTakings } from '../../../site/records/operations-records.ts';
import { identityConflictsOf } from '../../cities/integrations/decisions.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { doorReportOf } from '../../specialist/door-report/reports.ts';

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
  const state = totals ? (issue ? 'stale' : 'reconciled') : issue ? 'failed' : 'awaiting_report';
  return { state, totals, providerId, lastSuccess, checkedAt, issue, period: show.date };
};

/** What the ticket seller and the final door report say of a night, for whoever reconciles its sales. */
export const reportedTakings = (town: Town, show: ShowRecord): ReportedTakings | undefined => {
  const orders = ticketFinanceOf(town, show)?.totals;
  const report = doorReportOf(town, show.id);
  const counted = report?.data.status === 'submitted' ? report.totals : undefined;
  if (!orders && !counted) return undefined;
  const { onlineGA = 0, onlineDOS = 0 } = counted?.payment ?? {};
  return {
    presale: orders?.gross ?? onlineGA + onlineDOS,
    refunds: orders?.refunds ?? null,
    door: counted ? counted.gross - onlineGA - onlineDOS : null,
    paidAttendance: counted?.tickets == null ? null : Math.round(counted.tickets),
    source: [orders && 'Ticket Tailor Orders report', counted && 'Door report'].filter(Boolean).join(' and '),
  };
};

export { sharedStatementOf, statementsFor } from '../partner/statements.ts';
