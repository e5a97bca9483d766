/** Calendar days as text. They are reckoned at noon UTC, where no clock change can move them. */
import type { Day } from '../../records/show-records.ts';

/** Whether the text is a real day; a thirtieth of February is none, though browsers read it as one of March. */
export const validDay = (day: string): boolean =>
  /^\d{4}-\d{2}-\d{2}$/.test(day) && new Date(`${day}T12:00:00Z`).getUTCDate() === Number(day.slice(8));

/** An invalid date for a day that is none. */
export const noonOf = (day: Day): Date => new Date(validDay(day) ? `${day}T12:00:00Z` : Number.NaN);

/** What is counted from a show without a date has none either. */
export const dayAfter = (day: Day, days = 1): Day => {
  if (!day) return '';
  const date = noonOf(day);
  date.setUTCDate(date.getUTCDate() + days);
  return date.toISOString().slice(0, 10);
};

/** Friday to Sunday: the weekend that is on, else the coming one. */
export const weekendFor = (day: Day): { start: Day; end: Day } => {
  const weekday = noonOf(day).getUTCDay();
  const start = dayAfter(day, weekday === 0 ? -2 : 5 - weekday);
  return { start, end: dayAfter(start, 2) };
};
