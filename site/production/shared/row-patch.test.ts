/*
 * Checks the merge of a member's patch with the saved rows, cell by cell. Cells are single
 * letters, and a capital marks a change, so a whole case fits on one line.
 */
import { expect, test } from 'vitest';
import { mergeRowPatch } from './row-patch.ts';

/** "a:xy" is the row `a` with two cells. */
const rows = (written: string) =>
  written
    .split(' ')
    .filter(Boolean)
    .map((row) => ({ id: row[0] as string, value: { one: row[2], two: row[3] } }));

// The columns are the starting rows, the member's rows, the saved rows and the result. An
// undefined result is a conflict, while an empty text means that no rows are left.
test.each([
  ['two cells of one row', 'a:xy', 'a:Xy', 'a:xY', 'a:XY'],
  ['the same change twice', 'a:xy', 'a:Xy b:xy', 'a:Xy b:xy', 'a:Xy b:xy'],
  ['one cell changed by both', 'a:xy', 'a:Xy', 'a:Zy', undefined],
  ['a row that the other added', 'a:xy', 'a:xy b:xy', 'c:xy a:xy', 'c:xy a:xy b:xy'],
  ['an untouched row that the other removed', 'a:xy b:xy', 'a:Xy b:xy', 'a:xy', 'a:Xy'],
  ['an edited row that the other removed', 'a:xy', 'a:Xy', '', undefined],
  ['removing a row that the other edited', 'a:xy', '', 'a:xY', undefined],
  ['a row removed by both', 'a:xy', '', '', ''],
  ['a new row that is saved with other words', '', 'a:xy', 'a:xY', undefined],
  ['an order that nobody chose by hand', 'a:xy b:xy', 'a:Xy b:xy', 'b:xy a:xy', 'b:xy a:Xy'],
])('%s', (_, base, next, saved, merged) =>
  expect(mergeRowPatch(rows(saved), { base: rows(base), next: rows(next), moved: [] })).toEqual(
    merged === undefined ? undefined : rows(merged),
  ),
);

test('a moved row goes behind the one that the member sees before it', () => {
  // `a` is taken out and put back behind `c`, so `d`, which the member has not seen, stays last.
  const patch = { base: rows('a:xy b:xy c:xy'), next: rows('b:xy c:xy a:xy'), moved: ['a'] };
  expect(mergeRowPatch(rows('a:xy b:xy c:xy d:xy'), patch)).toEqual(rows('b:xy c:xy a:xy d:xy'));
});
