/** Signing in and signing up. */
import { input, required } from '../../kit/forms/form-controls.ts';
import { passwordField, ruledPasswordField } from '../../kit/forms/password-field.ts';
import { askBeforeClosing } from '../../kit/forms/unsaved-dialog.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { openOwnDialog } from '../../kit/page/own-dialog.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import type { Session } from '../../records/session-records.ts';
import './auth-dialog.css';

const usernameRule = 'Use 3 to 24 letters, digits, underscores or periods. Start with a letter or digit.';

const newcomer = html`
  ${input('display_name', 'Display name', '', 'text', html`required maxlength="60" autocomplete="name" autofocus`)}
  <div class="guide-field">
    ${input('username', 'Username', '', 'text', html`required minlength="3" maxlength="24" pattern="\\s*[A-Za-z0-9][A-Za-z0-9_.]{2,23}\\s*" title="Enter a username that follows the rule below." aria-describedby="username-rule" autocomplete="username" autocapitalize="none" spellcheck="false"`)}
    <p class="hint" id="username-rule">${usernameRule}</p>
  </div>
  ${input('email', 'Email', '', 'email', html`required maxlength="254" autocomplete="email"`)}`;

const known = input(
  'identifier',
  'Username or email',
  '',
  'text',
  html`required maxlength="254" autocomplete="username" autocapitalize="none" spellcheck="false" autofocus`,
);

const forgotten = html`<span>forgot password?</span>`;
const recovery = html`<button type="button" class="text-button" data-action="forgot">${forgotten}</button>`;
/** Opens in a new tab, so that nothing is lost that somebody is typing behind the dialog. */
const recoveryBeside = html`<a class="text-button" href="#/forgot-password" target="_blank" rel="noopener">${forgotten}</a>`;

const authDialog = (mode: 'signin' | 'signup', wayBack = recovery): Markup => {
  const joins = mode === 'signup';
  return html`<div class="auth-dialog">
    <p class="eyebrow">Morvane.Nightfold / community</p>
    <h2>${joins ? 'Create Your Account' : 'Sign In'}</h2>
    <form id="auth-form" data-mode="${mode}">
      ${joins ? newcomer : known}
      ${
        joins
          ? ruledPasswordField('password', 'Password', required)
          : passwordField(
              'password',
              'Password',
              html`required minlength="12" maxlength="200" autocomplete="current-password"`,
            )
      }
      ${joins && html`<p class="auth-note">Your email stays private. Your page starts private too, with follow requests. Confirm your email and wait for administrator acceptance before entering the community.</p>`}
      <p class="form-error" role="alert"></p>
      <div class="actions">
        <button class="pill primary"><span>${joins ? 'create account' : 'sign in'}</span></button>
        ${!joins && wayBack}
      </div>
    </form>
  </div>`;
};

export const openAuthDialog = ({ modal, dialog }: ScreenHelpers, mode: 'signin' | 'signup'): void => {
  modal(authDialog(mode));
  if (mode === 'signup')
    askBeforeClosing(dialog, dialog.querySelector('form') as HTMLFormElement, 'Close and discard this sign-up?');
};

const askAgain = async ({ api, state }: ScreenHelpers): Promise<void> => {
  const { user, csrf } = await api<Session>('/session');
  // They may have signed out meanwhile, or another refused request has already opened the dialog.
  if (user || !state.session.user || document.querySelector('#auth-form')) return;
  Object.assign(state.session, { csrf });
  openOwnDialog({ name: 'sign-in-again', title: 'Sign In', body: authDialog('signin', recoveryBeside) });
};

let asking: Promise<void> | undefined;

/**
 * Opens the sign-in dialog for a member whose session has run out, over the page or dialog they are typing in. The
 * status 401 may also mean a wrong password; then they are still signed in, and no dialog opens.
 */
export const signInAgain = (shell: ScreenHelpers): Promise<void> => {
  // Requests refused at the same time share one question: each answer brings a new cookie, which ends the last session.
  asking ??= askAgain(shell).finally(() => {
    asking = undefined;
  });
  return asking;
};

/** Makes the first administrator. It needs a key that only the owner has, and works once. */
export const adminSetupDialog: Markup = html`<div class="auth-dialog"><h2>activate administrator</h2>
  <p class="auth-note">Use the private setup key from your server settings. This works once, for the confirmed owner account.</p>
  <form id="admin-setup-form">
    ${passwordField('activationKey', 'Admin setup key', html`required minlength="32" autocomplete="off"`)}
    <p class="form-error" role="alert"></p>
    <div class="actions"><button class="pill primary"><span>activate</span></button></div></form></div>`;
