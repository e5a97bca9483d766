/** The choices of the updates feed with their labels, in the order in which they are offered. */
import type { FeedMode, FeedView } from '../../records/feed-records.ts';
import type { ContentType } from '../../records/post-records.ts';

/**
 * As a `Record` over the union, this table must have a label for every mode: adding a mode to the
 * type without a label here does not compile.
 */
export const feedModes: Record<FeedMode, string> = { scene: 'My Scene', following: 'Following', explore: 'Explore' };

export const feedPeriods: Record<FeedView['period'], string> = {
  day: 'Past day',
  week: 'Past week',
  month: 'Past month',
  year: 'Past year',
  all: 'All dates',
};

/**
 * Object keys that are not whole numbers keep the order in which they are written, so moving a
 * line here moves the choice wherever `keysOf` lists it.
 */
export const feedOrders: Record<FeedView['sort'], string> = {
  recent: 'New',
  popular: 'Most reactions',
  suggested: 'Suggested',
};

export const feedSources: Record<FeedView['type'], string> = {
  all: 'All sources',
  event: 'Shows',
  post: 'Posts',
  photo: 'Portfolio photos',
  artist: 'Artists',
  people: 'People',
  photographer: 'Photographers',
  vendor: 'Vendors',
  venue: 'Venues',
};

/**
 * The choices depend on the mode, and spreading `false` adds nothing. With `explore` and the scene
 * `Oslo` the result is `Oslo only` and `All locations`; with the mode `scene` only the local
 * choice remains.
 */
export const feedLocations = (mode: FeedMode, scene = ''): Partial<Record<FeedView['location'], string>> => ({
  local: `${scene} only`,
  ...(mode === 'following' && { followed_locations: 'All followed locations' }),
  ...(mode === 'explore' && { all_locations: 'All locations' }),
});

/**
 * Keys are the stored content types and values are only wording, so a label can change without
 * touching any record.
 */
export const contentKinds: Record<ContentType, string> = {
  shows: 'Show updates',
  music: 'Music / releases',
  media: 'Photos / video',
  opportunities: 'Opportunities',
  community: 'Community posts / pages',
  editorial: 'Editorial',
  commerce: 'Commerce',
};

/** The keys of one of these tables. */
export const keysOf = <Key extends string>(table: Partial<Record<Key, unknown>>): Key[] => Object.keys(table) as Key[];
