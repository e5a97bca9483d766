/** The town's clock. Tests set it; everything that says "now" or "today" asks it. */
import { deviceHours } from '../../site/kit/sync/device-hours.ts';
import { dayInZone, sceneZone } from '../../site/kit/time/scene-clock.ts';
import { dayAfter } from '../../site/kit/time/show-days.ts';
import { refuse } from './http.ts';

/** In milliseconds, as every instant here. */
export const hour = 3_600_000;

export const createClock = () => {
  let ahead = 0;
  const now = (): number => Date.now() + ahead;
  return {
    now,
    /** The present instant as records write it, or one some milliseconds away. */
    stamp: (away = 0): string => new Date(now() + away).toISOString(),
    /** Sets the present instant; without one, the machine's own time counts again. */
    set(instant?: number): void {
      ahead = instant === undefined ? 0 : instant - Date.now();
    },
    /** The calendar day `days` from today in a zone, as "YYYY-MM-DD". */
    day: (days = 0, zone = sceneZone): string => dayAfter(dayInZone(now(), zone), days),
  };
};

export type Clock = ReturnType<typeof createClock>;

/**
 * The time of an action that a device may have sent late. The device's own time counts if it is in the past, and not
 * older than devices keep such actions.
 */
export const doneAt = (clock: Clock, said: unknown): number => {
  const at = Date.parse(String(said));
  const now = clock.now();
  return at < now && at > now - deviceHours * hour ? at : now;
};

/** A day for something to come. Around New Year, its year is easily left as it was. A day that was saved may stay. */
export const comingDay = (clock: Clock, day: string, before = ''): string =>
  day && day !== before && day < clock.day() ? refuse(400, 'This date has passed. Choose an upcoming one.') : day;
