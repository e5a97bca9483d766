/** Merging a record field by field with what somebody typed over an older copy of it. */

export const sameValue = (one: unknown, other: unknown): boolean => JSON.stringify(one) === JSON.stringify(other);

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

const fieldsOf = (value: unknown): Record<string, unknown> => (isRecord(value) ? value : {});

/** The fields of `edited` that say something else than those of `base`. */
export const changedFields = <Fields extends object>(base: Partial<Fields>, edited: Fields): Partial<Fields> =>
  Object.fromEntries(
    Object.entries(edited).filter(([field, value]) => !sameValue(value, base[field as keyof Fields])),
  ) as Partial<Fields>;

/**
 * The three-way merge: `latest`, with what was changed between `base` and `edited` laid over it. Records merge key by
 * key at every depth; a changed list or plain value wins whole.
 */
export const mergeFields = <Value>(base: Value, edited: Value, latest: Value): Value => {
  if (sameValue(base, edited)) return latest;
  if (!isRecord(edited)) return edited;
  const before = fieldsOf(base);
  const newest = fieldsOf(latest);
  const changes = Object.entries(changedFields(before, fieldsOf(edited))).map(([field, value]) => [
    field,
    mergeFields(before[field], value, newest[field]),
  ]);
  return { ...newest, ...Object.fromEntries(changes) };
};
