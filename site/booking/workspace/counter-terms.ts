/**
 * A band's counterproposal. Its fields belong to one of the responses; if another is chosen, the member is told that
 * typed terms are left out.
 */
import { isControl, presentValue, recordedValue } from '../../kit/forms/form-values.ts';

const termsOf = (form: Element): HTMLDetailsElement | null => form.querySelector('[data-counter-terms]');

/** Typing terms selects "propose", and selecting "propose" opens the fields. */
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

/** Whether terms were typed, but another response was chosen. */
export const leavesOutTerms = (form: HTMLFormElement, intent: string): boolean =>
  intent !== 'counter' &&
  [...(termsOf(form)?.querySelectorAll('input, select, textarea') ?? [])].some(
    (control) => isControl(control) && control.type !== 'hidden' && presentValue(control) !== recordedValue(control),
  );
