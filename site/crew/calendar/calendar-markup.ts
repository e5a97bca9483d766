/** The markup of the production calendar: shows and the member's own entries, by day, week, month or as an agenda. */
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { type GridDay, monthGrid } from '../../kit/parts/month-grid.ts';
import { emptyLine } from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { PersonalCalendarEntry } from '../../records/calendar-records.ts';
import { priorities } from '../shared/priorities.ts';
import { calendarDays } from '../shared/workspace-calendar.ts';
import { personalRow, showCard, verbButton } from './calendar-cards.ts';
import { type CalendarEntry, type CalendarPage, calendarEntries, filterCalendar } from './calendar-entries.ts';
import type { CalendarState } from './calendar-state.ts';
import { calendarTitle, calendarToolbar, remembered, shortDate, weekdayDate } from './calendar-toolbar.ts';
import './calendar.css';

/**
 * Builds the calendar's markup from the loaded view and the current state. Both are first turned
 * into one list of days, each with the shows and own entries that pass the layers and filters. The
 * summary, the grid, the day panel and the agenda all draw from that list, so their counts and
 * contents agree. The controls carry data attributes that the calendar's home reads; it changes
 * the state and asks for the whole markup again.
 */
interface Day {
  date: string;
  shows: CalendarEntry[];
  own: PersonalCalendarEntry[];
}

const daysOf = (view: CalendarPage, state: CalendarState): Day[] => {
  // The text, priority, owner and attention filters apply to shows only. The member's own entries
  // are governed by their layers alone.
  const entries = state.layers.show ? filterCalendar(calendarEntries(view), state, view.today) : [];
  // Grouping keeps the order of the sorted entries, so the shows of one day stay in title order.
  const shows = Map.groupBy(entries, ({ event }) => event.date);
  const own = Map.groupBy(
    view.personalItems.filter(({ kind }) => state.layers[kind]),
    ({ day }) => day,
  );
  // Every date of the period gets a day, even an empty one, because the grid needs its cell.
  // Entries on other dates are never looked up and so drop out.
  return calendarDays(state).map((date) => ({ date, shows: shows.get(date) ?? [], own: own.get(date) ?? [] }));
};

const sizeOf = ({ shows, own }: Day): number => shows.length + own.length;

/**
 * Shows come before the member's own entries, whatever their times. The form changes only the show
 * cards.
 */
const contentOf = ({ shows, own }: Day, form: Parameters<typeof showCard>[1], view: CalendarPage): Value => [
  shows.map((entry) => showCard(entry, form, view)),
  own.map(personalRow),
];

/**
 * The keys are both the kinds of entry and the names of their layers, and their order is the order
 * of the counts in the cells and the summary.
 */
const ownKinds = { shift: 'shift entries', task: 'due dates', rehearsal: 'rehearsals' };
type OwnKind = keyof typeof ownKinds;
const kinds = ['show', ...(Object.keys(ownKinds) as OwnKind[])] as const;

/**
 * Adds up one kind over the days: two days with 2 and 1 rehearsals give 3. The lists are filtered
 * already, so a hidden layer counts as 0.
 */
const countOf = (days: readonly Day[], kind: (typeof kinds)[number]): number =>
  days.reduce(
    (sum, { shows, own }) => sum + (kind === 'show' ? shows : own.filter((one) => one.kind === kind)).length,
    0,
  );

/* ---- The grid and its day panel ---- */

const cell = (day: Day, view: CalendarPage, state: CalendarState): GridDay => {
  const { date } = day;
  const size = sizeOf(day);
  const isToday = date === view.today;
  const selected = date === state.selectedDay;
  // A size of 1 adds ", 1 calendar entry", 3 adds ", 3 calendar entries", and an empty day gets
  // the date alone.
  const label = `Open ${shortDate(date)}${size ? `, ${size} calendar ${size === 1 ? 'entry' : 'entries'}` : ''}`;
  // A plain false stands for no output in these templates, so the pressed state is turned into
  // text to be written as "false" too.
  const opener = html`<button type="button" data-work-action="calendar-select-day" data-date="${date}" aria-pressed="${String(selected)}" aria-label="${label}" aria-description="${dayLabel(date, { as: 'Friday' })}">
    <b>${Number(date.slice(8))}</b><span>${weekdayDate(date)}</span>${isToday && html` <em>Today</em>`}
  </button>`;
  // Kinds without entries give false and get no number. The row is hidden from screen readers,
  // which hear the total in the button's label.
  const counts = kinds.map((kind) => {
    const count = countOf([day], kind);
    return count > 0 && html`<b data-kind="${kind}">${count}</b>`;
  });
  // Only month mode marks days as outside: those whose date does not begin with the month in the
  // state. A week that crosses into another month is drawn evenly.
  return {
    date,
    selected,
    named: true,
    outside: state.mode === 'month' && !date.startsWith(state.month),
    className: isToday ? 'today' : undefined,
    attributes: html`data-calendar-cell="${date}" data-key="${date}" aria-label="${date}"`,
    head: html`<time class="day-mark" datetime="${date}">${opener}</time>
      ${view.canStart && html`<button type="button" class="kx-calendar-add" data-work-action="new-date" data-date="${date}" aria-label="Request a show on ${date}">+</button>`}`,
    items: size > 0 && [
      html`<div class="kx-calendar-counts" aria-hidden="true">${counts}</div>`,
      contentOf(day, 'compact', view),
    ],
  };
};

