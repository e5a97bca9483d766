/** How far a member has come towards a sticker. */
import type { StickerDefinition } from '../../site/records/sticker-records.ts';
import { ownedBy } from '../server/http.ts';
import type { Town } from '../server/town.ts';
import type { ShowRecord } from '../shows/shows.ts';
import { attendanceOf } from './attendance.ts';

/** One thing that counts: a confirmed night out, or an accepted contribution. */
export interface Evidence {
  at: string;
  /**
   * `evidenceOf` fills in either `show` or `contribution`, and each rule below skips entries of
   * the other sort.
   */
  show?: ShowRecord;
  contribution?: string;
}

/** Oldest first. */
export const evidenceOf = (town: Town, account: string): Evidence[] =>
  [
    ...attendanceOf(town, account).flatMap(({ show: id, at }) => {
      // A night whose show is not in `town.shows` is left out and counts towards nothing.
      const show = town.shows.get(id);
      return show ? [{ at, show }] : [];
    }),
    ...ownedBy(town.contributions, account),
  ].sort((one, other) => Date.parse(one.at) - Date.parse(other.at));

const different = (values: (string | undefined)[]): number => new Set(values.filter(Boolean)).size;

/**
 * The size of the largest group of equal values: a, b, a gives 2. The 0 covers an empty list, for
 * which `Math.max` alone would return -Infinity.
 */
const mostAlike = (values: (string | undefined)[]): number => {
  const counts = new Map<string, number>();
  for (const value of values) if (value) counts.set(value, (counts.get(value) ?? 0) + 1);
  return Math.max(0, ...counts.values());
};

const month = ({ date }: ShowRecord): string => date.slice(0, 7);

/** December belongs to the winter of the year after. */
const season = ({ date }: ShowRecord): string =>
  String(Math.floor((Number(date.slice(0, 4)) * 12 + Number(date.slice(5, 7))) / 3));

/**
 * Whole years between the earliest and the latest show. 2022-03-16 to 2024-03-15 is 20240315 -
 * 20220316 = 19999, so 1; a day later it is 20000, so 2.
 */
const yearsBetween = (shows: ShowRecord[]): number => {
  const days = shows.map(({ date }) => Number(date.replaceAll('-', '')));
  return days.length && Math.floor((Math.max(...days) - Math.min(...days)) / 10_000);
};

/**
 * Keyed by the kind of criterion. One show can raise `genres` by several, as each of its genres
 * counts.
 */
const counts = new Map<string, (shows: ShowRecord[]) => number>([
  ['attendance', (shows) => shows.length],
  ['venues', (shows) => different(shows.map(({ venueId }) => venueId))],
  ['genres', (shows) => different(shows.flatMap(({ genres }) => genres))],
  ['month_total', (shows) => mostAlike(shows.map(month))],
  ['season_total', (shows) => mostAlike(shows.map(season))],
  ['distinct_months', (shows) => different(shows.map(month))],
  ['distinct_seasons', (shows) => different(shows.map(season))],
  ['attendance_years', yearsBetween],
  ['annual_series', (shows) => mostAlike(shows.map(({ annualSeries }) => annualSeries))],
]);

/**
 * `grantEarned` calls this with longer and longer beginnings of the evidence to find the entry
 * that reached the threshold, so the result must depend on nothing but the arguments.
 */
export const progressTowards = ({ criteria }: StickerDefinition, evidence: readonly Evidence[]): number => {
  const { kind, eventId, contribution } = criteria;
  if (kind === 'event') return Number(evidence.some(({ show }) => show && show.id === eventId));
  if (kind === 'contribution')
    return evidence.filter((one) => one.contribution && one.contribution === contribution).length;
  // A kind without a rule in `counts` gives 0.
  return counts.get(kind)?.(evidence.flatMap(({ show }) => show ?? [])) ?? 0;
};
