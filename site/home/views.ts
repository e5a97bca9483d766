/** What visitors do with the list and the calendar: choose filters, months and days, and go back. */
import { filterShows } from '../shows/shared/show-utils.ts';
import { currentMonth, landing, part } from './landing.ts';
import { measure } from './measure.ts';
import { choose, chosenFilters, emptyFilters, rememberShowFilters, restoreShowFilters } from './show-controls.ts';
import { render } from './show-list.ts';

const monthFilter = (): HTMLSelectElement => part('month-filter');

/** Draws the page for the chosen filters, and writes them into the address. */
const show = async (push: boolean): Promise<void> => {
  await render();
  rememberShowFilters(push);
};

const setView = async (view: 'list' | 'calendar'): Promise<void> => {
  if (view !== landing.view) measure((analytics) => analytics.displayChange(view));
  landing.view = view;
  if (!landing.applied) return;
  if (view === 'calendar') {
    landing.month = monthFilter().value || landing.month;
    if (!landing.months.includes(landing.month)) landing.month = landing.months[0] as string;
  }
  await show(true);
};

/** Scrolls to the shows, as the link may be elsewhere on the page. */
export const openCalendar = async (): Promise<void> => {
  await setView('calendar');
  part('shows').scrollIntoView();
  part('calendar-month').focus({ preventScroll: true });
};

const resetFilters = (): void => {
  emptyFilters();
  landing.month = landing.months[0] ?? currentMonth();
  void show(true);
  part('show-search').focus();
};

const turnMonth = async (month: string | undefined): Promise<void> => {
  if (!month) return;
  landing.month = month;
  choose(monthFilter(), month);
  await show(true);
};

export const jumpToMonth = async (month: string): Promise<void> => {
  landing.day = '';
  await turnMonth(month);
  part('calendar-month').focus();
};

export const chooseDay = async (day: string): Promise<void> => {
  landing.day = day;
  const { renderCalendar } = await import('./calendar.ts');
  renderCalendar();
  rememberShowFilters(false);
  part('calendar-grid').querySelector<HTMLElement>(`[data-date="${day}"]`)?.focus();
};

let telling: ReturnType<typeof setTimeout> | undefined;

/** Counts a search or a month after the visitor has stopped changing it. */
const tellFilter = (): void => {
  clearTimeout(telling);
  telling = setTimeout(() => {
    const { query, month } = chosenFilters();
    const count = filterShows(landing.shows, { query, month }).length;
    measure((analytics) => analytics.filter({ hasSearch: Boolean(query.trim()), month, count }));
  }, 500);
};

export const bindShowViews = (): void => {
  part('show-search').addEventListener('input', () => {
    // The results are below the field, and may be out of view.
    part('show-search').scrollIntoView();
    void show(false);
    tellFilter();
  });
  monthFilter().addEventListener('change', () => {
    landing.month = monthFilter().value || landing.month;
    void show(true);
    tellFilter();
  });
  for (const name of ['when', 'age', 'budget']) part(`quick-${name}`).addEventListener('change', () => void show(true));
  for (const id of ['clear-filters', 'empty-reset']) part(id).addEventListener('click', resetFilters);
  const whole = part<HTMLInputElement>('more-shows');
  whole.addEventListener('change', () => {
    // After "all", the focus goes to the first new show. After "fewer", the page may have become so short that the
    // button is out of view.
    if (whole.checked)
      part('shows-list').querySelector<HTMLElement>('.show-row:nth-child(12) button')?.focus({ preventScroll: true });
    else whole.parentElement?.scrollIntoView({ block: 'nearest' });
  });
  part('list-view').addEventListener('click', () => void setView('list'));
  part('calendar-view').addEventListener('click', () => void setView('calendar'));
  const neighbour = (step: number) => landing.months[landing.months.indexOf(landing.month) + step];
  part('previous-month').addEventListener('click', () => void turnMonth(neighbour(-1)));
  part('next-month').addEventListener('click', () => void turnMonth(neighbour(1)));

  const more = part<HTMLDetailsElement>('landing-show-filters');
  document.addEventListener('click', ({ target }) => {
    if (!more.contains(target as Node)) more.open = false;
  });
  more.addEventListener('keydown', ({ key }) => {
    if (key !== 'Escape') return;
    more.open = false;
    more.querySelector('summary')?.focus();
  });

  addEventListener('popstate', () => {
    restoreShowFilters();
    if (landing.applied) void render();
  });
};
