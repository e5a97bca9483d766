/** What came out for the whole member area. */
import { html, type Markup } from '../../kit/markup.ts';
import type {
  MeasuredBreakdowns,
  MeasuredPopulations,
  MeasurementCard,
  MeasurementDashboard,
} from '../../records/measurement-records.ts';
import { figure, figureTable, panel, words } from './measured-figures.ts';

const rateOf = ({ ratio }: MeasurementCard): Markup | false => {
  if (ratio === undefined) return false;
  return html`<p>${ratio === null ? 'Rate unknown (no eligible denominator)' : `${figure(ratio * 100)}% of that denominator`}</p>`;
};

const card = (measured: MeasurementCard): Markup => {
  const { id, label, value, unit, denominator, basis, coverage } = measured;
  return html`<article class="panel measure-card"><h3>${label}</h3>
    <p class="measure-value">${figure(value)}${value !== null && unit === 'hours' && ' hr'}</p>
    <p class="muted">Denominator: ${denominator === null ? 'Not a rate / not measured' : figure(denominator)}</p>${rateOf(measured)}
    <details><summary>Definition & data coverage</summary><p>${basis}</p><p>${coverage}</p>${
      id === 'correction_latency' &&
      html`<p>Only cases linked to a known show/resource scene are included. Unlinked photo corrections are outside this report’s coverage.</p>`
    }</details></article>`;
};

const cards = (measured: readonly MeasurementCard[]): Markup =>
  html`<div class="measure-cards">${measured.map(card)}</div>`;

const folded = (title: string, body: Markup): Markup => html`<details><summary>${title}</summary>${body}</details>`;

const populationPanel = (counted: MeasuredPopulations): Markup =>
  panel(
    'Separate populations / current snapshot',
    html`<p>${counted.label}</p>${figureTable(
      ['Inventory', 'Current count'],
      [
        ['Explicit test accounts', counted.testAccounts],
        ['Accepted non-test accounts (not proven distinct people)', counted.acceptedNonTestAccounts],
        ['Active measured accounts in chosen cohort', counted.activeOptInInCohort],
        ['Public show inventory', counted.publicShows],
        ['Known imported shows', counted.knownImportedShows],
        ['Other / unknown show origin', counted.otherOrUnknownShowOrigin],
        ['Authoritative paid orders', counted.paidOrders],
      ],
    )}<p class="muted">${counted.ordersCoverage}</p>`,
  );

const breakdownPanel = (broken: MeasuredBreakdowns): Markup => {
  const { checks, items, unknown } = broken.boundary;
  return panel(
    'Authorized aggregate breakdowns',
    html`${folded(
      'Discovery stages (not a badge count)',
      figureTable(
        ['Source page', 'Started attempts', 'Opened a show', 'Completed after discovery'],
        broken.discoveryBySurface.map((row) => [words(row.surface), row.started, row.opened, row.completed]),
      ),
    )}${folded(
      'Recorded import attempts',
      figureTable(
        ['Outcome', 'Attempts'],
        broken.importStates.map(({ state, count }) => [words(state), count]),
      ),
    )}${folded(
      'Contribution types',
      figureTable(
        ['Accepted type', 'Distinct recorded work'],
        broken.contributionTypes.map(({ type, count }) => [words(type), count]),
      ),
    )}${folded(
      'Correction coverage',
      figureTable(
        ['Source type', 'Valid timed resolutions', 'Median hours'],
        broken.corrections.map(({ kind, resolved, medianHours }) => [words(kind), resolved, medianHours]),
      ),
    )}<p class="muted">Local-only sample: ${figure(checks)} checks, ${figure(items)} items, ${figure(unknown)} unknown scene labels. Target zero violations. This is not a claim that every request was checked.</p>`,
  );
};

const feedbackPanel = ({
  notice,
  helpful,
  responses,
  breakdown,
}: NonNullable<MeasurementDashboard['feedback']>): Markup =>
  panel(
    'Voluntary usefulness / dismissal feedback',
    html`<p>${notice}</p><p>${figure(helpful)} helpful / ${figure(responses)} voluntary latest responses.</p>${figureTable(
      ['Page', 'Response', 'Reason', 'Count'],
      breakdown.map((row) => [words(row.surface), words(row.outcome), words(row.reason), row.responses]),
    )}`,
  );

export const communityResults = (
  { window, cohort, notice, cards: measured = [], populations, breakdowns, feedback }: MeasurementDashboard,
  period: Markup,
): Markup => html`${folded(`Period & cohort / ${window.label} / ${words(cohort)}`, period)}
  <p>${notice}</p>
  <p class="muted">Period: ${window.label} / ${window.timeZone}. No comparison is implied. Inventory cards below are current snapshots.</p>
  ${cards(measured.slice(0, 4))}
  ${folded('Useful return visits & contributions', cards(measured.slice(4, 7)))}
  ${folded('Corrections, imports, staffing & local-only health', cards(measured.slice(7)))}
  <div class="measure-pairs">${populations && populationPanel(populations)}${breakdowns && breakdownPanel(breakdowns)}${feedback && feedbackPanel(feedback)}</div>`;
