/** The rows that the rooms of the photo and the video desk both have. */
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
      // Two offers to one person stand one below the other.
      ignoredDoublePress(`${saving} [type=submit]`),
      {
        on: 'submit',
        hook: `${saving}[data-question]`,
        // `{n}` stands for the number of ticked boxes. A no ends the sending here.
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
