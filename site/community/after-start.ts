/** What may wait until the first page stands. */
import { tellAdmission } from '../account/entry/admission-news.ts';
import type { ScreenHelpers } from '../kit/room.ts';
import { keepInterruptedTyping } from './interrupted-typing.ts';
import { bindCommunityKeyboard } from './phone-typing.ts';

export const afterStart = (shell: ScreenHelpers, guarded: Parameters<typeof keepInterruptedTyping>[0]): void => {
  bindCommunityKeyboard();
  keepInterruptedTyping(guarded, shell.userId);
  tellAdmission(shell);
};
