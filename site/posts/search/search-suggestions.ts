/** The suggestions of the universal search while the member types: a few results of each type. */
import { html, type Markup } from '../../kit/markup.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { bindSuggestions } from '../../kit/widgets/suggestions.ts';
import type { ResultType, SearchPage, SearchResult } from '../../records/search-records.ts';

/**
 * This table also decides which types may be suggested. `Record` demands a heading for each
 * `ResultType`, so a new type fails the type check until it has one.
 */
const headings: Record<ResultType, string> = {
  profile: 'People',
  artist: 'Bands',
  event: 'Shows',
  venue: 'Venues',
  photo: 'Photos',
  post: 'Posts',
  promoter: 'Promoters',
  partner: 'Organizations',
};

export const suggestionList = (hits: readonly SearchResult[]): Markup => {
  // A hit without an address cannot be followed, and a type without a heading has no section to
  // stand in.
  const offered = hits.filter(({ href, type }) => href && Object.hasOwn(headings, type));
  // `Map.groupBy` keeps the order in which types first appear, so the ranking of the hits also
  // orders the sections. Each group is cut to three after grouping.
  return html`${[...Map.groupBy(offered, ({ type }) => type)].map(
    ([type, group]) =>
      html`<section><h2>${headings[type]}</h2>${group
        .slice(0, 3)
        .map(
          ({ href, title, matchReason, subtitle }) =>
            html`<a href="${href}"><b>${title}</b> <small>${matchReason || subtitle}</small></a>`,
        )}</section>`,
  )}`;
};

export const bindSearchSuggestions = ({ api, state }: Pick<ScreenHelpers, 'api' | 'state'>): void =>
  bindSuggestions({
    controls: '#community-search .search-query-controls',
    box: '[data-search-suggestions]',
    async lookUp(q) {
      // The kind and the scope come from the last search page drawn. Before the first one, the
      // lookup covers no particular kind and the `MV` location.
      const { searchKind: kind = '', searchLocation: location = 'MV' } = state;
      const query = new URLSearchParams({ q, kind, sort: 'relevance', suggest: '1', location });
      return suggestionList((await api<SearchPage>(`/search?${query}`)).items);
    },
    failure: html`<p role="status">Suggestions are unavailable.</p><button type="button" class="text-button" data-retry-suggestions>Retry suggestions</button>`,
    followed(query) {
      state.searchQuery = query;
    },
  });
