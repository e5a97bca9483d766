/** The page of a search: its form, the active filters, and the results. */
import { select } from '../../kit/forms/form-controls.ts';
import { html, isEmpty, type Markup, nothing } from '../../kit/markup.ts';
import type { State } from '../../kit/room.ts';
import { isAdministrator } from '../../kit/session.ts';
import { empty } from '../../kit/small-markup.ts';
import type { SearchPage } from '../../records/search-records.ts';
import { searchCard } from '../shared/search-card.ts';
import { sceneSearchShortcuts } from '../shared/search-shortcuts.ts';
import { recentSearches } from './search-history.ts';
import {
  changedSearch,
  defaultOrder,
  ordersOf,
  type SearchValues,
  searchAddress,
  searchValues,
} from './search-values.ts';

/**
 * Names the kind in its filter chip. `all` has no entry, so a search of every kind gets no "Type"
 * chip.
 */
const kindLabels = new Map(
  Object.entries({
    event: 'Shows',
    artist: 'Bands',
    venue: 'Venues',
    people: 'People',
    photographer: 'Photographers',
    vendor: 'Vendors',
    photo: 'Photos',
    post: 'Posts',
    promoter: 'Promoters',
    partner: 'Organizations',
  }),
);

/**
 * These attributes belong to the search input. `aria-controls` must match the id of the
 * suggestions box in the form below.
 */
const suggesting = html`autocomplete="off" role="combobox" aria-expanded="false" aria-haspopup="dialog" aria-controls="search-suggestions"`;

/**
 * Builds the page from the address and the answer alone. The form, the chips and the pager all
 * start from the same `hash`, so each link keeps the parts of the search it does not change.
 */
export const searchPage = (state: State, hash: string, found: SearchPage): Markup => {
  // `nextOffset` is null on the last page, and the "Next results" link is then left out.
  const { items, total, nextOffset } = found;
  const values = searchValues(hash);
  // Kept in a variable because it is used twice: it is drawn, and "Nothing found" appears only if
  // there are neither results nor shortcuts.
  const shortcuts = sceneSearchShortcuts(values.q, state.session);
  // With no values given, only the way back to the directory is carried over from the current
  // address.
  const reset = html`<a class="pill" href="${searchAddress({}, hash)}">Reset search</a>`;
  return html`<section class="universal-search" data-universal-search>
    <form id="community-search" class="line-folds" role="search" data-key="${hash}">
      <div class="search-query-controls suggesting">
        <input type="search" name="q" value="${values.q}" aria-label="Search the community" placeholder="Name, title or credit" maxlength="120" ${suggesting}>
        <button class="pill">Find</button>
        <div id="search-suggestions" class="suggestions" role="dialog" aria-label="Suggestions" data-search-suggestions hidden></div>
      </div>
      ${filters(state, values, found.genres)}
    </form>
    <p class="muted small">${found.scopeLabel}</p>
    ${activeFilters(hash, values)}
    ${recentSearches(hash)}
    ${shortcuts}
    <p class="search-total" role="status">${total ? `${total} ${total === 1 ? 'result' : 'results'}` : 'No matching search results'}</p>
    ${items.length > 0 && html`<div class="grid search-results">${items.map((hit) => searchCard(state, hit))}</div>`}
    ${!items.length && isEmpty(shortcuts) && empty('Nothing found', 'Try a different name or clear the filters.', reset)}
    ${nextOffset !== null && html`<nav class="pager" aria-label="Pages"><a class="pill" href="${changedSearch(hash, { offset: String(nextOffset) })}">Next results</a></nav>`}
    <p class="form-error" role="alert" data-search-error></p>
  </section>`;
};

/**
 * The kind travels as a hidden field, so applying the filters stays within the same kind. Genre is
 * left out for venues, and the two photo filters are drawn for photos only.
 */
