/** The scene's time: the instant is the community server's, the calendar day that of the scene or of the record's own zone. */

import { sceneZone } from '../deployment.ts';
import { datePartsOf } from './date-writer.ts';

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

const formatters = new Map<string, Intl.DateTimeFormat>();
const keptZones = 64;

const formatterFor = (zone: string): Intl.DateTimeFormat => {
  const known = formatters.get(zone);
  if (known) return known;
  let made: Intl.DateTimeFormat;
  try {
    made = new Intl.DateTimeFormat('en-US', { timeZone: zone, year: 'numeric', month: '2-digit', day: '2-digit' });
  } catch {
    made = formatterFor(sceneZone);
  }
  if (formatters.size >= keptZones) formatters.delete(formatters.keys().next().value as string);
  formatters.set(zone, made);
  return made;
};

/** The calendar day "YYYY-MM-DD" of an instant. People type zones: one that nobody knows counts as the scene's. */
export const dayInZone = (instant: number = now(), zone?: string | null): string => {
  const { year, month, day } = datePartsOf(formatterFor(zone || sceneZone), instant);
  return `${year}-${month}-${day}`;
};

/** Today in the scene. */
export const localToday = (instant: number = now()): string => dayInZone(instant);

/** The scene's day of a stored value that is a day already, an instant or empty. */
export const sceneDayOf = (value = ''): string =>
  value.length > 10 && Date.parse(value) ? dayInZone(Date.parse(value)) : value;
