/** The choices in the filters of the shows page, each with the number of shows it would leave. */

import type { DiscoveryShow } from '../../records/show-records.ts';
import { accessFeatures } from '../shared/access-features.ts';
import { ageEligible, minimumAge } from '../shared/show-age.ts';
import type { Discovery } from './discovery.ts';
import { discoveryAccess, filterDiscoveryShows, showFacetOptions } from './show-discovery.ts';
import { accessLabels, ageLabel } from './show-filter-labels.ts';
import type { ShowFacet, ShowFilters } from './show-filters.ts';
import { foldName } from './show-search.ts';

export interface FilterOption {
  value: string;
  name: string;
  /** Found by the search, but not shown. */
  aliases?: readonly string[];
  count?: number;
  /** The number of past shows, for the borough map. It is shown instead of `count`. */
  historicalCount?: number;
}

/**
 * Numbers inside names compare by value, so “Room 9” comes before “Room 10”. Case and accents make
 * no difference.
 */
const byName = new Intl.Collator('en', { sensitivity: 'base', numeric: true });
/**
 * The highest past count comes first and ties go by name. Options without a past count all weigh
 * 0, so lists without a borough map are purely alphabetical.
 */
const sorted = (options: Iterable<FilterOption>): FilterOption[] =>
  [...options].sort(
    (one, other) => (other.historicalCount ?? 0) - (one.historicalCount ?? 0) || byName.compare(one.name, other.name),
  );

/* ---- Counting ---- */

/** The shows that match all filters except the one whose choices are counted. */
const left = ({ catalog, filters, scene, state, now }: Discovery, open: Partial<ShowFilters>): DiscoveryShow[] =>
  filterDiscoveryShows(
    catalog.events,
    { ...filters, ...open, scene: scene?.id ?? 'all' },
    { now, saved: state.saved, prioritizeActive: !filters.archive },
  );

/** Gives each option the number of shows that have its value. */
const counted = (
  options: readonly FilterOption[],
  shows: readonly DiscoveryShow[],
  valuesOf: (show: DiscoveryShow) => readonly string[],
  keyOf = (value: string) => value,
): FilterOption[] => {
  // The `Set` makes a show count once per key, even if two of its values have the same key. A show
  // with two spellings that fold alike adds 1, not 2.
  const counts = new Map<string, number>();
  for (const show of shows)
    for (const key of new Set(valuesOf(show).map(keyOf))) counts.set(key, (counts.get(key) ?? 0) + 1);
  // An option that no remaining show has gets 0 instead of being dropped, so the popup can still
  // draw it and mark it as idle.
  return options.map((option) => ({ ...option, count: counts.get(keyOf(option.value)) ?? 0 }));
};

/* ---- Names ---- */

export const genreChoices = (discovery: Discovery): FilterOption[] => {
  const { catalog, shows, filters } = discovery;
  // Keyed by folded name, so spellings that fold alike make one option. The first spelling wins:
  // the catalog's, then a show's, then the one in the filters. Chosen genres are included so that
  // one without shows can still be unticked.
  const genres = new Map<string, string>();
  for (const name of [...catalog.genres, ...shows.flatMap((show) => show.genres), ...filters.genres])
    if (!genres.has(foldName(name))) genres.set(foldName(name), name);
  const options = [...genres.values()].map((name) => ({ value: name, name }));
  // The genre filter is emptied for counting. Otherwise the genres already chosen would limit the
  // shows, and the numbers beside the others would be too low.
  return counted(sorted(options), left(discovery, { genres: [] }), ({ genres }) => genres, foldName);
};

/** The borough map, if it is a map of the chosen scene. */
export const boroughMap = ({ catalog, scene }: Pick<Discovery, 'catalog' | 'scene'>) =>
  !scene || scene.id === catalog.boroughs?.sceneId ? catalog.boroughs : undefined;

/**
 * Builds the choices of a facet by value, without counts or order; `facetChoices` adds those.
 * `keptFacets` uses the keys alone to see what a scene offers.
 */
const facetOptions: Record<ShowFacet, (discovery: Discovery) => Map<string, FilterOption>> = {
  venue({ catalog, scene, shows }) {
    const options = optionsOf(inScene(catalog.venues, scene));
    for (const show of shows) {
      // A show's own venue name and aliases replace the entry from the catalog with the same
      // value. Shows without a venue value or name add nothing.
      const [value] = showFacetOptions(show, 'venue');
      if (value && show.venue) options.set(value, { value, name: show.venue, aliases: show.venueAliases });
    }
    return options;
  },
  promoter({ catalog, scene, shows }) {
    const options = optionsOf(inScene(catalog.promoters, scene));
    for (const { organizers } of shows) for (const { id, name } of organizers) options.set(id, { value: id, name });
    return options;
  },
  neighborhood(discovery) {
    // The names on the map come first, each with its past count, or 0 if it has none. Without a
    // map the list starts empty.
    const map = boroughMap(discovery);
    const options = new Map<string, FilterOption>(
      map?.names.map((name) => [name, { value: name, name, historicalCount: map.counts[name] ?? 0 }]),
    );
    // Shows in the map's scene add no names, since the map already lists the choices there. Shows
    // elsewhere add theirs without a past count, so these sort among the zeros by name.
    for (const show of discovery.shows)
      if (show.sceneId !== map?.sceneId)
        for (const name of showFacetOptions(show, 'neighborhood'))
          if (!options.has(name)) options.set(name, { value: name, name });
    return options;
  },
};

