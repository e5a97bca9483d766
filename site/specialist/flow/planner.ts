/** The booking planner: a month of shows and holds, with conflicts marked. */
import { monthDays, shiftMonth } from '../../crew/shared/workspace-calendar.ts';
import { calendarFlyer, mountWorkspaceFlyers } from '../../crew/shared/workspace-flyers.ts';
import { input, required } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { monthGrid } from '../../kit/parts/month-grid.ts';
import {
  actions,
  button,
  cluster,
  dotted,
  emptyLine,
  linkButton,
  recordList,
  recordRow,
  section,
  toned,
  toneOf,
} from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { BookingMonth, MonthEntry, MonthSignal } from '../../records/flow-records.ts';
import { dateLabel, form } from './flow-forms.ts';
import type { FlowTool } from './tools.ts';

/**
 * These two texts do double duty: they are compared with the `kind` of a signal and shown as tags
 * in the calendar. Rewording one here alone would stop its signals from matching.
 */
const holdExpiry = 'Hold expiry';
const crewOverlap = 'Crew overlap';

/**
 * Computes the days and the count behind each toggle. `calendar` uses the days to mark cells and
 * `draw` uses the counts, so both rest on the same rules.
 */
const highlightsOf = ({ entries, signals, today }: BookingMonth) => {
  // Compares dates as text, which follows the calendar because year, month and day are padded:
  // "2027-03-09" sorts before "2027-03-10". Today itself counts as upcoming.
  const coming = entries.filter(({ day }) => day >= today);
  // The set counts days and not signals, so two crew overlaps on March 5 give a count of 1.
  const signalled = (key: string, label: string, wanted: string) => {
    const days = new Set(signals.filter(({ kind }) => kind === wanted).map(({ day }) => day));
    return { key, label, days, count: days.size };
  };
  // Shows are counted by event but marked by day. A show with entries on March 5 and 6 counts
  // once, yet both days are highlighted.
  return [
    {
      key: 'shows',
      label: 'Upcoming shows',
      days: new Set(coming.map(({ day }) => day)),
      count: new Set(coming.map(({ eventId }) => eventId)).size,
    },
    signalled('holds', 'Expiring holds', holdExpiry),
    signalled('crew', 'Crew overlap days', crewOverlap),
  ];
};

/**
 * An entry without a priority gets `none` in its attribute and no priority line.
 */
const entry = ({ href, title, status, venue, priority, flyer, approvedFlyer }: MonthEntry): Markup =>
  html`<a class="day-item flow-entry" href="${href}" data-tone="${toneOf(status)}" data-priority="${priority || 'none'}">
    ${calendarFlyer(flyer, approvedFlyer)}
    <span><strong>${title}</strong> <small>${dotted(status, venue)}</small>
    ${priority && html`<small class="flow-priority">${priority}</small>`}</span>
  </a>`;

/**
 * The groups are worked out once for the month, then each cell looks itself up in them.
 */
const calendar = (view: BookingMonth): Markup => {
  const { month, today, entries, signals } = view;
  const groups = highlightsOf(view);
  const cell = (date: string) => {
    const shows = entries.filter(({ day }) => day === date);
    // Filtering the fixed pair, not the signals, shows a tag at most once a day and keeps the
    // order the same in all cells.
    const tags = [holdExpiry, crewOverlap].filter((tag) =>
      signals.some(({ day, kind }) => day === date && kind === tag),
    );
    // A day can be in several groups, so the keys are joined with spaces, such as "shows crew",
    // for `highlight` to match one by one.
    const keys = groups.filter(({ days }) => days.has(date)).map(({ key }) => key);
    // A date that does not start with the month, such as "2027-04-01" in "2027-03", is marked as
    // outside it.
    return {
      date,
      named: true,
      outside: !date.startsWith(month),
      head: html`<time datetime="${date}"><span class="sr-only">${dayLabel(date, { as: 'Friday' })}, </span>${dateLabel(date)}</time>`,
      items: [tags.map((tag) => html`<small>${toned('attention', tag)}</small>`), shows.map(entry)],
      attributes: html`data-month-day="${keys.join(' ')}" ${shows.length > 0 && html`data-has-shows`}`,
    };
  };
  return monthGrid(monthDays(month).map(cell), { label: 'Booking month', today, listUpTo: 820 });
};

