/** What may wait until the first page stands. */
import { trackDialogPosition } from '../kit/page/dialog-position.ts';
import type { ScreenHelpers } from '../kit/room.ts';
import { deviceStore } from '../kit/sync/device-store.ts';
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

/** For whom the first page was drawn; not known where the server could not be asked. */
const member = document.getElementById('community-main')?.dataset.workspaceActor;
/** A tab that was elsewhere while its member signed out still has copies of their show days, by `<member>:<show>`. */
const dayCopies = deviceStore('kx-showday-cache', { tab: true });
for (const key of dayCopies.members()) if (member !== undefined && !key.startsWith(`${member}:`)) dayCopies.remove(key);
