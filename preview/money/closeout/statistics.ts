/** How many came to a show, by four measures that must not be mixed. */
import type { ShowStatistics } from '../../../site/records/closeout-records.ts';
import { isEntry } from '../../book/participation/ledger.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { doorReportOf } from '../../specialist/door-report/reports.ts';
import { tallyOf } from '../night/tally.ts';
import { salesOf } from '../sales.ts';
import { isOver } from './facts.ts';

/** Without any recorded admission the door was not counted, so the counts are `null` and not 0. */
export const statisticsOf = (town: Town, show: ShowRecord): ShowStatistics => {
  const evidence = [...town.participation.values()].filter((record) => record.show === show.id);
  const members = new Set(evidence.filter(isEntry).flatMap(({ account }) => account ?? []));
  const memories = evidence.filter(({ type, status }) => type === 'self_reported' && status !== 'reversed');
  const { admissions } = tallyOf(town, show.id);
  const report = doorReportOf(town, show.id);
  // The report divides the cash by the price, so a drawer that is short gives a fraction.
  const reported =
    report?.data.status === 'submitted' ? report.totals.tickets && Math.round(report.totals.tickets) : null;
  return {
    verifiedMembers: admissions ? members.size : null,
    recordedAdmissions: admissions || null,
    reportedPaidAdmissions: salesOf(town, show.id)?.paidAttendance ?? reported,
    selfReports: isOver(town, show) ? memories.length : null,
  };
};
