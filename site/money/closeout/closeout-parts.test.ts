import { expect, test } from 'vitest';
import type { CloseoutReview } from '../../records/closeout-records.ts';
import { gathered, showBadge } from './closeout-parts.ts';

test('items that read the same are one row with their number, and those that lead somewhere stay apart', () => {
  const rows = ['', '', 'a', 'b'].map((href, at) => ({
    key: at,
    label: href ? 'Shift' : 'A private finance item',
    href,
  }));
  expect(gathered(rows, ({ key, label, href }) => (href ? key : label)).map(({ label }) => label)).toEqual([
    'A private finance item × 2',
    'Shift',
    'Shift',
  ]);
});

test.each([
  ['2999-01-01', 'quiet'],
  ['2001-01-01', 'attention'],
])('what is outstanding asks for attention only once the show is over: %s', (date, tone) => {
  const view = {
    event: { title: 'Rust Carnival', date, timeZone: 'America/Los_Angeles' },
    source: { completed: false, cancelled: false },
  } as CloseoutReview;
  expect(String(showBadge(view, 'outstanding'))).toContain(`data-tone="${tone}"`);
  expect(String(showBadge(view, 'overdue'))).toContain('data-tone="stopped"');
});
