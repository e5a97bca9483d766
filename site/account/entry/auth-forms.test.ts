/*
 * Drives the sign-in and sign-up forms in a browser page, and the password sender directly,
 * against a made-up shell whose answers each test supplies. The helpers open the dialog, fill
 * fields by label and press the button; the tests then look at the recorded requests, the spied
 * shell calls, the session state and the page itself. Clicking does not wait for the answer, so
 * results are awaited with `vi.waitFor`. Session storage and the address are shared by all tests
 * and influence where a sign-in leads, so both are reset before each one.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page as screen, userEvent } from 'vitest/browser';
import { madeUpShell, refusal } from '../../../testing/made-up-shell.ts';
import { awaitSignedOut } from '../../community/after-start.ts';
import { apiError, unanswered } from '../../kit/answers.ts';
import { sending } from '../../kit/forms/form-sender.ts';
import { textsOf } from '../../kit/forms/form-values.ts';
import { html } from '../../kit/markup.ts';
import type { Session } from '../../records/session-records.ts';
import { openAuthDialog } from './auth-dialog.ts';
import { passwordSender } from './auth-forms.ts';
import { openEntryRoom } from './entry-room.ts';

/**
 * It carries no admission or entry of its own. The first test still expects a landing on '#/book'
 * instead of '#/me', so `isAdmitted` has to accept a session of this shape.
 */
const session: Session = {
  user: { id: 'u1', username: 'nell', email: 'nell@example.org', verified: true, permissions: [] },
};

const open = (mode: 'signin' | 'signup', answers: Record<string, unknown>) => {
  const made = madeUpShell(answers);
  made.open(openEntryRoom);
  openAuthDialog(made.shell, mode);
  return made;
};
/**
 * The match is exact because a label query otherwise accepts part of a label, so 'Password' could
 * also find a field such as 'Current password'.
 */
const type = async (fields: Record<string, string>) => {
  for (const [label, text] of Object.entries(fields)) await screen.getByLabelText(label, { exact: true }).fill(text);
};
const signIn = async () => {
  await type({ 'Username or email': 'nell', Password: 'a long enough one' });
  await userEvent.click(screen.getByRole('button', { name: 'sign in' }));
};
const signUp = async () => {
  // The blank after the username is deliberate: the form trims it before sending, and the invite
  // test expects 'nell' in the request.
  await type({ 'Display name': 'Nell', Username: 'nell ', Email: 'nell@example.org', Password: 'a long enough one' });
  await userEvent.click(screen.getByRole('button', { name: 'create account' }));
};

// A remembered destination or an invite address left by one test would change `returnTo` and the
// landing page in the next. `replaceState` sets the hash without firing a hashchange event.
beforeEach(() => {
  sessionStorage.clear();
  history.replaceState(null, '', '#/feed');
});

test('signing in lands on the page that was asked for, even when the scene does not load', async () => {
  const { shell, sent } = open('signin', { 'POST /login': session });
  sessionStorage.setItem('kx-entry-intent', '#/book');
  // A failed link without a token cannot be tried again, so a successful sign-in removes it. One
  // with a token would be kept.
  shell.state.failedLink = {};
  // Only the first refresh fails. The form catches that, shows the toast and still goes to the
  // destination, because the sign-in itself has succeeded.
  shell.refresh.mockRejectedValueOnce(new Error('No catalogue.'));
  await signIn();
  await vi.waitFor(() => expect(shell.go).toHaveBeenCalledWith('#/book'));
  expect(shell.toast).toHaveBeenCalledWith(
    'Signed in. Some Community data could not load. Reload the page to try again.',
  );
  expect([shell.dialog.open, shell.state.failedLink]).toEqual([false, undefined]);
  // `returnTo` is the address at the time of sending, '#/feed', and not the remembered '#/book',
  // which is applied in the browser afterwards.
  expect(sent[0]?.body).toEqual({ identifier: 'nell', password: 'a long enough one', returnTo: '#/feed' });
});

// The last message matches the rule for `currentPassword`, but the sign-up form has no such field,
// so `accountField` returns undefined and the message belongs to the form as a whole.
test.each([
  ['This username is taken.', 'username'],
  ['Enter a valid email address.', 'email'],
  ['Use at least 12 characters.', 'password'],
  ['Your current password is incorrect.', undefined],
])('the server’s “%s” stands where it belongs', async (message, field) => {
  const { dialog } = open('signup', { 'POST /register': refusal(400, message) }).shell;
  await signUp();
  await vi.waitFor(() => expect(dialog.textContent).toContain(message));
  expect(dialog.querySelector<HTMLInputElement>('[aria-invalid]')?.name).toBe(field);
  // A message is shown once: beside its field, leaving the general error line empty, or in that
  // line when no field fits.
  expect(dialog.querySelector('.form-error')?.textContent).toBe(field ? '' : message);
});

test('whoever signs up on an invite brings it along and stays to read what comes next', async () => {
  history.replaceState(null, '', '#/signup-invite');
  const { shell, sent } = open('signup', { 'POST /register': session });
  // The invite can be set after the dialog has opened because the form reads the state when it is
  // sent. Both the token and 'ready' are needed, together with the invite address, for the token
  // to be included.
  Object.assign(shell.state, { signupInvite: 'a'.repeat(64), signupInviteState: 'ready' });
  await signUp();
  await vi.waitFor(() => expect(shell.go).toHaveBeenCalledWith('#/signup-invite'));
  expect(sent[0]?.body).toMatchObject({ username: 'nell', signupInvite: 'a'.repeat(64), returnTo: '#/account' });
});

