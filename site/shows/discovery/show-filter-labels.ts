/** The names of the filters and of their chosen values. */

import type { AccessFeature } from '../../records/show-records.ts';
import { type PriceLimits, priceLimits, type ShowFilters } from './show-filters.ts';

/**
 * `as const` keeps the keys as literal types, from which `FilterKey` is made. Another title here
 * therefore does not compile until `filterChanges` and `popups` have an entry for it.
 */
export const filterTitles = {
  dates: 'Date range',
  scene: 'Scene',
  genres: 'Genres',
  venue: 'Venue',
  promoter: 'Promoter',
  neighborhood: 'Neighborhood',
  age: 'Ages',
  budget: 'Price range',
  access: 'Accessibility',
  saved: 'Saved',
} as const;

export type FilterKey = keyof typeof filterTitles;

/**
 * An empty age gives an empty label.
 */
export const ageLabel = (age: string): string => (age === 'all' ? 'All ages' : age && `Age ${age} eligible`);

export const accessLabels: Record<AccessFeature, string> = {
  entranceAccess: 'Step-free entrance',
  restroomAccess: 'Accessible restroom',
  seating: 'Seating available',
};

/**
 * If both flags were set, “Saved only” would win, as it does in the address and in the popup.
 */
export const savedLabel = ({ savedOnly, unsavedOnly }: ShowFilters): string =>
  savedOnly ? 'Saved only' : unsavedOnly ? 'Unsaved only' : '';

export const dollars = (amount: number | string): string => `$${Number(amount)}`;

/**
 * Equal bounds become one amount. 10 and 20 give “$10–$20”, 20 and 20 give “$20”, and no bounds
 * give an empty label.
 */
const rangeLabel = ({ min, max }: PriceLimits): string => {
  if (min === undefined) return max === undefined ? '' : `Up to ${dollars(max)}`;
  if (max === undefined) return `From ${dollars(min)}`;
  return min === max ? dollars(min) : `${dollars(min)}–${dollars(max)}`;
};

/**
 * Free is handled first, because its limits are 0 and 0 and would read “$0”.
 */
export const priceLabel = (filters: ShowFilters): string =>
  filters.budget === 'free' ? 'Free entry' : rangeLabel(priceLimits(filters));
