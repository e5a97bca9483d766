/*
 * Adds stickers to one shared list through `addSticker` and checks the placements it gives them.
 */
import { expect, test } from 'vitest';
import type { SpreadNote } from '../../records/book-design-records.ts';
import { addSticker, type SpreadDraft } from './spread-draft.ts';

const note: SpreadNote = { text: '', style: 'hand', font: '', shared: false };

test('a full spread has room for every sticker, and one that was arranged stays where it lies', () => {
  const entries: SpreadDraft['entries'] = [];
  const add = (until: number) => {
    while (entries.length < until) addSticker(entries, `s${entries.length}`, note);
    return entries.map(({ placement }) => placement);
  };
  // Each pair must be at least 27 times the size apart on one axis: at size 0.5 that is 13.5
  // percent of the page.
  const isApart = add(12).every(({ x, y, size }, index, all) =>
    all.slice(index + 1).every((other) => Math.abs(x - other.x) >= 27 * size || Math.abs(y - other.y) >= 27 * size),
  );
  expect(isApart).toBe(true);

  // Emptied in place, as `add` keeps working on this same array.
  entries.length = 0;
  const moved = { x: 50, y: 50, rotation: 0, size: 1.2 };
  add(2);
  Object.assign(entries[0] ?? {}, { placement: moved });
  const [first, second, third] = add(3);
  expect(first).toEqual(moved);
  expect(third).not.toEqual(second);
});
