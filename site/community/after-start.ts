/** What may wait until the first page stands. */
import { keepInterruptedTyping } from './interrupted-typing.ts';
import { bindCommunityKeyboard } from './phone-typing.ts';

export const afterStart = (...about: Parameters<typeof keepInterruptedTyping>): void => {
  bindCommunityKeyboard();
  keepInterruptedTyping(...about);
};