/**
 * The calendar's home finds the heading by its id and moves the focus there when a day is opened.
 * The tabindex of -1 makes that possible without adding a stop for the Tab key.
 */
const dayPanel = (day: Day, view: CalendarPage): Markup =>
  html`<section class="kx-calendar-day" data-key="panel:${day.date}" aria-labelledby="work-calendar-date">
    <header>
      <h2 id="work-calendar-date" tabindex="-1">${shortDate(day.date)}</h2>
      ${verbButton('calendar-dismiss-day', '×', { className: 'icon', attributes: html`aria-label="Close day details"` })}
      ${view.canStart && verbButton('new-date', 'Request a show on this date', { attributes: html`data-date="${day.date}"` })}
    </header>
    ${sizeOf(day) ? html`<div>${contentOf(day, 'detailed', view)}</div>` : emptyLine('Nothing in the visible layers on this date.')}
  </section>`;

const gridBody = (days: readonly Day[], view: CalendarPage, state: CalendarState): Markup => {
  // A selected day outside the period is not found, so no panel is drawn although the state still
  // holds the day.
  const selected = days.find(({ date }) => date === state.selectedDay);
  const cells = days.map((day) => cell(day, view, state));
  return html`<div class="work-calendar-body" data-key="grid">
    ${monthGrid(cells, { label: calendarTitle(state), today: view.today, everyDay: true })}
    ${selected && dayPanel(selected, view)}
  </div>`;
};

/* ---- The agenda ---- */

const agenda = (days: readonly Day[], view: CalendarPage, state: CalendarState): Markup => {
  const { mode } = state;
  // The size itself is the test: 0 drops the day, so empty days have a cell in the grid but no
  // group here.
  const groups = days.filter(sizeOf).map(
    (day) =>
      html`<div class="kx-agenda-day ${day.date === view.today && 'today'}" data-key="${day.date}">
        ${mode !== 'day' && html`<h2>${weekdayDate(day.date)}</h2>`}
        <div>${contentOf(day, 'agenda', view)}</div>
      </div>`,
  );
  const list = groups.length ? groups : emptyLine('Nothing scheduled in these layers.');
  const own = html`data-calendar-agenda data-key="agenda:${mode}"`;
  // Day and agenda modes have no grid, so the list is the main content and stays open. In week and
  // month modes it repeats what the grid shows, so it goes into a fold whose position is kept in
  // the state.
  return mode === 'day' || mode === 'agenda'
    ? html`<section ${own} aria-label="${mode === 'day' ? 'Day schedule' : 'Agenda'}">${list}</section>`
    : html`<details ${own} ${remembered('agendaOpen', state)}><summary>${mode === 'week' ? 'Week' : 'Month'} agenda</summary>${list}</details>`;
};

/* ---- Its summary and notes ---- */

const summaryLine = (days: readonly Day[], view: CalendarPage, { layers }: CalendarState): string => {
  // While own entries are loading or have failed, their list is empty, and a count of 0 would be a
  // false statement.
  const isKnown = !view.personalLoading && !view.personalError;
  const on = kinds.filter((kind) => layers[kind]);
  // An empty array adds no part. With shows and rehearsals on, 2 and 3 of them give "2 shows · 3
  // rehearsals", and while entries load just "2 shows".
  const parts = on.flatMap((kind) => {
    const count = countOf(days, kind);
    if (kind === 'show') return `${count} ${count === 1 ? 'show' : 'shows'}`;
    return isKnown ? `${count} ${ownKinds[kind]}` : [];
  });
  // No parts can mean two things: only own layers are on and their counts are unknown, or no layer
  // is on. The number of layers tells them apart.
  return parts.join(' · ') || (on.length ? 'Personal entries pending' : 'No layers selected');
};

/**
 * Built once when the module loads, since it depends on neither view nor state.
 */
const priorityKey = html`<details class="kx-calendar-key"><summary>Priority key</summary><ul>${priorities.map(
  ({ id, name }) => html`<li class="kx-calendar-priority work-priority-${id}">${name}</li>`,
)}</ul></details>`;

/**
 * Loading is tested first, so the retry button appears only once a load has ended in failure.
 */
const statusOf = ({ personalLoading, personalError }: CalendarPage): Value =>
  (personalLoading || personalError) &&
  html`<p class="kx-calendar-status" data-key="status" role="status">${
    personalLoading
      ? 'Loading personal entries…'
      : ['Couldn’t load personal entries. ', verbButton('calendar-retry-personal', 'Retry')]
  }</p>`;

/**
 * The agenda is drawn in every mode, but the grid only for a week or month. The day panel belongs
 * to the grid, so a day selected earlier opens no panel in the other modes.
 */
export const calendarMarkup = (view: CalendarPage, state: CalendarState): Markup => {
  const days = daysOf(view, state);
  return html`<section class="work-calendar kx-date-station" data-calendar-mode="${state.mode}" aria-label="Personal calendar">
    ${calendarToolbar(view, state)}
    ${statusOf(view)}
    <div class="kx-calendar-summary" data-key="summary"><p role="status">${summaryLine(days, view, state)}</p>${state.layers.show && priorityKey}</div>
    ${(state.mode === 'week' || state.mode === 'month') && gridBody(days, view, state)}
    ${agenda(days, view, state)}
  </section>`;
};
