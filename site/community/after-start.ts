/** What may wait until the first page stands. */
import { trackDialogPosition } from '../kit/page/dialog-position.ts';

export const awaitTyping = (): void =>
  document.addEventListener(
    'focusin',
    () =>
      void import('./phone-typing.ts').then(({ bindCommunityKeyboard }) => bindCommunityKeyboard()).catch(awaitTyping),
    { once: true },
  );

awaitTyping();
trackDialogPosition();
