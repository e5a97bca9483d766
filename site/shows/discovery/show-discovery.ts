/** Finds the shows that match filters and a search, and sorts them. */
import { clockValue } from '../../kit/time/clock-display.ts';
import { dayInZone, now as presentInstant } from '../../kit/time/scene-clock.ts';
import { dayAfter, validDay, weekendFor } from '../../kit/time/show-days.ts';
import type { AccessFeature, CommunityEvent, Day, DiscoveryShow, PriceInfo } from '../../records/show-records.ts';
import { fold } from '../shared/fold-text.ts';
import { ageEligible, allAges } from '../shared/show-age.ts';
import { compareNames, showDisrupted, showMinutes } from '../shared/show-order.ts';
import { admissionPrice } from '../shared/show-price.ts';
import {
  borough,
  type PriceLimits,
  priceLimits,
  type ShowFacet,
  type ShowFilters,
  showFacetKeys,
} from './show-filters.ts';
import { foldName, showSearchIntent } from './show-search.ts';

/** A show with as many of the discovery facts as the server sent. */
export type FoundShow = CommunityEvent & Partial<DiscoveryShow>;

export interface Finding<Show> {
  now?: number;
  /** Used instead of the local day of each show. */
  today?: Day;
  saved?: ReadonlySet<string>;
  /** Sorts shows that will not take place last. */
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
  const { q, archive, when, from, to } = filters;
  const intent = showSearchIntent(q);
  const words = (intent.allAges || intent.upcoming ? intent.text : fold(q)).split(' ').filter(Boolean);
  const genres = new Set(filters.genres.map(foldName));
  const price = priceLimits(filters);

  const calendars = new Map<string | undefined, { today: Day; yesterday: Day; weekend: { start: Day; end: Day } }>();
  const calendarOf = (zone: string | undefined) => {
    const known = calendars.get(zone);
    if (known) return known;
    const day = today ?? dayInZone(now, zone);
    const made = { today: day, yesterday: dayAfter(day, -1), weekend: weekendFor(day) };
    calendars.set(zone, made);
    return made;
  };

  const isInTime: Test<Show> = ({ show, date, zone, isOff }) => {
    const calendar = calendarOf(zone);
    const isAhead = date >= calendar.today;
    const isStillOn = date === calendar.yesterday && isLive(show, now);
    if (archive === (isAhead || isStillOn)) return false;
    if ((intent.upcoming || intent.early) && (!isAhead || isOff)) return false;
    if (when === 'tonight') return date === calendar.today || isStillOn;
    if (when === 'weekend') return date >= calendar.weekend.start && date <= calendar.weekend.end;
    return when !== 'range' || (date >= from && (!to || date <= to));
  };

  const tests = [isInTime];
  const ask = (isAsked: unknown, fits: Test<Show>): void => {
    if (isAsked) tests.push(fits);
  };
  ask(words.length, (entry) => words.every((word) => wordsOf(entry).includes(word)));
  ask(intent.allAges, ({ show }) => allAges(show.age));
  ask(intent.early, ({ show }) => hasEarlyShowTime(show));
  ask(genres.size, ({ show }) => (show.genres ?? []).some((genre) => genres.has(foldName(genre))));
  for (const facet of showFacetKeys)
    ask(filters[facet].length, ({ show }) =>
      showFacetOptions(show, facet).some((option) => filters[facet].includes(option)),
    );
  ask(filters.age, ({ show }) => ageEligible(show.age, filters.age));
  ask(filters.savedOnly, ({ show }) => saved.has(show.id));
  ask(filters.unsavedOnly, ({ show }) => !saved.has(show.id));
  if (filters.budget === 'free') ask(true, ({ show }) => priceOf(show).type === 'free');
  else ask((price.min ?? price.max) !== undefined, ({ show }) => isWithin(price, priceOf(show)));
  for (const feature of filters.access) ask(true, ({ show }) => discoveryAccess(show, feature));

  return inOrder(shows, filters, today ?? dayInZone(now), prioritizeActive)
    .filter((entry) => tests.every((fits) => fits(entry)))
    .map(({ show }) => show);
};

/* ---- Lists that are searched at every key ---- */

