/**
 * Merges a list of editable rows with the saved rows while somebody is typing. Saved changes are shown cell by cell. A
 * cell that the member changed or is in is never overwritten, and their removals and moves stay pending.
 */
import { clockInputFor, setClockField } from '../../kit/forms/clock-fields.ts';
import type { LiveRow, LiveRowPatch, RowValue } from '../../records/live-records.ts';
import { byCell, equal, valuesById } from './row-patch.ts';

export { equal };

export interface LiveRowOptions<Value> {
  /** The selector of a row. */
  row: string;
  read(element: HTMLElement): Value;
  /** Creates an empty element, which `apply` then fills. */
  create(row: LiveRow<Value>): HTMLElement;
  /** Merges the saved value into the element with `patchCell`, and returns the value that both sides now agree on. */
  apply(element: HTMLElement, next: Value, base: Value | undefined, local: Value, force: boolean): Value;
  /** Whether a row counts. An empty new row does not. */
  keep?(value: Value): boolean;
}

export interface LiveRowEditor<Value = RowValue> {
  receive(rows: readonly LiveRow<Value>[], force?: boolean): void;
  /** The member's edits; nothing when there are none. */
  patch(): LiveRowPatch<Value> | undefined;
  read(): LiveRow<Value>[];
  /** Call it when the member has moved this row. */
  move(id: string): void;
  /** Call it when the patch was saved. `rows` are the saved rows. */
  ack(sent: LiveRowPatch<Value>, rows: readonly LiveRow<Value>[]): void;
  /** Call it when the patch got no answer. If its values appear in the saved rows, they came from this member. */
  unanswered(sent: LiveRowPatch<Value>): void;
  /** Bases the next patch on the rows last received. */
  retryWithSaved(): void;
  discard(): void;
  /** Call it when the focus left a cell, to show what arrived in the meantime. */
  blur(): void;
}

const elementsOf = (list: Element, row: string): Map<string, HTMLElement> =>
  new Map(
    [...list.querySelectorAll<HTMLElement>(row)].map((element) => {
      element.dataset.liveRow ||= crypto.randomUUID();
      return [element.dataset.liveRow, element];
    }),
  );

export const readLiveRows = <Value>(
  list: Element,
  { row, read, keep }: Pick<LiveRowOptions<Value>, 'row' | 'read' | 'keep'>,
): LiveRow<Value>[] =>
  [...elementsOf(list, row)]
    .map(([id, element]) => ({ id, value: read(element) }))
    .filter(({ value }) => keep?.(value) ?? true);

const holdsFocus = (element: Element): boolean => element.contains(document.activeElement);

