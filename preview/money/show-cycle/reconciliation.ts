/**
 * Compares the seller's export with the door's count and the recorded sales. Each review explains one pair of figures.
 */
import type { TicketCheck, TicketExport, TicketReconciliation } from '../../../site/records/show-cycle-records.ts';
import { toolRoutes } from '../../cities/tool-routes.ts';
import { noteActivity, type ShowAtWork, workOn } from '../../production/productions.ts';
import {
  changeRow,
  fieldsFrom,
  onlyRow,
  read,
  rowsOn,
  type Sent,
  type ShowRow,
  saveRow,
} from '../../server/desk-records.ts';
import { checkRevision, digest, oneOf, refuse } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { tallyOf } from '../night/tally.ts';
import { salesOf } from '../sales.ts';
import { cycleShow } from './cycle-show.ts';

/**
 * Holds the seller's figures and the explanations given for them. A review stores the two figures
 * it was written about, which is how it can be recognised as outdated.
 */
interface TicketReport extends ShowRow {
  report: TicketExport;
  /** By the key of the check. */
  reviews: Record<string, Pick<TicketCheck, 'source' | 'comparison'> & { note: string }>;
}

export const stores = () => ({ ticketReports: new Map<string, TicketReport>() });

export const ticketReportOf = (town: Town, show: string): TicketReport | undefined =>
  rowsOn(town.ticketReports, show)[0];

export const ticketChecks = (town: Town, show: string): TicketCheck[] => {
  const kept = ticketReportOf(town, show);
  const sales = salesOf(town, show);
  // Without an export there is nothing to compare, so the list is empty and no check is open.
  if (!kept) return [];
  const { report, reviews } = kept;
  // The export is on the left, the house's own figure on the right. Sales that are not recorded
  // yet give `undefined`, which becomes `null` below.
  const pairs: [key: string, label: string, source: number, comparison: number | undefined, money: boolean][] = [
    ['attendance', 'Paid check-ins', report.paidAttended, tallyOf(town, show).counts.paid, false],
    ['gross', 'Gross presales (cents)', report.gross, sales?.presale, true],
    ['refunds', 'Refunds (cents)', report.refunds, sales?.refunds, true],
  ];
  return pairs.map(([key, label, source, comparison = null, money]) => {
    const review = reviews[key];
    // A review holds only while both figures are the ones it explained. Written for 76 against 73,
    // it stops counting once the door's figure becomes 74. It stays stored, and counts again if
    // the figures return.
    const isCurrent = review?.source === source && review.comparison === comparison;
    // `difference` is 0 where the figures agree and `null` where one is missing.
    // `openTicketChecks` treats both as nothing to explain.
    return {
      key,
      label,
      source,
      comparison,
      money,
      difference: comparison === null ? null : source - comparison,
      review: isCurrent ? { note: review.note } : null,
    };
  });
};

/** Differences without an explanation. */
export const openTicketChecks = (town: Town, show: string): TicketCheck[] =>
  ticketChecks(town, show).filter(({ difference, review }) => difference && !review);

/**
 * A short fingerprint of the compared figures, in their order. Notes and labels do not enter into
 * it, so explaining one difference leaves it unchanged.
 */
export const basisOf = (checks: TicketCheck[]): string =>
  digest(checks.map(({ source, comparison }) => [source, comparison])).slice(0, 16);

const reportFields = {
  through: read.needed(read.day, 'Enter the day through which the report runs.'),
  source: read.needed(read.line, 'Name the export.'),
  paidIssued: read.needed(read.count, 'Enter the paid tickets issued.'),
  paidAttended: read.needed(read.count, 'Enter the paid tickets checked in.'),
  gross: read.needed(read.cents, 'Enter the gross presales.'),
  refunds: read.needed(read.cents, 'Enter the refunds. Use 0 where there were none.'),
};

export const reconcile = ({ town, account, show }: ShowAtWork, sent: Sent): void => {
  const action = oneOf(['report', 'review'], sent.action, 'Choose an action.');
  const before = onlyRow(town.ticketReports, show.id, sent);
  const today = town.clock.day();
  // A show without a date is refused as well. Show day itself is allowed.
  if (!show.date || show.date > today) refuse(409, 'Reconciliation opens on show day.');
  if (action === 'report') {
    const report = fieldsFrom(sent, reportFields);
    if (report.through > today) refuse(400, 'A report cannot run through a day that is still to come.');
    if (report.refunds > report.gross) refuse(400, 'Refunds cannot be more than the gross presales.');
    // Reviews are carried over to the new export. `ticketChecks` drops those whose figures
    // changed, so an explanation survives a correction that does not touch its pair.
    saveRow(town.ticketReports, show.id, before, { report, reviews: before?.reviews ?? {} });
  } else {
    const kept = before ?? refuse(409, 'Enter the report totals first.');
    const checks = ticketChecks(town, show.id);
    // The door's count and the recorded sales can change without touching this row, so its
    // revision alone would not show it. The basis does.
    checkRevision(sent.basis, basisOf(checks), 'The compared figures changed since you opened this page.');
    // The figures are taken from the fresh checks and not from the request. A pair that agrees, or
    // that lacks a figure, cannot be reviewed.
    const { key, source, comparison } =
      checks.find((check) => check.key === sent.check && check.difference) ?? refuse(400, 'Choose a difference.');
    const note = read.needed(read.upTo(1500), 'Say what accounts for this difference.')(sent.note);
    // A second review of the same pair replaces the first, and the other pairs keep theirs.
    changeRow(kept, { reviews: { ...kept.reviews, [key]: { source, comparison, note } } });
  }
  noteActivity(town, show.id, account.id, action === 'report' ? 'Ticket export entered' : 'Ticket difference reviewed');
};

export const routes = toolRoutes('/show/:id/reconciliation', {
  // Opening the page already takes the financial right, so `reconcile` does not ask for it again.
  open: (call) => workOn(call, 'financial'),
  read({ town, show }): TicketReconciliation {
    const kept = ticketReportOf(town, show.id);
    const checks = ticketChecks(town, show.id);
    // `basis` goes out with the checks it was made from, and must come back with a review.
    // `automatic` holds the fetched seller totals for display and takes no part in the comparison.
    return {
      ...cycleShow(show),
      today: town.clock.day(),
      checks,
      basis: basisOf(checks),
      record: kept ? { revision: kept.revision } : null,
      report: kept?.report ?? null,
      automatic: town.sellerTotals.get(show.id) ?? null,
      door: { ...tallyOf(town, show.id).counts },
    };
  },
  write: reconcile,
});
