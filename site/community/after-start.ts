/** What may wait until the first page stands. */
import { tellAdmission } from '../account/entry/admission-news.ts';
import type { ScreenHelpers } from '../kit/room.ts';
import { keepInterruptedTyping } from './interrupted-typing.ts';

const awaitTyping = (): void =>
  document.addEventListener(
    'focusin',
    () =>
      void import('./phone-typing.ts').then(({ bindCommunityKeyboard }) => bindCommunityKeyboard()).catch(awaitTyping),
    { once: true },
  );

export const afterStart = (shell: ScreenHelpers, guarded: Parameters<typeof keepInterruptedTyping>[0]): void => {
  awaitTyping();
  keepInterruptedTyping(guarded, shell.userId);
  tellAdmission(shell);
  const { user, csrf } = shell.state.session;
  // The server never answered.
  if (!user && !csrf)
    void import('../door-offline/way-there.ts')
      .then(({ leadToCopies }) => leadToCopies(document.querySelector('main .actions')))
      .catch(() => {});
};
