/** What people wrote in the fields of a form, and what of it has no field any more once the form was drawn again. */
import { type Control, controlsByKey, fieldNameOf, isBox, isCarried, presentForm } from './form-values.ts';
import { isChanged } from './typing.ts';

export interface Written {
  label: string;
  text: string;
}

export const labelOf = (control: Control): string =>
  control.ariaLabel || control.closest('label')?.firstChild?.textContent?.trim() || 'Text';

const textIn = (control: Control): string =>
  control instanceof HTMLSelectElement ? (control.selectedOptions[0]?.label ?? '') : control.value;

/** Takes note of what is written in a form. Called later, the function it gives says what has lost its field, or its form. */
export const noteWritten = (form: HTMLFormElement): (() => Written[]) => {
  const written = [...controlsByKey(form)].flatMap(([key, control]) => {
    const name = fieldNameOf(control);
    const text = textIn(control);
    const isWritten = name && isChanged(control) && isCarried(control) && !isBox(control) && text.trim();
    return isWritten ? [{ key, name, control, label: labelOf(control), text }] : [];
  });
  return () => {
    const present = presentForm(form);
    const fields = present.isConnected ? controlsByKey(present) : new Map();
    // What was typed under a right that is lost has been forgotten by now.
    const unplaced = written.filter(({ key, control }) => isChanged(control) && !fields.has(key));
    // A picker and what is typed in it are two controls of one field.
    return [...new Map(unplaced.map(({ name, label, text }) => [name, { label, text }])).values()];
  };
};
