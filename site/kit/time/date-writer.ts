/**
 * Formatters for dates in the site's English. Browsers take long to create one, and lists need the same few again and
 * again.
 */
import { sceneZone } from '../deployment.ts';

const writers = new Map<string, Intl.DateTimeFormat>();
const mostKept = 100;

/** Throws an error for an unknown time zone. */
export const dateWriter = (options: Intl.DateTimeFormatOptions): Intl.DateTimeFormat => {
  const key = JSON.stringify(options);
  const known = writers.get(key);
  if (known) return known;
  const made = new Intl.DateTimeFormat('en-US', options);
  if (writers.size >= mostKept) writers.clear();
  writers.set(key, made);
  return made;
};

/** Time zones are typed by people. An unknown one counts as the scene's. */
export const writerIn = (zone: string | null | undefined, format: Intl.DateTimeFormatOptions): Intl.DateTimeFormat => {
  try {
    return dateWriter({ ...format, timeZone: zone || sceneZone });
  } catch {
    return dateWriter({ ...format, timeZone: sceneZone });
  }
};

/** The parts of a formatted date by name, as browsers differ in how they join them. */
export const datePartsOf = (
  writer: Intl.DateTimeFormat,
  instant: number | Date,
): Partial<Record<Intl.DateTimeFormatPartTypes, string>> =>
  Object.fromEntries(writer.formatToParts(instant).map(({ type, value }) => [type, value]));
