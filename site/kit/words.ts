import { spaced } from './markup.ts';

/** A key or some words as they begin a line: `live_set` reads "Live set". */
export const capitalised = (words: string): string => spaced(words).replace(/^./, (first) => first.toUpperCase());

/** `counted(1, 'request')` reads "1 request", and any other number "2 requests". */
export const counted = (count: number, noun: string): string => `${count} ${noun}${count === 1 ? '' : 's'}`;
