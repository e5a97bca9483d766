/**
 * The calendar grid of a month or a week. Weeks start on Monday by default. On narrow screens it becomes an agenda
 * list.
 */
import { html, type Markup, type Value } from '../markup.ts';
import { classes, type Extras, isGiven, optional, outer } from './extras.ts';
import type { Tone } from './tones.ts';

export interface GridDay extends Extras {
  /** "YYYY-MM-DD" */
  date: string;
  items?: Value;
  /** Shown beside the date, or replaces it with `named`: a link or button that opens the day. */
  head?: Value;
  /** `head` already contains the date. */
  named?: boolean;
  /** The day belongs to the previous or next month. */
  outside?: boolean;
  selected?: boolean;
}

const weekdays = ['Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat', 'Sun'];
const weekdayOf = (date: string): number => (new Date(`${date}T12:00Z`).getUTCDay() + 6) % 7;

/** Every date of a month ("YYYY-MM"). */
export const daysOfMonth = (month: string): string[] => {
  const length = new Date(Date.UTC(Number(month.slice(0, 4)), Number(month.slice(5, 7)), 0)).getUTCDate();
  return Array.from({ length }, (_, at) => `${month}-${String(at + 1).padStart(2, '0')}`);
};

/** A day's number, with its weekday if there is no column heading. */
const dayMark = (date: string): Markup =>
  html`<time class="day-mark" datetime="${date}"><span>${weekdays[weekdayOf(date)]}</span> <b>${Number(date.slice(8))}</b></time>`;

interface GridOptions extends Extras {
  label: string;
  today?: string | undefined;
  /** Up to this window width, it is a list. */
  listUpTo?: 640 | 820;
  /** The list includes days without entries. */
  everyDay?: boolean;
  sundayFirst?: boolean;
}

/** Consecutive days. The first one is placed in the column of its weekday. */
export const monthGrid = (
  days: readonly GridDay[],
  { label, today = '', listUpTo = 640, sundayFirst, ...options }: GridOptions,
): Markup =>
  html`<div ${outer(classes('month-grid', options.everyDay && 'every-day'), options)} data-list-up-to="${listUpTo}">
    <div class="weekdays" aria-hidden="true">${weekdays.map((_, at) => html`<span>${weekdays.at(sundayFirst ? at - 1 : at)}</span>`)}</div>
    <ol aria-label="${label}">${days.map(({ date, items, head, named, outside, selected, ...day }) => {
      const own = classes(
        `grid-day weekday-${(weekdayOf(date) + (sundayFirst ? 1 : 0)) % 7}`,
        outside && 'outside',
        date < today && 'past',
        selected && 'selected',
        !isGiven(items) && 'free',
      );
      return html`<li ${outer(own, day)}${optional('aria-current', date === today && 'date')}>
        <div class="day-head">${!named && dayMark(date)}${head}</div>
        <div class="day-items">${items}</div>
      </li>`;
    })}</ol>
  </div>`;

interface Item extends Extras {
  title: Value;
  line?: Value;
  href?: string | undefined;
  tone?: Tone | undefined;
}

/** One entry on a day. A screen's own links and buttons get the same look with the class `day-item`. */
export const dayItem = ({ title, line, href, tone = 'quiet', ...extras }: Item): Markup => {
  const own = html`${outer('day-item', extras)} data-tone="${tone}"`;
  const words = html`<strong>${title}</strong> ${isGiven(line) && html`<small>${line}</small>`}`;
  return href ? html`<a href="${href}" ${own}>${words}</a>` : html`<div ${own}>${words}</div>`;
};
