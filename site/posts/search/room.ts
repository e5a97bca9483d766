/** The universal search. Addresses without a kind belong to the scene directory, which is another room. */
import type { OpenRoom } from '../../kit/room.ts';
import { sceneSearchMode } from '../shared/scene-search.ts';
import type { UniversalSearch } from './universal-search.ts';

declare module '../../kit/room.ts' {
  interface Screens {
    search: UniversalSearch;
  }
  // These fields are optional because none is set before the first search page is drawn. Drawing a
  // page writes the first four, and the toggle listener below writes the last.
  interface State {
    /** The last search and its filters. */
    searchQuery?: string;
    /**
     * Submitting the form compares its kind with this value to decide whether the order must be
     * reset.
     */
    searchKind?: string;
    searchSort?: string;
    /**
     * The address says `local` or `all`. A scope other than `all` is stored here as `MV`.
     */
    searchLocation?: 'MV' | 'all';
    /**
     * The page reads this when it is drawn again, so the filter fold keeps the state the visitor
     * left it in.
     */
    searchFiltersOpen?: boolean;
  }
}

export const openRoom: OpenRoom = (shell) => {
  const { go, screen, state } = shell;
  return {
    name: 'search',
    screens: { search: async () => (await import('./universal-search.ts')).createUniversalSearch(shell) },
    routes: [
      {
        path: 'search',
        when: ({ hash }) => sceneSearchMode(hash) !== 'directory',
        screen: 'search',
        draw: (visit) => screen('search').call('page', visit),
      },
    ],
    listeners: [
      {
        on: 'submit',
        hook: '#community-search',
        stops: true,
        run: (form) => screen('search').call('submit', form as HTMLFormElement),
      },
      {
        on: 'toggle',
        hook: '.kx-filter-panel',
        // The browser fires `toggle` after the attribute has changed, so this reads the new state.
        run(panel) {
          state.searchFiltersOpen = panel.hasAttribute('open');
        },
      },
      {
        on: 'toggle',
        hook: '.universal-recents[open]',
        // The hook requires `[open]`, so closing the fold loads nothing.
        run: (fold) => screen('search').call('loadHistory', fold),
      },
      {
        on: 'click',
        hook: '[data-remove-search], [data-clear-searches], [data-retry-history]',
        stops: true,
        // One handler serves three buttons and tells them apart by their data attributes.
        run: (button) => screen('search').call('changeHistory', button as HTMLButtonElement),
      },
      {
        on: 'click',
        hook: '[data-discover-bands]',
        stops: true,
        run: () => go('#/search?kind=artist&sort=soon&scope=local'),
      },
    ],
  };
};
