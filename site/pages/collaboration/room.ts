/** Shared editing of band and venue pages: one editor for each drawing of a page form, and its publishing. */
import { mountProfilePresets } from '../../account/shared/community-cosmetic-presets.ts';
import { path } from '../../kit/answers.ts';
import { keepFocusOnPress } from '../../kit/forms/disabling.ts';
import { goOn, unrefreshedMessage } from '../../kit/forms/form-sender.ts';
import { oneAddress, typedLines } from '../../kit/forms/typed-lists.ts';
import { forgetTyping } from '../../kit/forms/typing.ts';
import { readAddress } from '../../kit/places.ts';
import type { FormRow, OpenRoom } from '../../kit/room.ts';
import { mountSharedEditor, type SharedEditor } from './community-collaboration.ts';
import { sharedEditorOf } from './draft-buttons.ts';
import type { Unsent } from './shared-draft.ts';

declare module '../../kit/room.ts' {
  interface State {
    sharedEditor?: SharedEditor | undefined;
  }
}

const forms = ['#band-page-form', '#venue-page-form'];

const linksOf = (form: HTMLFormElement) => form.elements.namedItem('links') as HTMLTextAreaElement;

export const openRoom: OpenRoom = ({ api, state, refresh, toast, go }) => {
  let page = '';
  /** The links of the public page. Saving a draft replaces them in the form's `defaultValue`. */
  let published: string[] = [];
  let unsent: Promise<Unsent | undefined> | undefined;

  const publishing = (route: string, message: string): FormRow => ({
    form: `#${route}-page-form`,
    onConflict: 'kept',
    send(form) {
      // A field with a button of its own has a message for what was chosen, but not added yet.
      const waiting = [...form.querySelectorAll<HTMLInputElement>('[data-upload-first]')].find(({ value }) => value);
      if (waiting) throw new Error(waiting.dataset.uploadFirst);
      // The draft has the lines as they were typed, so not even two addresses may share one.
      for (const line of typedLines(linksOf(form).value)) if (!published.includes(line)) oneAddress(line);
      return sharedEditorOf(state).publish();
    },
    async saved(_, form) {
      // The form was disabled during the save, so any difference now is the server's tidying, not typing.
      forgetTyping(form);
      const said = await refresh().then(
        () => message,
        () => `${message} ${unrefreshedMessage}`,
      );
      toast(said);
      goOn(form, path`#/${route}/${form.dataset.id ?? ''}`, go);
    },
  });

  return {
    name: 'collaboration',
    guarded: forms,
    forms: [publishing('band', 'Band page saved.'), publishing('venue', 'Venue page saved.')],
    steps: [
      { at: 'start', name: 'page form buttons', run: () => keepFocusOnPress(`:is(${forms}) .pill`) },
      {
        at: 'leaving',
        name: 'shared editor',
        run() {
          unsent = state.sharedEditor?.destroy();
          state.sharedEditor = undefined;
        },
      },
      {
        at: 'drawn',
        // Runs after the fields are mounted: the editor disables them until it is connected.
        place: 60,
        name: 'shared editor',
        run({ root, visit }) {
          const form = root.querySelector<HTMLFormElement>(forms.join());
          const record = readAddress(':page/:record', visit.segments)?.places.record;
          const drawn = `${visit.actor} ${visit.page} ${record}`;
          state.sharedEditor = mountSharedEditor({ api, state, root, before: drawn === page ? unsent : undefined });
          page = form ? drawn : '';
          if (form) published = typedLines(linksOf(form).defaultValue);
        },
      },
      {
        at: 'drawn',
        // Runs before the fields are mounted, which would turn the presets into a plain list.
        place: 'first',
        name: 'page look presets',
        run({ root }) {
          const form = root.querySelector<HTMLFormElement>(forms.join());
          if (form) mountProfilePresets(form);
        },
      },
    ],
  };
};
