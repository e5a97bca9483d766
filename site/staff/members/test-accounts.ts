/** Creating a test account and changing its sign-in. Both are saved directly, without a preview. */
import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import { input } from '../../kit/forms/form-controls.ts';
import { sending } from '../../kit/forms/form-sender.ts';
import { textsOf } from '../../kit/forms/form-values.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { fold, formFrame, formGrid, hint, submitButton } from '../../kit/parts.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import type { MemberRecord, SavedTestAccount, TestAccount } from '../../records/member-desk-records.ts';
import { formHook } from './change-forms.ts';

/** The browser must not fill in the administrator's own sign-in. */
const usernameField = (label: string, value = ''): Markup =>
  input(
    'username',
    label,
    value,
    'text',
    html`required title="Choose a username." autocomplete="off" autocapitalize="none" spellcheck="false"`,
  );

/** `wanted` is the message for an empty required field. */
const passwordField = (name: string, label: string, wanted?: string): Markup =>
  input(name, label, '', 'password', html`autocomplete="new-password" ${wanted && html`required title="${wanted}"`}`);

/**
 * Wraps a form in a fold with its note. The kind becomes the form's hook, and the room binds both
 * kinds used here to the same handler.
 */
const testPanel = (kind: string, title: string, note: string, fields: Value, submit: string): Markup =>
  fold(title, [hint(note), formFrame({ attributes: formHook(kind), body: fields, actions: submitButton(submit) })], {
    boxed: true,
  });

/**
 * The username and both passwords are required by the browser, each with its own message; the
 * display name may stay empty. There is no userId field, and testAccountForm takes its absence to
 * mean a new account.
 */
export const createTestAccount = (): Markup =>
  testPanel(
    'test-create',
    'Create a test account',
    'Test-only identity. No email verification; usernames/passwords managed by admins. This creates no staff access.',
    formGrid([
      input('displayName', 'Display name / optional'),
      usernameField('Username / required'),
      passwordField('password', 'Test password / 12+ characters', 'Choose a password.'),
      passwordField('confirmPassword', 'Confirm test password', 'Type the password again.'),
    ]),
    'Create test account',
  );

/**
 * The hidden userId makes the submission an edit. expectedUsername carries the name the form was
 * drawn with, so the request states which sign-in it means to replace. The password fields are
 * given no message and are therefore not required, which lets the username be changed alone.
 */
export const manageTestSignIn = ({ id, identity }: MemberRecord): Markup =>
  testPanel(
    'test-edit',
    'Manage test sign-in',
    'This account cannot change its own username/password. Saving signs it out on every device.',
    [
      html`<input type="hidden" name="userId" value="${id}"><input type="hidden" name="expectedUsername" value="${identity.username}">`,
      formGrid(
        [
          usernameField('Test username', identity.username),
          passwordField('password', 'New test password / optional'),
          passwordField('confirmPassword', 'Confirm new password'),
        ],
        { columns: 3 },
      ),
    ],
    'Save test credentials',
  );

/**
 * Handles both forms. They differ only in the fields they send and in the HTTP method, while the
 * feedback after success or failure is shared.
 */
export const testAccountForm = (shell: ScreenHelpers) =>
  sending({
    inert: true,
    onConflict: 'drawn',
    send(_, data, requestId) {
      const signIn = textsOf(data, 'username', 'password', 'confirmPassword');
      // Tests for the field's presence, not its value: only the edit form contains userId.
      const isNew = !data.has('userId');
      // A new account adds the display name to the sign-in texts. An edit adds the account's id
      // and the username it expects to find.
      const account: TestAccount = isNew
        ? { ...textsOf(data, 'displayName'), ...signIn }
        : { ...signIn, ...textsOf(data, 'userId', 'expectedUsername') };
      // POST creates and PUT changes, at the same address. The requestId goes in the body beside
      // the account.
      return shell.api<SavedTestAccount>('/admin/test-accounts', isNew ? 'POST' : 'PUT', { ...account, requestId });
    },
    saved: () => drawAfterWrite(shell, { message: 'Test account credentials saved.' }),
    tail: ' Other entries are retained.',
    // Finds the field that a failure message is about. "Password is too short" gives `password`
    // and "Username is taken" gives `username`, lowercased to match the input names. The first
    // match wins, so a message about the confirmation also leads to `password`. With neither word
    // the result is undefined.
    fieldOf: (message) => /password|username/i.exec(message)?.[0].toLowerCase(),
    // Empties every password field after a failure, the confirmation included, so they have to be
    // typed again. The other entries are left alone, as the tail text says.
    failed(_, form) {
      for (const field of form.querySelectorAll<HTMLInputElement>('[type=password]')) field.value = '';
    },
  });
