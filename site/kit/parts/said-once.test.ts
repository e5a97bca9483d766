/*
 * Checks which pieces move out of the rows as their number grows.
 */
import { expect, test } from 'vitest';
import { saidOnce } from './said-once.ts';

test('what most of many rows, or all of a few, say alike is said once, unless a row says nothing of it', () => {
  const rows = [
    ['Ines', 'Jan 8', 'today'],
    ['Ines', 'Jan 8', ''],
    ['Ines', 'Jan 9', 'today'],
  ];
  expect(saidOnce(rows)).toEqual({
    common: ['Ines'],
    own: [
      ['Jan 8', 'today'],
      ['Jan 8', ''],
      ['Jan 9', 'today'],
    ],
    unless: false,
  });
  // Six rows need more than half: Jan 8 has four, while the blank keeps today in the rows.
  expect(saidOnce([...rows, ...rows])).toMatchObject({
    common: ['Ines', 'Jan 8'],
    own: [['today'], [''], ['Jan 9', 'today'], ['today'], [''], ['Jan 9', 'today']],
    unless: 'Unless said otherwise:',
  });
  // A single row has no other to agree with.
  expect(saidOnce([['Ines', 'Jan 8']])).toEqual({ common: [], own: [['Ines', 'Jan 8']], unless: false });
});
