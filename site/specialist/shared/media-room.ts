/** Rows that the rooms of the photo and the video desk share. */
import { deferredForm } from '../../kit/deferred.ts';
import { ignoredDoublePress } from '../../kit/forms/double-press.ts';
import type { Sending } from '../../kit/forms/form-sender.ts';
import { forgetTyping, hasTyping, mayDropTyping } from '../../kit/forms/typing.ts';
import { promisedPlace } from '../../kit/page/promised-place.ts';
import type { Listener, Room, ScreenHelpers } from '../../kit/room.ts';

interface MediaRoom {
  key: 'photography' | 'video';
  refresh: string;
  load(): Promise<Sending<unknown>>;
  listeners?: readonly Listener[];
}

export const mediaRows = (
  shell: ScreenHelpers,
  { key, refresh, load, listeners = [] }: MediaRoom,
): Pick<Room, 'forms' | 'steps' | 'listeners' | 'guarded'> => {
  const filter = `[data-${key}-form=filter]`;
  const saving = `[data-${key}-form]:not(${filter})`;
  return {
    forms: [
      {
        form: filter,
        staysUnsaved: true,
        send: (_, data) => shell.go(`#/work/${key}?${new URLSearchParams([...data] as string[][])}`),
      },
      deferredForm(saving, load),
    ],
    steps: [promisedPlace],
    listeners: [
      // After the first offer was sent, the next one's button may be in the same place.
      ignoredDoublePress(`${saving} [type=submit]`),
      {
        on: 'submit',
        hook: `${saving}[data-question]`,
        // `{n}` is replaced by the number of ticked checkboxes. If the question is declined, the form is not sent.
        takes: (form) =>
          !confirm(form.dataset.question?.replace('{n}', `${form.querySelectorAll('input:checked').length}`)),
        stops: true,
        run() {},
      },
      {
        on: 'click',
        hook: refresh,
        run() {
          const typed = [...document.querySelectorAll<HTMLFormElement>(saving)].filter(hasTyping);
          if (!mayDropTyping(typed, `Refresh and discard unsaved ${key} changes?`)) return undefined;
          for (const form of typed) {
            form.reset();
            forgetTyping(form);
          }
          return shell.render({ again: 'read' });
        },
      },
      ...listeners,
    ],
    guarded: [saving],
  };
};
