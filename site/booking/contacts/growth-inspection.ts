/** Reading a growth chart with mouse, touch or keyboard, and choosing its metrics and period. */
import { fill, html } from '../../kit/markup.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { BandMetricSnapshot, MetricKey } from '../../records/contact-records.ts';
import { all, say } from '../shared/picker-parts.ts';
import { latestLabel, rangeAt, ranges, trendChart } from './growth-chart.ts';
import { across, dayOf, nearestOf, type Scale, timeOf } from './growth-scale.ts';
import { metricLabels, score } from './metric-words.ts';

/**
 * What one timeline is currently showing, together with the data parsed from its attributes. An
 * empty string in `selected` or `pinned` means no day. `selected` is the day on display, also
 * while the mouse only hovers; `pinned` is the day to go back to when the mouse leaves.
 */
interface Inspection {
  rows: Map<string, BandMetricSnapshot>;
  days: string[];
  /**
   * Has the same indexes as `days`, so an index found in one can be used in the other.
   */
  times: number[];
  scale: Scale;
  selected: string;
  pinned: string;
}

const chartOf = (element: Element) => element.closest('[data-band-growth]') as HTMLElement;

const rowsOf = (chart: HTMLElement): BandMetricSnapshot[] => JSON.parse(chart.dataset.bandGrowth || '[]');

/**
 * Keyed by the timeline element, so the data is parsed once for each element. Attributes changed
 * after that have no effect here; a newly drawn timeline gets a new entry.
 */
const inspections = new WeakMap<Element, Inspection>();

const timelineData = (timeline: HTMLElement): Inspection => {
  const known = inspections.get(timeline);
  if (known) return known;
  const rows = new Map<string, BandMetricSnapshot>();
  // Rows of the same day are merged: a later row overrides the figures it has and leaves the
  // others. If one row of a day has only listeners and the next only pull, the day shows both.
  for (const row of rowsOf(chartOf(timeline))) rows.set(dayOf(row), { ...rows.get(dayOf(row)), ...row });
  // A missing attribute gives a list with one empty string, which counts as no day.
  const days = (timeline.dataset.days ?? '').split(',');
  const scale: Scale = [Number(timeline.dataset.from), Number(timeline.dataset.to)];
  const made = { rows, days, times: days.map(timeOf), scale, selected: '', pinned: '' };
  inspections.set(timeline, made);
  return made;
};

const growthPointAt = (timeline: HTMLElement, { clientX }: MouseEvent): string => {
  const { days, times, scale } = timelineData(timeline);
  const { left, width } = (timeline.querySelector('.growth-plot') as Element).getBoundingClientRect();
  // With a plot that starts at 100 px and is 200 px wide, a pointer at 150 px stands for a quarter
  // of the time span. A pointer beside the plot gives the first or last day, as that is the
  // nearest.
  return days[nearestOf(times, scale[0] + ((clientX - left) / width) * (scale[1] - scale[0]))] ?? '';
};

/** Shows a day's figures in every lane; without a day, the latest ones. */
const inspectGrowth = (timeline: HTMLElement, day: string, announce = false): void => {
  const data = timelineData(timeline);
  // Avoids redrawing on each mouse move within one day. An announcing call must pass, as the day
  // may already be on display from hovering.
  if (day === data.selected && !announce) return;
  data.selected = day;
  const x = day ? across(data.scale, day) : 0;
  const readings = all(timeline, '.growth-lane').map((lane) => {
    const key = lane.dataset.metric as MetricKey;
    const shown = lane.querySelector('[data-growth-value]') as HTMLElement;
    // A day without a recorded value for this metric shows a dash.
    shown.textContent = day ? score(key, data.rows.get(day)?.[key]) : (shown.dataset.latest ?? '');
    lane.querySelector('[data-growth-change]')?.toggleAttribute('hidden', Boolean(day));
    const cursor = lane.querySelector('.growth-cursor');
    cursor?.setAttribute('transform', `translate(${x})`);
    cursor?.setAttribute('visibility', day ? 'visible' : 'hidden');
    return { key, label: metricLabels[key], value: shown.textContent };
  });

  const date = dayLabel(day, { empty: latestLabel });
  const tooltip = timeline.querySelector('.growth-tooltip') as HTMLElement;
  tooltip.hidden = !day;
  // A cursor at 60 percent sets the left corner, one at 30 percent the right, so the side is
  // opposite to the cursor's half.
  tooltip.dataset.corner = x > 48 ? 'left' : 'right';
  fill(
    tooltip,
    html`<strong>${date}</strong><ul>${readings.map(({ key, label, value }) => html`<li data-metric="${key}"><span>${label}</span> ${value}</li>`)}</ul>`,
  );
  say(chartOf(timeline), '[data-growth-date]', date);
  // Only pinning and Escape announce. Hovering leaves the announcement as it was, or it would
  // change with each day the mouse crosses.
  if (announce)
    say(
      chartOf(timeline),
      '[data-growth-announcement]',
      `${date}. ${readings.map(({ label, value }) => `${label}: ${value}`).join(', ')}`,
    );
};

