/** The rows of the member page itself: the top bar, the section tabs, menus, and links back. */
import { cardOrigin } from '../kit/page/card-origin.ts';
import { returnFrom } from '../kit/return-links.ts';
import type { Listener, OpenRoom } from '../kit/room.ts';
import type { createCommunityNavigation } from './community-navigation.ts';
import { dropEdits } from './navigation-guard.ts';
import type { createPageFrame } from './page-frame.ts';
import type { createSessionKeeper } from './session-keeper.ts';

interface FrameRoomOptions {
  navigation: ReturnType<typeof createCommunityNavigation>;
  keeper: Pick<ReturnType<typeof createSessionKeeper>, 'reload'>;
  frame: Pick<ReturnType<typeof createPageFrame>, 'syncCommunityShell'>;
}

/**
 * A click with a modifier key is left to the browser, so that the reader can still open a link in
 * a new tab or window.
 */
const isPlain = (event: MouseEvent): boolean => !(event.metaKey || event.ctrlKey || event.shiftKey || event.altKey);

/** Pages that are opened from cards in a list. On the way back, the same card is shown again. */
const fromCards = /^#\/(?:event|band|venue|profile|gallery|post|journal|team|directory\/edit|work\/shifts)(?:\/|$)/;

const hrefOf = (element: HTMLElement): string => element.getAttribute('href') ?? '';

/**
 * Focus goes back to the menu's own button, as an element inside a closed menu cannot hold it.
 * Without a menu, nothing happens.
 */
const closeMenu = (menu: Element | null): void => {
  menu?.removeAttribute('open');
  menu?.querySelector('summary')?.focus();
};

export const openFrameRoom =
  ({ navigation, keeper, frame }: FrameRoomOptions): OpenRoom =>
  ({ api, state, auth, render, refresh, signOut }) => {
    const main = () => document.getElementById('community-main') as HTMLElement;

    // The module loads when an identity is first needed. Each call makes a new object from it, so
    // nothing may be kept on that object between a choice and a later `kx-identity-changed`.
    const identity = async () =>
      (await import('./acting-identity.ts')).createActingIdentity({ api, state, keeper, frame, closeMenu });

    // `place` decides the order among the rows of the rooms, lowest first, and matters where one
    // link fits several hooks. On `#/feed`, the feed link also fits the hook of place 112, but
    // that row refuses an unchanged address, which leaves the link to the row of place 115.
    const listeners: Listener[] = [
      {
        on: 'click',
        place: 101,
        hook: 'a.skip',
        stops: true,
        run: () => main().focus(),
      },
      {
        on: 'click',
        place: 106,
        hook: '[data-community-back]',
        takes: (_, event) => isPlain(event),
        stops: true,
        run: (link) => navigation.back(hrefOf(link)),
      },
      {
        on: 'click',
        place: 107,
        hook: '[data-community-tab]',
        takes: (link, event) => isPlain(event) && hrefOf(link) !== location.hash,
        stops: true,
        run: (link) => navigation.tab(link.dataset.communityTab ?? ''),
      },
      {
        on: 'click',
        place: 112,
        hook: 'a[href^="#/"]',
        takes: (link, event) => isPlain(event) && hrefOf(link) !== location.hash,
        // Runs before the browser follows the link, so `location.hash` is still the page being
        // left, and the card can still be measured where the reader sees it.
        run(link) {
          const to = hrefOf(link);
          // The query is cut off before the test: `#/event/5?from=x` is tested as `#/event/5`. A
          // link in the top bar lies outside the main element and does not count as a card.
          const fromCard = main().contains(link) && fromCards.test(to.split('?')[0] ?? '');
          if (fromCard || returnFrom(to) === location.hash)
            navigation.capture(location.hash, to, cardOrigin(link, main()));
        },
      },
      {
        on: 'click',
        place: 115,
        hook: '#community-nav a[href="#/feed"]',
        // A link to the address that is already open causes no `hashchange`, so the feed has to be
        // refreshed and drawn from here.
        takes: () => location.hash === '#/feed',
        stops: true,
        run: async () => {
          await refresh();
          await render();
        },
      },
      {
        on: 'keydown',
        place: 101,
        hook: ':is(.navigation-account, .account-tools)[open]',
        takes: (_, event) => event.key === 'Escape',
        stops: true,
        run: closeMenu,
      },
      {
        on: 'change',
        place: 101,
        hook: '[data-navigation-identity]',
        stops: true,
        run: async (choice) => (await identity()).choose(choice as HTMLSelectElement),
      },
    ];

    return {
      name: 'frame',
      listeners,
      actions: {
        signup: () => auth('signup'),
        signin: () => auth('signin'),
        forgot: () => auth('forgot'),
        // After a conflict, the page is updated in place, as the reader has not gone anywhere.
        'page-retry': (button) => render(button.closest('[data-review-latest]') ? { again: 'read' } : {}),
        logout: signOut,
      },
      steps: [
        // Comes last, after every step that may keep the reader on the page.
        { at: 'departing', place: Number.MAX_SAFE_INTEGER, name: 'edits given up', run: dropEdits },
        {
          at: 'start',
          place: 10,
          name: 'frame',
          run() {
            const bar = document.querySelector('.topbar') as HTMLElement;
            // The observer also reports once when it begins to observe, so the property gets its
            // value without waiting for a first resize.
            new ResizeObserver(() =>
              document.documentElement.style.setProperty('--kx-site-header-height', `${bar.offsetHeight}px`),
            ).observe(bar);
            document.addEventListener('kx-identity-changed', async ({ detail }) => (await identity()).follow(detail));
            document.addEventListener('participation-viewed', ({ detail }) => {
              // The session takes the new value before the shell is synced; the other way round,
              // the shell could still show the old one.
              state.session.participationChanges = detail;
              frame.syncCommunityShell();
            });
          },
        },
      ],
    };
  };
