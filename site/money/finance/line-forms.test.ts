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

test('pay for hours that nobody has approved is not typed in, and leads to the hours', () => {
  const line = { payments: [], revision: 1, terms: { basis: 'hourly' }, hours: { minutes: 240, status: 'submitted' } };
  const form = lineActionForm(line as unknown as FinanceLine, ['payment', 'approve_hours']);
  const page = built(html`<div>${form}</div>`).firstElementChild as HTMLElement;
  const isHidden = (name: string) => page.querySelector(`[name=${name}]`)?.closest('label')?.hidden;
  followChoices(page);
  expect([isHidden('amount'), isHidden('hours')]).toEqual([true, true]);
  page.querySelector<HTMLElement>('[data-approve-hours]')?.click();
  expect([isHidden('amount'), isHidden('hours')]).toEqual([true, false]);
});
