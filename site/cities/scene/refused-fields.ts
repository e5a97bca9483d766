/** Where a refusal is said in the editors: at the fields that it is about. */
import { describeInvalid, goToField, reportInvalid } from '../../kit/forms/field-messages.ts';
import { errorLine } from '../../kit/forms/form-values.ts';

/** The words by which a refusal tells that it is about a field, in the order in which they count. */
export type FieldWords = Record<string, RegExp>;

/** A publication names all that it lacks at once; a draft needs little, and what it lacks is said there. */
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
