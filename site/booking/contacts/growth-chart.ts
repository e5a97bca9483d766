/**
 * Draws a band's monthly growth, with a lane for each metric. The chart contains its data, so it can be redrawn without
 * a request.
 */
import { html, type Markup } from '../../kit/markup.ts';
import { button, emptyLine, fold, table } from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { localToday } from '../../kit/time/scene-clock.ts';
import type { BandMetricSnapshot, MetricKey } from '../../records/contact-records.ts';
import { formless } from '../shared/picker-parts.ts';
import { bandGrowthWindow, dayOf, type LanePoint, lanePoints, monthOf, scaleOf } from './growth-scale.ts';
import { change, isRecorded, metricKeys, metricLabels, score } from './metric-words.ts';
import './growth-chart.css';

/**
 * The length counts calendar months, including the current one. Zero means no limit.
 */
type Range = readonly [months: number, label: string];

/**
 * The chart element stores an index into this list, so inserting or moving an entry also changes
 * what `firstRange` stands for.
 */
export const ranges: readonly Range[] = [
  [1, 'Last month'],
  [4, 'Last 4 months'],
  [6, 'Last 6 months'],
  [12, 'Last year'],
  [24, 'Last 2 years'],
  [36, 'Last 3 years'],
  [60, 'Last 5 years'],
  [120, 'Last 10 years'],
  [0, 'All time'],
];

/**
 * An index into `ranges`, not a number of months: 2 selects "Last 6 months".
 */
const firstRange = 2;

/**
 * The cast hides that an index outside the list gives undefined, so callers have to stay between 0
 * and the last index.
 */
export const rangeAt = (index: number): Range => ranges[index] as Range;

export const latestLabel = 'Latest in range';

/**
 * `dayLabel` works with days, so the first of the month is added: "2026-06" becomes "2026-06-01"
 * and is shown as "Jun 2026".
 */
const monthLabel = (month: string): string => dayLabel(`${month}-01`, { as: 'Mar 2027' });

const measuredOn = (row: BandMetricSnapshot): string => dayLabel(dayOf(row));

/**
 * Shows the latest value of a lane and, with at least two points, the change since the first. The
 * points are compared by identity and not by value, so an unchanged score still reads "0 pp",
 * while a single point shows no change. Without any points the reading is a dash and has no title.
 */
const reading = (key: MetricKey, points: readonly LanePoint[]): Markup => {
  const first = points[0];
  const last = points.at(-1);
  const latest = score(key, last?.value);
  return html`<strong data-growth-value data-latest="${latest}" ${last && html`title="${latestLabel} · ${measuredOn(last.row)}"`}>${latest}</strong>${
    first &&
    last &&
    first !== last &&
    html` <small data-growth-change title="Change from ${measuredOn(first.row)} to ${measuredOn(last.row)}">${change(key, first.value, last.value)}</small>`
  }`;
};

/** The plot is stretched. A dot is a line of length 0 with round ends, which stays round. */
const growthLane = (key: MetricKey, points: readonly LanePoint[]): Markup =>
  html`<div class="growth-lane" data-metric="${key}">
    <span class="growth-label">${metricLabels[key]}</span>
    <svg class="growth-plot" viewBox="0 0 100 40" preserveAspectRatio="none" aria-hidden="true">
      <line class="growth-cursor" y1="0" y2="40" visibility="hidden"/>
      ${points.length > 0 && html`<path class="growth-line" d="${points.map(({ x, y, joined }) => `${joined ? 'L' : 'M'}${x} ${y}`).join(' ')}"/>`}
      ${points.map(
        ({ row, value, x, y }) =>
          html`<path class="growth-dot" d="M${x} ${y}h0"><title>${row.day ? dayLabel(row.day) : monthLabel(row.month)} · ${metricLabels[key]} · ${score(key, value)}</title></path>`,
      )}
    </svg>
    <span class="growth-reading">${reading(key, points)}</span>
  </div>`;

/**
 * A row is listed if it has the property of a chosen metric, even when the value is null. A missed
 * measurement therefore appears as a dash in the table, while it leaves a gap in the line. A row
 * with pull alone is left out unless pull is chosen.
 */
