/** The filters of the members' shows page. They are stored in its address only. */
import { queryOf, withQuery } from '../../kit/return-links.ts';
import { validDay } from '../../kit/time/show-days.ts';
import type { AccessFeature, Day } from '../../records/show-records.ts';
import { accessFeatures } from '../shared/access-features.ts';

/**
 * The lists are values as well as types: `oneOf` checks an address against the same words that the
 * types allow.
 */
const showViews = ['list', 'flyers', 'calendar', 'timeline', 'poster wall'] as const;
export const showFacetKeys = ['venue', 'promoter', 'neighborhood'] as const;

const budgets = ['free', '10', '20', '30', '50'] as const;
const moments = ['tonight', 'weekend', 'range'] as const;

export type ShowFacet = (typeof showFacetKeys)[number];

export interface ShowFilters extends Record<ShowFacet, string[]> {
  /** How many batches of results are shown. */
  page: number;
  q: string;
  /** Empty for the member's own scene, `all` for every public one. */
  scene: string;
  genres: string[];
  /** Empty for any show, `all` for shows that let everyone in, otherwise an age. */
  age: string;
  /**
   * Either `free` or a highest price in dollars, which `priceLimits` uses if no maximum was typed.
   */
  budget: '' | (typeof budgets)[number];
  /** Dollars, as `priceBound` writes them. */
  priceMin: string;
  priceMax: string;
  access: AccessFeature[];
  /**
   * This flag and the next share the key `saved` in the address, 1 for the first and 0 for the
   * second, so reading an address cannot set both.
   */
  savedOnly: boolean;
  unsavedOnly: boolean;
  when: '' | (typeof moments)[number];
  from: Day;
  to: Day;
  archive: boolean;
  view: (typeof showViews)[number];
  /** "YYYY-MM" */
  month: string;
  day: Day;
}

/** A borough's common name, and its name on the scene's borough map. */
const boroughAlias = { short: 'downtown', full: 'Downtown Morvane' };

/**
 * “ downtown ” becomes “Downtown Morvane”. Other names come back unchanged, including their
 * spaces.
 */
export const borough = (name: string): string =>
  name.trim().toLowerCase() === boroughAlias.short ? boroughAlias.full : name;

/** Reads the filters from an address. Invalid values get their defaults. */
export const readShowFilters = (hash = ''): ShowFilters => {
  const query = queryOf(hash);
  const text = (key: string, limit: number): string => (query.get(key) ?? '').slice(0, limit);
  // The patterns passed in are anchored at both ends, so a value fits as a whole or becomes empty.
  // The age “180” gives an empty text, not “18”.
  const fitting = (key: string, pattern: RegExp): string => pattern.exec(query.get(key) ?? '')?.[0] ?? '';
  const oneOf = <Choice extends string>(key: string, choices: readonly Choice[]): Choice | '' =>
    choices.find((choice) => choice === query.get(key)) ?? '';
  // Duplicates are removed after `read`, so “Downtown” and “Downtown Morvane” end as one borough.
  // Each value is cut to 100 characters and empty ones are dropped.
  const list = (key: string, read = (value: string) => value): string[] => [
    ...new Set(
      query
        .getAll(key)
        .map((value) => read(value.slice(0, 100)))
        .filter(Boolean),
    ),
  ];
  const day = (key: string): Day => {
    const value = query.get(key) ?? '';
    return validDay(value) ? value : '';
  };
  // The page is a whole number from 1 to 1000: a missing one or “abc” gives 1, “2.7” gives 2 and
  // “5000” gives 1000.
  return {
    page: Math.min(1000, Math.max(1, Math.floor(Number(query.get('page'))) || 1)),
    q: text('q', 200),
    scene: text('scene', 100),
    genres: list('genre'),
    venue: list('venue'),
    promoter: list('promoter'),
    neighborhood: list('neighborhood', borough),
    age: fitting('age', /^(?:all|\d{1,2})$/),
    budget: oneOf('budget', budgets),
    priceMin: priceBound(query.get('priceMin')),
    priceMax: priceBound(query.get('priceMax')),
    access: list('access').filter((value): value is AccessFeature => accessFeatures.some((known) => known === value)),
    savedOnly: query.get('saved') === '1',
    unsavedOnly: query.get('saved') === '0',
    when: oneOf('when', moments),
    from: day('from'),
    to: day('to'),
    archive: query.get('archive') === '1',
    view: oneOf('view', showViews) || 'list',
    month: fitting('month', /^\d{4}-(?:0[1-9]|1[0-2])$/),
    day: day('day'),
  };
};

/**
 * The counterpart of `readShowFilters`: keys and special values must match on both sides, or a
 * filter is lost when the address is read again.
 */
export const showFilterHash = (filters: ShowFilters): string => {
  const { page, genres, access, venue, promoter, neighborhood, savedOnly, unsavedOnly, archive, view } = filters;
  const { q, scene, age, budget, priceMin, priceMax, when, from, to, month, day } = filters;
  // Defaults become empty texts, which are left out below. Page 1, the list view and unset flags
  // therefore do not appear in the address.
  const single = {
    page: page > 1 ? String(page) : '',
    q,
    scene,
    age,
    budget,
    priceMin,
    priceMax,
    when,
    from,
    to,
    view: view === 'list' ? '' : view,
    month,
    day,
    saved: savedOnly ? '1' : unsavedOnly ? '0' : '',
    archive: archive ? '1' : '',
  };
  const query = new URLSearchParams(Object.entries(single).filter(([, value]) => value));
  // Lists repeat their key once per value, as `getAll` reads them. The key for genres is `genre`.
  for (const [key, values] of Object.entries({ genre: genres, access, venue, promoter, neighborhood }))
    for (const value of values) query.append(key, value);
  return withQuery('#/shows', query);
};

/** A dollar amount in its shortest form: 010 is 10 and 5.50 is 5.5. */
export const priceBound = (text: string | null | undefined): string =>
  /^\d{1,6}(?:\.\d{1,2})?$/.test(text ?? '') ? String(Number(text)) : '';

/**
 * A missing bound means no limit on that side, while 0 as `max` is a real limit.
 */
export interface PriceLimits {
  min?: number;
  max?: number;
}

export const priceLimits = ({ budget, priceMin, priceMax }: ShowFilters): PriceLimits => {
  if (budget === 'free') return { min: 0, max: 0 };
  // No minimum and a minimum of 0 both become 0, which is left out of the result, as it limits
  // nothing.
  const min = Number(priceBound(priceMin));
  // A typed maximum wins over the budget: with budget 20, a maximum of 35 gives 35, and an empty
  // one gives 20. It stays text until the check below, since “0” counts as set where the number 0
  // would be dropped.
  const max = priceBound(priceMax) || priceBound(budget);
  return { ...(min && { min }), ...(max && { max: Number(max) }) };
};
