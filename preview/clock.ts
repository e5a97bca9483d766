/** The town's clock. Tests set it; everything that says "now" or "today" asks it. */
import { dayInZone, sceneZone } from '../site/kit/scene-clock.ts';

/** In milliseconds, as every instant here. */
export const hour = 3_600_000;

export const createClock = () => {
  let ahead = 0;
  return {
    now: (): number => Date.now() + ahead,
    /** Sets the present instant; without one, the machine's own time counts again. */
    set(instant?: number): void {
      ahead = instant === undefined ? 0 : instant - Date.now();
    },
    /** The calendar day `days` from today in a zone, as "YYYY-MM-DD". */
    day(days = 0, zone = sceneZone): string {
      const date = new Date(`${dayInZone(this.now(), zone)}T12:00:00Z`);
      date.setUTCDate(date.getUTCDate() + days);
      return date.toISOString().slice(0, 10);
    },
  };
};

export type Clock = ReturnType<typeof createClock>;
