/** Handles links from e-mails. One confirms an address; the other lets its owner choose a new password. */

import { mayWorkLater } from '../../kit/answers.ts';
import { unrefreshedMessage } from '../../kit/forms/form-sender.ts';
import { fromHere } from '../../kit/page/from-here.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import type { Confirmed } from '../../records/account-records.ts';
import { isDestination } from './entry-intent.ts';

/** Confirms an e-mail address and returns the page to go to. If the link did not work, the gate explains why. */
const confirm = async ({ api, state, refresh, toast }: ScreenHelpers, token: string): Promise<string> => {
  let answer: Confirmed;
  try {
    answer = await api<Confirmed>('/verify', 'POST', { token });
  } catch (failure) {
    const isWorthKeeping = mayWorkLater(failure);
    state.failedLink = isWorthKeeping ? { token } : {};
    if (isWorthKeeping) throw failure;
    return '#/account';
  }
  delete state.failedLink;
  state.emailConfirmed = true;
  if (answer.message) toast(answer.message);
  await refresh().catch(() => toast(unrefreshedMessage));
  return isDestination(answer.returnTo) ? answer.returnTo : '#/me';
};

export const retryConfirmation = async (shell: ScreenHelpers): Promise<void> => {
  const token = shell.state.failedLink?.token;
  if (!token) return;
  const isHere = fromHere();
  const next = await confirm(shell, token);
  if (isHere()) shell.go(next);
};

/** Removes the tokens of the links from the address before the first page is drawn. */
export const openMailLinks = async (shell: ScreenHelpers, query: URLSearchParams): Promise<void> => {
  const verify = query.get('verify');
  const reset = query.get('reset');
  let hash = location.hash;
  if (verify) hash = await confirm(shell, verify).catch(() => '#/account');
  if (reset) {
    shell.state.resetToken = reset;
    hash = '#/reset-password';
  }
  history.replaceState(null, '', `/community/${hash}`);
};
