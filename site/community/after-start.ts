/** What may wait until the first page stands. */
import { trackDialogPosition } from '../kit/page/dialog-position.ts';
import type { ScreenHelpers } from '../kit/room.ts';
import type { WriteRefused } from '../kit/sync/writes.ts';

export const awaitTyping = (): void =>
  document.addEventListener(
    'focusin',
    () =>
      void import('./phone-typing.ts').then(({ bindCommunityKeyboard }) => bindCommunityKeyboard()).catch(awaitTyping),
    { once: true },
  );

/** A save that meets a session that has run out leads to signing in over the page. */
export const awaitSignedOut = (shell: ScreenHelpers): void =>
  document.addEventListener('kx-write-refused', async (event) => {
    const { detail, target } = event as WriteRefused;
    if (detail !== 401 || !shell.userId() || (target as Element).matches('#auth-form')) return;
    // Without it the form has said what to do.
    await import('../account/entry/auth-dialog.ts').then(({ signInAgain }) => signInAgain(shell)).catch(() => {});
  });

awaitTyping();
trackDialogPosition();
