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

/** What only one side has added stays, and so does what one side has removed and the other has worked on. */
const mergeLists = (
  base: Map<unknown, Fields>,
  edited: Map<unknown, Fields>,
  latest: Map<unknown, Fields>,
  key: string,
): Fields[] => {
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
    if (mine && theirs) return [mergeFields(before, mine, theirs, key)];
    const left = mine ?? theirs;
    return left && !sameValue(left, before) ? [left] : [];
  });
};

/**
 * The three-way merge: `latest`, with what was changed between `base` and `edited` laid over it. Records merge key by
 * key at every depth, and lists entry by entry where all entries have a `key` of their own; any other changed list or
 * plain value wins whole.
 */
export const mergeFields = <Value>(base: Value | undefined, edited: Value, latest: Value, key = 'id'): Value => {
  if (sameValue(base, edited)) return latest;
  const lists = [base ?? [], edited, latest].map((list) => entriesOf(list, key));
  if (lists[0] && lists[1] && lists[2]) return mergeLists(lists[0], lists[1], lists[2], key) as Value;
  if (!isRecord(edited)) return edited;
  const before = fieldsOf(base);
  const newest = fieldsOf(latest);
  const changes = Object.entries(changedFields(before, fieldsOf(edited))).map(([field, value]) => [
    field,
    mergeFields(before[field], value, newest[field], key),
  ]);
  return { ...newest, ...Object.fromEntries(changes) };
};