const filters = (state: State, values: SearchValues, genres: readonly string[]): Markup => {
  const { kind } = values;
  /** The value in the address stays chosen, even if it is not in the list. */
  const narrowing = (name: keyof SearchValues, label: string, all: string, choices: (readonly [string, string])[]) => {
    // Optional filters are undefined when the address lacks them, and the empty string selects the
    // "All …" choice.
    const chosen = values[name] ?? '';
    const listed = new Map([['', all], ...choices]);
    // With `photographer=zed` and no such entry, "zed" is added under its own name. Otherwise the
    // select would have no option for it, and applying the filters could silently drop it.
    if (!listed.has(chosen)) listed.set(chosen, chosen);
    return select(name, label, [...listed], chosen);
  };
  // Without a catalogue the list holds just "All venues" and the venue from the address, if there
  // is one.
  const venues = (state.catalogue?.venues ?? []).map(({ id, name }) => [id, name] as const);
  // An empty name falls back to the username, so that no option is blank.
  const photographers = state.photoCredits.photographers.map(
    ({ username, name }) => [username, name || username] as const,
  );
  // The fold is closed by default and is drawn open when the toggle listener has stored that it
  // was open.
  return html`<details class="filter-fold kx-filter-panel"${state.searchFiltersOpen && html` open`}>
    <summary>Search filters</summary>
    <div class="filter-fields">
      <input type="hidden" name="kind" value="${kind}">
      ${select('scope', 'Scope', Object.entries({ local: 'Morvane scene', all: 'All scenes' }), values.scope)}
      ${select('sort', 'Order', Object.entries(ordersOf(kind)), values.sort)}
      ${
        kind !== 'venue' &&
        narrowing(
          'tag',
          'Genre',
          'All genres',
          genres.map((genre) => [genre, genre]),
        )
      }
      ${kind === 'photo' && narrowing('photoVenue', 'Photo venue', 'All venues', venues)}
      ${kind === 'photo' && narrowing('photographer', 'Photographer', 'All photographers', photographers)}
      ${
        isAdministrator(state.session) &&
        html`<label class="checkbox-line"><input type="checkbox" name="includeGhost" value="1"${values.includeGhost === '1' && html` checked`}>Include Ghost identities / admin only</label>`
      }
      <button class="pill">Apply search filters</button>
    </div>
  </details>`;
};

/**
 * Draws one chip for each filter that differs from its default. Following a chip leads to the same
 * search without that filter.
 */
const activeFilters = (hash: string, values: SearchValues): Markup => {
  const { q, kind, tag, scope, sort } = values;
  // For bands, `sort=new` gives "Original publication / newest", while the default `soon` gives
  // false and no chip. For venues, `soon` is not an order at all and gives no chip either.
  // `Object.hasOwn` keeps inherited names such as `toString` from passing as orders.
  const order = sort !== defaultOrder(kind) && Object.hasOwn(ordersOf(kind), sort) && ordersOf(kind)[sort];
  // Each row holds the label, the value to show and the change that clears it. Clearing the type
  // also resets the order, because `soon` and `date` exist for one kind each.
  const all: [label: string, value: string | false | undefined, cleared: Partial<SearchValues>][] = [
    ['Search', q, { q: '' }],
    ['Type', kindLabels.get(kind), { kind: 'all', sort: 'relevance' }],
    ['Genre', tag, { tag: '' }],
    ['Scope', scope === 'all' && 'All locations', { scope: 'local' }],
    ['Order', order, { sort: defaultOrder(kind) }],
  ];
  // Empty strings, false and undefined all mean that the filter is not set.
  const set = all.filter(([, value]) => value);
  return set.length
    ? html`<nav class="chips search-chips" aria-label="Active search filters">${set.map(
        ([label, value, cleared]) =>
          html`<a class="chip" href="${changedSearch(hash, cleared)}" aria-label="Clear ${label}">${label}: ${value} ×</a>`,
      )}</nav>`
    : nothing;
};
