/** The buttons of a page form that do not publish it. */

import { messageOf } from '../../kit/answers.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { describeInvalid, goToField } from '../../kit/forms/field-messages.ts';
import { errorLine } from '../../kit/forms/form-sender.ts';
import { controlsOf, valuesIn } from '../../kit/forms/form-values.ts';
import { formSaved } from '../../kit/forms/typing.ts';
import type { ScreenHelpers, State } from '../../kit/room.ts';
import type { SharedEditor } from './community-collaboration.ts';

export const sharedEditorOf = ({ sharedEditor }: State): SharedEditor => {
  if (!sharedEditor) throw new Error('The shared editor is still connecting. Try again shortly.');
  return sharedEditor;
};

/** Disables a button while it works. A failure is shown in the form's error line, and thrown to be shown as a toast. */
export const formPress = (button: HTMLElement, work: (form: HTMLFormElement) => unknown): Promise<void> => {
  const form = button.closest('form') as HTMLFormElement;
  errorLine(form).textContent = '';
  return whileDisabled([button as HTMLButtonElement], async () => {
    try {
      await work(form);
    } catch (failure) {
      errorLine(form).textContent = messageOf(failure);
      throw failure;
    }
  });
};

export const saveDraft = (
  button: HTMLElement,
  { state, toast }: Pick<ScreenHelpers, 'state' | 'toast'>,
  message: string,
): Promise<void> =>
  formPress(button, async (form) => {
    const unread = controlsOf(form).find(({ validity }) => validity.badInput);
    if (unread) return goToField(describeInvalid(unread));
    const values = valuesIn(form);
    await sharedEditorOf(state).retain();
    formSaved(form, values);
    toast(message);
  });
