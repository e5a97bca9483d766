/** The page for somebody who opens an invite from a coordinator. */

import { messageOf, path } from '../../kit/answers.ts';
import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { html, type Markup } from '../../kit/markup.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import type { SignupInviteAnswer, SignupInviteState } from '../../records/account-records.ts';
import './entry-pages.css';

/**
 * These pieces are shared by several panels. Their `data-action` or address does the work, so a
 * panel needs no handler of its own.
 */
const signIn = html`<button type="button" class="pill" data-action="signin">Sign in</button>`;
const join = html`<button type="button" class="pill primary" data-action="signup">Create an account</button>`;
const status = (label: string) => html`<a class="pill primary" href="#/account">${label}</a>`;

/**
 * Each panel is a function, because some buttons depend on whether somebody is signed in, and
 * because one panel can then refer to another.
 */
const panels: Record<SignupInviteState, (signedIn: boolean) => [text: string, actions: Markup]> = {
  verified: () => [
    'Your email is confirmed. A K.X coordinator can review the next step. View your account for approval status.',
    status('View account status'),
  ],
  confirm_email: (signedIn) => [
    'Use the separate confirmation email for your K.X account. Then K.X staff can review your account and confirm the next step.',
    signedIn ? status('Open account status') : signIn,
  ],
  // Shows the same panel as `confirm_email`. The lookup happens only when this is called, by which
  // time `panels` is complete.
  check_email: (signedIn) => panels.confirm_email(signedIn),
  wrong_account: () => [
    'This signup link belongs to a different email. Sign out and switch accounts, or ask your coordinator to send a fresh link.',
    html`<button type="button" class="pill primary" data-action="signup-invite-signout">Sign out and switch accounts</button>`,
  ],
  associate: () => [
    'Continue with your verified account so your coordinator can follow up. K.X staff confirm roles and show assignments separately.',
    html`<button type="button" class="pill primary" data-action="signup-invite-associate">Continue with this account</button>`,
  ],
  ready: () => [
    'Create a K.X account or sign in with the email that received the invite. Your coordinator will follow up about work or roles after signup.',
    html`${join}${signIn}`,
  ],
  // Also stands in for a missing token, a failed request and a state that the table does not know.
  unavailable: (signedIn) => [
    'This signup link is unavailable. You can still use a regular K.X account, or ask your coordinator for a fresh link.',
    signedIn ? status('Open account status') : html`${join}${signIn}`,
  ],
};

/**
 * The empty error line is where `attempt` writes its message, found by its data attribute.
 */
export const inviteEntryMarkup = (state: SignupInviteState, signedIn: boolean): Markup => {
  const [text, actions] = (panels[state] ?? panels.unavailable)(signedIn);
  return html`<div class="entry-gate"><section class="entry-poster"><h1>K.X signup invite</h1><p class="entry-lead">${text}</p>
    <div class="actions">${actions}</div><p class="form-error" role="alert" data-signup-invite-entry-error></p>
    <div class="entry-links"><a href="#/account-help">Account help</a></div></section></div>`;
};

type Shell = Pick<ScreenHelpers, 'api' | 'state' | 'toast' | 'render' | 'signOut'>;

/**
 * Looking up the invite and associating it use this same request. Only `inviteEntry` reads the
 * state in the answer.
 */
const ask = ({ api, state }: Shell) =>
  api<SignupInviteAnswer>('/entry/signup-invite', 'POST', { token: state.signupInvite });

/** Removes the token from the address bar, then shows the state of the invite. */
export const inviteEntry = async (
  shell: Shell,
  { params: { token }, redirect, fresh }: Visit<{ token?: string }>,
): Promise<Markup> => {
  const { state } = shell;
  // An invite takes two passes. The first stores the token and redirects to the bare address; the
  // second finds no token there and draws the page.
  if (token) {
    // Only 64 lowercase hex digits are accepted. Anything else is stored as an empty string, which
    // replaces an earlier invite and leads to the unavailable panel without a request.
    state.signupInvite = /^[0-9a-f]{64}$/.test(token) ? token : '';
    return redirect('#/signup-invite');
  }
  // Set before asking, so that a failed request does not leave the state of an earlier invite on
  // the page.
  state.signupInviteState = 'unavailable';
  if (state.signupInvite) {
    const answer = await fresh(ask(shell).catch(() => undefined));
    if (answer) state.signupInviteState = answer.state;
  }
  return inviteEntryMarkup(state.signupInviteState, Boolean(state.session.user));
};

/**
 * Keeps the button disabled while the work runs, and turns a failure into a message on the page
 * instead of passing it on.
 */
const attempt = (button: HTMLElement, work: () => Promise<unknown>): Promise<void> =>
  whileDisabled([button as HTMLButtonElement], async () => {
    try {
      await work();
    } catch (failure) {
      // Looked up only after the failure, since the page may have changed by then. If the line is
      // gone, the message is dropped.
      const line = document.querySelector('[data-signup-invite-entry-error]');
      if (line) line.textContent = messageOf(failure);
    }
  });

/** Connects the invite with the signed-in account, so that the coordinator can follow up with it. */
export const associateInvite = (shell: Shell, button: HTMLElement): Promise<void> =>
  attempt(button, async () => {
    // If this fails, the page is not drawn again, and the error line stays in place for the
    // message.
    await ask(shell);
    await drawAfterWrite(shell);
  });

/**
 * Signing out loads the page again, and the invite would be forgotten. It is therefore put back into the address first.
 */
export const switchAccount = ({ signOut, state }: Shell, button: HTMLElement): Promise<void> =>
  attempt(button, async () => {
    const page = location.hash;
    // Replacing the history entry does not set off navigation, so the invite page is not drawn a
    // second time here. The history state is kept as it was.
    history.replaceState(history.state, '', path`#/signup-invite/${state.signupInvite ?? ''}`);
    try {
      await signOut();
    } finally {
      // Runs after success and failure alike, so the token stays in the address only while
      // `signOut` is pending. A failure still reaches `attempt`, which shows it.
      history.replaceState(history.state, '', page);
    }
  });
