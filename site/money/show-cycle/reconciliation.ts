/** Compares the ticket seller's sales and check-ins with the door count and the recorded sales. */
import { recordFold } from '../../cities/shared/record-folds.ts';
import * as kit from '../../cities/shared/staff-ops-kit.ts';
import type { StaffPlace, StaffTool } from '../../cities/shared/staff-tool.ts';
import { path } from '../../kit/answers.ts';
import { input } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { figures } from '../../kit/parts/figures.ts';
import {
  asTyped,
  cards,
  dotted,
  emptyLine,
  facts,
  foldList,
  hint,
  linkButton,
  note,
  panel,
  stamp,
} from '../../kit/parts.ts';
import { dayLabel, instantLabel } from '../../kit/time/labels.ts';
import type { SellerTotals, TicketCheck, TicketReconciliation } from '../../records/show-cycle-records.ts';
import { showLine } from '../shared/staff-page-parts.ts';
import { helpLink } from './help-pages.ts';
import './show-cycle.css';

/**
 * Wording for the door counts by their key. The panel below walks the door record itself, so that
 * record sets the order of the figures, and a count whose key is absent here still appears, under
 * its raw key.
 */
const doorLabels = new Map([
  ['paid', 'Paid check-ins'],
  ['cash', 'Cash admissions'],
  ['comp', 'Comps / vouchers'],
  ['guest', 'Guestlist entries'],
  ['exits', 'Exits'],
  ['reentries', 'Re-entries'],
  ['other', 'Other admissions'],
]);

/**
 * Tells whether totals and reviews may be entered: from show day on, with no closing date. An
 * empty date needs its own test, because '' sorts before every other text and would count as
 * already past. Days are compared as they are written, which gives the right order for year-first,
 * zero-padded days.
 */
const isOpen = ({ date, today }: TicketReconciliation): boolean => date !== '' && date <= today;

/**
 * Totals may be absent, for instance before a first sync, and the three money rows then drop out
 * together. The amount after refunds is worked out here: gross 12000 and refunds 1500 give 10500.
 * An issue can stand beside older totals, so the warning says in that case that the figures come
 * from an earlier sync.
 */
const automaticPanel = ({ providerId, totals, checkedAt, issue }: SellerTotals): Markup =>
  panel('Automatic Ticket Tailor sales and refunds', [
    facts([
      ['Matched occurrence', providerId],
      totals && ['Gross paid', kit.usd(totals.gross)],
      totals && ['Buyer refunds', kit.usd(totals.refunds)],
      totals && ['After buyer refunds', kit.usd(totals.gross - totals.refunds)],
      ['Last checked', instantLabel(checkedAt)],
    ]),
    issue && note('warning', issue + (totals ? ' Previously synced totals are shown.' : '')),
    hint(
      'Finance reviews these totals before recording them in Closeout. Check-in counts come from the separate report.',
    ),
  ]);

/**
 * Turns stored cents into the text of a dollar field: 1250 becomes '12.50'. A missing amount
 * leaves the field empty, while 0 becomes '0.00', so a recorded zero is not mistaken for one never
 * entered. What the form sends back is dollars as text, not cents.
 */
const dollars = (name: string, label: string, cents?: number): Markup =>
  input(name, label, cents === undefined ? '' : (cents / 100).toFixed(2), 'text', html`inputmode="decimal" required`);

/**
 * One form serves both the first entry and a later replacement, filled in from the saved report
 * where there is one. It posts to the same path as the review form in checkFold, so the action
 * value is what tells the two apart. The record's revision goes along and is undefined while there
 * is no record.
 */
const reportForm = ({ report, record, today }: TicketReconciliation, { show }: StaffPlace): Markup =>
  kit.sub(
    report ? 'Replace report totals' : 'Enter report totals',
    kit.form(
      kit.showPath(show, 'reconciliation'),
      [
        kit.input('through', 'Report through', report?.through ?? today, 'date', true),
        kit.input('source', 'Export reference', report?.source, 'text', true),
        kit.input('paidIssued', 'Valid paid tickets issued', report?.paidIssued, 'number', true),
        kit.input('paidAttended', 'Paid tickets ever checked in', report?.paidAttended, 'number', true),
        dollars('gross', 'Gross online presales (USD)', report?.gross),
        dollars('refunds', 'Refunds (USD)', report?.refunds),
      ],
      'Save report totals',
      { action: 'report', revision: record?.revision },
    ),
  );

