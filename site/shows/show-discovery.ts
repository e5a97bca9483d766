/** Finding shows: which ones fit a set of filters and a search, and in what order they stand. */
import { clockValue } from '../kit/clock-display.ts';
import { dayInZone, now as presentInstant } from '../kit/scene-clock.ts';
import { ageEligible, allAges } from './show-age.ts';
import { dayAfter, validDay, weekendFor } from './show-days.ts';
import { borough, priceLimits, type ShowFacet, type ShowFilters, showFacetKeys } from './show-filters.ts';
import { showDisrupted, showMinutes } from './show-order.ts';
import { admissionPrice } from './show-price.ts';
import type { AccessFeature, CommunityEvent, Day, DiscoveryShow } from './show-records.ts';

/** A show with as many of the discovery facts as the server sent. */
export type FoundShow = CommunityEvent & Partial<DiscoveryShow>;

export interface Finding<Show> {
  now?: number;
  /** Takes the place of every show's own local day. */
  today?: Day;
  saved?: ReadonlySet<string>;
  /** Shows that will not happen stand last. */
  prioritizeActive?: boolean;
  isLive?(show: Show, now: number): boolean;
}

export const filterDiscoveryShows = <Show extends FoundShow>(
  shows: readonly Show[],
  filters: ShowFilters,
  {
    now = presentInstant(),
    today,
    saved = new Set(),
    prioritizeActive = false,
    isLive = () => false,
  }: Finding<Show> = {},
): Show[] => {
  const intent = showSearchIntent(filters.q);
  const words = (intent.allAges || intent.upcoming ? intent.text : fold(filters.q)).split(' ').filter(Boolean);
  const genres = new Set(filters.genres.map(foldName));
  const facets = showFacetKeys.filter((facet) => filters[facet].length);
  const matchesPrice = priceTest(filters);

  const calendars = new Map<string, { today: Day; yesterday: Day; weekend: { start: Day; end: Day } }>();
  const calendarOf = (zone = '') => {
    const known = calendars.get(zone);
    if (known) return known;
    const day = today ?? dayInZone(now, zone);
    const made = { today: day, yesterday: dayAfter(day, -1), weekend: weekendFor(day) };
    calendars.set(zone, made);
    return made;
  };

  const fits = ({ show, text, isOff }: Entry<Show>): boolean => {
    const { date } = show;
    if (filters.scene && filters.scene !== 'all' && show.sceneId !== filters.scene) return false;
    const calendar = calendarOf(show.timeZone);
    const stillOn = date === calendar.yesterday && isLive(show, now);
    const ahead = date >= calendar.today;
    if (filters.archive === (ahead || stillOn)) return false;
    if (!words.every((word) => text.includes(word))) return false;
    if ((intent.upcoming || intent.early) && (!ahead || isOff)) return false;
    if (intent.allAges && !allAges(show.age)) return false;
    if (intent.early && !hasEarlyShowTime(show)) return false;
    if (filters.when === 'tonight' && date !== calendar.today && !stillOn) return false;
    if (filters.when === 'weekend' && (date < calendar.weekend.start || date > calendar.weekend.end)) return false;
    if (filters.when === 'range' && (date < filters.from || (filters.to && date > filters.to))) return false;
    if (genres.size && !show.genres?.some((genre) => genres.has(foldName(genre)))) return false;
    if (!facets.every((facet) => showFacetOptions(show, facet).some((option) => filters[facet].includes(option))))
      return false;
    if (!ageEligible(show.age, filters.age)) return false;
    if ((filters.savedOnly && !saved.has(show.id)) || (filters.unsavedOnly && saved.has(show.id))) return false;
    return matchesPrice(show) && filters.access.every((feature) => discoveryAccess(show, feature));
  };

  return entriesInOrder(shows, filters.archive, prioritizeActive)
    .filter(fits)
    .map(({ show }) => show);
};

/* ---- Lists that are searched at every key ---- */

interface Entry<Show> {
  show: Show;
  /** What a search looks in, folded. */
  text: string;
  minutes: number;
  /** It will not happen on its date. */
  isOff: boolean;
}