/**
 * A signal with its own `href` gets the single "Review hold" button, even if it also lists shows.
 * Otherwise there is one button per show, and none when `shows` is missing.
 */
const signalRow = ({ day, kind, label, href, shows = [] }: MonthSignal): Markup =>
  recordRow({
    title: dotted(dateLabel(day), kind, label),
    actions: (href ? [{ href, title: 'Review hold' }] : shows).map((to) =>
      linkButton(to.href, to.title, { small: true }),
    ),
  });

/**
 * Works as a switch with at most one highlight on. Pressing the active toggle leaves `key`
 * undefined, which matches no toggle, so all are released and all cells cleared.
 */
const highlight = (surface: HTMLElement, pressed: HTMLElement): void => {
  const key = pressed.ariaPressed === 'true' ? undefined : pressed.dataset.monthHighlight;
  for (const toggle of surface.querySelectorAll<HTMLElement>('[data-month-highlight]'))
    toggle.ariaPressed = String(toggle.dataset.monthHighlight === key);
  // The `~=` selector matches one whole word of the list, so "crew" finds a cell marked "shows
  // crew". The check on `key` comes first, so clearing never builds a selector from `undefined`.
  for (const cell of surface.querySelectorAll('[data-month-day]'))
    cell.classList.toggle('selected', Boolean(key) && cell.matches(`[data-month-day~="${key}"]`));
  // The status paragraph is hidden from view and announces the change to screen readers. The cast
  // depends on `draw` always including it.
  (surface.querySelector('[data-month-status]') as Element).textContent = key
    ? `${pressed.dataset.label} highlighted.`
    : 'Calendar highlights cleared.';
};

export const planner: FlowTool<BookingMonth> = {
  draw(view) {
    const { month, entries, signals } = view;
    const turn = (label: string, by: number) =>
      button(label, { id: String(by), attributes: html`data-month-turn="${by}"` });
    // A toggle with a count of 0 is disabled, as there is no day to highlight.
    const toggles = highlightsOf(view).map(({ key, label, count }) =>
      button(html`<b>${count}</b> ${label}`, {
        pressed: false,
        disabled: !count,
        attributes: html`data-month-highlight="${key}" data-label="${label}"`,
      }),
    );
    // The form around this field has the mode `filter`, so "Go" changes the view and sends
    // nothing.
    const jump = input('month', 'Jump to month', month, 'month', required);
    return [
      section(
        'Booking month',
        [
          html`<p class="sr-only" role="status" data-month-status></p>`,
          cluster(
            [
              cluster(
                [
                  turn('Previous month', -1),
                  html`<h3>${dayLabel(`${month}-01`, { as: 'March 2027' })}</h3>`,
                  turn('Next month', 1),
                ],
                { className: 'flow-month-name' },
              ),
              form('', jump, 'Go', { mode: 'filter', inline: true }),
            ],
            { apart: true, className: 'flow-month-tools' },
          ),
          calendar(view),
          !entries.length && emptyLine('No shows in this month.'),
        ],
        {
          actions: actions(toggles, { attributes: html`role="group" aria-label="Highlight dates"` }),
        },
      ),
      section(
        'Conflicts and hold deadlines',
        recordList(signals.map(signalRow), {
          empty: 'No overlapping venues, crew calls, or promo deadlines in this view.',
        }),
      ),
    ];
  },
  // A single click listener on the surface serves the month buttons and the toggles.
  mount({ shell, surface, view, signal, filter }) {
    mountWorkspaceFlyers(surface, shell.api, signal);
    const press = ({ target }: Event): void => {
      // A click may land on the `<b>` with the count, so the search goes up to the button. Outside
      // a button the result is null, and the empty fallback below leaves both values undefined, so
      // nothing happens.
      const pressed = (target as Element).closest('button');
      const { monthTurn, monthHighlight } = pressed?.dataset ?? {};
      // The step is text such as "-1", which is truthy, and becomes a number only for
      // `shiftMonth`. The month itself is taken from the drawn view.
      if (monthTurn) void filter({ month: shiftMonth(view.month, Number(monthTurn)) });
      else if (pressed && monthHighlight) highlight(surface, pressed);
    };
    surface.addEventListener('click', press, { signal });
  },
};
