/*
 * Checks that `gathered` merges rows for which the callback gives the same key.
 */
import { expect, test } from 'vitest';
import { gathered } from './closeout-parts.ts';

test('items that read the same are one row with their number, and those that lead somewhere stay apart', () => {
  const rows = ['', '', 'a', 'b'].map((href, at) => ({
    key: at,
    label: href ? 'Shift' : 'A private finance item',
    href,
  }));
  // Rows without `href` share their label as key; the others keep 2 and 3.
  expect(gathered(rows, ({ key, label, href }) => (href ? key : label)).map(({ label }) => label)).toEqual([
    'A private finance item × 2',
    'Shift',
    'Shift',
  ]);
});
