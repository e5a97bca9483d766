/** A band's counterproposal. Its fields belong to one of the responses, and nothing typed in them is left out unsaid. */
import { isControl, presentValue, recordedValue } from '../../kit/forms/form-values.ts';

const termsOf = (form: Element): HTMLDetailsElement | null => form.querySelector('[data-counter-terms]');

/** Whoever types terms proposes them, and whoever chooses to propose some finds their fields open. */
export const followResponse = (changed: EventTarget | null): void => {
  if (!isControl(changed) || !changed.form) return;
  const terms = termsOf(changed.form);
  const response = changed.form.elements.namedItem('intent');
  if (!terms || !(response instanceof HTMLSelectElement)) return;
  if (changed === response) terms.open = response.value === 'counter';
  if (!terms.contains(changed) || response.value === 'counter') return;
  response.value = 'counter';
  response.dispatchEvent(new Event('input', { bubbles: true }));
};

/** Terms were typed, and another response was chosen after all. */
export const leavesOutTerms = (form: HTMLFormElement, intent: string): boolean =>
  intent !== 'counter' &&
  [...(termsOf(form)?.querySelectorAll('input, select, textarea') ?? [])].some(
    (control) => isControl(control) && control.type !== 'hidden' && presentValue(control) !== recordedValue(control),
  );
