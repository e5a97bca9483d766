/**
 * The current time and day of the scene. The time comes from the community server; the day is that of the scene's time
 * zone, or of a record's own zone.
 */

import { sceneZone } from '../deployment.ts';
import { datePartsOf, writerIn } from './date-writer.ts';

export { sceneZone };

let anchor: { server: number; page: number; device: number } | undefined;

/** Sets the clock by the `Date` header of an answer. */
export const observeServerTime = (date: string | null): void => {
  const server = Date.parse(date ?? '');
  if (Number.isFinite(server)) anchor = { server, page: performance.now(), device: Date.now() };
};

/** The server's current time in milliseconds, or `null` before its first answer. */
export const serverNow = (): number | null => (anchor ? anchor.server + performance.now() - anchor.page : null);

/** The current time, for everything that cannot wait for the server's first answer. */
export const now = (): number => serverNow() ?? Date.now();

/**
 * The current time for a write that may wait on the device. While a phone sleeps, the clock of its pages may stop, but
 * the clock of the phone does not.
 */
export const stampNow = (): string => {
  const asleep = anchor ? Date.now() - anchor.device - (performance.now() - anchor.page) : 0;
  return new Date(now() + Math.max(0, asleep)).toISOString();
};

const dayParts = { year: 'numeric', month: '2-digit', day: '2-digit' } as const;

/** The calendar day "YYYY-MM-DD" of a moment. */
export const dayInZone = (instant: number = now(), zone?: string | null): string => {
  const { year, month, day } = datePartsOf(writerIn(zone, dayParts), instant);
  return `${year}-${month}-${day}`;
};

/** In milliseconds after midnight: a show without a listed end lasts until four in the morning. */
export const smallHours = 4 * 3_600_000;

/** The date of the current night. Until four in the morning it is still the day before. */
export const nightInZone = (instant: number = now(), zone?: string | null): string =>
  dayInZone(instant - smallHours, zone);

/** Today in the scene. */
export const localToday = (instant: number = now()): string => dayInZone(instant);

/**
 * The calendar day of a stored value, which may be a day, a moment or empty. The scene's time zone counts unless
 * another is given.
 */
export const sceneDayOf = (value?: string | null, zone?: string): string =>
  value && value.length > 10 && Date.parse(value) ? dayInZone(Date.parse(value), zone) : (value ?? '');
