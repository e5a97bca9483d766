/** What may wait until the first page stands. */
import { trackDialogPosition } from '../kit/page/dialog-position.ts';
import type { ScreenHelpers } from '../kit/room.ts';
import { deviceStore } from '../kit/sync/device-store.ts';
import { isAwaited } from '../kit/sync/writes.ts';

export const awaitTyping = (): void =>
  document.addEventListener(
    'focusin',
    () =>
      void import('./phone-typing.ts').then(({ bindCommunityKeyboard }) => bindCommunityKeyboard()).catch(awaitTyping),
    { once: true },
  );

/** A press that meets a session that has run out leads to signing in over the page. */
export const awaitSignedOut = (shell: ScreenHelpers): void =>
  document.addEventListener('kx-signed-out', async () => {
    if (!isAwaited() || !shell.userId() || document.querySelector('#auth-form')) return;
    // Without it the form or the button has said what to do.
    await import('../account/entry/auth-dialog.ts').then(({ signInAgain }) => signInAgain(shell)).catch(() => {});
  });

/** Menus that close when somebody clicks or tabs to something beside them. */
const menus = '.navigation-account, .account-tools, [data-look-dropdown], .kx-card-edit-fold, .kx-bound-settings';

const closeMenusBeside = ({ target, type }: Event): void => {
  const pressed = target as Element;
  for (const menu of document.querySelectorAll<HTMLDetailsElement>(menus)) {
    const followed = type === 'click' && menu.matches('.navigation-account') && menu.contains(pressed.closest('a'));
    if (menu.open && (followed || !menu.contains(pressed))) menu.open = false;
  }
};

awaitTyping();
trackDialogPosition();
// On the way down: a button may stop the click, or open such a menu itself.
document.addEventListener('click', closeMenusBeside, true);
document.addEventListener('keyup', (event) => event.key === 'Tab' && closeMenusBeside(event), true);

/** For whom the first page was drawn; not known where the server could not be asked. */
const member = document.getElementById('community-main')?.dataset.workspaceActor;
/** A tab that was elsewhere while its member signed out still has copies of their show days, by `<member>:<show>`. */
const dayCopies = deviceStore('kx-showday-cache', { tab: true });
for (const key of dayCopies.members()) if (member !== undefined && !key.startsWith(`${member}:`)) dayCopies.remove(key);
