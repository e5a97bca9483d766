/** Days and instants as people read them. Nothing gives the `empty` text, and words that are no date stay as they are. */
import { dateWriter, writerIn } from './date-writer.ts';
import { noonOf, validDay } from './show-days.ts';

/**
 * The shapes in which the site writes days and times. Each is called as it writes seven in the evening of March 5, 2027.
 * They are in English whatever the browser speaks, as the page around them is.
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

/** What the words of a shape ask for. */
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
  /** The scene's unless another is named; one that nobody knows counts as the scene's. `device` is the reader's own. */
  zone?: string | null | undefined;
  empty?: string;
  /** In place of the usual shape. */
  as?: DateShape;
}

type When = string | number | null | undefined;

/** "Mar 5, 2027": a calendar day, which is the same in every zone, or the day of an instant. */
export const dayLabel = (when: When, { zone, empty = '', as: shape = 'Mar 5, 2027' }: Labelling = {}): string => {
  if (when === null || when === undefined || when === '') return empty;
  const isDay = typeof when === 'string' && /^\d{4}-\d\d-\d\d$/.test(when);
  const date = isDay ? noonOf(when) : new Date(when);
  // Browsers make a date of nearly any words with a number in them.
  if (Number.isNaN(date.getTime()) || (typeof when === 'string' && !/^\d{4}-/.test(when))) return String(when);
  const format = formatOf(shape);
  return (zone === 'device' && !isDay ? dateWriter(format) : writerIn(isDay ? 'UTC' : zone, format)).format(date);
};

/** "Mar 5, 2027, 7:00 PM"; a calendar day is given no time that it does not have. */
export const instantLabel = (when: When, labelling: Labelling = {}): string =>
  typeof when === 'string' && validDay(when)
    ? dayLabel(when)
    : dayLabel(when, { as: 'Mar 5, 2027, 7:00 PM', ...labelling });

/** The time of something on record. */
export const recordedLabel = (when: When, zone?: string): string => instantLabel(when, { zone, empty: 'Not recorded' });

/** The same by the reader's own clock, unless the record names a zone. */
export const deviceLabel = (when: When, zone = 'device'): string => recordedLabel(when, zone);