/**
 * Saved totals stay readable whatever the date. Just the form depends on isOpen, with a line in
 * its place before show day.
 */
const exportPanel = (view: TicketReconciliation, place: StaffPlace): Markup => {
  const { report } = view;
  return panel('Ticket Tailor export', [
    report &&
      facts([
        ['Valid paid tickets issued', report.paidIssued],
        ['Paid tickets ever checked in', report.paidAttended],
        ['Report through', dayLabel(report.through)],
        ['Export reference', report.source],
      ]),
    hint(
      'Enter totals from the exports for this show. Use the Attended field for paid check-ins and enter gross before refunds.',
    ),
    hint(dotted(helpLink('check-ins', 'Ticket Tailor check-in report'), helpLink('refunds', 'Refund report'))),
    isOpen(view) ? reportForm(view, place) : emptyLine('Reconciliation opens on show day.'),
  ]);
};

/**
 * The order of the tests matters. Null means that there is nothing to compare yet and must not
 * fall through to the last line. Zero counts as matched even if a review was written earlier. For
 * any other difference, such as -3, the stamp depends on whether a review exists.
 */
const stateOf = ({ difference, review }: TicketCheck): Value => {
  if (difference === null) return stamp('waiting', 'awaiting totals');
  if (difference === 0) return stamp('ok', 'matched');
  return review ? stamp('ok', 'reviewed') : stamp('needs_review');
};

/**
 * Draws one comparison as a fold, with its three figures, its review note and, where it applies,
 * the form for that note.
 */
const checkFold = (check: TicketCheck, view: TicketReconciliation, { show }: StaffPlace): Markup => {
  const { key, label, source, comparison, difference, review, money } = check;
  // Null is tested before the money flag so that a missing amount gets words. A real 0 passes that
  // test and is shown as a figure.
  const figure = (amount: number | null) =>
    amount === null ? 'Awaiting Closeout totals' : money ? kit.usd(amount) : amount;
  // Money checks are printed in dollars, so the unit is cut from the label: 'Gross (cents)' is
  // shown as 'Gross'. Further down, Boolean(difference) rules out both null and 0, so a note is
  // asked for when the counts really differ. The form stays after a review, filled with the saved
  // note, which can then be revised.
  return recordFold(
    key,
    [label.replace(' (cents)', '')],
    [
      figures([
        { label: 'Ticket Tailor', value: figure(source) },
        { label: 'K.X. record', value: figure(comparison) },
        { label: 'Difference', value: figure(difference) },
      ]),
      review && kit.line('Review note', asTyped(review.note)),
      isOpen(view) &&
        Boolean(difference) &&
        kit.form(
          kit.showPath(show, 'reconciliation'),
          kit.area('note', 'What accounts for this difference?', review?.note, 1500),
          'Save discrepancy review',
          { action: 'review', revision: view.record?.revision, basis: view.basis, check: key },
        ),
    ],
    { stamp: stateOf(check) },
  );
};

export const reconciliation: StaffTool<TicketReconciliation> = {
  // The synced totals sit beside the manual export panel when the view has them; otherwise the
  // export panel stands alone. With no checks, the comparison panel is left out entirely.
  draw(view, place) {
    const { show } = place;
    const { automatic, door, checks } = view;
    return [
      kit.showTop('Ticket reconciliation', showLine(view), [
        linkButton(path`#/operations/${show}/closeout`, 'Closeout'),
        linkButton(kit.showLink(show, 'settlement'), 'Settlement'),
      ]),
      automatic
        ? cards([automaticPanel(automatic), exportPanel(view, place)], { className: 'paired-panels' })
        : exportPanel(view, place),
      panel('K.X door count', [
        figures(
          Object.entries(door).map(([key, value]) => ({ label: doorLabels.get(key) ?? key, value })),
          { plain: true, className: 'long-labels' },
        ),
        hint(
          'Ticket Tailor and K.X counts can refer to the same admissions. Review their difference before signing settlement.',
        ),
      ]),
      checks.length > 0 && panel('Compare and review', foldList(checks.map((check) => checkFold(check, view, place)))),
    ];
  },
};
