/** What each button and form of the shows page does to the filters. */
import { type Discovery, showsOf } from './discovery.ts';
import { keptFacets } from './show-filter-choices.ts';
import { priceBound, type ShowFilters } from './show-filters.ts';

/**
 * Holds only the fields that an action sets; a field left out is one that it does not touch.
 */
type Change = Partial<ShowFilters>;

/** What a button carries, as its page drew it. */
type Carried = Readonly<Record<string, string | undefined>>;

const noDates: Change = { when: '', from: '', to: '', month: '', day: '' };
const noPrice: Change = { budget: '', priceMin: '', priceMax: '' };
const noSaves: Change = { savedOnly: false, unsavedOnly: false };
/**
 * `more` raises the page by one; a button that spreads this goes back to the first.
 */
const firstBatch: Change = { page: 1 };

/** By the verb of a button, `data-action` without its "sd-". */
export const buttonChanges: Readonly<Record<string, (discovery: Discovery, carried: Carried) => Change>> = {
  'match-month': (_, { month = '' }) => ({ month, day: '', ...firstBatch }),
  // A day belongs to its month, so a change of month drops it.
  month: (_, { month = '' }) => ({ month, day: '' }),
  // The month is the first seven characters of the day: "2026-03-05" gives "2026-03".
  today: ({ today }) => ({ month: today.slice(0, 7), day: today }),
  day: (_, { day = '' }) => ({ day }),
  more: ({ filters }) => ({ page: filters.page + 1 }),
  view: (_, { view }) => ({ view: view as ShowFilters['view'] }),
  // Pressing the quick date that is already chosen switches it off.
  when: ({ filters }, { when }) => ({
    when: filters.when === when ? '' : (when as ShowFilters['when']),
    archive: false,
    ...firstBatch,
  }),
  // Entering or leaving the archive drops the chosen dates, as they were picked for the other
  // list.
  archive: ({ filters }) => ({ archive: !filters.archive, ...noDates, ...firstBatch }),
  'reset-dates': () => ({ archive: false, ...noDates, ...firstBatch }),
  'clear-search': () => ({ q: '', ...firstBatch }),
  // Resets what and where, but leaves the dates, the archive and the view as they are.
  clear: () => ({
    ...{ q: '', scene: '', genres: [], venue: [], promoter: [], neighborhood: [], age: '', access: [] },
    ...noPrice,
    ...noSaves,
    ...firstBatch,
  }),
  remove: ({ filters }, { key = '', value }) => ({ ...without(filters, key, value), ...firstBatch }),
};

/**
 * Takes one choice away. `saved` and `budget` are names for groups of fields and are handled
 * first. A list loses just the given value, so `genres` of punk and ska without punk keeps ska; a
 * plain text field is emptied.
 */
const without = (filters: ShowFilters, key: string, value: string | undefined): Change => {
  if (key === 'saved') return noSaves;
  if (key === 'budget') return noPrice;
  const chosen = filters[key as keyof ShowFilters];
  return { [key]: Array.isArray(chosen) ? chosen.filter((other) => other !== value) : '' };
};

export const wrongDates = 'The end date must be on or after the start date.';

/** By the key of a popup; the search form has the key `q`. */
export const formChanges: Readonly<Record<string, (data: FormData, discovery: Discovery) => Change>> = {
  q: (data) => ({ q: one(data, 'q') }),
  dates(data) {
    const [from, to] = [one(data, 'from'), one(data, 'to')];
    // Date inputs give year, month and day in that order, so comparing the text compares the
    // dates. The same day twice is allowed, and so is a range with one end open.
    if (from && to && from > to) throw new Error(wrongDates);
    return { from, to, when: 'range' };
  },
  scene(data, discovery) {
    const id = one(data, 'value');
    const { catalog, scenes, preferred } = discovery;
    // `all` means no scene at all, while an empty or unknown id falls back to the preferred one.
    const scene = id === 'all' ? undefined : (scenes.find((known) => known.id === id) ?? preferred);
    // The other facets are worked out against the shows of the new scene, not the one being left.
    // The id is stored as chosen, so an empty one goes on meaning the default.
    return { scene: id, ...keptFacets({ ...discovery, scene, shows: showsOf(catalog, scene) }) };
  },
  genres: (data) => ({ genres: all(data, 'genre') }),
  venue: (data) => ({ venue: all(data, 'value') }),
  promoter: (data) => ({ promoter: all(data, 'value') }),
  neighborhood: (data) => ({ neighborhood: all(data, 'value') }),
  age: (data) => ({ age: one(data, 'value') }),
  // An unticked checkbox is missing from the form data, so its mere presence means free.
  budget: (data) => ({
    budget: data.has('free') ? 'free' : '',
    priceMin: priceBound(one(data, 'priceMin')),
    priceMax: priceBound(one(data, 'priceMax')),
  }),
  access: (data) => ({ access: all(data, 'access') as ShowFilters['access'] }),
  saved: (data) => ({ savedOnly: one(data, 'value') === 'saved', unsavedOnly: one(data, 'value') === 'unsaved' }),
};

/**
 * With nothing ticked this is an empty list, which clears the facet.
 */
const all = (data: FormData, name: string): string[] => data.getAll(name).map(String);
/**
 * A missing field reads as an empty string, the same as one left blank.
 */
const one = (data: FormData, name: string): string => String(data.get(name) ?? '');
