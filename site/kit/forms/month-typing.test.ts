/*
 * Checks which typed texts `monthIn` reads as a month and which give an empty text.
 */
import { expect, test } from 'vitest';
import { monthIn } from './month-typing.ts';

// 13 is above the upper limit; 0 is falsy and is looked up as a name instead, where -1 / 3 + 1 is
// no integer.
test.each([
  ['2027-03', '2027-03'],
  ['2027-3', '2027-03'],
  ['March 2027', '2027-03'],
  ['sept 2027', '2027-09'],
  ['2027 Dec', '2027-12'],
  [' 3/2027 ', '2027-03'],
  ...['', '2027', 'March', 'soon 2027', '13/2027', '0/2027', '3/27'].map((text) => [text, '']),
])('“%s” is the month “%s”', (text, month) => expect(monthIn(text)).toBe(month));
