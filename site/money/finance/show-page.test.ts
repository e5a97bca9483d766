import { expect, test } from 'vitest';
import { page as browser } from 'vitest/browser';
import { built, html } from '../../kit/markup.ts';
import type { FinanceShowView } from '../../records/finance-records.ts';
import { showPage } from './show-page.ts';

const pay = (rate: number | null) => ({ basis: 'hourly', rate });
const terms = { payee: 'Lena', basis: 'hourly', currency: 'USD', due: '', sourceKey: 'k', sourceId: 'door' } as const;

const drawnWith = (more: Partial<FinanceShowView>, canReviewProvider = false) => {
  const view: FinanceShowView = {
    event: { id: 'tide', title: 'Tide', date: '2027-01-08', timeZone: 'UTC' },
    rights: { admin: false, edit: false, hours: false },
    projectedCost: null,
    agreedPayable: null,
    actualPaid: 0,
    outstanding: null,
    variance: null,
    uncounted: [],
    revenue: { gross: null, net: null, taxDeduction: null, excluded: null, formula: '', policyNote: '' },
    unresolved: [],
    sources: [],
    sharedBlockers: [],
    people: [],
    basis: '',
    settlement: { status: 'approved', stale: true, versions: [{ version: 1, at: '2027-01-09T10:00:00Z' }] },
    lines: [
      { id: 'a', status: 'estimate', sourceChanged: false, terms, calculation: { amount: null, formula: '' }, paid: 0 },
    ],
    revisedPay: [
      { id: 'door', offerType: 'shift', previous: pay(2000), revised: pay(2200) },
      { id: 'bar', offerType: 'task', previous: pay(null), revised: pay(1800) },
    ],
    ticketFinance: {
      state: 'identity_review',
      providerId: 'ev 1',
      period: '',
      lastSuccess: '',
      checkedAt: '',
      totals: { gross: 10_000, refunds: 2500 },
      issue: 'Two shows claim it.',
    },
    figureSources: { sales: { reconciled: false, revision: 0, at: '', source: '' }, canReviewProvider },
    ...more,
  };
  const { body, mount } = showPage(view);
  const section = document.createElement('section');
  section.append(built(html`${body}`));
  mount?.(section);
  return section;
};
const drawn = (canReviewProvider: boolean) => drawnWith({}, canReviewProvider);

test('revised pay warns on its line or waits for review; a disputed report is linked only for its reviewers', () => {
  const page = drawn(true);
  const links = (part: string, on = page) =>
    [...on.querySelectorAll(`a[href*="${part}"]`)].map((link) => link.getAttribute('href'));
  expect(page.querySelector('.finance-lines')?.textContent).toContain('agreement · $20.00 / hour → $22.00 / hour');
  expect(page.textContent).toContain('Unconfirmed → $18.00 / hour');
  expect(links('pay-changes')).toEqual(['#/work/pay-changes/task/bar']);
  expect(page.textContent).toMatch(/After buyer refunds\s*\$75\.00/);
  expect([links('integrations'), links('integrations', drawn(false))]).toEqual([
    ['#/integrations/ticket?identity=ev%201'],
    [],
  ]);
  expect(page.textContent).toContain('Earlier sign-off / source changed');
  expect(page.textContent).not.toContain('Jan 9');
});

test('reported takings fill the empty fields of the revenue form alone', () => {
  const reported = { presale: 105_600, door: 36_000, refunds: null, paidAttendance: 0, source: 'Door report' };
  const page = drawnWith({ rights: { admin: true, edit: true, hours: true }, reported });
  const fieldOf = (name: string) => page.querySelector<HTMLInputElement>(`[name=${name}]`) as HTMLInputElement;
  fieldOf('door').value = '348';
  page.querySelector<HTMLElement>('[data-finance-reported]')?.click();
  const names = ['presale', 'door', 'refunds', 'other', 'paidAttendance', 'source'];
  expect(names.map((name) => fieldOf(name).value)).toEqual(['1056.00', '348', '', '', '0', 'Door report']);
});

test('only what is agreed and unpaid is overdue', () => {
  const line = (id: string, status: 'committed' | 'estimate', paid: number, due = '2020-01-01') => ({
    id,
    status,
    paid,
    sourceChanged: false,
    terms: { ...terms, due },
    calculation: { amount: 5000, formula: '' },
  });
  const lines = [
    line('owed', 'committed', 2000),
    line('paid', 'committed', 5000),
    line('guessed', 'estimate', 0),
    line('later', 'committed', 0, '2999-01-01'),
  ];
  const overdue = [...drawnWith({ lines }).querySelectorAll('.finance-lines li')].filter((row) =>
    row.textContent?.includes('Overdue'),
  );
  expect(overdue.map((row) => row.querySelector('a')?.hash)).toEqual(['#/work/finance/show/tide/line/owed']);
});

test('the warning counts people and names only those whom several entries could mean', () => {
  const line = (id: string, payee: string) => ({
    id,
    status: 'estimate' as const,
    paid: 0,
    sourceChanged: false,
    terms: { ...terms, payee },
    calculation: { amount: null, formula: '' },
  });
  const page = drawnWith({
    lines: [line('a', 'Lena'), line('b', 'Dev'), line('c', 'Dev')],
    uncounted: [
      { payee: 'Kit', amount: 9000, isAgreed: true },
      { payee: 'Kit', amount: null, isAgreed: true },
      { payee: 'The Band', amount: null, isAgreed: false },
    ],
    unresolved: ['Reconcile it', 'Lena: No hours.', 'Dev: No receipt.', 'Kit: not recorded', 'Kit: not recorded'],
  });
  const points = [...page.querySelectorAll('.finance-review li')].map((point) => point.textContent?.trim());
  expect(points).toEqual([
    'Reconcile it',
    'Dev: No receipt.',
    '1 person, $90.00, not linked yet',
    '1 obligation to complete',
  ]);
  const told = [...page.querySelectorAll('.finance-lines li')].filter((row) => row.textContent?.includes('No hours.'));
  expect(told.map((row) => row.querySelector('a')?.hash)).toEqual(['#/work/finance/show/tide/line/a']);
});

test('the revenue that is missing leads to its first field', async () => {
  await browser.viewport(1280, 800);
  const page = drawnWith({
    event: { id: 'tide', title: 'Tide', date: '2020-01-08', timeZone: 'UTC' },
    rights: { admin: true, edit: true, hours: true },
    unresolved: ['Reconcile the actual revenue'],
  });
  document.body.append(page);
  page.querySelector<HTMLElement>('[data-finance-jump="revenue"]')?.click();
  expect(document.activeElement?.matches('[data-finance-place="revenue"] :is(input, select)')).toBe(true);
  page.remove();
});
