/*
 * Renders the page of a payee and compares the words about what was agreed. Each case pairs terms
 * with the text expected, including terms that carry a value belonging to another basis, which
 * must not be read out as agreed.
 */
import { expect, test } from 'vitest';
import { built, html } from '../../kit/markup.ts';
import type { FinanceLineView, LineTerms } from '../../records/finance-records.ts';
import { personalPage } from './line-page.ts';

test.each<[Pick<LineTerms, 'basis'> & Partial<LineTerms>, string]>([
  [{ basis: 'flat', amount: 15_000, currency: 'USD' }, 'Agreed rate/flat: $150.00'],
  [{ basis: 'hourly', amount: 15_000, percentBps: 5000, currency: 'USD' }, 'Agreed rate/flat: Not resolved'],
  [{ basis: 'split', percentBps: 1255, currency: 'USD' }, 'Agreed rate/flat: Not resolved Split: 12.55%'],
  [{ basis: 'split', splitNote: 'of the door', currency: 'USD' }, 'Agreed rate/flat: Not resolved Split: of the door'],
  [{ basis: 'unpaid', amount: 15_000, currency: 'USD' }, 'Agreed rate/flat: Not resolved'],
  [{ basis: 'flat', amount: 15_000, currency: 'EUR' }, 'Agreed rate/flat: Currency review required / EUR'],
])('a payee reads what was agreed, and no sum that was not: %o', (terms, words) => {
  const line = { id: 'l1', revision: 1, status: 'committed', terms, amount: null, paid: 0, payments: [] };
  const { body } = personalPage({ own: true, hoursOnly: false, line } as unknown as FinanceLineView, 's1');
  const said = [...built(html`${body}`).querySelectorAll('.finance-words')].map(({ textContent }) => textContent);
  // The due words follow straight after the expected ones, so the match also proves that no split
  // is mentioned in the cases that name none.
  expect(said.join(' ')).toContain(`${words} Payment due Not recorded`);
});