test('whoever is signed out while they write signs in over the page, and sends the same words under the new token', async () => {
  const writer = { ...session, csrf: 'old' };
  // The session check answers in a later task, so both events of one refused save arrive while no
  // answer is there yet. This is what lets the test see whether they share a single check.
  const made = madeUpShell(
    {
      'POST /save'() {
        // A poll is refused at the same time.
        for (let times = 0; times < 2; times++) document.dispatchEvent(new Event('kx-sign-in-needed'));
        throw apiError('Sign in to continue.', 401);
      },
      '/session': () => new Promise((answer) => setTimeout(answer, 0, writer)),
      'POST /login': { ...session, csrf: 'new' },
    },
    writer,
  );
  const { shell, answers, writes } = made;
  made.open(openEntryRoom);
  awaitSignedOut(shell);
  // Their first sign-in leaves no form behind.
  openAuthDialog(shell, 'signin');
  await signIn();
  await vi.waitFor(() => expect(shell.go).toHaveBeenCalled());
  // Clears the navigation of the first sign-in, so that the empty call list further down speaks
  // for the second one alone.
  shell.go.mockClear();
  const row = sending({ onConflict: 'kept', send: (_, data) => shell.api('/save', 'POST', textsOf(data, 'words')) });
  made.open(() => ({ name: 'memories', forms: [{ ...row, form: '#memory' }] }));
  await made.page(
    () => html`<form id="memory"><label>Memory<textarea name="words"></textarea></label><button>Save</button></form>`,
  );
  // Typed but unsaved text is what keeps the page in place later: after signing in again as the
  // same member, the form skips `shell.go` if any form has typing in it.
  await type({ Memory: 'Ankle deep, nobody left.' });
  const save = () => userEvent.click(screen.getByRole('button', { name: 'Save' }));
  const dialog = () => document.querySelector('dialog.sign-in-again');
  // Refused for another reason, such as a wrong password.
  await save();
  // Two events lead to one request for the session. Its answer still names the member, so the 401
  // had another cause and no dialog opens.
  await vi.waitFor(() => expect(made.calls().filter((call) => call === '/session')).toHaveLength(1));
  expect(dialog()).toBeNull();
  // From here the session check finds nobody signed in, so the next refused save opens the dialog.
  // The visitor's token has to reach the state before the sign-in is sent.
  answers['/session'] = { csrf: 'visitor' };
  await save();
  await vi.waitFor(() => expect(dialog()).not.toBeNull());
  expect(shell.state.session.csrf).toBe('visitor');
  await signIn();
  await vi.waitFor(() => expect(dialog()).toBeNull());
  expect([shell.state.session.csrf, shell.go.mock.calls]).toEqual(['new', []]);
  // The sign-in empties the error lines of the forms on the page, since what was refused for want
  // of a session can now be sent.
  expect(document.querySelector('#memory > .form-error')?.textContent).toBe('');
  answers['POST /save'] = {};
  await save();
  await vi.waitFor(() => expect(writes().at(-1)).toEqual({ words: 'Ankle deep, nobody left.' }));
});

// Either condition alone ends the "same member again" case: the first row has the same id but a
// sign-up address, the second an ordinary address but id 'u2' instead of 'u1'. Both then take the
// destination from `entryDestination`, which gives '#/shows'.
test.each([
  ['the sign-up page as the same member', '#/join', 'u1'],
  ['a private page as another member', '#/cases/c101', 'u2'],
])('whoever signs in from %s is not led back to it', async (_, hash, id) => {
  history.replaceState(null, '', hash);
  const again = { user: { ...session.user, id }, entry: { returnTo: hash } };
  const made = madeUpShell({ 'POST /login': again }, session);
  made.open(openEntryRoom);
  made.registry.runStepsInBackground('session', { session, newActor: true });
  openAuthDialog(made.shell, 'signin');
  await signIn();
  await vi.waitFor(() => expect(made.shell.go.mock.calls).toEqual([['#/shows']]));
});

test('an address that has an account already leads to signing in', async () => {
  const { shell } = open('signup', { 'POST /register': { requiresSignIn: true, message: 'Sign in to continue.' } });
  await signUp();
  await vi.waitFor(() => expect(shell.auth).toHaveBeenCalledWith('signin'));
  expect(shell.toast).toHaveBeenCalledWith('Sign in to continue.');
  // The form returns before it refreshes anything, so an answer that asks for a sign-in leaves the
  // visitor signed out.
  expect(shell.state.session.user).toBeUndefined();
});

// One sender is used throughout because it remembers a lost answer between calls. The refusal is
// plain at first, gains the hint after the lost answer, and is plain again once a successful call
// has reset that memory. The `$` in the patterns proves that nothing was added to the message.
test('a password refused after a lost answer may be the new one already, and says so', async () => {
  const send = passwordSender();
  const refused = () => send(() => Promise.reject(apiError('Your current password is incorrect.', 401)));
  await expect(refused()).rejects.toThrow(/is incorrect\.$/);
  await expect(send(() => Promise.reject(unanswered('unknown')))).rejects.toThrow();
  await expect(refused()).rejects.toThrow(/already works/);
  await send(async () => {});
  await expect(refused()).rejects.toThrow(/is incorrect\.$/);
});
