import { spaced } from './markup.ts';

/** A key or text as the beginning of a line: `live_set` becomes "Live set". */
export const capitalised = (words: string): string => spaced(words).replace(/^./, (first) => first.toUpperCase());

/** A text as searches compare it. Phones write ’ where keyboards write ', and usernames are often typed with their @. */
export const sought = (text: string): string =>
  text
    .toLowerCase()
    .replace(/['‘’@]/g, '')
    .replace(/\s+/g, ' ');

/** `counted(1, 'request')` is "1 request"; any other number gives "2 requests". */
export const counted = (count: number, noun: string): string => `${count} ${noun}${count === 1 ? '' : 's'}`;
