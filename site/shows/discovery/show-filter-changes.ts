/** Applies the form of a filter popup to the filters. */

import { type Discovery, showsOf } from './discovery.ts';
import { keptFacets } from './show-filter-choices.ts';
import type { FilterKey } from './show-filter-labels.ts';
import { priceBound, type ShowFilters } from './show-filters.ts';

/**
 * Each entry returns just the filters that its popup sets, read by the field names the popup
 * draws. Nothing is merged here.
 */
export const filterChanges: Record<FilterKey, (data: FormData, discovery: Discovery) => Partial<ShowFilters>> = {
  dates(data) {
    const from = one(data, 'from');
    const to = one(data, 'to');
    // Date fields give YYYY-MM-DD, so comparing them as text compares the days. Equal days pass,
    // and so does a range with one open end.
    if (from && to && from > to) throw new Error('The end date must be on or after the start date.');
    return { from, to, when: 'range' };
  },
  scene(data, discovery) {
    const id = one(data, 'value');
    const { catalog, scenes, preferred } = discovery;
    // An empty or unknown id falls back to the preferred scene, while `all` leaves `scene`
    // undefined, which stands for no limit. The returned filter still holds the id as it was sent.
    const scene = id === 'all' ? undefined : (scenes.find((known) => known.id === id) ?? preferred);
    // `shows` has to be replaced together with `scene`, as `keptFacets` checks the chosen values
    // against both. With the old shows, venues of the scene just left would stay chosen.
    return { scene: id, ...keptFacets({ ...discovery, scene, shows: showsOf(catalog, scene) }) };
  },
  genres: (data) => ({ genres: all(data, 'genre') }),
  venue: (data) => ({ venue: all(data, 'value') }),
  promoter: (data) => ({ promoter: all(data, 'value') }),
  neighborhood: (data) => ({ neighborhood: all(data, 'value') }),
  age: (data) => ({ age: one(data, 'value') }),
  budget: (data) => ({
    budget: data.has('free') ? 'free' : '',
    priceMin: priceBound(one(data, 'priceMin')),
    priceMax: priceBound(one(data, 'priceMax')),
  }),
  access: (data) => ({ access: all(data, 'access') as ShowFilters['access'] }),
  saved: (data) => ({ savedOnly: one(data, 'value') === 'saved', unsavedOnly: one(data, 'value') === 'unsaved' }),
};

/**
 * With nothing ticked this is an empty list, which clears the filter.
 */
const all = (data: FormData, name: string): string[] => data.getAll(name).map(String);
const one = (data: FormData, name: string): string => String(data.get(name) ?? '');
