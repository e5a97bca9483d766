/*
 * Checks the growth chart on three levels: the positions of points on a lane, the words of an
 * empty chart, and the behaviour of a bound chart under real keyboard and pointer input. One set
 * of `rows` feeds all the tests and contains the awkward cases on purpose. The interactive tests
 * call `draw`, which fills the page before it binds the listeners, and then read visible elements
 * through `said`. Because `said` searches the whole body, the page is emptied after each test.
 */
import { afterEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import '../../look/look.css';
import { built, fill, html } from '../../kit/markup.ts';
import type { BandMetricSnapshot, MetricKey } from '../../records/contact-records.ts';
import { all } from '../shared/picker-parts.ts';
import { bandGrowthMarkup, rangeAt, trendChart } from './growth-chart.ts';
import { bindBandGrowth } from './growth-inspection.ts';
import { bandGrowthWindow, lanePoints, nearestOf, scaleOf } from './growth-scale.ts';

const { body } = document;
afterEach(() => body.replaceChildren());

/**
 * The rows are out of order. July lies after the current month of the tests, March was measured
 * without a result, May has no row, and only June 10 has an exact day. The row for 2024-12 falls
 * outside a window of six months but is the start of "All time".
 */
const rows: BandMetricSnapshot[] = [
  { month: '2026-07', listeners: 9000 },
  { month: '2026-06', day: '2026-06-10', listeners: 1500, reliability: 90 },
  { month: '2026-01', listeners: 1000, reliability: 90 },
  { month: '2026-02', listeners: 2000 },
  { month: '2026-03', listeners: null },
  { month: '2026-04', listeners: 1200 },
  { month: '2024-12', pull: 5 },
];

test('a lane has its own scale, and breaks at a missed measurement and at a month without one', () => {
  const shown = bandGrowthWindow(rows, 6, '2026-06');
  const lane = (key: MetricKey) =>
    lanePoints(shown.rows, key, scaleOf(shown)).map(({ joined, x, y }) => `${joined ? 'L' : 'M'}${x} ${y}`);
  // The window runs 181 days, from January 1 to July 1. February 1 is day 31, so x is 31 ÷ 181 =
  // 17.127%, and June 10 is day 160, or 88.398%. Values run from y 34 at the minimum to y 6 at the
  // maximum: 1200 between 1000 and 2000 gives 34 − 0.2 × 28 = 28.40. April and June start with M
  // because the months before them have no value.
  expect(lane('listeners')).toEqual(['M0.000 34.00', 'L17.127 6.00', 'M49.724 28.40', 'M88.398 20.00']);
  // When all values are equal there is no span to divide by, and the points sit in the middle, at
  // 20.
  expect(lane('reliability')).toEqual(['M0.000 20.00', 'M88.398 20.00']);
  // A length of 0 months reaches back to the oldest row. Months are counted from year 0 with
  // January as 0, so December 2024 is 2024 × 12 + 11.
  expect(bandGrowthWindow(rows, 0, '2026-06').start).toBe(2024 * 12 + 11);
  // 15 is equally far from both entries, and the earlier one wins.
  expect([15, 16].map((time) => nearestOf([10, 20], time))).toEqual([0, 1]);
});

// The range is a single month, so the third column decides what is found. March has a row whose
// listeners are null, which differs from May, where there is no row at all.
test.each<[BandMetricSnapshot[], MetricKey[], string, string]>([
  [[], [], '2026-03', 'No monthly snapshots yet.'],
  [rows, [], '2026-03', 'Choose a metric to plot.'],
  [rows, ['listeners'], '2026-05', 'No snapshots in this range.'],
  [rows, ['listeners', 'pull'], '2026-03', 'No recorded values for the selected metrics.'],
])('an empty chart says why (%#)', (given, keys, month, words) => {
  expect(built(trendChart(given, keys, rangeAt(0), month)).textContent).toBe(words);
});

/**
 * Reads the texts of all visible elements with the given hook, in document order. With two charts
 * the first entry belongs to the upper one.
 */
const said = (hook: string) => all(body, `[data-growth-${hook}]:not([hidden])`).map(({ textContent }) => textContent);

const draw = (charts = 1) => {
  // In the scene's time zone it is still June.
  fill(body, html`<main>${Array(charts).fill(bandGrowthMarkup(rows, new Date('2026-07-01T03:00:00Z')))}</main>`);
  bindBandGrowth(body.firstElementChild as HTMLElement);
  return all(body, '[data-growth-timeline]') as [HTMLElement, HTMLElement];
};

test('the keyboard alone reads every day, and changes metrics and range', async () => {
  const [timeline] = draw();
  // Listeners rose from 1000 to 1500, and reliability stayed at 90. Pull has no point in the
  // window, so it reports no change.
  expect(said('change')).toEqual(['+500', '0 pp']);
  timeline.focus();
  // The first step left enters at the newest day, and steps past either end stay where they are.
  // May and March are skipped for lack of a value. The third entry is the corner of the tooltip,
  // which changes sides between April and February.
  const steps = [
    ['ArrowLeft', 'Jun 10, 2026', 'left'],
    ['ArrowRight', 'Jun 10, 2026', 'left'],
    ['ArrowLeft', 'Apr 1, 2026', 'left'],
    ['ArrowLeft', 'Feb 1, 2026', 'right'],
    ['Home', 'Jan 1, 2026', 'right'],
    ['ArrowLeft', 'Jan 1, 2026', 'right'],
  ];
  for (const [key, ...shown] of steps) {
    await userEvent.keyboard(`{${key}}`);
    expect([...said('date'), all(body, '.growth-tooltip:not([hidden])')[0]?.dataset.corner]).toEqual(shown);
  }
  expect(said('announcement')[0]).toMatch(/^Jan 1, 2026\. Spotify listeners: 1,000, .*Pull: —, Reliability: 90%$/);
  // While a single day is being read, the change over the range is hidden.
  expect(said('change')).toEqual([]);
  await userEvent.keyboard('{Escape}');
  expect(said('announcement')[0]).toMatch(/^Latest in range\. Spotify listeners: 1,500/);

  // The range button comes just before the timeline in tab order. Seven presses go from index 2
  // past the last index, 8, and round to 0. The next step back reaches the last metric,
  // reliability, and the space bar unticks it, which leaves four readings.
  await userEvent.keyboard(`{Shift>}{Tab}{/Shift}${'{Enter}'.repeat(7)}{Shift>}{Tab}{/Shift} `);
  expect([said('range'), said('value')]).toEqual([['Last month'], ['1,500', '—', '—', '—']]);
  expect(all(body, '.growth-months span').map(({ textContent }) => textContent)).toEqual(['Jun 2026']);
});

test('a hover passes, a click pins, and only one chart holds a pin', async () => {
  const [one, other] = draw(2);
  const plot = (timeline: Element) => page.elementLocator(timeline.querySelector('.growth-plot') as Element);
  // Two pixels from the left edge is closest to January 1. A hover without a position lands in the
  // middle of the plot, where April 1, at 49.7%, is nearest.
  const start = { position: { x: 2, y: 10 } };
  await plot(one).click(start);
  await plot(one).hover();
  // The hover shows April on the first chart although January is pinned there. Once the pointer
  // moves to the other chart, the pinned day comes back.
  expect(said('date')).toEqual(['Apr 1, 2026', 'Latest in range']);
  await plot(other).hover();
  expect(said('date')).toEqual(['Jan 1, 2026', 'Apr 1, 2026']);
  await plot(other).click(start);
  expect(said('date')).toEqual(['Latest in range', 'Jan 1, 2026']);
});
