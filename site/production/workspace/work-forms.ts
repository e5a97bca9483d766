/** Handles the forms and buttons of a work page. */
import { messageOf } from '../../kit/answers.ts';
import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { type Sending, sendForm } from '../../kit/forms/form-sender.ts';
import { saveUnsavedWork } from '../../kit/forms/unsaved-work.ts';
import type { WorkForm, WorkPage, WorkspaceOptions } from './work-page.ts';

/** Returns the current section, which is a new element after a redraw. */
type Present = () => HTMLElement | undefined;

/**
 * The order of the keys matters. `onConflict` and `saved` stand before the spread, so a form's own
 * value replaces them; `send` and `failed` stand after it, so they wrap the form's versions.
 */
const rowOf = (form: WorkForm, options: WorkspaceOptions, present: Present): Sending<unknown> => ({
  onConflict: 'drawn',
  async saved(answer, element) {
    await form.leaving?.(element);
    const ending = form.ending?.(answer as never, element) ?? { message: 'Saved.', success: true };
    // `present` is asked only after the redraw, since the section from before it may have been
    // replaced. Without a section, `arrived` does not run.
    const section = (await drawAfterWrite(options, ending)) && present();
    if (section) form.arrived?.(section, element);
  },
  ...form,
  async send(element, data, requestId) {
    // Save pending edits first: the redraw afterwards would lose them.
    await saveUnsavedWork(element);
    return form.send(element, data, requestId);
  },
  failed(message, element) {
    form.failed?.(message, element);
    // A message inside a hidden form can't be seen, so it goes to a toast.
    if (element.hidden) options.toast(message);
  },
});

export const serveWorkPage = (
  section: HTMLElement,
  { forms, verbs }: Pick<WorkPage, 'forms' | 'verbs'>,
  options: WorkspaceOptions,
  signal: AbortSignal,
  present: Present = () => undefined,
): void => {
  const press = (event: MouseEvent): void => {
    const button = (event.target as Element).closest<HTMLButtonElement>('[data-work-action]');
    const verb = verbs?.[button?.dataset.workAction ?? ''];
    if (!button || !verb) return;
    event.stopPropagation();
    // The async wrapper turns an error thrown directly by the verb into a rejection, so the
    // `catch` below reports it too.
    const acting = async () => verb(button, signal);
    // A verb that fails after its page has ended shows no toast.
    whileDisabled([button], acting).catch((failure) => signal.aborted || options.toast(messageOf(failure)));
  };
  const submit = (event: SubmitEvent): void => {
    const element = event.target as HTMLFormElement;
    const form = forms?.[element.dataset.workForm ?? ''];
    if (!form) return;
    event.preventDefault();
    event.stopPropagation();
    void sendForm(element, rowOf(form, options, present), options, event.submitter);
  };
  // Both listeners leave with the signal, so a section that is mounted again does not handle one
  // click twice.
  section.addEventListener('click', press, { signal });
  section.addEventListener('submit', submit, { signal });
};