/** The searchable data of a show. It is prepared once: reading thousands of records at every key would be slow. */
interface Entry<Show> {
  show: Show;
  date: Day;
  zone: string | undefined;
  minutes: number;
  /** The show will not take place on its date. */
  isOff: boolean;
  /** The text to search in; created for the first search. */
  words?: string;
}

type Test<Show> = (entry: Entry<Show>) => boolean;

const entries = new WeakMap<FoundShow, Entry<FoundShow>>();

const entryOf = (show: FoundShow): Entry<FoundShow> => {
  const known = entries.get(show);
  if (known) return known;
  const { date, timeZone: zone } = show;
  const made = { show, date, zone, minutes: showMinutes(show), isOff: showDisrupted(show) };
  entries.set(show, made);
  return made;
};

const searchedText = ({ searchText, title, subtitle, venue, aliases = [], genres = [] }: FoundShow): string =>
  searchText || [title, subtitle, venue, ...aliases, ...genres].join(' ');

const wordsOf = (entry: Entry<FoundShow>): string => {
  entry.words ??= fold(searchedText(entry.show));
  return entry.words;
};

/** Prepares the search texts in advance, so that the first key of a search is not slow. */
export const prepareSearch = (shows: readonly FoundShow[]): void => {
  for (const show of shows) wordsOf(entryOf(show));
};

const orders = new WeakMap<readonly FoundShow[], Map<string, Entry<FoundShow>[]>>();

/**
 * The shows of a scene in display order, up to a day or from it on. Two more days are included, for other time zones
 * and shows that last past midnight.
 */
const inOrder = <Show extends FoundShow>(
  shows: readonly Show[],
  { scene, archive }: ShowFilters,
  day: Day,
  offLast: boolean,
): Entry<Show>[] => {
  const known = orders.get(shows) ?? new Map<string, Entry<FoundShow>[]>();
  orders.set(shows, known);
  const key = `${day} ${archive} ${offLast} ${scene}`;
  const [first, last] = archive ? ['', dayAfter(day, 2)] : [dayAfter(day, -2), '~'];
  const order =
    known.get(key) ??
    shows
      .filter(({ date }) => date >= first && date <= last && validDay(date))
      .filter(({ sceneId }) => !scene || scene === 'all' || sceneId === scene)
      .map(entryOf)
      .sort(
        (one, other) =>
          (offLast ? Number(one.isOff) - Number(other.isOff) : 0) ||
          (archive ? -1 : 1) * compareText(one.date, other.date) ||
          one.minutes - other.minutes ||
          compareNames(one.show.title, other.show.title) ||
          compareNames(one.show.id, other.show.id),
      );
  known.set(key, order);
  return order as Entry<Show>[];
};

const compareText = (one: string, other: string): number => Number(one > other) - Number(one < other);

/* ---- Times ---- */

/** Whether doors or show are at 7 PM or earlier. A time with other text around it does not count. */
export const hasEarlyShowTime = ({ doorsTime, doors, showTime, time }: FoundShow): boolean => {
  const opening = clockValue(doorsTime || doors || showTime || time || '');
  return opening !== '' && opening <= '19:00';
};

/* ---- The values that filters compare ---- */

export const discoveryAccess = (show: FoundShow, feature: AccessFeature): boolean => {
  const fact = show.accessFacts?.[feature];
  return fact?.state === 'yes' && Boolean(fact.confirmed && fact.source);
};

/** The values of a show for the venue, promoter and borough filters. */
export const showFacetOptions = (show: FoundShow, facet: ShowFacet): string[] => {
  const options = {
    venue: () => [show.venueId || show.venue],
    promoter: () => show.organizers?.map(({ id }) => id),
    neighborhood: () => [...(show.boroughs ?? []), show.neighborhood].map((name) => name && borough(name)),
  };
  return (options[facet]() ?? []).filter((option): option is string => Boolean(option));
};

const priceOf = (show: FoundShow): PriceInfo => show.priceInfo ?? admissionPrice(show);

/** An open or unknown price matches no limit, and a price range must be completely within the limits. */
const isWithin = ({ min, max }: PriceLimits, { type, min: lowest, cap, currency }: PriceInfo): boolean => {
  const from = lowest ?? (type === 'fixed' || type === 'free' ? cap : null);
  return (
    currency === 'USD' &&
    (min === undefined || (from !== null && from >= min)) &&
    (max === undefined || (cap !== null && cap <= max))
  );
};
