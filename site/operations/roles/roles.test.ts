/*
 * Checks which month the publication calendar shows and how it fills its grid, by calling both
 * functions directly under a fixed server time.
 */
import { expect, test } from 'vitest';
import { built } from '../../kit/markup.ts';
import { observeServerTime } from '../../kit/time/scene-clock.ts';
import { monthShown, publicationCalendar } from './publication-calendar.ts';

// Columns: the month asked for, the first item's due day, the month expected. `2027-13` is no real
// month, and it gives the present month rather than the item's.
test.each([
  ['the one asked for', '2027-03', '2027-01-04', '2027-03'],
  ['that of the first item', null, '2027-01-04', '2027-01'],
  ['that of the show', null, '', '2027-02'],
  ['the present one', '2027-13', '2027-01-04', '2027-04'],
])('the month is %s', (_, asked, due, month) => {
  // It is still March in the scene's time zone, but the months here are those of UTC.
  observeServerTime('2027-04-01T03:00:00Z');
  expect(monthShown(asked, [{ due }], '2027-02-10')).toBe(month);
});

test('weeks begin on Sunday, and every day keeps its count while one is chosen', () => {
  const items = ['2027-05-03', '2027-05-03', '2027-05-31'].map((due) => ({ due }));
  const grid = built(publicationCalendar(items, '', '#/work/roles/show/a?day=2027-05-03'));
  // May 1, 2027 is a Saturday, so six blank cells stand before it.
  expect(grid.querySelectorAll('i')).toHaveLength(6);
  expect([...grid.querySelectorAll('button:has(b)')].map(({ ariaLabel }) => ariaLabel)).toEqual([
    'May 3, 2027 / 2 publication items',
    'May 31, 2027 / 1 publication items',
  ]);
});
