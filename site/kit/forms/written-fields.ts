/** What people wrote in the fields of a form, and what of it has no field any more once the form was drawn again. */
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

/** Whether a form says anything else than its record, or holds a chosen file. */
export const differsFromRecord = (form: Element): boolean =>
  controlsOf(form).some((control) => {
    if (control instanceof HTMLInputElement && control.type === 'file') return Boolean(control.files?.length);
    // What is looked for in a picker is no value of the form.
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

/** A picker and what is typed in it are two controls of one field. */
const eachOnce = (fields: readonly WrittenField[]): Written[] => [
  ...new Map(fields.map(({ name, label, text }) => [name, { label, text }])).values(),
];

export const writtenIn = (form: Element): Written[] => eachOnce(fieldsWrittenIn(form));

/** Takes note of what is written in a form. Called later, the function it gives says what has lost its field, or its form. */
export const noteWritten = (form: HTMLFormElement): (() => Written[]) => {
  const written = fieldsWrittenIn(form);
  return () => {
    const present = presentForm(form);
    const fields = present.isConnected ? controlsByKey(present) : new Map();
    // What was typed under a right that is lost has been forgotten by now.
    return eachOnce(written.filter(({ key, control }) => isChanged(control) && !fields.has(key)));
  };
};
