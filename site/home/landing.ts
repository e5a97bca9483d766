/** The state of the public home page. All its views read this one record, and keep no state of their own. */
import { fill, type Markup } from '../kit/markup.ts';
import { localToday } from '../kit/time/scene-clock.ts';
import { dayAfter } from '../kit/time/show-days.ts';
import type { Day, PublicShow } from '../records/show-records.ts';
import { hasEnded } from '../shows/shared/event-admission.ts';
import { publicShowStatus } from '../shows/shared/public-show-status.ts';
import { filterShows, type ShowListFilter } from '../shows/shared/show-utils.ts';

export const currentMonth = (): string => localToday().slice(0, 7);

export const landing = {
  /** The shows of the last feed that could be drawn. */
  shows: [] as PublicShow[],
  /** That feed as one text; empty before the first one. */
  applied: '',
  view: 'list' as 'list' | 'calendar',
  /** The month shown in the calendar, "YYYY-MM", and the months it can turn to. */
  month: currentMonth(),
  months: [] as string[],
  /** The day chosen in the calendar. */
  day: '' as Day,
};

/** An element of the page by its id. */
export const part = <Kind extends HTMLElement = HTMLElement>(id: string): Kind => document.getElementById(id) as Kind;

const drawn = new WeakMap<Element, string>();

/** Replaces the contents of an element if they differ. Returns whether they did. */
export const redraw = (element: Element, markup: Markup): boolean => {
  const text = markup.toString();
  if (drawn.get(element) === text) return false;
  drawn.set(element, text);
  fill(element, markup);
  return true;
};

export const isLive = (show: PublicShow): boolean => !hasEnded(show);

/** The shows that people can still go to. A show that ended earlier today is not among them. */
export const comingUp = (filter: ShowListFilter<PublicShow> = {}): PublicShow[] =>
  filterShows(landing.shows, { ...filter, status: '', isLive }).filter(
    (show) => publicShowStatus(show).state !== 'past',
  );

/** The months from the current one to the last one with a show, but at most three years. */
export const calendarRange = (shows: readonly PublicShow[]): string[] => {
  const last =
    shows
      .map(({ date }) => date.slice(0, 7))
      .sort()
      .at(-1) ?? '';
  const months = [currentMonth()];
  for (let month = monthAfter(currentMonth()); month <= last && months.length < 36; month = monthAfter(month))
    months.push(month);
  return months;
};

const monthAfter = (month: string): string => dayAfter(`${month}-01`, 31).slice(0, 7);
