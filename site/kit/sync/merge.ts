/** Merging a record field by field with what somebody typed over an older copy of it. */

export const sameValue = (one: unknown, other: unknown): boolean => JSON.stringify(one) === JSON.stringify(other);

type Fields = Record<string, unknown>;

const isRecord = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

const fieldsOf = (value: unknown): Fields => (isRecord(value) ? value : {});

/** The fields of `edited` that say something else than those of `base`. */
export const changedFields = <Fields extends object>(base: Partial<Fields>, edited: Fields): Partial<Fields> =>
  Object.fromEntries(
    Object.entries(edited).filter(([field, value]) => !sameValue(value, base[field as keyof Fields])),
  ) as Partial<Fields>;

/** The entries of a list by their `key`; nothing where one of them has none, or two have the same. */
const entriesOf = (list: unknown, key: string): Map<unknown, Fields> | undefined => {
  if (!Array.isArray(list) || !list.every((entry) => isRecord(entry) && entry[key])) return undefined;
  const entries = new Map(list.map((entry) => [entry[key], entry]));
  return entries.size === list.length ? entries : undefined;
};

/** Settles an entry or a fact by its name, or a whole value, that has none. */
type Settle = (before: unknown, mine: unknown, theirs: unknown, name?: unknown) => unknown;

/** What only one side has added stays, and so does what one side has removed and the other has worked on. */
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
 * The three-way merge: `latest`, with what was changed between `base` and `edited` laid over it. Records merge key by
 * key at every depth, and lists entry by entry where all entries have a `key` of their own; any other changed list or
 * plain value wins whole.
 */
export const mergeFields = <Value>(base: Value | undefined, edited: Value, latest: Value, key = 'id'): Value => {
  const settle: Settle = (before, mine, theirs, name) =>
    name === undefined ? mine : mergeFields(before, mine, theirs, key);
  return merge(base, edited, latest, key, settle);
};

/**
 * The same by whole facts of a record and whole entries of a list. What both sides have changed in different ways is
 * named in `clashes`, by the empty name for a value that has no parts, and there `merged` says what was `edited`.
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
