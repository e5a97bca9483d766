/** Sends the forms of people who wait for admission or have just been admitted. */

import { statusOf } from '../../kit/answers.ts';
import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import { type Sending, sending } from '../../kit/forms/form-sender.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import type { EntryPreparation } from '../../records/account-records.ts';

/**
 * The form's `data-entry-form` value completes the path. `Object.fromEntries` keeps just the last
 * value of a repeated name, so `shows` is read again with `getAll`: ticking s1 and s3 sends both,
 * ticking none sends an empty list. `savePrepared` becomes true or false by its presence.
 */
const sendEntry = <Answer>(
  { api }: ScreenHelpers,
  form: HTMLFormElement,
  data: FormData,
  method: 'POST' | 'PUT' = 'POST',
): Promise<Answer> =>
  api<Answer>(`/entry/${form.dataset.entryForm}`, method, {
    ...Object.fromEntries(data),
    shows: data.getAll('shows'),
    savePrepared: data.has('savePrepared'),
  });

export const emailForm = (shell: ScreenHelpers): Sending<unknown> => ({
  async send(form, data) {
    try {
      return await sendEntry(shell, form, data);
    } catch (failure) {
      const password = form.elements.namedItem('currentPassword') as HTMLInputElement;
      // A 401 here concerns the password, so that field alone is emptied and focused, and the
      // typed address survives. The failure is thrown on so that it still gets reported.
      if (statusOf(failure) === 401) {
        password.value = '';
        password.focus();
      }
      throw failure;
    }
  },
  onConflict: 'kept',
  async saved(_, form) {
    form.closest('details')?.removeAttribute('open');
    shell.toast('Confirmation link requested.');
    await drawAfterWrite(shell, { session: true });
  },
});

export const preparationForm = (shell: ScreenHelpers): Sending<unknown> =>
  sending({
    send: (form, data) => sendEntry(shell, form, data, 'PUT'),
    onConflict: 'kept',
    saved(preparation: EntryPreparation, form) {
      const { entry } = shell.state.session;
      // Updates the session in place without drawing the page again, so a later redraw shows the
      // saved answers instead of the old ones.
      if (entry) entry.preparation = preparation;
      const note = form.querySelector('[data-saved-note]');
      if (note) note.textContent = 'Preparation saved.';
    },
  });

export const onboardingChoices = (shell: ScreenHelpers): Sending<unknown> => ({
  send: (form, data) => sendEntry(shell, form, data),
  onConflict: 'kept',
  async saved() {
    shell.toast('Choices saved.');
    await drawAfterWrite(shell, { session: true });
  },
});
