/** The calendar month of the shows page: its days, the shows of the chosen day, and all shows as an agenda. */

import { html, type Markup } from '../../kit/markup.ts';
import { animateOnce } from '../../kit/page/motion.ts';
import { date as longDate } from '../../kit/small-markup.ts';
import { showTimeLabels } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { dayAfter } from '../../kit/time/show-days.ts';
import type { Day, DiscoveryShow } from '../../records/show-records.ts';
import { weekdays } from '../shared/month-sheet.ts';
import { publicShowStatus, publicShowStatusMarkup } from '../shared/public-show-status.ts';
import { showDisrupted } from '../shared/show-order.ts';
import { hasMoved } from '../shared/show-rows.ts';
import { type MonthCell, monthGrid, monthName } from '../shared/show-utils.ts';
import type { Discovery } from './discovery.ts';
import { inBatches, listCard, showHref } from './discovery-cards.ts';
import { countShows, showCountLabel } from './show-counts.ts';
import './discovery-calendar.css';

/**
 * Holds just days that have shows, in the order in which the grouping met them, which need not be
 * the order of dates.
 */
type Days = ReadonlyMap<Day, DiscoveryShow[]>;

/**
 * `matching` spans all months, and `shows` is the part in the displayed one. The way out needs
 * both: it appears if this month is empty but another has a match. Days of neighbouring months in
 * the grid get an empty list, even if they have shows.
 */
export const calendar = (discovery: Discovery, matching: readonly DiscoveryShow[], emptyState: Markup): Markup => {
  const { filters, today } = discovery;
  const month = filters.month || today.slice(0, 7);
  const shows = matching.filter(({ date }) => date.startsWith(month));
  // Sorting before grouping puts the active shows first within each day, so the two names in a day
  // cell go to them if there are any.
  const days = Map.groupBy(activeFirst(shows), ({ date }) => date);
  const chosen = chosenDay(discovery, month, shows);
  return html`<div class="discovery-month">
    ${controls(month)}
    ${emptyState}
    ${matching.length > 0 && !shows.length && wayOut(matching, month, filters.archive)}
    <div class="month-sheet">${weekdays}${monthGrid(month).map((cell) => dayCell(discovery, cell, days.get(cell.date) ?? [], cell.date === chosen))}</div>
    ${shows.length > 0 && html`<p class="muted">Select a date to see all its shows.</p>${dayAgenda(discovery, chosen, days.get(chosen) ?? [])}`}
    ${monthAgenda(discovery, days)}
  </div>`;
};

/**
 * The sort is stable and works on a copy, so each of the two groups keeps the order of `matching`.
 */
const activeFirst = (shows: readonly DiscoveryShow[]): DiscoveryShow[] =>
  shows.toSorted((one, other) => Number(showDisrupted(one)) - Number(showDisrupted(other)));

/**
 * Takes the first candidate within the month: the day in the address, the day of the first show,
 * then today. With today at June 5 and a first show on June 6, June opens on the 6th. An empty
 * month other than the current one falls back to its first day.
 */
const chosenDay = ({ filters, today }: Discovery, month: string, shows: readonly DiscoveryShow[]): Day =>
  [filters.day, shows[0]?.date, today].find((day) => day?.startsWith(month)) ?? `${month}-01`;

const controls = (month: string): Markup => {
  const before = dayAfter(`${month}-01`, -1).slice(0, 7);
  // 31 days after the first lies in the next month whatever the length: January 1 leads to
  // February 1, and February 1 to March 3 or 4.
  const after = dayAfter(`${month}-01`, 31).slice(0, 7);
  // The heading takes focus from a script but is no tab stop, so focus can land there after a jump
  // to another month.
  return html`<div class="month-turn">
    <button type="button" class="pill" data-action="sd-month" data-month="${before}" aria-label="Previous month">←</button>
    <h2 tabindex="-1" aria-live="polite" data-sd-month-heading>${monthName(month)}</h2>
    <button type="button" class="pill" data-action="sd-month" data-month="${after}" aria-label="Next month">→</button>
    <button type="button" class="pill" data-action="sd-today">Current month</button>
  </div>`;
};

/* ---- Suggestions for an empty month ---- */

const monthNumber = (month: string): number => Number(month.slice(0, 4)) * 12 + Number(month.slice(5));

/** If two months are equally near, the later one; for past shows, the earlier. */
export const nearestMatchingMonth = (
  shows: readonly Pick<DiscoveryShow, 'date'>[],
  month: string,
  archive: boolean,
): string => {
  // Counting months through the years makes December 2025 and January 2026 one apart.
  const distance = (other: string) => Math.abs(monthNumber(other) - monthNumber(month));
  const months = [...new Set(shows.map(({ date }) => date.slice(0, 7)))].sort();
  // The order set here decides ties, because the sort below is stable. For 2026-02 with matches in
  // 2025-12 and 2026-04, reversing puts April first; the archive keeps December first.
  if (!archive) months.reverse();
  // Without any shows the result is an empty string.
  return months.sort((one, other) => distance(one) - distance(other))[0] ?? '';
};

/**
 * Needs at least one matching show, which `calendar` checks; otherwise there would be no month to
 * name.
 */
