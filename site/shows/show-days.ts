/** Calendar days as text. They are reckoned at noon UTC, where no clock change can move them. */
import type { Day } from './show-records.ts';

export const noonOf = (day: Day): Date => new Date(`${day}T12:00:00Z`);
const written = (date: Date): Day => date.toISOString().slice(0, 10);

/** Whether the text is a real day; a thirtieth of February is none. */
export const validDay = (day: string): boolean => {
  const date = noonOf(day);
  return /^\d{4}-\d{2}-\d{2}$/.test(day) && !Number.isNaN(date.getTime()) && written(date) === day;
};

export const dayAfter = (day: Day, days = 1): Day => {
  const date = noonOf(day);
  date.setUTCDate(date.getUTCDate() + days);
  return written(date);
};

/** Friday to Sunday: the weekend that is on, else the coming one. */
export const weekendFor = (day: Day): { start: Day; end: Day } => {
  const weekday = noonOf(day).getUTCDay();
  const start = dayAfter(day, weekday === 0 ? -2 : 5 - weekday);
  return { start, end: dayAfter(start, 2) };
};
