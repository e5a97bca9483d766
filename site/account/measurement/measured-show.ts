/** The results for one show. */

import { path } from '../../kit/answers.ts';
import { selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { figures } from '../../kit/parts/figures.ts';
import { button, emptyLine, facts, filterBar, hint, linkButton, section } from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { channelName } from '../../money/shared/promo-links.ts';
import type { MeasurementDashboard, ShowResults } from '../../records/measurement-records.ts';
import { figure, money } from '../shared/operator-amounts.ts';
import { figureTable } from './measured-figures.ts';

/**
 * Shows a range, never an exact number: a range of 10 to 19 reads "10–19". A suppressed figure, or
 * one that has no range, reads "Hidden" and keeps its reason beside it. Every key other than
 * verifiedAttendance gets the saved shows label, so a third kind of audience would need its own
 * label here.
 */
const audienceFigures = ({ audience }: ShowResults, minimum: number | undefined): Markup =>
  figures(
    Object.entries(audience).map(([key, { state, range, reason }]) => ({
      label: key === 'verifiedAttendance' ? 'Verified attendance' : 'Active saved shows',
      value: state === 'suppressed' || !range ? 'Hidden' : `${figure(range.min)}–${figure(range.max)}`,
      line: html`${reason}<br>Below ${figure(minimum)} is hidden; no narrow filters, comparisons or attendee drilldown.`,
    })),
  );

/**
 * The orders line is fixed text and does not depend on the links. Purchases attributed to a link
 * stand only in its own row, whose cells must keep the order of the four labels.
 */
const tickets = ({ ticketResults: { notice, links } }: ShowResults): Markup =>
  section(
    'Ticket results',
    html`<p>Authoritative orders: Unknown</p>${figureTable(
      ['Tracked link', 'Channel', 'Ticket requests / all time', 'Imported attributed purchases'],
      links.map(({ label, channel, clicks, attributedPurchases }) => [
        label,
        channelName(channel),
        clicks,
        attributedPurchases,
      ]),
    )}`,
    { line: notice },
  );

/**
 * Staffing and finance can be absent independently of each other. Each then has its own sentence
 * about scope, so a missing part is not mistaken for zero. The two money amounts are left out
 * entirely without finance.
 */
const work = ({ staffing, finance }: ShowResults): Markup =>
  section('Staffing & recorded finances', [
    facts([
      [
        'Staffing',
        staffing
          ? `${figure(staffing.confirmed)} confirmed; ${figure(staffing.completed)} completed / ${figure(staffing.offeredOrLater)} offered-or-later`
          : 'Outside your current staffing scope',
      ],
    ]),
    hint(finance?.coverage ?? 'Show finances are outside your current scope.'),
    finance &&
      facts([
        ['Net recorded revenue', money(finance.netRecordedRevenue)],
        ['Net recorded payments', money(finance.netPaymentsRecorded)],
      ]),
  ]);

/**
 * The minimum comes from the dashboard and not from the show's results, so it is passed in
 * separately to word the hiding rule.
 */
const report = (results: ShowResults, minimum: number | undefined): Markup => {
  const { event, period, notice } = results;
  return html`${section(event.title, audienceFigures(results, minimum), { line: html`${period} <br>${notice}` })}
    ${tickets(results)}${work(results)}
    ${linkButton(path`#/work/show/${event.id}/sheet`, 'Open show sheet')}`;
};

/**
 * The picker is drawn with or without a report, so a show can still be chosen when none is open.
 * The open show's id preselects its option; without a show nothing is passed, and the first option
 * carries an empty value. Choosing alone does not load a report: the button submits the form.
 */
export const showResults = ({ shows = [], show, minimumAudience }: MeasurementDashboard): Markup => html`
  ${filterBar({
    attributes: html`data-measure-form="filters"`,
    search: selectField(
      'show',
      'Show u currently edit',
      [
        ['', 'Choose a show'],
        ...shows.map(({ id, title, date }): [string, string] => [id, `${title} / ${dayLabel(date)}`]),
      ],
      show?.event.id,
    ),
    filters: button('Open show report', { submit: true }),
  })}
  ${show ? report(show, minimumAudience) : section('No editable shows', emptyLine('No show report is available in your current scope.'))}`;
