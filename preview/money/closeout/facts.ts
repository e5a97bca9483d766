/** What is known of a night: whether it took place, who played, and how many came. */
import type { ShowOutcome, ShowStatistics } from '../../../site/records/closeout-records.ts';
import { isEntry } from '../../book/participation/ledger.ts';
import { performersOf } from '../../pages/advances.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { doorReportOf } from '../../specialist/door-report/reports.ts';
import { isOff } from '../../staffing/shifts/shifts.ts';
import { isCompleted } from '../completion.ts';
import { tallyOf } from '../night/tally.ts';
import { salesOf } from '../sales.ts';

export const outcomeOf = (town: Town, show: ShowRecord): ShowOutcome =>
  isOff(town, show.id) ? 'cancelled' : isCompleted(show) ? 'completed' : 'not_verified';

/** Its day has come, or it was called off. */
export const isOver = (town: Town, show: ShowRecord): boolean =>
  isOff(town, show.id) ||
  (Boolean(show.date) && show.date <= town.clock.day(0, show.timeZone) && show.occurrence?.state !== 'postponed');

export const occurrenceWords = (town: Town, show: ShowRecord): string => {
  if (isOff(town, show.id)) return 'Cancelled';
  if (isCompleted(show)) return 'Verified as finished';
  if (show.occurrence?.state === 'postponed') return 'Postponed';
  return isOver(town, show) ? 'Completion not verified' : 'Still to come';
};

/** The bands that played; nothing until somebody has checked that for a show which is verified as finished. */
export const reviewedPerformers = (town: Town, show: ShowRecord): string[] | null =>
  isCompleted(show) && town.performances.has(show.id) ? performersOf(town, show.id) : null;

export const bandsNamed = (town: Town, ids: readonly string[]): { id: string; name: string }[] =>
  ids.flatMap((id) => {
    const band = town.bands.get(id);
    return band ? { id, name: band.name } : [];
  });

/** A count of nobody is only told where the door was worked at all. */
export const statisticsOf = (town: Town, show: ShowRecord): ShowStatistics => {
  const evidence = [...town.participation.values()].filter((record) => record.show === show.id);
  const members = new Set(evidence.filter(isEntry).flatMap(({ account }) => account ?? []));
  const memories = evidence.filter(({ type, status }) => type === 'self_reported' && status !== 'reversed');
  const [{ admissions }, report] = [tallyOf(town, show.id), doorReportOf(town, show.id)];
  const reported = report?.data.status === 'submitted' ? report.totals.tickets : null;
  return {
    verifiedMembers: admissions ? members.size : null,
    recordedAdmissions: admissions || null,
    reportedPaidAdmissions: salesOf(town, show.id)?.paidAttendance ?? reported,
    selfReports: isOver(town, show) ? memories.length : null,
  };
};