const wayOut = (matching: readonly DiscoveryShow[], month: string, archive: boolean): Markup => {
  const nearest = nearestMatchingMonth(matching, month, archive);
  return html`<div class="discovery-jump">
    <p>No matching shows in ${monthName(month)}. The nearest matches are in ${monthName(nearest)}.</p>
    <button type="button" class="pill primary" data-action="sd-match-month" data-month="${nearest}">Go to ${monthName(nearest)}</button>
  </div>`;
};

/* ---- Days ---- */

const dayCell = (
  discovery: Discovery,
  { date, day, inMonth }: MonthCell,
  shows: readonly DiscoveryShow[],
  isChosen: boolean,
): Markup => {
  // Dates written as year, month and day compare correctly as text.
  const isPast = date < discovery.today;
  const { active, cancelled } = countShows(shows);
  // A moved show may be active as well, so this number overlaps the other counts and must not be
  // added to them.
  const moved = shows.filter((show) => hasMoved(show) || show.occurrence?.state === 'rescheduled').length;
  // The filter drops both `false` and a `moved` of 0. A full label reads "Jun 6, 2026, 3 active
  // shows, 1 cancelled, 1 rescheduled, Saturday".
  const label = [
    longDate(date),
    isPast && 'past date',
    showCountLabel(shows),
    moved && `${moved} rescheduled`,
    dayLabel(date, { as: 'Friday' }),
  ].filter(Boolean);
  // Of all days, the chosen one alone is a tab stop, so Tab does not pass through the whole month.
  // Days outside the month cannot be pressed.
  const state = html`${!isChosen && html` tabindex="-1"`}${date === discovery.today && html` aria-current="date"`}${!inMonth && html` disabled`}`;
  const counts = html`${shows.length > 0 && html`<b>${active}</b>`}${cancelled > 0 && html`<i title="Cancelled shows">×${cancelled}</i>`}${moved > 0 && html`<i>↪</i>`}`;
  // The label replaces the button's content for screen readers, which would otherwise read the
  // bare numbers and signs together.
  return html`<div class="month-day"${!inMonth && html` data-outside`}>
    <button type="button" data-action="sd-day" data-day="${date}" aria-pressed="${String(isChosen)}" aria-label="${label.join(', ')}"${state}><span>${day}</span>${counts}</button>
    ${shows.slice(0, 2).map((show) => dayLink(discovery, show))}
    ${shows.length > 2 && html`<small class="month-show">+${shows.length - 2} more</small>`}
  </div>`;
};

const pulse: Keyframe[] = [
  { boxShadow: 'inset 0 0 0 1px #f3c28d', backgroundColor: '#503723' },
  { boxShadow: 'inset 0 0 0 1px transparent', backgroundColor: 'transparent' },
];
/**
 * Kept between calls so that a new choice can stop the highlights of the last one.
 */
let pulses: (Animation | undefined)[] = [];

/** Briefly highlights the chosen day and the heading of its shows. */
export const pulseCalendar = (root: ParentNode, day: Day): void => {
  // Without this, choosing days quickly would leave several of them lit at once. The elements are
  // looked up afresh, so the new day must already be drawn when this is called.
  for (const running of pulses) running?.cancel();
  pulses = [`[data-action="sd-day"][data-day="${day}"]`, '.discovery-chosen h2'].map((part) =>
    animateOnce(root.querySelector(part), pulse, { duration: 380, easing: 'ease-out' }),
  );
};

const dayLink = (discovery: Discovery, show: DiscoveryShow): Markup => {
  // A disruption outranks a move: a show with both gets its public status, not "Rescheduled".
  const status = showDisrupted(show) ? publicShowStatus(show, discovery.now).label : hasMoved(show) && 'Rescheduled';
  const label = [status, show.title].filter(Boolean).join(' · ');
  return html`<a class="month-show" href="${showHref(discovery, show)}" title="${label}">${label}</a>`;
};

/**
 * Lists all shows of the day in batches, including those which the day cell merely counts.
 */
const dayAgenda = (discovery: Discovery, day: Day, shows: readonly DiscoveryShow[]): Markup =>
  html`<section class="discovery-chosen" aria-label="Selected day agenda">
    <h2 tabindex="-1">${longDate(day)}</h2>
    ${
      shows.length
        ? inBatches(
            discovery,
            shows,
            () => 'Show more on this date',
            (shown) => shown.map((show) => listCard(discovery, show)),
          )
        : html`<p>No matching shows on this date. Choose another day in this month.</p>`
    }
  </section>`;

/* ---- The month as a list ---- */

const monthAgenda = (discovery: Discovery, days: Days): Markup =>
  html`<details class="discovery-agenda" data-calendar-agenda><summary>Month agenda</summary>${
    days.size
      ? [...days.keys()]
          .sort()
          .map(
            (day) =>
              html`<section class="kx-agenda-group"><h3>${longDate(day)}</h3>${days.get(day)?.map((show) => agendaRow(discovery, show))}</section>`,
          )
      : html`<p>No matching shows in this month. Change the date or filters.</p>`
  }</details>`;

const agendaRow = (discovery: Discovery, show: DiscoveryShow): Markup => {
  // A disrupted show gets no times, since they may not hold; its status follows in the same row. A
  // missing venue is left out.
  const facts = [show.venue, ...(showDisrupted(show) ? [] : showTimeLabels(show))].filter(Boolean);
  return html`<p class="kx-agenda-row"><a href="${showHref(discovery, show)}">${show.title}</a> <span class="muted">${facts.join(' · ')}</span> ${publicShowStatusMarkup(show, discovery.now)}</p>`;
};
