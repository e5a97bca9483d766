import { expect, test } from 'vitest';
import { built, html } from '../../kit/markup.ts';
import type { FinanceLine } from '../../records/finance-records.ts';
import { lineActionForm } from './line-forms.ts';

test('a payment that was corrected is not offered to be corrected again', () => {
  const payment = { direction: 'payout', amount: 5000, paidOn: '2027-01-09' };
  const payments = [
    { ...payment, id: 'wrong', reversed: true },
    { ...payment, id: 'right', reversed: false },
  ];
  const form = built(html`${lineActionForm({ payments, revision: 1 } as FinanceLine, ['reverse_payment'])}`);
  const choices = [...form.querySelectorAll<HTMLOptionElement>('[name=paymentId] option')];
  expect(choices.map(({ value }) => value)).toEqual(['', 'right']);
});
