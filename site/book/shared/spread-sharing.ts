/** The part of a shared spread that visitors receive. */
import type { BookSpread } from '../../records/book-design-records.ts';

/** Notes are shared one by one. */
export const visitorCopy = (spread: BookSpread): BookSpread => ({
  ...spread,
  entries: spread.entries.map(({ note, ...entry }) => ({ ...entry, ...(note?.shared && { note }) })),
  captions: spread.captions.filter(({ shared }) => shared),
});
