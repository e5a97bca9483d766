/** The scene's time: the instant is the community server's, the calendar day that of the scene or of the record's own zone. */

import { sceneZone } from '../deployment.ts';
import { datePartsOf, writerIn } from './date-writer.ts';

export { sceneZone };

let anchor: { server: number; page: number; device: number } | undefined;

/** Sets the clock by the `Date` header of a server answer. */
export const observeServerTime = (date: string | null): void => {
  const server = Date.parse(date ?? '');
  if (Number.isFinite(server)) anchor = { server, page: performance.now(), device: Date.now() };
};

/** The server's present instant in milliseconds, or nothing before its first answer. */
export const serverNow = (): number | null => (anchor ? anchor.server + performance.now() - anchor.page : null);

/** The present instant for everything that cannot wait for the server's first answer. */
export const now = (): number => serverNow() ?? Date.now();

/**
 * The present instant, for what may wait on the device. While a phone sleeps the clock of its pages may stand still;
 * its own goes on.
 */
export const stampNow = (): string => {
  const asleep = anchor ? Date.now() - anchor.device - (performance.now() - anchor.page) : 0;
  return new Date(now() + Math.max(0, asleep)).toISOString();
};

const dayParts = { year: 'numeric', month: '2-digit', day: '2-digit' } as const;

/** The calendar day "YYYY-MM-DD" of an instant. */
export const dayInZone = (instant: number = now(), zone?: string | null): string => {
  const { year, month, day } = datePartsOf(writerIn(zone, dayParts), instant);
  return `${year}-${month}-${day}`;
};

/** Today in the scene. */
export const localToday = (instant: number = now()): string => dayInZone(instant);

/** The day of a stored value that is a day already, an instant or empty. It is the scene's unless a zone is named. */
export const sceneDayOf = (value?: string | null, zone?: string): string =>
  value && value.length > 10 && Date.parse(value) ? dayInZone(Date.parse(value), zone) : (value ?? '');
