/** The account menu's choice of the identity that a member publishes under. */
import { messageOf, statusOf } from '../kit/answers.ts';
import type { ScreenHelpers } from '../kit/room.ts';
import type { IdentityContext } from '../records/identity-records.ts';
import type { createPageFrame } from './page-frame.ts';
import type { createSessionKeeper } from './session-keeper.ts';

interface ActingIdentityOptions extends Pick<ScreenHelpers, 'api' | 'state'> {
  keeper: Pick<ReturnType<typeof createSessionKeeper>, 'reload'>;
  frame: Pick<ReturnType<typeof createPageFrame>, 'syncCommunityShell'>;
  closeMenu(menu: Element | null): void;
}

const memberMenu = () => document.querySelector('.navigation-member');

const say = (text: string): void => {
  const line = document.querySelector('[data-navigation-error]');
  if (line) line.textContent = text;
};

export const createActingIdentity = ({ api, state, keeper, frame, closeMenu }: ActingIdentityOptions) => {
  /** Draws the menu with the current identity, and leaves it open. */
  const renewMenu = async (): Promise<void> => {
    await keeper.reload();
    closeMenu(memberMenu());
    frame.syncCommunityShell();
    memberMenu()?.setAttribute('open', '');
  };

  return {
    /**
     * The menu shows the answer to the write at once. After that, only the session is loaded again; the page stays as
     * it is.
     */
    follow(saved: IdentityContext | null): void {
      const acting = saved?.preferences.actingAs;
      if (acting && state.session.navigation)
        state.session.navigation = { ...state.session.navigation, actingAs: acting.value, revision: acting.revision };
      frame.syncCommunityShell();
      keeper.reload().then(frame.syncCommunityShell, () => {});
    },

    async choose(choice: HTMLSelectElement): Promise<void> {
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
        // The identity was changed in another window. The next choice here is based on that.
        if (statusOf(failure) === 409) {
          await renewMenu().catch(() => {});
          choice.value = state.session.navigation?.actingAs ?? choice.value;
        }
        say(messageOf(failure));
      } finally {
        choice.disabled = false;
      }
    },
  };
};
