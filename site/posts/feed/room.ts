/** Updates: the feed of the scene. */
import type { OpenRoom } from '../../kit/room.ts';
import type { SceneFeed } from './scene-feed.ts';

/**
 * Adds the feed's screen and its state fields to the kit's shared types by declaration merging.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    feed: SceneFeed;
  }
  interface State {
    /** "private" while the feed shows updates from followed sources only. */
    feedScope?: 'private' | 'public';
    /**
     * Lives in the shared state because a redraw replaces the panel: the toggle listener below
     * writes it and the filter panel reads it when drawn again.
     */
    feedFiltersOpen?: boolean;
    feedStarterOpen?: boolean;
    feedStarterScroll?: number;
  }
}

/**
 * Each of these attributes has its handler in `presses` in scene-feed.ts under its camel-case
 * name, so `data-feed-more` is `feedMore`. A new button needs an entry in both places.
 */
const buttons =
  '[data-scene-mode], [data-feed-choice], [data-feed-older], [data-feed-more], [data-feed-load-following], [data-feed-retry], [data-feed-undo]';

export const openRoom: OpenRoom = (shell) => {
  const { screen, state } = shell;
  // Does nothing when there is no current feed screen, so the focus listener and the steps below
  // can call it at any time.
  const showFresh = () => screen('feed').current()?.showFresh();
  return {
    name: 'feed',
    screens: { feed: async () => (await import('./scene-feed.ts')).createSceneFeed(shell) },
    routes: [{ path: 'feed', screen: 'feed', draw: (visit) => screen('feed').call('feed', visit) }],
    actions: { 'feed-new': (button) => screen('feed').call('readFresh', button as HTMLButtonElement) },
    listeners: [
      {
        on: 'click',
        hook: buttons,
        stops: true,
        run: (button) => screen('feed').call('press', button as HTMLButtonElement),
      },
      {
        on: 'submit',
        hook: '#scene-feed-filter',
        stops: true,
        // The listener covers the whole form, so Enter in a field and the Apply button take the
        // same path.
        run: (form) => screen('feed').call('filter', form as HTMLFormElement),
      },
      {
        on: 'toggle',
        hook: '[data-feed-filter-panel]',
        run(panel) {
          state.feedFiltersOpen = panel.hasAttribute('open');
        },
      },
      // The focus reaches the next element a moment later, so wait for that.
      { on: 'focusout', hook: 'input, textarea, [contenteditable]', run: () => setTimeout(showFresh) },
    ],
    steps: [
      { at: 'status', name: 'fresh updates', run: showFresh },
      { at: 'dialogClosed', name: 'fresh updates', run: showFresh },
    ],
  };
};
