/** Writers of dates in the site's English. Browsers take long to make one, and lists ask for the same few again and again. */
import { sceneZone } from '../deployment.ts';

const writers = new Map<string, Intl.DateTimeFormat>();
const mostKept = 100;

/** Raises an error for a time zone that is none. */
export const dateWriter = (options: Intl.DateTimeFormatOptions): Intl.DateTimeFormat => {
  const key = JSON.stringify(options);
  const known = writers.get(key);
  if (known) return known;
  const made = new Intl.DateTimeFormat('en-US', options);
  if (writers.size >= mostKept) writers.clear();
  writers.set(key, made);
  return made;
};

/** People type zones: one that nobody knows counts as the scene's. */
export const writerIn = (zone: string | null | undefined, format: Intl.DateTimeFormatOptions): Intl.DateTimeFormat => {
  try {
    return dateWriter({ ...format, timeZone: zone || sceneZone });
  } catch {
    return dateWriter({ ...format, timeZone: sceneZone });
  }
};

/** The parts of a written date by name. How a locale joins them differs from browser to browser. */
export const datePartsOf = (
  writer: Intl.DateTimeFormat,
  instant: number | Date,
): Partial<Record<Intl.DateTimeFormatPartTypes, string>> =>
  Object.fromEntries(writer.formatToParts(instant).map(({ type, value }) => [type, value]));
