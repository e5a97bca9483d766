/** Draws the list of shows or the calendar, and the news about shows below. */
import './show-list.css';
import { built, html, type Markup } from '../kit/markup.ts';
import { clockText } from '../kit/time/clock-display.ts';
import type { Day, PublicShow } from '../records/show-records.ts';
import { communityAdmission } from '../shows/shared/event-admission.ts';
import { publicShowChanges } from '../shows/shared/public-facts.ts';
import { publicShowStatus, publicShowStatusMarkup } from '../shows/shared/public-show-status.ts';
import { filterShows, listedDay, monthName } from '../shows/shared/show-utils.ts';
import { comingUp, isLive, landing, part, redraw } from './landing.ts';
import { syncDeviceSaves } from './landing-plans.ts';
import { chosenFilters } from './show-controls.ts';
import { row, showPage } from './show-row.ts';

/** Draws everything that depends on the filters. Resolves when the first rows are on the page. */
export const render = async (): Promise<void> => {
  // The list stays until the calendar can replace it, or for good if the calendar cannot load.
  const calendar = landing.view === 'calendar' && (await import('./calendar.ts').catch(() => undefined));
  if (!calendar) landing.view = 'list';
  const { query, month, ...quick } = chosenFilters();
  const quickCount = Object.values(quick).filter(Boolean).length;
  part('quick-filter-count').textContent = `(${quickCount})`;
  part('quick-filter-count').hidden = !quickCount;
  part('clear-filters').hidden = !(query || month || quickCount);
  for (const link of document.querySelectorAll<HTMLElement>('[data-when]'))
    link.setAttribute('aria-current', String(link.dataset.when === quick.when));
  const tonight = comingUp({ when: 'tonight' }).filter(
    (show) => !['cancelled', 'postponed'].includes(publicShowStatus(show).state),
  );
  part('on-tonight').textContent = ` ${tonight.map(({ title }) => title).join(', ')}`;

  const shows = comingUp({ ...quick, query, month, featuredFirst: true });
  const count = `${shows.length} ${shows.length === 1 ? 'show' : 'shows'}`;
  part('result-count').textContent = `${count} ${month ? `in ${monthName(month)}` : 'coming up'}`;
  drawList(shows, JSON.stringify(chosenFilters()));

  const isList = landing.view === 'list';
  part('shows-list').hidden = !isList || !shows.length;
  part('empty-state').hidden = !isList || shows.length > 0;
  part('calendar-panel').hidden = isList;
  part('list-view').setAttribute('aria-pressed', String(isList));
  part('calendar-view').setAttribute('aria-pressed', String(!isList));
  if (calendar && !isList) calendar.renderCalendar();
};

const longList = 150;

/** A long list is drawn in steps of this many rows, one step per frame. */
const rowsAtOnce = 48;

/** The list on the page, which may still be growing, and the filters it was drawn for. */
let listed: { filters: string; whole?: Promise<void> } = { filters: '' };

/** Resolves when the whole list is on the page. */
export const wholeList = async (): Promise<void> => listed.whole;

const drawList = (shows: readonly PublicShow[], filters: string): void => {
  const list = part('shows-list');
  // In a long list, or one that replaces another, the browser only lays out the rows that are visible. Otherwise the
  // page needs its full height at once, so that people who come back find their place.
  list.classList.toggle('is-long', shows.length > longList);
  list.classList.toggle('is-answer', list.childElementCount > 0);
  // When only the feed is new, the list never gets shorter, as somebody may be reading far down.
  const keptRows = filters === listed.filters ? list.childElementCount : 0;
  const atOnce = shows.length > longList ? keptRows + rowsAtOnce : shows.length;
  const rows = rowsOf(shows.slice(0, atOnce));
  if (hang(list, rows)) wake(rows);

  const drawing: typeof listed = { filters };
  listed = drawing;
  const grow = async () => {
    for (let from = atOnce; from < shows.length; from += rowsAtOnce) {
      await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
      if (listed !== drawing) return listed.whole;
      const more = rowsOf(shows.slice(from, from + rowsAtOnce));
      list.append(...more);
      wake(more);
    }
  };
  drawing.whole = grow();
};

/** A row that was not on the page may have an old save button, and its film was not watched. */
const wake = (rows: ReadonlySet<Element>): void => {
  syncDeviceSaves(...rows);
  if ([...rows].some((row) => row.querySelector('.show-row-video')))
    void import('./show-media.ts').then(({ showVideos }) => showVideos().observeRows());
};

const drawn = new Map<string, { show: PublicShow; text: string; row: Element; at: number }>();

/** The list is drawn at every key, so a row that is less than half a minute old is used again without comparing it. */
const rowsLast = 30_000;

const rowsOf = (shows: readonly PublicShow[]): Set<Element> => {
  const at = performance.now();
  return new Set(
    shows.map((show) => {
      const known = drawn.get(show.id);
      if (known?.show === show && at - known.at < rowsLast) return known.row;
      const markup = row(show);
      const text = markup.toString();
      const made = known?.text === text ? known.row : (built(markup).firstElementChild as Element);
      drawn.set(show.id, { show, text, row: made, at });
      return made;
    }),
  );
};

/** Puts the rows into the list without touching those that stay. Returns whether anything changed. */
const hang = (list: Element, rows: ReadonlySet<Element>): boolean => {
  const gone = [...list.children].filter((row) => !rows.has(row));
  for (const row of gone) row.remove();
  let place = list.firstElementChild;
  let isChanged = gone.length > 0;
  for (const row of rows) {
    if (row === place) place = place.nextElementSibling;
    else {
      list.insertBefore(row, place);
      isChanged = true;
    }
  }
  return isChanged;
};

const monthAndDay = (day: Day): string => listedDay(day, 'Mar 5');

/** The news about shows. Filters do not apply to them. */
export const drawUpdates = (): void => {
  const news = filterShows(landing.shows, { status: '', isLive }).flatMap((show) => {
    const changes = publicShowChanges(show, monthAndDay);
    return changes.length || show.status !== 'available' ? [{ show, changes }] : [];
  });
  part('show-updates').hidden = !news.length;
  part('updates-title').textContent = `show updates (${news.length})`;
  redraw(part('updates-list'), html`${news.map(({ show, changes }) => update(show, changes))}`);
};

const update = (show: PublicShow, changes: string[]): Markup => {
  const { id, title, date } = show;
  const { state } = publicShowStatus(show);
  const news = clockText(changes.join(' · '));
  // That a show is confirmed is no news, but that it is sold out is.
  const summary = news || ((state === '' || state === 'confirmed') && communityAdmission(show).label);
  return html`<li>
    <time datetime="${date}">${monthAndDay(date)}</time>
    <span><b>${title}</b> ${publicShowStatusMarkup(show)} ${summary}</span>
    <a href="${showPage(id)}">Show info ↗</a>
  </li>`;
};
