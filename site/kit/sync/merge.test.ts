import { expect, test } from 'vitest';
import { mergeFields } from './merge.ts';

// biome-ignore format: a table
test.each<[string, unknown, unknown, unknown, unknown]>([
  ['an untouched field follows the record, also out of it', { a: 1, b: 1, c: 1 }, { a: 2, b: 1, c: 1 }, { a: 3, b: 3, d: 3 }, { a: 2, b: 3, d: 3 }],
  ['two facts of one guide are both kept', { guide: { x: 1, y: 1 } }, { guide: { x: 2, y: 1 } }, { guide: { x: 1, y: 3 } }, { guide: { x: 2, y: 3 } }],
  ['a list of plain values wins whole', { list: [1] }, { list: [1, 2] }, { list: [1, 3] }, { list: [1, 2] }],
  ['entries that were added, changed and removed on either side', [{ id: 1, a: 1, b: 1 }, { id: 2 }, { id: 3 }], [{ id: 1, a: 2, b: 1 }, { id: 3 }, { id: 4 }], [{ id: 1, a: 1, b: 2 }, { id: 2 }, { id: 5 }], [{ id: 1, a: 2, b: 2 }, { id: 5 }, { id: 4 }]],
  ['an entry that one side removed and the other worked on', [{ id: 1, a: 1 }, { id: 2, a: 1 }], [{ id: 2, a: 2 }], [{ id: 1, a: 2 }], [{ id: 1, a: 2 }, { id: 2, a: 2 }]],
  ['a new order of entries', [{ id: 1 }, { id: 2 }], [{ id: 2 }, { id: 1 }], [{ id: 1 }, { id: 2 }, { id: 3 }], [{ id: 2 }, { id: 1 }, { id: 3 }]],
  ['an emptied field stays empty', { a: 'x', b: {} }, { a: '', b: null }, { a: 'y', b: { c: 1 } }, { a: '', b: null }],
  ['a record that is new on one side only', {}, { guide: { x: 1 } }, { guide: null }, { guide: { x: 1 } }],
])('%s', (_, base, edited, latest, merged) => expect(mergeFields(base, edited, latest)).toEqual(merged));
