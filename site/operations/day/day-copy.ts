/** The offline copy of a day: what this tab can show without the server. It contains no other people's names. */
import type { DayShift, ShowDayView } from '../../records/show-day-records.ts';
import { clearShowDayCache, dayCopies, hours } from './kept-on-device.ts';

/** A day for the page: the server's view, or an offline copy, which has a `cachedAt` and lacks most other fields. */
export interface ShownDay
  extends Pick<ShowDayView, 'schedule' | 'scheduleProgress' | 'notices' | 'guests' | 'bandPlots'>,
    Partial<Omit<ShowDayView, 'event' | 'access' | 'crew' | Lists>> {
  event: Omit<ShowDayView['event'], 'id'>;
  access: Partial<ShowDayView['access']>;
  crew: (Omit<DayShift, 'id' | 'revision' | 'name'> & Partial<DayShift>)[];
  offline?: true;
  cachedAt?: number;
}

type Lists = 'schedule' | 'scheduleProgress' | 'notices' | 'guests' | 'bandPlots';

export const copyOf = (view: ShownDay): ShownDay & { cachedAt: number } => {
  const { schedule, scheduleProgress, timing, loadIn = '', parking = '', gear = '' } = view;
  const { title, date, venue, time, lineup } = view.event;
  return {
    event: { title, date, venue, time, lineup },
    schedule,
    scheduleProgress,
    loadIn,
    parking,
    gear,
    // Without the planned times, the copy could not show the current activity.
    ...(timing && { timing }),
    crew: view.crew.flatMap(({ role, status, call, out, briefing, mine }) =>
      mine ? { role, status, call, out, briefing, mine } : [],
    ),
    notices: [],
    guests: [],
    bandPlots: [],
    access: { manager: false, door: false, today: false, canProgress: false },
    offline: true,
    cachedAt: Date.now(),
  };
};

export const saveShowDay = (user: string, showId: string, view: ShownDay): void => {
  if (user && showId && view.access.allowed) dayCopies.set(`${user}:${showId}`, copyOf(view));
};

export const readShowDay = (user: string, showId: string): ShownDay | null => {
  const copy = dayCopies.get(`${user}:${showId}`) as ReturnType<typeof copyOf> | undefined;
  if (copy?.event && Date.now() - copy.cachedAt < 12 * hours) return copy;
  if (user && showId) clearShowDayCache(user, showId);
  return null;
};
