import { spaced } from './markup.ts';

/** A key or some words as they begin a line: `live_set` reads "Live set". */
export const capitalised = (words: string): string => spaced(words).replace(/^./, (first) => first.toUpperCase());
