/** Reads and writes a search in its address. */
import { queryOf } from '../../kit/return-links.ts';
import { sceneSearchMode } from '../shared/scene-search.ts';

export interface SearchValues {
  q: string;
  kind: string;
  tag: string;
  sort: string;
  scope: string;
  offset?: string;
  includeGhost?: string;
  photoVenue?: string;
  photographer?: string;
}

export const defaultOrder = (kind: string): string => (kind === 'artist' ? 'soon' : 'relevance');

export const ordersOf = (kind: string): Record<string, string> => ({
  relevance: 'Match relevance',
  ...(kind === 'artist' && { soon: 'Bands playing soon' }),
  ...(kind === 'event' && { date: 'Show date / soonest' }),
  new: 'Original publication / newest',
  popular: 'Most reactions / optional',
});

export const searchValues = (hash: string): SearchValues => {
  const query = queryOf(hash);
  const kind = sceneSearchMode(hash);
  const given = ['offset', 'includeGhost', 'photoVenue', 'photographer'].filter((name) => query.get(name));
  return {
    q: query.get('q') ?? '',
    kind,
    tag: query.get('tag') ?? '',
    sort: query.get('sort') || defaultOrder(kind),
    scope: query.get('scope') || 'local',
    ...Object.fromEntries(given.map((name) => [name, query.get(name)])),
  };
};

/** The address of a search, without empty values. It keeps the way back to the directory. */
export const searchAddress = (values: Partial<SearchValues>, from: string): string => {
  const all = Object.entries({ ...values, sceneReturn: queryOf(from).get('sceneReturn') ?? '' });
  return `#/search?${new URLSearchParams(all.filter(([, value]) => value))}`;
};

/** The address of the same search with a change, starting at its first page. */
export const changedSearch = (hash: string, change: Partial<SearchValues>): string =>
  searchAddress({ ...searchValues(hash), offset: '', ...change }, hash);
