/** Lists and calendars of shows: their order, the filters of the public page, and the weeks of a month. */

import { type DateShape, dayLabel } from '../../kit/time/labels.ts';
import { localToday } from '../../kit/time/scene-clock.ts';
import { dayAfter, noonOf, validDay, weekendFor } from '../../kit/time/show-days.ts';
import type { Day, PublicShow } from '../../records/show-records.ts';
import { fold } from './fold-text.ts';
import { ageEligible } from './show-age.ts';
import { compareNames } from './show-order.ts';
import { admissionPrice } from './show-price.ts';

/** Formats a day of the public feed. An invalid one throws an error, so that the whole feed is refused. */
export const listedDay = (day: Day, shape: DateShape): string => {
  if (!validDay(day)) throw new RangeError(`${day} is not a day.`);
  return dayLabel(day, { as: shape });
};

/** "January 2026" for "2026-01". */
export const monthName = (month: string): string => dayLabel(`${month}-01`, { as: 'March 2027' });

export interface ShowListFilter<Show> {
  query?: string;
  /** "YYYY-MM" */
  month?: string;
  today?: Day;
  /** Empty for shows of every status. */
  status?: PublicShow['status'] | '';
  featuredFirst?: boolean;
  when?: string;
  /** `all`, or an age. */
  age?: string;
  /** `free`, or the highest price in dollars. */
  budget?: string;
  isLive?(show: Show): boolean;
}

/** The upcoming shows, and those still on since yesterday, that match all given filters. */
export const filterShows = <Show extends PublicShow>(
  shows: readonly Show[],
  {
    query = '',
    month = '',
    today = localToday(),
    status = 'available',
    featuredFirst = false,
    when = '',
    age = '',
    budget = '',
    isLive = () => false,
  }: ShowListFilter<Show> = {},
): Show[] => {
  const words = fold(query);
  const signs = query.trim();
  const weekend = weekendFor(today);
  return shows
    .filter((show) => {
      const stillOn = show.date < today && isLive(show);
      if (show.date < today && !stillOn) return false;
      if (when === 'tonight' && show.date !== today && !stillOn) return false;
      if (when === 'weekend' && (show.date < weekend.start || show.date > weekend.end)) return false;
      if ((status && show.status !== status) || !show.date.startsWith(month)) return false;
      if (!ageEligible(show.age, age) || (budget && !isWithin(budget, show))) return false;
      const text = [show.title, show.subtitle, show.venue].filter(Boolean).join(' ');
      // A name may consist of symbols only, which `fold` removes.
      return words ? fold(text).includes(words) : text.includes(signs);
    })
    .sort(
      (one, other) =>
        (featuredFirst ? Number(other.featured ?? false) - Number(one.featured ?? false) : 0) ||
        (one.date < other.date ? -1 : Number(one.date > other.date)) ||
        compareNames(one.title, other.title),
    );
};

const isWithin = (budget: string, show: PublicShow): boolean => {
  const { type, currency, cap } = admissionPrice(show);
  return budget === 'free' ? type === 'free' : currency === 'USD' && cap !== null && cap <= Number(budget);
};

export interface MonthCell {
  date: Day;
  day: number;
  inMonth: boolean;
}

/** The whole weeks, Monday to Sunday, that contain a month. */
export const monthGrid = (month: string): MonthCell[] => {
  const first = noonOf(`${month}-01`);
  const before = (first.getUTCDay() + 6) % 7;
  const length = new Date(Date.UTC(first.getUTCFullYear(), first.getUTCMonth() + 1, 0)).getUTCDate();
  return Array.from({ length: Math.ceil((before + length) / 7) * 7 }, (_, index) => {
    const date = dayAfter(`${month}-01`, index - before);
    return { date, day: Number(date.slice(8)), inMonth: date.startsWith(month) };
  });
};
