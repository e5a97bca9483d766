/** Calendar days as texts. They are calculated at noon UTC, where no clock change can shift them. */
import type { Day } from '../../records/show-records.ts';

/** Whether the text is a real day. February 30 is not, though browsers read it as a day in March. */
export const validDay = (day: string): boolean =>
  /^\d{4}-\d{2}-\d{2}$/.test(day) && new Date(`${day}T12:00:00Z`).getUTCDate() === Number(day.slice(8));

/** An invalid `Date` when the text is no real day. */
export const noonOf = (day: Day): Date => new Date(validDay(day) ? `${day}T12:00:00Z` : Number.NaN);

/** Without a valid day, the result is empty too. */
export const dayAfter = (day: Day, days = 1): Day => {
  if (!day) return '';
  const date = noonOf(day);
  date.setUTCDate(date.getUTCDate() + days);
  return date.toISOString().slice(0, 10);
};

/** Friday to Sunday of the current weekend, or of the next one. */
export const weekendFor = (day: Day): { start: Day; end: Day } => {
  const weekday = noonOf(day).getUTCDay();
  const start = dayAfter(day, weekday === 0 ? -2 : 5 - weekday);
  return { start, end: dayAfter(start, 2) };
};
