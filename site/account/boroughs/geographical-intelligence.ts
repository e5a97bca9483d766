/**
 * Where members are based: the question when they open Crew HQ, and the setting in the settings and the page editor.
 */
import { drawAfterWrite, sayIfOutOfSight } from '../../kit/forms/after-write.ts';
import { sending } from '../../kit/forms/form-sender.ts';
import { renewFields } from '../../kit/forms/typing.ts';
import { html, type Markup } from '../../kit/markup.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import type { BoroughPreference } from '../../records/borough-records.ts';
import { createBoroughEditor } from './borough-editor.ts';
import { bindChoice, changeIn, markChoice, preferenceBody, preferenceForm } from './borough-form.ts';
import type { BoroughStay } from './borough-stay.ts';

export type GeographyUI = ReturnType<typeof createGeographyUI>;

export const createGeographyUI = (
  { api, state, render, toast }: Pick<ScreenHelpers, 'api' | 'state' | 'render' | 'toast'>,
  stay: BoroughStay,
) => {
  /** Updates the borough on the member's own page. */
  const showOnProfile = ({ borough, showOnProfile }: BoroughPreference): void => {
    // A session without a profile has no public borough to update.
    if (!state.session.profile) return;
    state.session.profile.publicBorough = showOnProfile ? borough : '';
    // Changing the session tells nobody. This event does not bubble, so it is meant for listeners
    // on the form itself.
    document.getElementById('profile-form')?.dispatchEvent(new Event('input'));
    // The part after the question mark is cut off, so "#/me?x=1" counts as the member's own page
    // too.
    if (location.hash.split('?')[0] === '#/me') void render();
  };

  const editor = createBoroughEditor({
    api,
    // Ending the stay drops its stored preference, which is now outdated. The next gate check
    // requests it afresh.
    saved(preference) {
      stay.end();
      showOnProfile(preference);
    },
  });

  // The stay must be marked before the render, because the render asks the gate again and would
  // otherwise get the same question back.
  const skip = (): void => {
    stay.skip();
    void render();
  };

  // A dialog is in the markup but closed until this runs. Its cancel event is always prevented, so
  // closing goes through skip and a render, or not at all when an answer is required.
  const openEntry = (dialog: HTMLDialogElement): void => {
    const isRequired = dialog.dataset.required === 'true';
    dialog.addEventListener('cancel', (event) => {
      event.preventDefault();
      if (!isRequired) skip();
    });
    // Browsers may close the dialog at the second Escape, even if the first was prevented.
    dialog.addEventListener('close', () => {
      // After a render has removed the dialog, showModal would throw, hence the check that it is
      // still in the document.
      if (isRequired && dialog.isConnected) dialog.showModal();
    });
    dialog.querySelector('[data-borough-skip]')?.addEventListener('click', skip);
    dialog.showModal();
  };

  return {
    /** Takes the place of a page of Crew HQ. */
    question(preference: BoroughPreference): Markup {
      const { required } = preference;
      return html`<section><dialog class="page-dialog geo-dialog" data-borough-entry data-required="${String(required)}" ${required && html`closedby="none"`} aria-labelledby="borough-entry-title">
        <h1 id="borough-entry-title" tabindex="-1" autofocus>Where are you based?</h1>${preferenceForm(preference, 'dialog')}</dialog></section>`;
    },

    settings: async (): Promise<Markup> =>
      html`<section class="panel stack"><h2>Borough</h2>${preferenceForm(await api<BoroughPreference>('/borough-preference'), 'settings')}</section>`,

    /** Saves the choice in the page editor if it was changed. */
    saveEditorBorough: editor.save,

    // Binds to the elements just drawn, so it has to run again after the next render. The hidden
    // form of the page editor is left to the editor's own mount.
    mount(root: HTMLElement): void {
      for (const form of root.querySelectorAll<HTMLFormElement>('form[data-borough-form]:not([hidden])')) {
        bindChoice(form);
        markChoice(form);
      }
      const entry = root.querySelector<HTMLDialogElement>('[data-borough-entry]');
      if (entry) openEntry(entry);
      editor.mount(root);
    },
    stop: editor.stop,

    /** The choice in the dialog and in the settings. */
    form: sending<BoroughPreference, object>({
      send: (form) =>
        api<BoroughPreference>('/borough-preference', 'PUT', changeIn(form, Number(form.dataset.revision))),
      // The session and the stay are updated even if the form has gone. The stay needs the answer
      // before the redraw, or the gate would put the question again from the old preference.
      async saved(preference, form) {
        showOnProfile(preference);
        stay.answer(preference);
        if (!form.isConnected || !(await drawAfterWrite({ render, toast }))) return;
        const line = '.settings-tab > [data-saved-note]';
        const note = document.querySelector(line);
        if (note) note.textContent = 'Settings saved.';
        sayIfOutOfSight({ toast }, line);
      },
      // Takes over the newest revision so that the next attempt can succeed, and renews the fields
      // around what the member has chosen. The map is marked again afterwards to match the list.
      async onConflict(form) {
        const newest = await api<BoroughPreference>('/borough-preference');
        form.dataset.revision = String(newest.revision);
        renewFields(form, preferenceBody(newest, form.dataset.boroughForm as 'dialog' | 'settings'));
        markChoice(form);
      },
    }),
  };
};