interface ShowList {
  entries: Entry<FoundShow>[];
  inOrder: Record<string, Entry<FoundShow>[]>;
}

/** Reading and ordering thousands of shows at every key would be felt, so it is done once for a list. */
const lists = new WeakMap<readonly FoundShow[], ShowList>();

const listed = (shows: readonly FoundShow[]): ShowList => {
  const known = lists.get(shows);
  if (known) return known;
  const entries = shows
    .filter(({ date }) => validDay(date))
    .map((show) => ({ show, text: searchedText(show), minutes: showMinutes(show), isOff: showDisrupted(show) }));
  const made = { entries, inOrder: {} };
  lists.set(shows, made);
  return made;
};

const entriesInOrder = <Show extends FoundShow>(
  shows: readonly Show[],
  latestFirst: boolean,
  offLast: boolean,
): Entry<Show>[] => {
  const { entries, inOrder } = listed(shows);
  const direction = latestFirst ? -1 : 1;
  inOrder[`${latestFirst} ${offLast}`] ??= entries.toSorted(
    (one, other) =>
      (offLast ? Number(one.isOff) - Number(other.isOff) : 0) ||
      direction * compareText(one.show.date, other.show.date) ||
      one.minutes - other.minutes ||
      alphabet.compare(one.show.title, other.show.title) ||
      alphabet.compare(one.show.id, other.show.id),
  );
  return inOrder[`${latestFirst} ${offLast}`] as Entry<Show>[];
};

const alphabet = new Intl.Collator();
const compareText = (one: string, other: string): number => Number(one > other) - Number(one < other);

/* ---- Words ---- */

/** Text as it is compared in a search: no accents, no capitals, one blank between words. */
export const fold = (value: unknown): string =>
  String(value ?? '')
    .normalize('NFKD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase()
    .replace(/[^\p{L}\p{M}\p{N}]+/gu, ' ')
    .trim();

const names = new Map<string, string>();

/** For the few names that thousands of shows share. */
export const foldName = (name: string): string => {
  const known = names.get(name) ?? fold(name);
  names.set(name, known);
  return known;
};

const searchedText = ({ searchText, title, subtitle, venue, aliases = [], genres = [] }: FoundShow): string =>
  fold(searchText || [title, subtitle, venue, ...aliases, ...genres].join(' '));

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

/* ---- Times ---- */

/** Whether people are let in by seven; a time with any words around it does not say so. */
export const hasEarlyShowTime = ({ doorsTime, doors, showTime, time }: FoundShow): boolean => {
  const opening = clockValue(doorsTime || doors || showTime || time || '');
  return opening !== '' && opening <= '19:00';
};

/* ---- What a show answers to ---- */

export const discoveryAccess = (show: FoundShow, feature: AccessFeature): boolean => {
  const fact = show.accessFacts?.[feature];
  return fact?.state === 'yes' && Boolean(fact.confirmed && fact.source);
};

/** The values by which a show is found in the lists of venues, promoters and boroughs. */
export const showFacetOptions = (show: FoundShow, facet: ShowFacet): string[] => {
  const options = {
    venue: () => [show.venueId || show.venue],
    promoter: () => show.organizers?.map(({ id }) => id),
    neighborhood: () => [...(show.boroughs ?? []), show.neighborhood].map((name) => name && borough(name)),
  };
  return (options[facet]() ?? []).filter((option): option is string => Boolean(option));
};

/** A price that is open or unknown fits no bound, and a range must lie within. */
const priceTest = (filters: ShowFilters): ((show: FoundShow) => boolean) => {
  const { min, max } = priceLimits(filters);
  if (min === undefined && max === undefined) return () => true;
  return (show) => {
    const price = show.priceInfo ?? admissionPrice(show);
    if (filters.budget === 'free') return price.type === 'free';
    const lowest = price.min ?? (price.type === 'fixed' || price.type === 'free' ? price.cap : null);
    return (
      price.currency === 'USD' &&
      (min === undefined || (lowest !== null && lowest >= min)) &&
      (max === undefined || (price.cap !== null && price.cap <= max))
    );
  };
};
