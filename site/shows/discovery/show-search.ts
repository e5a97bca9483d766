/** Splits a typed search into plain words and known wishes, such as "free" or "all ages". */
import { fold } from '../shared/fold-text.ts';

const names = new Map<string, string>();

/** Caches results, as thousands of shows share a few names. */
export const foldName = (name: string): string => {
  const known = names.get(name) ?? fold(name);
  names.set(name, known);
  return known;
};

export interface SearchIntent {
  allAges: boolean;
  upcoming: boolean;
  early: boolean;
  /** The remaining words to search for. */
  text: string;
}

const earlyWord = /(?<!\S)early(?!\S)/g;
const allAgesWords = /(?<!\S)all ages(?!\S)/g;
const upcomingWords = /^(?:upcoming|coming up)(?!\S)/;

/** "Upcoming all ages early shows" sets filters instead of searching for a title. */
export const showSearchIntent = (search: string): SearchIntent => {
  const words = fold(search);
  const upcoming = upcomingWords.test(words);
  const allAgesOnly = words.search(allAgesWords) >= 0;
  const early = (upcoming || allAgesOnly) && words.search(earlyWord) >= 0;
  const rest = words.replace(allAgesWords, '').trim().replace(upcomingWords, '');
  const text = (early ? rest.replace(earlyWord, '') : rest).replace(/\s+/g, ' ').trim();
  return { allAges: allAgesOnly, upcoming, early, text: text.replace(/(?:^| )shows?$/, '') };
};
