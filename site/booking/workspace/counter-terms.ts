/** A band's counterproposal. Its fields belong to one of the responses, and nothing typed in them is left out unsaid. */
import { clearInvalid } from '../../kit/forms/field-messages.ts';
import { isControl, presentValue, recordedValue, textsOf } from '../../kit/forms/form-values.ts';
import { typedCents } from '../../money/shared/payout-terms.ts';
import type { PayBasis } from '../../records/booking-records.ts';
import { payFault } from '../shared/offer-terms.ts';

const termsOf = (form: Element): HTMLDetailsElement | null => form.querySelector('[data-counter-terms]');

/** Whoever types terms proposes them, and whoever chooses to propose some finds their fields open. */
export const followResponse = (changed: EventTarget | null): void => {
  if (!isControl(changed) || !changed.form) return;
  const terms = termsOf(changed.form);
  const response = changed.form.elements.namedItem('intent');
  if (!terms || !(response instanceof HTMLSelectElement)) return;
  if (changed === response) terms.open = response.value === 'counter';
  if (!terms.contains(changed)) return;
  // The message may speak of one field and be mended in another.
  for (const field of terms.querySelectorAll<HTMLElement>('[data-validation-error]')) clearInvalid(field);
  if (response.value === 'counter') return;
  response.value = 'counter';
  response.dispatchEvent(new Event('input', { bubbles: true }));
};

/** Terms were typed, and another response was chosen after all. */
export const leavesOutTerms = (form: HTMLFormElement, intent: string): boolean =>
  intent !== 'counter' &&
  [...(termsOf(form)?.querySelectorAll('input, select, textarea') ?? [])].some(
    (control) => isControl(control) && control.type !== 'hidden' && presentValue(control) !== recordedValue(control),
  );

/** What would be refused of the pay that is proposed, and at which field to say so. */
export const counterFault = (form: HTMLFormElement): { field: string; message: string } | undefined => {
  const data = new FormData(form);
  if (!termsOf(form) || data.get('intent') !== 'counter') return undefined;
  const texts = textsOf(data, 'term.basis', 'term.splitBasis', 'term.depositDue', 'term.paymentDue');
  const fault = payFault({
    basis: texts['term.basis'] as PayBasis,
    guarantee: typedCents(data.get('term.guarantee')) ?? null,
    percent: Number(data.get('term.percent')) || null,
    splitBasis: texts['term.splitBasis'],
    deposit: typedCents(data.get('term.deposit')) ?? null,
    depositDue: texts['term.depositDue'],
    paymentDue: texts['term.paymentDue'],
  });
  return fault && { field: `term.${fault.field}`, message: fault.message };
};
