/** Shows a refusal in the editors beside the fields that it is about. */
import { describeInvalid, goToField, reportInvalid } from '../../kit/forms/field-messages.ts';
import { errorLine } from '../../kit/forms/form-values.ts';

/** For each field, a pattern that matches refusals about it. The first match counts. */
export type FieldWords = Record<string, RegExp>;

/** A refused publication marks every missing field at once. A refused draft marks only what it needs. */
export const sayAtFields = (form: HTMLFormElement, words: FieldWords, isPublishing: boolean): void => {
  const line = errorLine(form);
  const refusal = line.textContent ?? '';
  if (!refusal) return;
  if (isPublishing && form.querySelector(':invalid')) reportInvalid(form);
  else {
    const name = Object.keys(words).find((one) => words[one]?.test(refusal));
    const field = name && form.elements.namedItem(name);
    if (!(field instanceof HTMLElement)) return;
    goToField(describeInvalid(field, refusal));
  }
  line.textContent = '';
};
