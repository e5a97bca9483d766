/** The filters of the shows page: a row of buttons, each with a popup that is drawn when it opens. */
import { html, type Markup } from '../../kit/markup.ts';
import { type Discovery, facetName } from './discovery.ts';
import { ageLabel, type FilterKey, filterTitles, priceLabel, savedLabel } from './show-filter-labels.ts';
import type { ShowFacet } from './show-filters.ts';
import { foldName } from './show-search.ts';
import './community-show-filters.css';

const rail = ['scene', 'genres', 'venue', 'promoter', 'neighborhood', 'age', 'budget', 'access', 'saved'] as const;

export const renderShowFilters = (discovery: Discovery): Markup =>
  html`<div class="show-filters" role="group" aria-label="Show filters">${rail.map((key) => filterTrigger(key, discovery))}</div>`;

export const filterTrigger = (key: FilterKey, discovery: Discovery): Markup => {
  const value = shown[key](discovery);
  return html`<button type="button" class="pill" data-sd-open="${key}" aria-haspopup="dialog" aria-controls="show-filter-${key}"${isInUse(key, discovery) && html` data-filter-active`}>${filterTitles[key]}${value && html` <span>${value}</span>`}</button>
    <dialog class="page-dialog show-filter" id="show-filter-${key}" aria-labelledby="show-filter-title-${key}"></dialog>`;
};

const several = (chosen: readonly string[], nameOf = (value: string) => value): string =>
  chosen.length > 1 ? `${chosen.length} selected` : chosen.map(nameOf).join('');

const chosenFacet =
  (key: ShowFacet) =>
  ({ catalog, filters }: Discovery): string =>
    several(filters[key], (value) => facetName(catalog, key, value));

/** The text of each button for its chosen values. */
const shown: Record<FilterKey, (discovery: Discovery) => string> = {
  scene: ({ scene }) => scene?.name ?? 'All public scenes',
  genres: ({ catalog, filters }) =>
    several(filters.genres, (name) => catalog.genres.find((known) => foldName(known) === foldName(name)) ?? name),
  venue: chosenFacet('venue'),
  promoter: chosenFacet('promoter'),
  neighborhood: chosenFacet('neighborhood'),
  age: ({ filters }) => ageLabel(filters.age),
  budget: ({ filters }) => priceLabel(filters),
  access: ({ filters: { access } }) => (access.length ? `${access.length} selected` : ''),
  saved: ({ filters }) => savedLabel(filters),
  dates: () => '',
};

/** The scene is always shown, and chosen dates have a line of their own, so neither counts as a filter in use. */
const isInUse = (key: FilterKey, discovery: Discovery): boolean => {
  if (key === 'scene') return discovery.filters.scene !== '';
  return key === 'dates' ? discovery.filters.when === 'range' : shown[key](discovery) !== '';
};