export const mountLiveRows = <Value extends RowValue>(
  list: Element,
  initial: readonly LiveRow<Value>[] | undefined,
  options: LiveRowOptions<Value>,
): LiveRowEditor<Value> => {
  let latest = initial ?? [];
  /** The rows that both sides last agreed on, in their order. */
  let base = valuesById(latest);
  let inDoubt: Map<string, Value>[] = [];
  const moved = new Set<string>();
  let version = 0;

  const read = () => readLiveRows(list, options);

  const isReordered = (shown: readonly string[]): boolean =>
    shown.some((id) => moved.has(id) && base.has(id)) &&
    !equal(
      shown.filter((id) => base.has(id)),
      [...base.keys()].filter((id) => shown.includes(id)),
    );

  /** A saved cell with the value of an unanswered patch came from that patch. */
  const agreedOn = ({ id, value }: LiveRow<Value>): Value | undefined => {
    const sent = inDoubt.flatMap((rows) => rows.get(id) ?? []);
    if (!sent.length) return base.get(id);
    return byCell([value, base.get(id) ?? sent[0], ...sent], (saved, agreed, ...own) =>
      own.some((cell) => equal(cell, saved)) ? saved : agreed,
    );
  };

  const putInOrder = (wanted: readonly HTMLElement[]): void => {
    let place = list.querySelector(options.row);
    for (const element of wanted) {
      if (element === place) place = element.nextElementSibling;
      else list.insertBefore(element, place);
    }
  };

  const receive = (rows: readonly LiveRow<Value>[], force = false): void => {
    latest = rows;
    const elements = elementsOf(list, options.row);
    if (!isReordered([...elements.keys()])) moved.clear();
    const merged = new Map<string, Value>();

    for (const row of rows) {
      const { id, value } = row;
      const agreed = agreedOn(row);
      const element = elements.get(id);
      if (element) merged.set(id, options.apply(element, value, agreed, options.read(element), force));
      else if (agreed !== undefined && !force) merged.set(id, agreed);
      else {
        const made = options.create(row);
        made.dataset.liveRow = id;
        list.append(made);
        options.apply(made, value, undefined, options.read(made), true);
        elements.set(id, made);
        merged.set(id, value);
      }
    }

    for (const [id, agreed] of base) {
      const element = elements.get(id);
      if (merged.has(id) || !element) continue;
      const isInUse = holdsFocus(element) || moved.has(id) || !equal(options.read(element), agreed);
      if (isInUse && !force) merged.set(id, agreed);
      else element.remove();
    }

    if (force || !(holdsFocus(list) || moved.size)) putInOrder(rows.flatMap(({ id }) => elements.get(id) ?? []));
    const order = new Set([...(moved.size ? base.keys() : []), ...merged.keys()]);
    base = new Map([...order].filter((id) => merged.has(id)).map((id) => [id, merged.get(id) as Value]));
  };

  return {
    receive,
    read,
    patch() {
      const next = read();
      const isChanged =
        next.length !== base.size ||
        next.some(({ id, value }) => !equal(value, base.get(id))) ||
        isReordered(next.map(({ id }) => id));
      if (!isChanged) return undefined;
      const agreed = [...base].map(([id, value]) => ({ id, value }));
      return { base: agreed, next, moved: [...moved].filter((id) => base.has(id)), version };
    },
    move(id) {
      moved.add(id);
      version++;
    },
    ack(sent, rows) {
      // If a row was sent without an answer and then removed, it must also be removed on the server if it did arrive.
      const known = valuesById([...sent.base, ...sent.next]);
      const arrived = rows.filter(({ id }) => !known.has(id) && inDoubt.some((own) => own.has(id)));
      base = valuesById([...sent.next, ...arrived.map((row) => ({ id: row.id, value: agreedOn(row) as Value }))]);
      inDoubt = [];
      if (version === sent.version) moved.clear();
      receive(rows);
    },
    unanswered(sent) {
      const from = valuesById(sent.base);
      inDoubt.push(valuesById(sent.next.filter(({ id, value }) => !equal(value, from.get(id)))));
    },
    retryWithSaved() {
      base = valuesById(latest);
      inDoubt = [];
    },
    discard() {
      moved.clear();
      inDoubt = [];
      const saved = valuesById(latest);
      for (const [id, element] of elementsOf(list, options.row)) if (!saved.has(id)) element.remove();
      receive(latest, true);
    },
    blur: () => receive(latest),
  };
};

type Cell = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement;

/** Merges one cell, and returns the agreed value. It stays the old one as long as the member has an unsaved value. */
export const patchCell = <Value>(
  control: Cell | null | undefined,
  _key: string,
  next: Value | undefined,
  base: Value | undefined,
  _local: Value | undefined,
  force = false,
  checkbox = false,
): Value => {
  const wanted = (next ?? (checkbox ? false : '')) as Value;
  if (!control) return wanted;
  const box = control as HTMLInputElement;
  const clock = clockInputFor(control);
  const says = (value: unknown): boolean =>
    checkbox ? box.checked === Boolean(value) : control.value.trim() === String(value ?? '').trim();
  // An incomplete time is not in the value yet.
  const isInUse = holdsFocus(control) || Boolean(clock && (holdsFocus(clock) || clock.validity.customError));

  if (says(wanted) && !force) return wanted;
  // Without an agreed value, the row was saved without an answer. Differences are the member's own, and must still be
  // sent.
  if (!force && (isInUse || !says(base))) return base ?? wanted;
  if (checkbox) box.checked = Boolean(wanted);
  else if (clock) setClockField(clock, String(wanted));
  else if (control.value !== String(wanted)) control.value = String(wanted);
  return wanted;
};
