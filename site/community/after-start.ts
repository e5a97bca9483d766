/** What may wait until the first page stands. */
import type { ScreenHelpers } from '../kit/room.ts';
import { keepInterruptedTyping } from './interrupted-typing.ts';

const awaitTyping = (): void =>
  document.addEventListener(
    'focusin',
    () =>
      void import('./phone-typing.ts').then(({ bindCommunityKeyboard }) => bindCommunityKeyboard()).catch(awaitTyping),
    { once: true },
  );

let isFirst = true;

/** Follows every try to open the first page. */
export const afterStart = (shell: ScreenHelpers, guarded: Parameters<typeof keepInterruptedTyping>[0]): void => {
  if (isFirst) {
    awaitTyping();
    keepInterruptedTyping(guarded, shell.userId);
  }
  isFirst = false;
  const { user, csrf } = shell.state.session;
  // The server never answered.
  if (!user && !csrf)
    void import('./without-server.ts')
      .then(({ helpWithoutServer }) => helpWithoutServer(document.querySelector('main .actions')))
      .catch(() => {});
};
