/** Sends the forms of the account settings. */

import { messageOf, statusOf } from '../../kit/answers.ts';
import { drawAfterWrite, sayIfOutOfSight } from '../../kit/forms/after-write.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { type Sending, sending } from '../../kit/forms/form-sender.ts';
import { textsOf } from '../../kit/forms/form-values.ts';
import { hasTyping, mayDropTyping, renewFields } from '../../kit/forms/typing.ts';
import { built, html } from '../../kit/markup.ts';
import { saveFile } from '../../kit/page/save-file.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import type { AccountChange, AccountPreferences, Privacy } from '../../records/account-records.ts';
import type { Told } from '../../records/plain-answers.ts';
import { accountField, passwordSender } from '../entry/auth-forms.ts';
import { preferenceForms, sharedSections } from './account-settings.ts';

/**
 * `Path` selects both the address and the type of the body from `AccountChange`, so a body that
 * does not fit its address fails to compile. `Answer` is the caller's statement about the reply.
 */
const send = <Path extends keyof AccountChange, Answer>(
  { api }: Pick<ScreenHelpers, 'api'>,
  path: Path,
  body: AccountChange[Path],
): Promise<Answer> => api<Answer>(path, 'POST', body);

const drawAgain = (shell: ScreenHelpers): Promise<boolean> => drawAfterWrite(shell, { session: true });

const say = (root: ParentNode | null, message: string): void => {
  // Without a root or a note the message is dropped silently, so callers need not check that the
  // tab is still on the page.
  const note = root?.querySelector('[data-saved-note]');
  if (note) note.textContent = message;
};

/**
 * Redraws first and looks up the note afterwards, so the message lands in the tab that is in the
 * document by then. If the redraw reports false, nothing is said.
 */
const showSaved = async (shell: ScreenHelpers): Promise<void> => {
  if (!(await drawAgain(shell))) return;
  say(document.querySelector('.settings-tab'), 'Settings saved.');
  sayIfOutOfSight(shell, '.settings-tab > [data-saved-note]');
};

/** Asks before unsaved changes to the visibility are dropped. If they are, the form shows the saved values again. */
const mayDropChanges = (question: string): boolean => {
  // Only forms whose kind is a key of `preferenceForms` count, and of those only the ones that
  // hold typing.
  const typed = [...document.querySelectorAll<HTMLFormElement>('[data-account-settings]')].filter(
    (form) => (form.dataset.accountSettings ?? '') in preferenceForms && hasTyping(form),
  );
  // A refusal returns before any reset, so the typed values stay as they are.
  if (!mayDropTyping(typed, question)) return false;
  for (const form of typed) form.reset();
  return true;
};

/* ---- Who sees what ---- */

export const preferenceForm = (shell: ScreenHelpers, kind: keyof typeof preferenceForms): Sending<unknown> => ({
  // Builds the body from the fields that the form really has. Without a `privacy` field the key is
  // left out altogether, not sent as null. `sharing` takes just the entries named in
  // `sharedSections`, which keeps `revision` and `privacy` out of it.
  send: (_, data) =>
    send(shell, '/account/preferences', {
      revision: String(data.get('revision')),
      ...(data.has('privacy') && { privacy: data.get('privacy') as Privacy }),
      sharing: Object.fromEntries([...data].filter(([name]) => name in sharedSections)),
    }),
  saved: () => showSaved(shell),
  async onConflict(form) {
    // Reads the preferences as they now stand on the server, builds the same form from them and
    // lets `renewFields` bring the open form up to date.
    renewFields(form, preferenceForms[kind](await shell.api<AccountPreferences>('/account/preferences')));
  },
});

export const blockForm = (shell: ScreenHelpers): Sending<unknown> => ({
  // The question comes before the request, because a successful block redraws the settings through
  // `showSaved` while another form may still hold unsaved choices.
  send(_, data) {
    // An error without a message: the member chose to stay, so nothing is sent or shown.
    if (!mayDropChanges('Block this account and discard your unsaved visibility changes?')) throw new Error('');
    return send(shell, '/account/blocks', { username: String(data.get('username')) });
  },
  onConflict: 'kept',
  saved: () => showSaved(shell),
});

