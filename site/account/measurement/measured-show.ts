/** What came out for one show. */
import { selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import type { MeasurementDashboard, ShowResults } from '../../records/measurement-records.ts';
import { figure, figureTable, money, panel } from './measured-figures.ts';

const audiencePanels = ({ audience }: ShowResults, minimum: number | undefined): Markup =>
  html`${Object.entries(audience).map(([key, { state, range, reason }]) =>
    panel(
      key === 'verifiedAttendance' ? 'Verified attendance' : 'Active saved shows',
      html`<p class="measure-value">${state === 'suppressed' || !range ? 'Hidden' : `${figure(range.min)}–${figure(range.max)}`}</p>
        <p>${reason}</p><p class="muted">Below ${figure(minimum)} is hidden; no narrow filters, comparisons or attendee drilldown.</p>`,
    ),
  )}`;

const ticketPanel = ({ ticketResults: { notice, links } }: ShowResults): Markup =>
  panel(
    'Ticket results',
    html`<p>${notice}</p><p>Authoritative orders: Unknown</p>${figureTable(
      ['Tracked link', 'Channel', 'Ticket requests / all time', 'Imported attributed purchases'],
      links.map(({ label, channel, clicks, attributedPurchases }) => [label, channel, clicks, attributedPurchases]),
    )}`,
  );

const workPanel = ({ staffing, finance }: ShowResults): Markup =>
  panel(
    'Staffing & recorded finances',
    html`<p>Staffing: ${
      staffing
        ? `${figure(staffing.confirmed)} confirmed; ${figure(staffing.completed)} completed / ${figure(staffing.offeredOrLater)} offered-or-later`
        : 'Outside your current staffing scope'
    }</p><p>${finance?.coverage ?? 'Show finances are outside your current scope.'}</p>${
      finance &&
      html`<p>Net recorded revenue: ${money(finance.netRecordedRevenue)} · Net recorded payments: ${money(finance.netPaymentsRecorded)}</p>`
    }`,
  );

const report = (results: ShowResults, minimum: number | undefined, sheet: string): Markup => {
  const { event, period, notice } = results;
  return html`${panel(event.title, html`<p>${period}</p><p class="muted">${notice}</p>`)}
    <div class="measure-pairs">${audiencePanels(results, minimum)}${ticketPanel(results)}${workPanel(results)}</div>
    ${sheet && html`<p><a class="pill" href="${sheet}">Open show sheet</a></p>`}`;
};

export const showResults = (
  { shows = [], show, minimumAudience }: MeasurementDashboard,
  /** The address of the chosen show's sheet, where there is one. */
  sheet: string,
): Markup => html`
  <form class="measure-filters" data-measure-form="filters">${selectField(
    'show',
    'Show u currently edit',
    [['', 'Choose a show'], ...shows.map(({ id, title, date }): [string, string] => [id, `${title} / ${date}`])],
    show?.event.id,
  )}<button class="pill">Open show report</button></form>
  ${show ? report(show, minimumAudience, sheet) : panel('No editable shows', html`<p>No show report is available in your current scope.</p>`)}`;
