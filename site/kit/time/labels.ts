/** Days and instants as people read them. Nothing gives the `empty` text, and words that are no date stay as they are. */
import { dateWriter } from './date-writer.ts';
import { sceneZone } from './scene-clock.ts';
import { noonOf, validDay } from './show-days.ts';

export interface Labelling {
  /** The scene's unless another is named; one that nobody knows counts as the scene's. `device` is the reader's own. */
  zone?: string | null | undefined;
  empty?: string;
  /** In place of the usual parts. */
  format?: Intl.DateTimeFormatOptions;
}

type When = string | number | null | undefined;

const writerIn = (zone: Labelling['zone'], format: Intl.DateTimeFormatOptions): Intl.DateTimeFormat => {
  try {
    return dateWriter(zone === 'device' ? format : { ...format, timeZone: zone || sceneZone });
  } catch {
    return dateWriter({ ...format, timeZone: sceneZone });
  }
};

/** "Mar 5, 2027": a calendar day, which is the same in every zone, or the day of an instant. */
export const dayLabel = (
  when: When,
  { zone, empty = '', format = { dateStyle: 'medium' } }: Labelling = {},
): string => {
  if (when === null || when === undefined || when === '') return empty;
  const isDay = typeof when === 'string' && /^\d{4}-\d\d-\d\d$/.test(when);
  const date = isDay ? noonOf(when) : new Date(when);
  // Browsers make a date of nearly any words with a number in them.
  if (Number.isNaN(date.getTime()) || (typeof when === 'string' && !/^\d{4}-/.test(when))) return String(when);
  return writerIn(isDay ? 'UTC' : zone, format).format(date);
};

/** "Mar 5, 2027, 7:00 PM"; a calendar day is given no time that it does not have. */
export const instantLabel = (when: When, labelling: Labelling = {}): string =>
  typeof when === 'string' && validDay(when)
    ? dayLabel(when)
    : dayLabel(when, { format: { dateStyle: 'medium', timeStyle: 'short' }, ...labelling });

/** The time of something on record. */
export const recordedLabel = (when: When, zone?: string): string => instantLabel(when, { zone, empty: 'Not recorded' });

/** The same by the reader's own clock, unless the record names a zone. */
export const deviceLabel = (when: When, zone = 'device'): string => recordedLabel(when, zone);
