/**
 * Days and moments as people read them. A missing value gives the `empty` text, and a text that is no date stays as it
 * is.
 */
import { dateWriter, writerIn } from './date-writer.ts';
import { noonOf, validDay } from './show-days.ts';

/**
 * The formats in which the site shows days and times. Each is named by how it shows 7 PM on March 5, 2027. They are
 * always in English, like the rest of the page.
 */
export type DateShape =
  | 'Mar 5'
  | 'Mar 5, 2027'
  | 'March 5'
  | 'Fri, Mar 5'
  | 'Fri, Mar 5, 2027'
  | 'Fri, March 5'
  | 'Fri, March 5, 2027'
  | 'Friday, March 5'
  | 'Friday, March 5, 2027'
  | 'Fri'
  | 'Friday'
  | 'Mar'
  | 'March'
  | 'Mar 2027'
  | 'March 2027'
  | '7:00 PM'
  | '7:00 PM PST'
  | '7:00:00 PM'
  | 'Mar 5, 7:00 PM'
  | 'Mar 5, 7:00 PM PST'
  | 'Mar 5, 2027, 7:00 PM'
  | 'Mar 5, 2027, 7:00 PM PST'
  | 'Mar 5, 2027, 7:00:00 PM'
  | 'Mar 5, 2027, 7:00:00 PM PST'
  | 'Fri, Mar 5, 2027, 7:00 PM PST';

/** The settings behind each part of a format. */
const words: Record<string, Intl.DateTimeFormatOptions> = {
  Fri: { weekday: 'short' },
  Friday: { weekday: 'long' },
  Mar: { month: 'short' },
  March: { month: 'long' },
  5: { day: 'numeric' },
  2027: { year: 'numeric' },
  '7:00': { hour: 'numeric', minute: '2-digit' },
  '7:00:00': { hour: 'numeric', minute: '2-digit', second: '2-digit' },
  PST: { timeZoneName: 'short' },
};

const formatOf = (shape: DateShape): Intl.DateTimeFormatOptions =>
  Object.assign({}, ...shape.split(/,? /).map((word) => words[word]));

export interface Labelling {
  /** The time zone; the scene's if it is left out or unknown. `device` is the reader's own. */
  zone?: string | null | undefined;
  empty?: string;
  /** The format, when it is not the usual one. */
  as?: DateShape;
}

type When = string | number | null | undefined;

/** "Mar 5, 2027": a calendar day, which is the same in every time zone, or the day of a moment. */
export const dayLabel = (when: When, { zone, empty = '', as: shape = 'Mar 5, 2027' }: Labelling = {}): string => {
  if (when === null || when === undefined || when === '') return empty;
  const isDay = typeof when === 'string' && /^\d{4}-\d\d-\d\d$/.test(when);
  const date = isDay ? noonOf(when) : new Date(when);
  // Browsers read almost any text with a number in it as a date.
  if (Number.isNaN(date.getTime()) || (typeof when === 'string' && !/^\d{4}-/.test(when))) return String(when);
  const format = formatOf(shape);
  return (zone === 'device' && !isDay ? dateWriter(format) : writerIn(isDay ? 'UTC' : zone, format)).format(date);
};

/** "Mar 5, 2027, 7:00 PM". A calendar day is shown without a time. */
export const instantLabel = (when: When, labelling: Labelling = {}): string =>
  typeof when === 'string' && validDay(when)
    ? dayLabel(when)
    : dayLabel(when, { as: 'Mar 5, 2027, 7:00 PM', ...labelling });

/** When something was recorded. */
export const recordedLabel = (when: When, zone?: string): string => instantLabel(when, { zone, empty: 'Not recorded' });

/** The same in the reader's own time zone, unless the record names one. */
export const deviceLabel = (when: When, zone = 'device'): string => recordedLabel(when, zone);
