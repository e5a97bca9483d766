/*
 * Checks the roster's sort orders, the colours of a gap and the search for similar names. The sort
 * cases share four rows and compare the result as a string of their names. The search cases look
 * through one list of ten bands.
 */
import { expect, test } from 'vitest';
import { rosterNameKey, similarRosterNames } from './roster-names.ts';
import { compareRoster, gapTone, type RosterRow } from './roster-sort.ts';

const gap = (days: number) => ({ days, date: '2027-01-01', direction: 'after' });
/**
 * C has 1 instead of `true`, so it is not local. The pull of 0 in D is a real figure, while B and
 * A have none.
 */
const rows: RosterRow[] = [
  { name: 'D', local: true, pull: 0, nearest: gap(3) },
  { name: 'C', local: 1 as never, pull: 90, nearest: gap(0), reliability: 70 },
  { name: 'B', local: true },
  { name: 'A', pull: Number.NaN, nearest: gap(20) },
];

// "days-far" starts with B, which has no gap, followed by 20, 3 and 0 days. Unknown keys leave the
// name to decide.
test.each([
  [undefined, 'DBCA'],
  [['local', 'days-near'], 'DBCA'],
  ['days-far', 'BADC'],
  ['pull', 'CDAB'],
  ['pull-low', 'ABDC'],
  [['reliability', 'name-desc'], 'CDBA'],
  [['price', 'constructor'], 'ABCD'],
])('sorted by %j: %s', (sort, order) =>
  expect(
    rows
      .toSorted((one, other) => compareRoster(one, other, sort))
      .map(({ name }) => name)
      .join(''),
  ).toBe(order),
);

test('the colours of a gap change at 7, 10 and 15 days', () =>
  expect([null, 0, 6, 7, 9, 10, 14, 15].map(gapTone).join(' ')).toBe(
    'unknown red red orange orange yellow yellow green',
  ));

test('names share a key whatever their case, accents and punctuation', () =>
  expect([' Ünder—Tow ', '!!!', undefined].map(rosterNameKey)).toEqual(['undertow', '!!!', '']));

// "Myth" is one letter from "moth", the limit for four letters; "Mole" is two away and left out.
test.each([
  ['m', []],
  ['mo', ['Math Moth', 'Mole', 'Mot', 'Moth', 'Moths']],
  ['moth', ['Moth', 'Math Moth', 'Mot', 'Moths', 'Myth']],
  ['paper lantern', ['Paper Lanterns', 'Piper Lantern', 'Piper Lintorn']],
])('"%s" is like %j', (query, names) => {
  const bands = 'Myth,Moths,Moth,Mot,Mole,Math Moth,Piper Lintorn,Pipar Lintorn,Piper Lantern,Paper Lanterns'.split(
    ',',
  );
  const found = similarRosterNames(
    query,
    bands.map((name) => ({ name })),
  );
  expect(found.map(({ name }) => name)).toEqual(names);
});
