/** Everything that can wait until the first page is drawn. */
import { ignoreDoublePresses } from '../kit/forms/double-press.ts';
import '../kit/forms/typing-aids.ts';
import { trackDialogPosition } from '../kit/page/dialog-position.ts';
import type { ScreenHelpers } from '../kit/room.ts';
import { deviceStore } from '../kit/sync/device-store.ts';
import { isAwaited } from '../kit/sync/writes.ts';
import './replaced-site.ts';

export const awaitTyping = (): void =>
  document.addEventListener(
    'focusin',
    () =>
      void import('./phone-typing.ts').then(({ bindCommunityKeyboard }) => bindCommunityKeyboard()).catch(awaitTyping),
    { once: true },
  );

/** When somebody presses a button and their session has run out, opens the sign-in dialog over the page. */
export const awaitSignedOut = (shell: ScreenHelpers): void =>
  document.addEventListener('kx-sign-in-needed', async () => {
    if (!isAwaited() || !shell.userId() || document.querySelector('#auth-form')) return;
    // If the dialog cannot load, the message at the form or button is enough.
    await import('../account/entry/auth-dialog.ts').then(({ signInAgain }) => signInAgain(shell)).catch(() => {});
  });

/** Menus that close when somebody clicks or tabs to something outside. */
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
// The second tap on the button that closed a dialog must not press what was behind it.
document.addEventListener('close', () => ignoreDoublePresses(document.body, '*', AbortSignal.timeout(400)), true);
// Listens in the capture phase, as a button may stop the click, or open such a menu itself.
document.addEventListener('click', closeMenusBeside, true);
document.addEventListener('keyup', (event) => event.key === 'Tab' && closeMenusBeside(event), true);

/** The member for whom the first page was drawn. Unknown if the server could not be reached. */
const member = document.getElementById('community-main')?.dataset.workspaceActor;
/**
 * Deletes copies of show days that belong to another member, who may have signed out while this tab was closed. Their
 * keys are `<member>:<show>`.
 */
const dayCopies = deviceStore('kx-showday-cache', { tab: true });
for (const key of dayCopies.members()) if (member !== undefined && !key.startsWith(`${member}:`)) dayCopies.remove(key);
