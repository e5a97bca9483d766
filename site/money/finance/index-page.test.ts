/*
 * Renders the finance index with one accepted agreement and checks the words about its pay. Each
 * case changes only some of the terms, and the other lists are empty, so the sums found in the
 * text come from that agreement.
 */
import { expect, test } from 'vitest';
import { built, html } from '../../kit/markup.ts';
import type { FinanceIndex } from '../../records/finance-records.ts';
import { indexPage } from './index-page.ts';

const none = { items: [], page: 1, total: 0, more: false };

/**
 * Without changes this is a flat agreement in USD with neither rate nor amount, which is the third
 * case.
 */
const agreement = (terms: Partial<FinanceIndex['agreements']['items'][number]['terms']>) => ({
  label: 'Door',
  version: '2',
  event: { title: 'Tide' },
  terms: { basis: 'flat' as const, currency: 'USD', rate: null, amount: null, ...terms },
  href: '#/work/shifts/a',
});

test.each([
  [{ basis: 'hourly' as const, rate: 2200 }, '$22.00 per hour'],
  [{ amount: 12_050 }, '$120.50'],
  [{}, 'Amount depends on the recorded agreement'],
  [{ amount: 12_050, currency: 'EUR' }, 'Currency review required / EUR'],
])('an accepted agreement says what it pays: %o', (terms, words) => {
  const index: FinanceIndex = {
    q: '',
    partnerStatements: [],
    own: none,
    agreements: { items: [agreement(terms)] },
    hoursQueue: { items: [] },
    shows: none,
  };
  const text = built(html`${indexPage(index).body}`).textContent ?? '';
  expect(text).toContain('Door / Tide');
  expect(text).toContain(words);
});
