/** The results for the whole member area. */

import { html, type Markup } from '../../kit/markup.ts';
import { type Figure, figures } from '../../kit/parts/figures.ts';
import { fold, foldList, hint, section, stack } from '../../kit/parts.ts';
import { eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import type {
  MeasuredBreakdowns,
  MeasuredPopulations,
  MeasurementCard,
  MeasurementDashboard,
} from '../../records/measurement-records.ts';
import { figure } from '../shared/operator-amounts.ts';
import { figureTable, words } from './measured-figures.ts';

/**
 * Tells three cases apart. A missing ratio gives false and the tile leaves the line out, null is
 * named as unknown, and 0.25 becomes 25 percent. Null has to be caught before the multiplication,
 * because null * 100 is 0 in JavaScript and would read as a real rate of zero.
 */
const rateOf = ({ ratio }: MeasurementCard): string | false =>
  ratio !== undefined &&
  (ratio === null ? 'Rate unknown (no eligible denominator)' : `${figure(ratio * 100)}% of that denominator`);

/**
 * Puts the number, its denominator and the optional rate in view, and folds the definition and
 * coverage away beneath them.
 */
const tile = (measured: MeasurementCard): Figure => {
  const { id, label, value, unit, denominator, basis, coverage } = measured;
  const rate = rateOf(measured);
  // The unit is added only to a known number of hours: 3 hours reads "3 hr", while null goes to
  // the formatter alone, so that no unit follows an unknown value.
  return {
    label,
    value: value !== null && unit === 'hours' ? `${figure(value)} hr` : figure(value),
    line: html`Denominator: ${denominator === null ? 'Not a rate / not measured' : figure(denominator)}${rate && html`<br>${rate}`}`,
    body: fold(
      'Definition & data coverage',
      html`<p>${basis}</p><p>${coverage}</p>${
        id === 'correction_latency' &&
        html`<p>Only cases linked to a known show/resource scene are included. Unlinked photo corrections are outside this report’s coverage.</p>`
      }`,
    ),
  };
};

const tiles = (measured: readonly MeasurementCard[]): Markup => figures(measured.map(tile));

/**
 * Rows are name and count pairs in the order of the two column labels. The coverage note belongs
 * to the paid orders row and stands below the table because the row has no room for it.
 */
const populationSection = (counted: MeasuredPopulations): Markup =>
  section(
    'Separate populations / current snapshot',
    [
      figureTable(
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
      ),
      hint(counted.ordersCoverage),
    ],
    { line: counted.label },
  );

/**
 * Each table pairs cells with labels by position, so a new column needs its label and its cell at
 * the same place. Keys go through words first, while counts stay numbers so that the table can
 * align them.
 */
const breakdownSection = (broken: MeasuredBreakdowns): Markup => {
  // These three numbers do not get a table; they fill the closing sentence about the local sample.
  const { checks, items, unknown } = broken.boundary;
  return section('Authorized aggregate breakdowns', [
    foldList([
      fold(
        'Discovery stages (not a badge count)',
        figureTable(
          ['Source page', 'Started attempts', 'Opened a show', 'Completed after discovery'],
          broken.discoveryBySurface.map((row) => [words(row.surface), row.started, row.opened, row.completed]),
        ),
      ),
      fold(
        'Recorded import attempts',
        figureTable(
          ['Outcome', 'Attempts'],
          broken.importStates.map(({ state, count }) => [words(state), count]),
        ),
      ),
      fold(
        'Contribution types',
        figureTable(
          ['Accepted type', 'Distinct recorded work'],
          broken.contributionTypes.map(({ type, count }) => [words(type), count]),
        ),
      ),
      fold(
        'Correction coverage',
        figureTable(
          ['Source type', 'Valid timed resolutions', 'Median hours'],
          broken.corrections.map(({ kind, resolved, medianHours }) => [words(kind), resolved, medianHours]),
        ),
      ),
    ]),
    hint(
      `Local-only sample: ${figure(checks)} checks, ${figure(items)} items, ${figure(unknown)} unknown scene labels. Target zero violations. This is not a claim that every request was checked.`,
    ),
  ]);
};

/**
 * Gives helpful answers and all answers as two plain counts, with no division, so a period with 0
 * responses needs no special case.
 */
const feedbackSection = ({
  notice,
  helpful,
  responses,
  breakdown,
}: NonNullable<MeasurementDashboard['feedback']>): Markup =>
  section(
    'Voluntary usefulness / dismissal feedback',
    html`<p>${figure(helpful)} helpful / ${figure(responses)} voluntary latest responses.</p>${figureTable(
      ['Page', 'Response', 'Reason', 'Count'],
      breakdown.map((row) => [words(row.surface), words(row.outcome), words(row.reason), row.responses]),
    )}`,
    { line: notice },
  );

/**
 * Cards are placed by position, not by id. The first four stand open, the next three go to the
 * first fold and the rest to the second, so ten cards split into 4, 3 and 3. A card inserted early
 * in the reply pushes later ones under another heading. Without cards the tile groups are empty,
 * and each of the last three sections appears only if its data came along.
 */
export const communityResults = (
  { window, cohort, notice, cards: measured = [], populations, breakdowns, feedback }: MeasurementDashboard,
  period: Markup,
): Markup => html`
  ${stack([
    fold(`Period & cohort / ${window.label} / ${words(cohort)}`, period, { boxed: true }),
    hint(
      `${notice} Period: ${window.label} / ${eventLocalTimeLabel(window.timeZone)}. No comparison is implied. Inventory cards below are current snapshots.`,
    ),
    tiles(measured.slice(0, 4)),
    foldList([
      fold('Useful return visits & contributions', tiles(measured.slice(4, 7))),
      fold('Corrections, imports, staffing & local-only health', tiles(measured.slice(7))),
    ]),
  ])}
  ${populations && populationSection(populations)}
  ${breakdowns && breakdownSection(breakdowns)}
  ${feedback && feedbackSection(feedback)}`;