/**
 * Without a scene the whole list stays.
 */
const inScene = <Entry extends { sceneId: string }>(list: readonly Entry[], scene: Discovery['scene']): Entry[] =>
  list.filter(({ sceneId }) => !scene || sceneId === scene.id);

const optionsOf = (list: readonly { id: string; name: string; aliases?: readonly string[] }[]) =>
  new Map<string, FilterOption>(list.map(({ id, name, aliases = [] }) => [id, { value: id, name, aliases }]));

/**
 * Options are collected first, then missing chosen values are added, and only then is everything
 * sorted and counted. A value added after that would have neither a place nor a number.
 */
export const facetChoices = (discovery: Discovery, facet: ShowFacet): FilterOption[] => {
  const options = facetOptions[facet](discovery);
  // Add chosen values that no longer exist, so that they can be unticked. The borough map has all names.
  if (facet !== 'neighborhood' || !boroughMap(discovery))
    for (const value of discovery.filters[facet]) if (!options.has(value)) options.set(value, { value, name: value });
  // Only this facet is emptied; the other filters still apply. With venue A chosen, venue B
  // therefore shows how many shows it has itself, not 0.
  return counted(sorted(options.values()), left(discovery, { [facet]: [] }), (show) => showFacetOptions(show, facet));
};

/** The chosen venues, promoters and boroughs that also exist in the new scene. */
export const keptFacets = (discovery: Discovery): Pick<ShowFilters, ShowFacet> => {
  // A value stays if it is an option or if a show has it. The second check matters in the map's
  // scene: a show's neighborhood that is not on the map is missing from the options there, but can
  // still be a valid choice.
  const kept = (facet: ShowFacet) => {
    const played = discovery.shows.flatMap((show) => showFacetOptions(show, facet));
    const offered = new Set([...facetOptions[facet](discovery).keys(), ...played]);
    return discovery.filters[facet].filter((value) => offered.has(value));
  };
  return { venue: kept('venue'), promoter: kept('promoter'), neighborhood: kept('neighborhood') };
};

/* ---- Ages, access, saves ---- */

export const ageChoices = (discovery: Discovery): FilterOption[] => {
  const { shows, filters } = discovery;
  // 18 and 21 are offered even if no show asks for them. The age in the filters is added so that
  // the radio of the present choice exists.
  const listed = new Set(['18', '21', ...shows.map(({ age }) => minimumAge(age)), filters.age]);
  // The empty age becomes 0 and `all` becomes NaN, so both drop out here and are put first by hand
  // below. Shows from 16 with the filter `all` give 16, 18, 21.
  const ages = [...listed].filter((age) => Number(age) > 0).sort((one, other) => Number(one) - Number(other));
  // Each age is tested on its own, as one show can admit several of them. The counts overlap and
  // do not add up to the total.
  const counting = left(discovery, { age: '' });
  return [
    { value: '', name: 'Any age' },
    { value: 'all', name: 'All ages only' },
    ...ages.map((age) => ({ value: age, name: ageLabel(age) })),
  ].map((option) => ({ ...option, count: counting.filter(({ age }) => ageEligible(age, option.value)).length }));
};

/**
 * The number beside a feature is for that feature alone. Ticking two can leave fewer shows than
 * either number says, as a match needs both.
 */
export const accessChoices = (discovery: Discovery): FilterOption[] =>
  counted(
    accessFeatures.map((feature) => ({ value: feature, name: accessLabels[feature] })),
    left(discovery, { access: [] }),
    (show) => accessFeatures.filter((feature) => discoveryAccess(show, feature)),
  );

export const savedChoices = (discovery: Discovery): FilterOption[] => {
  // Both flags are lowered so that saved and unsaved shows are all in the list. The unsaved count
  // is what remains: 12 shows with 5 saved leave 7.
  const all = left(discovery, { savedOnly: false, unsavedOnly: false });
  const saved = all.filter(({ id }) => discovery.state.saved.has(id)).length;
  return [
    { value: '', name: 'All shows', count: all.length },
    { value: 'saved', name: 'Saved only', count: saved },
    { value: 'unsaved', name: 'Unsaved only', count: all.length - saved },
  ];
};
