/** Merges the newest record with what somebody typed over an older copy of it, field by field. */

export const sameValue = (one: unknown, other: unknown): boolean => JSON.stringify(one) === JSON.stringify(other);

type Fields = Record<string, unknown>;

const isRecord = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

const fieldsOf = (value: unknown): Fields => (isRecord(value) ? value : {});

/** The fields of `edited` whose value differs from `base`. */
export const changedFields = <Fields extends object>(base: Partial<Fields>, edited: Fields): Partial<Fields> =>
  Object.fromEntries(
    Object.entries(edited).filter(([field, value]) => !sameValue(value, base[field as keyof Fields])),
  ) as Partial<Fields>;

/** The entries of a list by their `key`. `undefined` when an entry has no key, or two have the same. */
const entriesOf = (list: unknown, key: string): Map<unknown, Fields> | undefined => {
  if (!Array.isArray(list) || !list.every((entry) => isRecord(entry) && entry[key])) return undefined;
  const entries = new Map(list.map((entry) => [entry[key], entry]));
  return entries.size === list.length ? entries : undefined;
};

/**
 * Returns the merged value of one field or list entry, which `name` identifies, or of a whole value, which has no name.
 */
type Settle = (before: unknown, mine: unknown, theirs: unknown, name?: unknown) => unknown;

/**
 * An entry that only one side has stays if that side added or changed it. It goes if the other side removed it and this
 * side left it alone.
 */
const mergeLists = (
  base: Map<unknown, Fields>,
  edited: Map<unknown, Fields>,
  latest: Map<unknown, Fields>,
  settle: Settle,
): unknown[] => {
  const common = [...edited.keys()].filter((name) => base.has(name));
  const isReordered = !sameValue(
    common,
    [...base.keys()].filter((name) => edited.has(name)),
  );
  const [first, second] = isReordered ? [edited, latest] : [latest, edited];
  return [...new Set([...first.keys(), ...second.keys()])].flatMap((name) => {
    const before = base.get(name);
    const mine = edited.get(name);
    const theirs = latest.get(name);
    if (mine && theirs) return [settle(before, mine, theirs, name)];
    const left = mine ?? theirs;
    return left && !sameValue(left, before) ? [left] : [];
  });
};

const merge = <Value>(base: Value | undefined, edited: Value, latest: Value, key: string, settle: Settle): Value => {
  if (sameValue(base, edited)) return latest;
  const [before, mine, theirs] = [base ?? [], edited, latest].map((list) => entriesOf(list, key));
  if (before && mine && theirs) return mergeLists(before, mine, theirs, settle) as Value;
  if (!isRecord(edited)) return settle(base, edited, latest) as Value;
  const old = fieldsOf(base);
  const newest = fieldsOf(latest);
  const changes = Object.entries(changedFields(old, fieldsOf(edited))).map(([field, value]) => [
    field,
    settle(old[field], value, newest[field], field),
  ]);
  return { ...newest, ...Object.fromEntries(changes) };
};

/**
 * A three-way merge: returns `latest` with the changes between `base` and `edited` applied. Records are merged field by
 * field at every depth, and lists entry by entry if every entry has a `key` of its own. Any other value that was
 * changed replaces the latest one as a whole.
 */
export const mergeFields = <Value>(base: Value | undefined, edited: Value, latest: Value, key = 'id'): Value => {
  const settle: Settle = (before, mine, theirs, name) =>
    name === undefined ? mine : mergeFields(before, mine, theirs, key);
  return merge(base, edited, latest, key, settle);
};

/**
 * Merges whole fields of a record and whole entries of a list. `clashes` names those that both sides have changed in
 * different ways (a value without parts has the empty name); `merged` then has the value from `edited`.
 */
export const mergeParts = <Value>(base: Value | undefined, edited: Value, latest: Value) => {
  const clashes: string[] = [];
  const settle: Settle = (before, mine, theirs, name) => {
    if (sameValue(before, mine)) return theirs;
    if (!sameValue(before, theirs) && !sameValue(mine, theirs)) clashes.push(String(name ?? ''));
    return mine;
  };
  return { merged: merge(base, edited, latest, 'id', settle), clashes };
};
