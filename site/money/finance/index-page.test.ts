import { expect, test } from 'vitest';
import { built, html } from '../../kit/markup.ts';
import type { FinanceIndex } from '../../records/finance-records.ts';
import { indexPage, isOwnFirst } from './index-page.ts';

type Own = FinanceIndex['own'];

const event = { id: 'tide', title: 'Tide', date: '2027-01-08', timeZone: 'UTC' };
const none = { items: [], page: 1, total: 0, more: false };

const pay = (outstanding: number | null): Own['items'][number] => ({
  id: 'a',
  event,
  terms: { basis: 'flat', due: '' },
  amount: outstanding,
  paid: 0,
  outstanding,
});

const drawn = (own: Partial<Own>, q = ''): string => {
  const index: FinanceIndex = {
    q,
    partnerStatements: [],
    own: { ...none, ...own },
    agreements: { items: [] },
    hoursQueue: { items: [] },
    shows: none,
  };
  return built(html`${indexPage(index, { ownFirst: isOwnFirst(index) }).body}`).textContent ?? '';
};

test('what is still to be paid is added up only where every such record is at hand', () => {
  const items = [pay(12_000), pay(5050), pay(null), pay(0)];
  expect(drawn({ items })).toMatch(/Still to be paid\s*\$170\.50\s*1 without an amount yet/);
  expect(drawn({ items, more: true })).toContain('Still to be paid');
  expect(drawn({ items: items.slice(0, 3), more: true })).not.toContain('Still to be paid');
  expect(drawn({ items, page: 2 })).not.toContain('Still to be paid');
});

test('hours that wait for approval count for what they come to', () => {
  const claimed = { minutes: 300, rate: 2200, amount: 11_000 };
  const waiting = { ...pay(null), terms: { basis: 'hourly' as const, due: '' }, claimed };
  const words = drawn({ items: [waiting] });
  expect(words).toMatch(/Still to be paid\s*\$110\.00\s*Once ur hours are approved/);
  expect(words).toContain('outstanding: $110.00 once ur hours are approved');
  expect(drawn({ items: [waiting, pay(5000)] })).toMatch(/\$160\.00\s*\$110\.00 of it once/);
});

test('a search that finds no show says so, and sends nobody to agreements that they do not have', () => {
  const noShow = 'No show-finance access matches this search.';
  expect(drawn({}, 'tide')).toContain(noShow);
  expect(drawn({}, 'tide')).not.toContain('stay above');
  expect(drawn({ items: [pay(100)] }, 'tide')).toContain(`${noShow} Your own agreements stay above.`);
  expect(drawn({ items: [pay(100)] })).not.toContain(noShow);
});
