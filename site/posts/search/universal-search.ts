/** The universal search: results of one kind at a time, with suggestions of every kind while the member types. */
import { messageOf } from '../../kit/answers.ts';
import { forgetTyping } from '../../kit/forms/typing.ts';
import { fill, html, type Markup } from '../../kit/markup.ts';
import { packedLayout } from '../../kit/page/packed-grid.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import type { SearchPage } from '../../records/search-records.ts';
import { rememberPhotos } from '../shared/photo-cache.ts';
import { viewable } from '../shared/result-parts.ts';
import { sceneSearchHeader } from '../shared/scene-search.ts';
import { createSearchHistory } from './search-history.ts';
import { searchPage } from './search-page.ts';
import { bindSearchSuggestions } from './search-suggestions.ts';
import { defaultOrder, type SearchValues, searchAddress, searchValues } from './search-values.ts';
import './universal-search.css';

/**
 * Each call creates its own history queue and binds the suggestions once, so pages drawn later
 * share both.
 */
export const createUniversalSearch = (shell: ScreenHelpers) => {
  const { api, go, screen, state } = shell;
  const history = createSearchHistory(shell);
  bindSearchSuggestions(shell);

  /** If the style sheet of a look does not load, the card stays plain. */
  const loadLooks = ({ items }: SearchPage) =>
    Promise.allSettled(items.filter((hit) => hit.background).map((hit) => screen('profile').call('loadLook', hit)));

  return {
    async page({ hash, fresh }: Pick<Visit, 'hash' | 'fresh'>): Promise<Markup> {
      // The search goes into the state before the request, so suggestions typed while it runs
      // already use the new kind and scope.
      const values = searchValues(hash);
      state.searchQuery = values.q;
      state.searchKind = values.kind;
      state.searchSort = values.sort;
      state.searchLocation = values.scope === 'all' ? 'all' : 'MV';
      // `searchValues` leaves out optional values that are not set. Otherwise `URLSearchParams`
      // would send them as the text "undefined".
      const found = await fresh(api<SearchPage>(`/search?${new URLSearchParams({ ...values, grouped: '1' })}`));
      // The page waits until each look has loaded or failed. A failed one does not reject, so it
      // cannot keep the results from being drawn.
      await fresh(loadLooks(found));
      rememberPhotos(state, found.items.filter(({ type }) => type === 'photo').map(viewable));
      return html`${sceneSearchHeader(hash)}${searchPage(state, hash, found)}`;
    },

    // A search without results has no grid, and then there is nothing to lay out.
    mount(root: HTMLElement): void {
      for (const grid of root.querySelectorAll<HTMLElement>('.search-results')) packedLayout(grid);
    },

    submit(form: HTMLFormElement): void {
      try {
        // Only the fields present in the form are listed, so an unticked box is missing. The
        // offset is not a field, so a new search starts at its first page.
        const values = Object.fromEntries(new FormData(form)) as unknown as SearchValues;
        // A query of spaces becomes empty. It still searches, but it is not remembered.
        values.q = values.q.trim();
        // The order of the previous kind may not exist for the new one, as with `soon` outside
        // bands.
        if (values.kind !== state.searchKind) values.sort = defaultOrder(values.kind);
        if (values.kind === 'venue') values.tag = '';
        if (values.q) history.remember(values.q);
        // The search is now in the address, so it no longer counts as typing.
        forgetTyping(form);
        // The current address is passed along for its way back to the directory.
        go(searchAddress(values, location.hash));
      } catch (failure) {
        const line = document.querySelector('[data-search-error]');
        if (line) fill(line, html`${messageOf(failure)} Your search is still here.`);
      }
    },

    loadHistory: history.load,
    changeHistory: history.change,
  };
};

/**
 * Derived from the function, so the room's `Screens` entry follows each change to the methods
 * above.
 */
export type UniversalSearch = ReturnType<typeof createUniversalSearch>;
