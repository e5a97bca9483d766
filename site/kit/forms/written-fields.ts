/** The text that people have written in a form, and which of it has no field after a redraw. */
import { labelOf } from './field-messages.ts';
import {
  type Control,
  controlsByKey,
  controlsOf,
  fieldNameOf,
  isBox,
  isCarried,
  isFilter,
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

interface WrittenField {
  key: string;
  control: Control;
  label: string;
}

const fieldsWrittenIn = (form: Element): WrittenField[] =>
  [...controlsByKey(form)].flatMap(([key, control]) => {
    // A choice is quickly made again.
    const isChoice = isBox(control) || control.matches('select, [data-crew-query]');
    const isWritten =
      fieldNameOf(control) && isChanged(control) && isCarried(control) && !isChoice && control.value.trim();
    return isWritten ? [{ key, control, label: labelOf(control) }] : [];
  });

/** Reads the newest text, as people may type on while the page is redrawn. */
const textsOf = (fields: readonly WrittenField[]): Written[] =>
  fields.map(({ label, control }) => ({ label, text: control.value }));

export const writtenIn = (form: Element): Written[] => textsOf(fieldsWrittenIn(form));

/**
 * Records the written text of a form. Call the returned function later to get the text whose field, or form, has
 * disappeared.
 */
export const noteWritten = (form: HTMLFormElement): (() => Written[]) => {
  // A dialog that was just closed is still in the document for a moment. Its form was saved or discarded.
  const isClosed = form.closest('dialog:not([open])') !== null;
  const written = isClosed || isFilter(form) ? [] : fieldsWrittenIn(form);
  return () => {
    const present = presentForm(form);
    const fields = present.isConnected ? controlsByKey(present) : new Map();
    // Typing that belonged to a lost right has already been discarded.
    return textsOf(written.filter(({ key, control }) => isChanged(control) && !fields.has(key)));
  };
};
