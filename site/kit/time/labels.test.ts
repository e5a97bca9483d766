/*
 * Checks that days and moments are worded correctly across time zones, for every kind of input
 * from a bare day to text that is no date, and that a field's local time leads back to the same
 * instant.
 */
import { expect, test } from 'vitest';
import { type DateShape, dayLabel, instantLabel } from './labels.ts';
import { localDateTime } from './local-date-time.ts';

/**
 * 3 AM in UTC is still 7 PM on March 5 in the scene, but already March 6 in Berlin, so a wrong
 * zone shows up as a wrong day.
 */
const late = '2027-03-06T03:00:00Z';

test.each([
  ['a day is the same in every zone', dayLabel('2027-03-05', { zone: 'Pacific/Kiritimati' }), 'Mar 5, 2027'],
  ['an instant is the scene’s', instantLabel(late), 'Mar 5, 2027, 7:00 PM'],
  ['or its own zone’s', dayLabel(late, { zone: 'Europe/Berlin' }), 'Mar 6, 2027'],
  ['a mistyped zone is the scene’s', dayLabel(late, { zone: 'Pacific' }), 'Mar 5, 2027'],
  ['a day has no time', instantLabel('2027-03-05'), 'Mar 5, 2027'],
  ['nothing', instantLabel(null, { empty: 'Not recorded' }), 'Not recorded'],
  ['words with a number', instantLabel('Room 5'), 'Room 5'],
  ['a day that is none', dayLabel('2027-02-30'), '2027-02-30'],
])('%s', (_, label, words) => expect(label.replace(/\s/g, ' ')).toBe(words));

// Each shape is its own expected result, as its name is how it writes this very moment.
test.each<DateShape>([
  ...(['Mar 5', 'Mar 5, 2027', 'March 5'] as const),
  ...(['Fri, Mar 5', 'Fri, Mar 5, 2027', 'Fri, March 5', 'Friday, March 5, 2027', 'March 2027'] as const),
  ...(['7:00 PM', '7:00 PM PST', '7:00:00 PM', 'Mar 5, 7:00 PM', 'Fri, Mar 5, 2027, 7:00 PM PST'] as const),
  ...(['Mar 5, 2027, 7:00:00 PM PST'] as const),
])('the shape %s writes what it is called', (shape) =>
  expect(instantLabel(late, { as: shape }).replace(/\s/g, ' ')).toBe(shape),
);

test('a field shows an instant as the local time that means it', () => {
  const instant = '2027-03-06T03:00:00.000Z';
  // `Date` reads a text without a zone as device time, so this holds wherever the test runs.
  expect(new Date(localDateTime(instant)).toISOString()).toBe(instant);
});