/** Removes a block or a profile link. */
export const takeBack = async (shell: ScreenHelpers, button: HTMLButtonElement): Promise<void> => {
  // Asks before anything is sent, since success ends in a redraw.
  if (!mayDropChanges('Continue and discard your unsaved settings?')) return;
  const { accountUnblock, accountDisconnect = '' } = button.dataset;
  // The revision comes from the enclosing tab, because the button belongs to no form data here.
  // Only the disconnect request sends it; an unblock needs just the username.
  const revision = Number(button.closest<HTMLElement>('.settings-tab')?.dataset.revision);
  await whileDisabled([button], async () => {
    try {
      // A non-empty `accountUnblock` means a block is lifted. Anything else is treated as a
      // disconnect.
      await (accountUnblock
        ? send(shell, '/account/blocks', { username: accountUnblock, unblock: true })
        : send(shell, '/account/preferences', { revision, disconnect: accountDisconnect }));
    } catch (failure) {
      // Status 409 means that the request conflicts with the current state on the server, so the
      // page is rendered again. The message goes into a toast, as a note beside the button could
      // vanish with that render.
      if (statusOf(failure) === 409) {
        shell.toast(messageOf(failure));
        await shell.render();
        return;
      }
      // Removes the error of an earlier attempt, so that repeated failures do not pile up beside
      // the button.
      if (button.nextElementSibling?.matches('.form-error')) button.nextElementSibling.remove();
      button.after(built(html`<p class="form-error" role="alert">${messageOf(failure)}</p>`));
      return;
    }
    // Reached only after success, because both failure branches return. It is awaited inside
    // `whileDisabled`, so the redraw belongs to the guarded work.
    await drawAgain(shell);
  });
};

/* ---- Username, password and deleting the account ---- */

export const settingsForm = (shell: ScreenHelpers): Sending<unknown> => {
  // Created once per form rather than in `send`, so repeated attempts go through the same sender.
  const sendPassword = passwordSender();
  return {
    fieldOf: accountField,
    onConflict: 'kept',
    send(_, data) {
      // The presence of `email` decides whether the address and new password fields are sent at
      // all. `disable` is always sent: a ticked box gives true, a missing entry false.
      const change = () =>
        send(shell, '/settings', {
          ...textsOf(data, 'currentPassword'),
          ...(data.has('email') && textsOf(data, 'email', 'newPassword', 'confirmPassword')),
          disable: data.has('disable'),
        });
      // An empty new password counts as no password change and is sent directly. Otherwise the
      // function itself is handed over, so that `sendPassword` decides when the request starts.
      return data.get('newPassword') ? sendPassword(change) : change();
    },
    async saved() {
      shell.toast('Account settings updated.');
      await drawAgain(shell);
    },
  };
};

/**
 * The reply is the export itself. It becomes an indented JSON file in the browser, and the page is
 * not redrawn.
 */
export const exportForm = (shell: ScreenHelpers): Sending<unknown> => ({
  send: () => send(shell, '/account/export', {}),
  onConflict: 'kept',
  saved(answer, form) {
    const file = new Blob([JSON.stringify(answer, null, 2)], { type: 'application/json' });
    saveFile(file, 'kx-private-account-export.json', { keptFor: 1000 });
    say(form, 'Private export downloaded.');
  },
});

export const deletionForm = (shell: ScreenHelpers): Sending<unknown> =>
  sending({
    send: (): Promise<Told> => send(shell, '/account/deletion-request', {}),
    onConflict: 'kept',
    // Shows the server's own message in the form, so its wording is not fixed here.
    saved: ({ message }: Told, form) => say(form, message),
  });

export const selfDeleteForm = (shell: ScreenHelpers): Sending<unknown> => ({
  fieldOf: accountField,
  onConflict: 'kept',
  send(_, data) {
    // An unticked checkbox has no entry in the form data, so this stops the deletion before any
    // request is made.
    if (!data.has('confirmPurge')) throw new Error('Confirm permanent account deletion first.');
    return send(shell, '/delete-account', textsOf(data, 'currentPassword', 'confirmation', 'confirmPurge'));
  },
  async saved() {
    // The member's data is removed from the page at once, even if the visitor's session cannot be loaded.
    await shell.refresh({ session: {} });
    // Leaves the settings only after the session has been emptied, so that the next page is not
    // drawn from the deleted member's session. The last refresh then asks for the current state.
    shell.go('#/me');
    shell.toast('Your account and personal records were permanently removed.');
    await shell.refresh();
  },
});
