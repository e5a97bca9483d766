/*
 * Plays both sides of a merge on real inputs: rows come in through `receive`, and the member's
 * edits are made straight on the elements. Each test then compares what the list shows with the
 * pending patch, whose base tells what both sides agree on.
 */
import { expect, test } from 'vitest';
import type { LiveRowPatch } from '../../records/live-records.ts';
import { mountLiveRows, patchCell } from './live-rows.ts';

/** "a:Marrow" is the row `a`. */
const rows = (written: string) => written.split(' ').map((row) => ({ id: row[0] as string, value: row.slice(2) }));

/**
 * The list must be in the document, since the merge finds the cell in use through
 * `document.activeElement`. Starting empty, the first `receive` builds the inputs and sets the
 * base.
 */
const listOf = (written: string) => {
  const list = document.createElement('div');
  document.body.replaceChildren(list);
  const editor = mountLiveRows<string>(list, [], {
    row: 'input',
    read: (row) => (row as HTMLInputElement).value,
    create: () => document.createElement('input'),
    apply: (row, next, base, local, force) => patchCell(row as HTMLInputElement, 'name', next, base, local, force),
  });
  editor.receive(rows(written));
  return {
    list,
    editor,
    row: (id: string) => list.querySelector(`[data-live-row="${id}"]`) as HTMLInputElement,
    patch: () => editor.patch() as LiveRowPatch<string>,
    shown: () =>
      editor
        .read()
        .map(({ id, value }) => `${id}:${value}`)
        .join(' '),
  };
};

test('what others saved lands around typing, the focus and a removal; giving up brings everything back', () => {
  const { editor, row, shown, patch } = listOf('a:1 b:1 c:1 d:1 e:1');
  row('a').value = 'mine';
  row('b').focus();
  row('c').remove();
  editor.receive(rows('f:2 a:2 b:2 c:1 d:2'));
  expect(shown()).toBe('a:mine b:1 d:2 f:2');
  // For `a`, `b` and `c` the base stays at 1, because an edit, the focus and a removal each hold
  // back the saved value. Only `d` and the new `f` are agreed at 2.
  expect(patch().base).toEqual(rows('f:2 a:1 b:1 c:1 d:2'));
  row('b').blur();
  editor.blur();
  expect(shown()).toBe('f:2 a:mine b:2 d:2');
  editor.discard();
  expect([shown(), patch()]).toEqual(['f:2 a:2 b:2 c:1 d:2', undefined]);
});

test('an edited row that somebody removed stays, and is saved anew when the member insists', () => {
  const { editor, row, shown, patch } = listOf('a:1 b:1');
  row('a').value = 'mine';
  editor.receive(rows('b:1'));
  // Takes `a` out of the base, so the patch offers it as a new row.
  editor.retryWithSaved();
  expect([shown(), patch().base]).toEqual(['b:1 a:mine', rows('b:1')]);
});

test('a correction of a new row whose answer was lost is still sent', () => {
  const { list, editor, row, patch } = listOf('a:1');
  // Added behind the editor's back, so `b` has no agreed value when the saved one arrives.
  list.appendChild(document.createElement('input')).dataset.liveRow = 'b';
  row('b').value = 'corrected';
  editor.receive(rows('a:1 b:first'));
  expect(patch()).toMatchObject({ base: rows('a:1 b:first'), next: rows('a:1 b:corrected') });
});

test('taking back an edit whose answer was lost is an edit too', () => {
  const { editor, row, patch } = listOf('a:1');
  row('a').value = '2';
  // Without this call the base would still be 1, the cell would look untouched, and the saved 2
  // would replace it.
  editor.unanswered(patch());
  row('a').value = '1';
  editor.receive(rows('a:2'));
  expect(patch()).toMatchObject({ base: rows('a:2'), next: rows('a:1') });
});

test('only a move by hand counts, and one made during a save outlasts its answer', () => {
  const { list, editor, row, shown, patch } = listOf('a:1 b:1 c:1');
  list.append(row('a'));
  expect(patch()).toBeUndefined();
  editor.move('a');
  const sent = patch();
  list.prepend(row('c'));
  editor.move('c');
  // The second move raised the version from 1 to 2, so this answer to version 1 leaves the moves
  // pending.
  editor.ack(sent, sent.next);
  expect(shown()).toBe('c:1 b:1 a:1');
  expect(patch().moved).toContain('c');
});
