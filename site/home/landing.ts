/** What the public home page is showing. Its views read this one record, and nothing else remembers. */
import { fill, type Markup } from '../kit/markup.ts';
import { localToday } from '../kit/time/scene-clock.ts';
import { dayAfter } from '../kit/time/show-days.ts';
import type { Day, PublicShow } from '../records/show-records.ts';
import { publicShowStatus } from '../shows/shared/public-show-status.ts';
import { filterShows, type ShowListFilter } from '../shows/shared/show-utils.ts';

export const currentMonth = (): string => localToday().slice(0, 7);

export const landing = {
  /** The shows of the last good feed. */
  shows: [] as PublicShow[],
  /** What that feed was, in one text; empty until the first one came. */
  applied: '',
  view: 'list' as 'list' | 'calendar',
  /** The calendar's month, "YYYY-MM", and those it can turn to. */
  month: currentMonth(),
  months: [] as string[],
  /** The day chosen in the calendar. */
  day: '' as Day,
};

/** A part of the page's fixed frame, by its id. */
export const part = <Kind extends HTMLElement = HTMLElement>(id: string): Kind => document.getElementById(id) as Kind;

const drawn = new WeakMap<Element, string>();

/** Puts markup in place, unless just that stands there; says whether anything changed. */
export const redraw = (element: Element, markup: Markup): boolean => {
  const text = markup.toString();
  if (drawn.get(element) === text) return false;
  drawn.set(element, text);
  fill(element, markup);
  return true;
};

export const isLive = (show: PublicShow): boolean => publicShowStatus(show).state === 'live';

/** The shows somebody can still go to; what ended earlier today is none of them. */
export const comingUp = (filter: ShowListFilter<PublicShow> = {}): PublicShow[] =>
  filterShows(landing.shows, { ...filter, status: '', isLive }).filter(
    (show) => publicShowStatus(show).state !== 'past',
  );

/** The months from now to the last one with a show; three years at most. */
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
