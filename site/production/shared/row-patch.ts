/**
 * How a member's edits are applied to the saved rows, for page and server. There is a conflict only if the saved value
 * differs from both the starting value and the new one.
 */
import { sameValue as equal } from '../../kit/sync/merge.ts';
import type { LiveRow, LiveRowPatch, RowValue } from '../../records/live-records.ts';

export { equal };

/** Whether a change from `base` to `next` would overwrite somebody else's change. */
export const clashes = (base: unknown, next: unknown, saved: unknown): boolean =>
  !equal(base, next) && !equal(saved, base) && !equal(saved, next);

export const valuesById = <Value>(rows: readonly LiveRow<Value>[]): Map<string, Value> =>
  new Map(rows.map(({ id, value }) => [id, value]));

/**
 * Builds a row from several versions of it, cell by cell, in the order of the first version. A text counts as one cell.
 */
export const byCell = <Value extends RowValue>(
  versions: readonly [Value, ...(Value | undefined)[]],
  choose: (...cells: unknown[]) => unknown,
): Value => {
  const [first] = versions;
  if (typeof first === 'string') return choose(...versions) as Value;
  const cells = (key: string) => versions.map((row) => (row as Record<string, unknown> | undefined)?.[key]);
  return Object.fromEntries(Object.keys(first).map((key) => [key, choose(...cells(key))])) as Value;
};

/**
 * The saved rows after applying a patch, cell by cell; nothing if there is a conflict. Applying the same patch twice
 * changes nothing more. New and moved rows are placed behind the row that the member sees before them.
 */
export const mergeRowPatch = <Value extends RowValue>(
  saved: readonly LiveRow<Value>[],
  patch: Pick<LiveRowPatch<Value>, 'base' | 'next' | 'moved'>,
): LiveRow<Value>[] | undefined => {
  const base = valuesById(patch.base);
  const next = valuesById(patch.next);
  const values = valuesById(saved);
  let order = saved.map(({ id }) => id);
  let conflict = false;

  for (const id of new Set([...base.keys(), ...next.keys()])) {
    const from = base.get(id);
    const to = next.get(id);
    const held = values.get(id);
    if (equal(from, to)) continue;
    if (from !== undefined && to !== undefined && held !== undefined) {
      const merged = byCell([to, from, held], (mine, start, theirs) => {
        conflict ||= clashes(start, mine, theirs);
        return equal(start, mine) ? theirs : mine;
      });
      values.set(id, merged);
    } else if (clashes(from, to, held)) conflict = true;
    else if (to === undefined) values.delete(id);
    else values.set(id, to);
  }
  if (conflict) return undefined;

  let before = '';
  for (const id of next.keys()) {
    if (!values.has(id)) continue;
    if (!order.includes(id) || patch.moved.includes(id)) {
      order = order.filter((other) => other !== id);
      order.splice(order.indexOf(before) + 1, 0, id);
    }
    before = id;
  }
  return order.filter((id) => values.has(id)).map((id) => ({ id, value: values.get(id) as Value }));
};
