/** For a form whose facts may be settled while somebody types: it then stands without their fields. */
import { drawLatest, type Redrawing } from './after-write.ts';
import { type Control, controlsByKey, fieldNameOf, isBox, isCarried, presentForm } from './form-values.ts';
import { isChanged } from './typing.ts';
import { labelOf, offerTexts, type Written } from './unplaced-typing.ts';

const textIn = (control: Control): string =>
  control instanceof HTMLSelectElement ? (control.selectedOptions[0]?.label ?? '') : control.value;

/** What people wrote in a form, by the keys of its controls. */
const writtenIn = (form: HTMLFormElement): [key: string, name: string, written: Written][] =>
  [...controlsByKey(form)].flatMap(([key, control]) => {
    const name = fieldNameOf(control);
    const text = textIn(control);
    const isWritten = name && isChanged(control) && isCarried(control) && !isBox(control) && text.trim();
    return isWritten ? [[key, name, { label: labelOf(control), text }]] : [];
  });

/**
 * A form's `latest`, as `drawLatest`. What was written in a field that is gone is there to be copied; it fails then, so
 * that the form does not say that all is kept.
 */
export const drawLatestWithoutSettled = async (form: HTMLFormElement, shell: Redrawing): Promise<void> => {
  const written = writtenIn(form);
  await drawLatest(shell);
  const present = presentForm(form);
  if (!present.isConnected) return;
  const fields = controlsByKey(present);
  // A picker and what is typed in it are two controls of one field.
  const settled = new Map(written.flatMap(([key, name, text]) => (fields.has(key) ? [] : [[name, text]])));
  if (!settled.size) return;
  const reason = `${[...settled.values()].map(({ label }) => label).join(', ')} can no longer be changed here.`;
  offerTexts([...settled.values()], reason);
  throw new Error(reason);
};
