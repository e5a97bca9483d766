/**
 * Storage on the device, by member. It never throws: where the browser keeps nothing, or is full, a value lasts for
 * the visit and `set` says so.
 */

interface Keeping<Value> {
  /** Kept for this tab only. */
  tab?: boolean;
  /** Milliseconds after which a value is gone. */
  keptFor?: number;
  /** A text that is stored as it is, not as JSON; it does not expire. */
  plain?: boolean;
  /** Anybody may have written there: what is not of this shape reads as nothing. */
  is?(stored: unknown): stored is Value;
}

/** Values stand under `<name>:<member>`; for a visitor, and what belongs to the device itself, under the name alone. */
export const deviceStore = <Value = string>(name: string, { tab, keptFor, plain, is }: Keeping<Value> = {}) => {
  const unkept = new Map<string, string | null>();
  const storage = () => (tab ? sessionStorage : localStorage);
  const keyOf = (member: string) => (member ? `${name}:${member}` : name);

  const put = (key: string, text: string | null): boolean => {
    try {
      if (text === null) storage().removeItem(key);
      else storage().setItem(key, text);
      unkept.delete(key);
      return true;
    } catch {
      unkept.set(key, text);
      return false;
    }
  };

  /** Everybody for whom something stands here. */
  const members = (): string[] => {
    const keys = new Set(unkept.keys());
    try {
      for (const key of Object.keys(storage())) keys.add(key);
    } catch {
      // Nothing was kept there.
    }
    return [...keys]
      .filter((key) => key === name || key.startsWith(`${name}:`))
      .map((key) => key.slice(name.length + 1));
  };

  return {
    get(member = ''): Value | undefined {
      const key = keyOf(member);
      try {
        const text = (unkept.has(key) ? unkept.get(key) : storage().getItem(key)) ?? null;
        if (text === null) return undefined;
        const stored = plain ? text : JSON.parse(text);
        if (keptFor && !(stored.until > Date.now())) return void put(key, null);
        const value: unknown = keptFor ? stored.value : stored;
        return value !== null && (is?.(value) ?? true) ? (value as Value) : undefined;
      } catch {
        return undefined;
      }
    },
    /** `false` when the value will not outlive the visit. */
    set: (member: string, value: Value): boolean =>
      put(
        keyOf(member),
        plain ? String(value) : JSON.stringify(keptFor ? { until: Date.now() + keptFor, value } : value),
      ),
    remove: (member = ''): void => void put(keyOf(member), null),
    members,
    /** Forgets the values of everybody, as at signing out. */
    clear(): void {
      for (const member of members()) put(keyOf(member), null);
    },
  };
};
