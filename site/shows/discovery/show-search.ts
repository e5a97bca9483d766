/** What people type to find a show: its plain words, and the wishes among them. */
import { fold } from '../shared/fold-text.ts';

const names = new Map<string, string>();

/** For the few names that thousands of shows share. */
export const foldName = (name: string): string => {
  const known = names.get(name) ?? fold(name);
  names.set(name, known);
  return known;
};

export interface SearchIntent {
  allAges: boolean;
  upcoming: boolean;
  early: boolean;
  /** The words that are left to look for. */
  text: string;
}

const earlyWord = /(?<!\S)early(?!\S)/g;
const allAgesWords = /(?<!\S)all ages(?!\S)/g;
const upcomingWords = /^(?:upcoming|coming up)(?!\S)/;

/** "Upcoming all ages early shows" is a wish, not a title. */
export const showSearchIntent = (search: string): SearchIntent => {
  const words = fold(search);
  const upcoming = upcomingWords.test(words);
  const allAgesOnly = words.search(allAgesWords) >= 0;
  const early = (upcoming || allAgesOnly) && words.search(earlyWord) >= 0;
  const rest = words.replace(allAgesWords, '').trim().replace(upcomingWords, '');
  const text = (early ? rest.replace(earlyWord, '') : rest).replace(/\s+/g, ' ').trim();
  return { allAges: allAgesOnly, upcoming, early, text: text.replace(/(?:^| )shows?$/, '') };
};
