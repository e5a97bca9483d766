/** The text that people have written in a form, and which of it has no field after a redraw. */
import { labelOf } from './field-messages.ts';
import {
  type Control,
  controlsByKey,
  controlsOf,
  fieldNameOf,
  isBox,
  isCarried,
  presentForm,
  presentValue,
  recordedValue,
} from './form-values.ts';
import { isChanged } from './typing.ts';

/** Whether a form differs from its record, or has a chosen file. */
export const differsFromRecord = (form: Element): boolean =>
  controlsOf(form).some((control) => {
    if (control instanceof HTMLInputElement && control.type === 'file') return Boolean(control.files?.length);
    // The text in a picker's search box is not a value of the form.
    const isSearch = control.matches('[data-crew-query]');
    return !isSearch && isCarried(control) && presentValue(control) !== recordedValue(control);
  });

export interface Written {
  label: string;
  text: string;
}

const textIn = (control: Control): string =>
  control instanceof HTMLSelectElement ? (control.selectedOptions[0]?.label ?? '') : control.value;

interface WrittenField extends Written {
  key: string;
  name: string;
  control: Control;
}

const fieldsWrittenIn = (form: Element): WrittenField[] =>
  [...controlsByKey(form)].flatMap(([key, control]) => {
    const name = fieldNameOf(control);
    const text = textIn(control);
    const isWritten = name && isChanged(control) && isCarried(control) && !isBox(control) && text.trim();
    return isWritten ? [{ key, name, control, label: labelOf(control), text }] : [];
  });

/** A picker and its text field are two controls of one field, so keep only one. */
const eachOnce = (fields: readonly WrittenField[]): Written[] => [
  ...new Map(fields.map(({ name, label, text }) => [name, { label, text }])).values(),
];

export const writtenIn = (form: Element): Written[] => eachOnce(fieldsWrittenIn(form));

/**
 * Records the written text of a form. Call the returned function later to get the text whose field, or form, has
 * disappeared.
 */
export const noteWritten = (form: HTMLFormElement): (() => Written[]) => {
  const written = fieldsWrittenIn(form);
  return () => {
    const present = presentForm(form);
    const fields = present.isConnected ? controlsByKey(present) : new Map();
    // Typing that belonged to a lost right has already been discarded.
    return eachOnce(written.filter(({ key, control }) => isChanged(control) && !fields.has(key)));
  };
};
