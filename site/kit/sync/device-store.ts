/**
 * Stores values on the device, for each member. It never throws: when the browser's storage is off or full, a value
 * lasts until the page is closed, and `set` returns `false`.
 */

interface Keeping<Value> {
  /** Keeps the value for this tab only. */
  tab?: boolean;
  /** The value is deleted after this many milliseconds. */
  keptFor?: number;
  /** The value is a text, and stored as it is, without JSON. It does not expire. */
  plain?: boolean;
  /**
   * Checks the shape of a stored value, as other code or people may have changed it. A value that fails counts as
   * missing.
   */
  is?(stored: unknown): stored is Value;
}

/**
 * The key of a value is `<name>:<member>`. Values of visitors and of the device itself are stored under the name alone.
 */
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

  /** The members who have a value here. */
  const members = (): string[] => {
    const keys = new Set(unkept.keys());
    try {
      for (const key of Object.keys(storage())) keys.add(key);
    } catch {
      // The storage is not available, so nothing was stored in it.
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
    /** `false` when the value is lost as soon as the page is closed. */
    set: (member: string, value: Value): boolean =>
      put(
        keyOf(member),
        plain ? String(value) : JSON.stringify(keptFor ? { until: Date.now() + keptFor, value } : value),
      ),
    remove: (member = ''): void => void put(keyOf(member), null),
    members,
    /** Deletes the values of all members. */
    clear(): void {
      for (const member of members()) put(keyOf(member), null);
    },
  };
};