const exactValues = (rows: readonly BandMetricSnapshot[], keys: readonly MetricKey[]): Markup =>
  fold(
    'View exact values',
    table({
      label: 'Exact values',
      rows: rows.filter((row) => keys.some((key) => key in row)),
      columns: [
        { label: 'Measured', cell: measuredOn },
        ...keys.map((key) => ({
          label: metricLabels[key],
          kind: 'number' as const,
          cell: (row: BandMetricSnapshot) => score(key, row[key]),
        })),
      ],
    }),
  );

/**
 * Returns either the chart with its table or a single line that says why there is none. The checks
 * go from general to specific, so the first reason that applies is the one shown: no data at all,
 * no metric chosen, nothing in the range, nothing recorded for the chosen metrics.
 */
export const trendChart = (
  all: readonly BandMetricSnapshot[],
  keys: readonly MetricKey[],
  [months, label]: Range,
  currentMonth: string,
): Markup => {
  if (!all.length) return emptyLine('No monthly snapshots yet.');
  if (!keys.length) return emptyLine('Choose a metric to plot.');
  const shown = bandGrowthWindow(all, months, currentMonth);
  if (!shown.rows.length) return emptyLine('No snapshots in this range.');
  // The days at which the timeline can stop. A day counts if at least one chosen metric has a
  // number on it, and the set merges rows that share a day. A row whose chosen values are all null
  // adds nothing.
  const days = new Set(shown.rows.filter((row) => keys.some((key) => isRecorded(row[key]))).map(dayOf));
  if (!days.size) return emptyLine('No recorded values for the selected metrics.');
  const scale = scaleOf(shown);
  // Hands the timeline its time span and its days as attributes, so that reading a date needs no
  // new calculation from the rows. Both ends must come from the same `scale` that places the
  // points, or the cursor and the dots would drift apart.
  const span = html`data-from="${scale[0]}" data-to="${scale[1]}" data-days="${[...days].join()}"`;
  const howTo = 'Growth timeline. Hover, tap or use the left and right arrow keys to view a date.';
  return html`<figure class="growth-figure" aria-label="Monthly metric trends · ${label}">
    <div class="growth-timeline" role="group" tabindex="0" aria-label="${howTo}" data-growth-timeline ${span}>
      ${keys.map((key) => growthLane(key, lanePoints(shown.rows, key, scale)))}
      <div class="growth-months">${[...new Set([shown.start, shown.end])].map((month) => html`<span>${monthLabel(monthOf(month))}</span>`)}</div>
      <div class="growth-tooltip" hidden></div>
    </div>
    <figcaption>Each row uses its own scale. <span data-growth-date>${latestLabel}</span><span class="sr-only" aria-live="polite" data-growth-announcement></span></figcaption>
  </figure>${exactValues(shown.rows, keys)}`;
};

/** Call `bindBandGrowth` on an element around it to make it interactive. */
export const bandGrowthMarkup = (rows: readonly BandMetricSnapshot[] = [], date?: Date): Markup => {
  // The month follows the scene's time zone and not UTC. At 03:00 UTC on July 1 it can still be
  // June 30 there, which gives "2026-06" and keeps the July row out of the window.
  const month = localToday(date?.getTime()).slice(0, 7);
  const range = rangeAt(firstRange);
  // The rows, the month and the index of the range are stored on the element, which is all that
  // `trendChart` needs besides the ticked metrics. The first drawing uses every metric, so all
  // boxes start ticked; the two have to agree.
  return html`<div class="band-growth" data-band-growth="${JSON.stringify(rows)}" data-current-month="${month}" data-range="${firstRange}">
    <div class="growth-controls">
      <div class="growth-metrics" role="group" aria-label="Metrics">${metricKeys.map(
        (key) =>
          html`<label class="checkbox-line" data-metric="${key}"><input type="checkbox" ${formless} value="${key}" data-growth-metric checked>${metricLabels[key]}</label>`,
      )}</div>
      ${button(range[1], { small: true, attributes: html`data-growth-range title="Change the time range"` })}
    </div>
    <div data-growth-body>${trendChart(rows, metricKeys, range, month)}</div>
  </div>`;
};
