/**
 * Shared by the calendars of Crew HQ: day and month arithmetic, the priorities of a show and its content stages. Days
 * are "YYYY-MM-DD" and months "YYYY-MM". Today is always a parameter, as it comes from the server.
 */
import { options } from '../../kit/forms/choices.ts';
import type { Markup } from '../../kit/markup.ts';
import { dayAfter, noonOf } from '../../kit/time/show-days.ts';
import { type Priority, priorities, priorityName, priorityOf } from './priorities.ts';

/* ---- Days and months ---- */

export const dayKey = (date: Date): string => date.toISOString().slice(0, 10);

export const addDays = (day: string, days: number): string => dayAfter(day, days);

/** Monday and Sunday. */
export const weekBounds = (day: string): { start: string; end: string } => {
  const start = addDays(day, -((noonOf(day).getUTCDay() + 6) % 7));
  return { start, end: addDays(start, 6) };
};

export const shiftMonth = (month: string, offset: number): string => {
  const first = noonOf(`${month}-01`);
  first.setUTCMonth(first.getUTCMonth() + offset);
  return dayKey(first).slice(0, 7);
};

const daysBetween = ({ start, end }: { start: string; end: string }): string[] => {
  const length = (noonOf(end).getTime() - noonOf(start).getTime()) / 86_400_000 + 1;
  return Array.from({ length }, (_, at) => addDays(start, at));
};

/** The whole weeks that contain a month. */
export const monthDays = (month: string): string[] =>
  daysBetween({
    start: weekBounds(`${month}-01`).start,
    end: weekBounds(addDays(`${shiftMonth(month, 1)}-01`, -1)).end,
  });

interface CalendarRange {
  month: string;
  week: string;
  mode: string;
  cursor?: string | undefined;
}

/** The days that the calendar shows in its present mode. */
export const calendarDays = ({ month, week, mode, cursor }: CalendarRange): string[] => {
  if (mode === 'day') return [cursor || week];
  if (mode === 'week') return daysBetween(weekBounds(week));
  return monthDays(month).filter((day) => mode !== 'agenda' || day.startsWith(month));
};

/* ---- Priorities ---- */

export const calendarPriority = (value: unknown): Priority => priorityOf(value)?.id ?? 'low';

/** High for the next six weeks, mid for the next ten. A priority that was set by hand always wins. */
export const showPriority = (day?: string | null, today?: string | null, override?: unknown): Priority => {
  const manual = priorityOf(override);
  if (manual) return manual.id;
  if (!day || !today) return 'low';
  if (day < today) return 'done';
  if (day <= addDays(today, 42)) return 'high';
  return day <= addDays(today, 70) ? 'medium' : 'low';
};

/** A settled or cancelled production is done, unless somebody set another priority. */
export const productionPriority = (
  day: string,
  today: string,
  { priorityOverride, contentStage }: Omit<Prioritised, 'event'>,
): Priority =>
  showPriority(
    day,
    today,
    priorityOverride || ((contentStage === 'settled' || contentStage === 'cancelled') && 'done'),
  );

export const priorityOptions = (override?: string | null): Markup =>
  options([['', 'Automatic'], ...priorities.map(({ id, name }) => [id, name] as const)], override ?? '');

interface Prioritised {
  event: {
    date?: string | null | undefined;
    status?: string | undefined;
    occurrence?: { state?: string | undefined; date?: string | null | undefined } | null | undefined;
  };
  priority?: string | undefined;
  priorityOverride?: string | null | undefined;
  contentStage?: string | undefined;
}

/** The priority line of a show's card. */
export const priorityFact = ({ event, priority, priorityOverride, contentStage }: Prioritised): string => {
  const { status, date, occurrence } = event;
  if (status === 'cancelled' || contentStage === 'cancelled') return 'Cancelled';
  if (occurrence?.state === 'completed' && (!occurrence.date || occurrence.date === date)) return 'Completed';
  if (priorityOverride === 'done') return 'Done priority';
  if (priority === 'done') return contentStage === 'settled' ? 'Settlement recorded' : 'Date passed';
  return priorityName(priority);
};

/* ---- The stages of a show's public material ---- */

export const contentStages = [
  { id: 'holding', label: 'Holding date' },
  { id: 'concept', label: 'Concept' },
  { id: 'approved', label: 'Approved concept' },
  { id: 'commissioned', label: 'Commissioned flyer' },
  { id: 'drafted', label: 'Drafted · ready to post' },
  { id: 'posted', label: 'Posted' },
  { id: 'archived', label: 'Archived · follow-ups retained' },
  { id: 'settled', label: 'Settled' },
  { id: 'cancelled', label: 'Cancelled' },
] as const;

export const contentStageLabel = (value: unknown): string =>
  contentStages.find(({ id }) => id === value)?.label ?? 'Concept';
