/** The member page's own rows: the top bar, the section tabs, menus, and the ways back. */
import { messageOf, statusOf } from '../kit/answers.ts';
import { cardOrigin } from '../kit/page/card-origin.ts';
import { returnFrom } from '../kit/return-links.ts';
import type { Listener, OpenRoom } from '../kit/room.ts';
import type { IdentityContext } from '../records/identity-records.ts';
import type { createCommunityNavigation } from './community-navigation.ts';
import { dropEdits } from './navigation-guard.ts';
import type { createPageFrame } from './page-frame.ts';
import type { createSessionKeeper } from './session-keeper.ts';

interface Around {
  navigation: ReturnType<typeof createCommunityNavigation>;
  keeper: Pick<ReturnType<typeof createSessionKeeper>, 'reload'>;
  frame: Pick<ReturnType<typeof createPageFrame>, 'syncCommunityShell'>;
}

const isPlain = (event: MouseEvent): boolean => !(event.metaKey || event.ctrlKey || event.shiftKey || event.altKey);

/** Menus that close when somebody clicks or tabs to something beside them. */
const menus = '.navigation-account, .account-tools, [data-look-dropdown], .kx-card-edit-fold, .kx-bound-settings';

/** Pages opened from a list, whose card is found again on the way back. */
const fromCards = /^#\/(?:event|band|venue|profile|gallery|post|journal|team|directory\/edit|work\/shifts)(?:\/|$)/;

const hrefOf = (element: HTMLElement): string => element.getAttribute('href') ?? '';

const memberMenu = () => document.querySelector<HTMLDetailsElement>('.navigation-member');

const closeMenusBeside = ({ target, type }: Event): void => {
  const pressed = target as Element;
  for (const menu of document.querySelectorAll<HTMLDetailsElement>(menus)) {
    const followed = type === 'click' && menu.matches('.navigation-account') && menu.contains(pressed.closest('a'));
    if (menu.open && (followed || !menu.contains(pressed))) menu.open = false;
  }
};

const closeMenu = (menu: HTMLDetailsElement | null): void => {
  if (!menu) return;
  menu.open = false;
  menu.querySelector('summary')?.focus();
};

export const openFrameRoom =
  ({ navigation, keeper, frame }: Around): OpenRoom =>
  ({ api, state, auth, render, refresh, signOut }) => {
    const main = () => document.getElementById('community-main') as HTMLElement;

    /** Draws the member menu with what is in force now, and leaves it open. */
    const renewMenu = async (): Promise<void> => {
      await keeper.reload();
      closeMenu(memberMenu());
      frame.syncCommunityShell();
      memberMenu()?.setAttribute('open', '');
    };

    /**
     * The menu follows the answer of the write at once. The session alone is read again for the rest; the page the
     * member is on stays as it is.
     */
    const followIdentity = (saved: IdentityContext | null): void => {
      const acting = saved?.preferences.actingAs;
      if (acting && state.session.navigation)
        state.session.navigation = { ...state.session.navigation, actingAs: acting.value, revision: acting.revision };
      frame.syncCommunityShell();
      keeper.reload().then(frame.syncCommunityShell, () => {});
    };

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
        run(link) {
          const to = hrefOf(link);
          const fromCard = main().contains(link) && fromCards.test(to.split('?')[0] ?? '');
          if (fromCard || returnFrom(to) === location.hash)
            navigation.capture(location.hash, to, cardOrigin(link, main()));
        },
      },
      {
        on: 'click',
        place: 115,
        hook: '#community-nav a[href="#/feed"]',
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
        run: (menu) => closeMenu(menu as HTMLDetailsElement),
      },
      {
        on: 'change',
        place: 101,
        hook: '[data-navigation-identity]',
        stops: true,
        async run(element) {
          const choice = element as HTMLSelectElement;
          const say = (text: string) => {
            const line = document.querySelector('[data-navigation-error]');
            if (line) line.textContent = text;
          };
          choice.disabled = true;
          say('Saving…');
          try {
            const { revision } = state.session.navigation ?? {};
            const wish = { key: 'actingAs', value: choice.value, revision };
            const detail = await api<IdentityContext>('/identity-context', 'PUT', wish);
            say('');
            closeMenu(memberMenu());
            document.dispatchEvent(new CustomEvent('kx-identity-changed', { detail }));
          } catch (failure) {
            // Chosen elsewhere meanwhile; the next choice here builds on that.
            if (statusOf(failure) === 409) {
              await renewMenu().catch(() => {});
              choice.value = state.session.navigation?.actingAs ?? choice.value;
            }
            say(messageOf(failure));
          } finally {
            choice.disabled = false;
          }
        },
      },
    ];

    return {
      name: 'frame',
      listeners,
      actions: {
        signup: () => auth('signup'),
        signin: () => auth('signin'),
        forgot: () => auth('forgot'),
        // After a conflict the page is only brought up to date: nobody comes to it anew.
        'page-retry': (button) => render(button.closest('[data-review-latest]') ? { preserveOnError: true } : {}),
        logout: signOut,
      },
      steps: [
        // After everybody who may keep the page.
        { at: 'departing', place: Number.MAX_SAFE_INTEGER, name: 'edits given up', run: dropEdits },
        {
          at: 'start',
          place: 10,
          name: 'frame',
          run() {
            const bar = document.querySelector('.topbar') as HTMLElement;
            new ResizeObserver(() =>
              document.documentElement.style.setProperty('--kx-site-header-height', `${bar.offsetHeight}px`),
            ).observe(bar);
            // On the way down: a button may stop the click, or open such a menu itself.
            document.addEventListener('click', closeMenusBeside, true);
            document.addEventListener('keyup', (event) => event.key === 'Tab' && closeMenusBeside(event), true);
            document.addEventListener('kx-identity-changed', (event) => followIdentity((event as CustomEvent).detail));
            document.addEventListener('participation-viewed', (event) => {
              state.session.participationChanges = (event as CustomEvent<number>).detail;
              frame.syncCommunityShell();
            });
          },
        },
      ],
    };
  };