const drawAgain = (chart: HTMLElement): void => {
  const keys = all<HTMLInputElement>(chart, '[data-growth-metric]:checked').map(({ value }) => value as MetricKey);
  const range = rangeAt(Number(chart.dataset.range));
  say(chart, '[data-growth-range]', range[1]);
  fill(
    chart.querySelector('[data-growth-body]') as Element,
    trendChart(rowsOf(chart), keys, range, chart.dataset.currentMonth ?? ''),
  );
};

/** The index of the day that a key leads to. `at` is the present index, or -1 if none is selected. */
const moves: Record<string, (at: number, last: number) => number> = {
  Home: () => 0,
  End: (_, last) => last,
  // With nothing selected, -1 + 1 leads to the first day.
  ArrowRight: (at, last) => Math.min(at + 1, last),
  // With nothing selected it starts at the last day; otherwise it stops at the first.
  ArrowLeft: (at, last) => (at < 0 ? last : Math.max(at - 1, 0)),
};

const around = ({ target }: Event, hook: string) => (target as Element).closest<HTMLElement>(hook);
const timelineOf = (event: Event) => around(event, '[data-growth-timeline]');

const bound = new WeakSet<Element>();

/** Handles every chart under a root. At most one has a selected day. */
export const bindBandGrowth = (root: HTMLElement): void => {
  // Binding a root twice would run each listener twice, and one click would then move the period
  // on by two steps.
  if (bound.has(root)) return;
  bound.add(root);
  let pinned: HTMLElement | undefined;

  const unpin = (): void => {
    // The pinned timeline may have left the page when its chart was drawn again. Then there is
    // nothing to reset and only the reference is dropped.
    if (pinned?.isConnected) {
      timelineData(pinned).pinned = '';
      inspectGrowth(pinned, '');
    }
    pinned = undefined;
  };

  const pin = (timeline: HTMLElement, day: string): void => {
    // Clears the other timeline before this one takes its place.
    if (pinned !== timeline) unpin();
    pinned = timeline;
    timelineData(timeline).pinned = day;
    inspectGrowth(timeline, day, true);
  };

  root.addEventListener('change', (event) => {
    const box = around(event, '[data-growth-metric]');
    if (box) drawAgain(chartOf(box));
  });

  root.addEventListener('click', (event) => {
    const timeline = timelineOf(event);
    if (timeline) return pin(timeline, growthPointAt(timeline, event));
    // A click outside the timelines releases the pinned day, also when it lands on the period
    // button, and before that chart is drawn again.
    unpin();
    const stepper = around(event, '[data-growth-range]');
    if (!stepper) return;
    const chart = chartOf(stepper);
    // Wraps round after the last period: with three of them, index 2 leads to 0.
    chart.dataset.range = String((Number(chart.dataset.range) + 1) % ranges.length);
    drawAgain(chart);
  });

  root.addEventListener('pointermove', (event) => {
    // Touch and pen do not hover here; they select a day through the click listener.
    const timeline = event.pointerType === 'mouse' && timelineOf(event);
    if (timeline) inspectGrowth(timeline, growthPointAt(timeline, event));
  });

  root.addEventListener('pointerout', (event) => {
    const timeline = event.pointerType === 'mouse' && timelineOf(event);
    // This event also fires on moving between elements inside the timeline, which must not reset
    // it. On leaving the window the related target is null, which counts as outside.
    if (timeline && !timeline.contains(event.relatedTarget as Node | null))
      inspectGrowth(timeline, timelineData(timeline).pinned);
  });

  root.addEventListener('keydown', (event) => {
    const timeline = timelineOf(event);
    const move = moves[event.key];
    // Other keys, such as Tab, keep their usual effect. The handled ones would otherwise scroll
    // the page too.
    if (!timeline || !(move || event.key === 'Escape')) return;
    event.preventDefault();
    const { days, selected } = timelineData(timeline);
    // Starts from the day on display, so after hovering the arrows go on from the hovered day.
    if (move) return pin(timeline, days[move(days.indexOf(selected), days.length - 1)] ?? '');
    unpin();
    // Needed even after unpinning: it resets a timeline that was only hovered, and announces the
    // latest figures.
    inspectGrowth(timeline, '', true);
  });
};
