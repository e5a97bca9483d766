import { expect, test } from 'vitest';
import { built, html } from '../../kit/markup.ts';
import type { FinanceLine } from '../../records/finance-records.ts';
import { followChoices, lineActionForm } from './line-forms.ts';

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
  expect(fields.map(({ value }) => value)).toEqual(['', '', '', '']);
  expect(fields.map((field) => field.closest('label')?.hidden)).toEqual([false, false, false, false]);
});
