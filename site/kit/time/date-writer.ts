/** Writers of dates in the site's English. Browsers take long to make one, and lists ask for the same few again and again. */
const writers = new Map<string, Intl.DateTimeFormat>();

/** Raises an error for a time zone that is none. */
export const dateWriter = (options: Intl.DateTimeFormatOptions): Intl.DateTimeFormat => {
  const key = JSON.stringify(options);
  const writer = writers.get(key) ?? new Intl.DateTimeFormat('en-US', options);
  writers.set(key, writer);
  return writer;
};

/** The parts of a written date by name. How a locale joins them differs from browser to browser. */
export const datePartsOf = (
  writer: Intl.DateTimeFormat,
  instant: number | Date,
): Partial<Record<Intl.DateTimeFormatPartTypes, string>> =>
  Object.fromEntries(writer.formatToParts(instant).map(({ type, value }) => [type, value]));
