/*
 * Builds the terms form and the action form into real elements and reads back what a member would
 * see in them. The action form is checked for what it offers and what it leaves empty, the terms
 * form for how stored numbers are written and how one source replaces another. Listeners sit on
 * the element around a form, so the tests wrap it in a div where they need them.
 */
import { expect, test } from 'vitest';
import { built, html } from '../../kit/markup.ts';
import type { FinanceLine, FinanceShowView } from '../../records/finance-records.ts';
import { fillFromSource, followChoices, lineActionForm, termsForm } from './line-forms.ts';

test('a payment that was corrected is not offered to be corrected again', () => {
  const payment = { direction: 'payout', amount: 5000, paidOn: '2027-01-09' };
  const payments = [
    { ...payment, id: 'wrong', reversed: true },
    { ...payment, id: 'right', reversed: false },
  ];
  const form = built(
    html`${lineActionForm({ payments, revision: 1, terms: { basis: 'flat' } } as FinanceLine, ['reverse_payment'])}`,
  );
  const choices = [...form.querySelectorAll<HTMLOptionElement>('[name=paymentId] option')];
  // The empty value is the prompt to choose a record, so 'right' is the only payment offered.
  expect(choices.map(({ value }) => value)).toEqual(['', 'right']);
});

test('a payment can be typed in before its hours are approved, and nothing is typed for anybody', () => {
  const line = { payments: [], revision: 1, terms: { basis: 'hourly' }, hours: { minutes: 240, status: 'submitted' } };
  const form = lineActionForm({ ...line, outstanding: 8800 } as unknown as FinanceLine, ['payment', 'approve_hours']);
  const page = built(html`<div>${form}</div>`).firstElementChild as HTMLElement;
  followChoices(page);
  const fields = ['amount', 'paidOn', 'reference', 'reason'].map(
    (name) => page.querySelector<HTMLInputElement>(`[name=${name}]`) as HTMLInputElement,
  );
  // The outstanding 8800 must not turn up as a suggested amount.
  expect(fields.map(({ value }) => value)).toEqual(['', '', '', '']);
  // Payment comes first among the offered actions, so it is the selected one, and its fields show
  // although the hours are only submitted.
  expect(fields.map((field) => field.closest('label')?.hidden)).toEqual([false, false, false, false]);
});

test('saved terms stand in their form as people write them, and a currency that nobody recorded stays open', () => {
  const terms = { amount: 12050, rate: 2200, plannedMinutes: 330, percentBps: 1250, sourceKey: '' };
  const view = { sources: [], people: [] } as unknown as FinanceShowView;
  const form = built(html`${termsForm(view, { revision: 1, terms } as unknown as FinanceLine, '')}`);
  const said = ['amount', 'rate', 'plannedHours', 'percent', 'currency'].map(
    (name) => form.querySelector<HTMLInputElement>(`[name=${name}]`)?.value,
  );
  // These were 12050 cents, 2200 cents, 330 minutes and 1250 basis points. The terms have no
  // currency, so that field is empty rather than USD.
  expect(said).toEqual(['120.50', '22.00', '5.5', '12.5', '']);
});

test('a source that is chosen in place of another leaves nothing of that one in the form', () => {
  const split = { basis: 'split', currency: 'EUR', percentBps: 1250, splitNote: 'of the door', due: '2027-01-09' };
  const sources = [
    { key: 'band', label: 'Gravel Psalm', evidence: 'Offer 2', kind: 'artist', terms: split },
    { key: 'crew', label: 'Kit', evidence: 'Shift 1', kind: 'crew', terms: { basis: 'hourly', rate: 2200 } },
  ];
  const view = { sources, people: [] } as unknown as FinanceShowView;
  const page = built(html`<div>${termsForm(view, undefined, 'band')}</div>`).firstElementChild as HTMLElement;
  fillFromSource(page, view.sources);
  const said = () =>
    ['payee', 'percent', 'rate', 'splitNote', 'due', 'currency'].map(
      (name) => page.querySelector<HTMLInputElement>(`[name=${name}]`)?.value,
    );
  expect(said()).toEqual(['Gravel Psalm', '12.5', '', 'of the door', '2027-01-09', 'EUR']);
  const choice = page.querySelector('[name=sourceKey]') as HTMLSelectElement;
  choice.value = 'crew';
  choice.dispatchEvent(new Event('change', { bubbles: true }));
  // The crew source has no percentage, note, due date or currency: the first three are emptied and
  // the currency falls back to USD.
  expect(said()).toEqual(['Kit', '', '22.00', '', '', 'USD']);
});
