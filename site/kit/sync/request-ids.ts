/**
 * A retry is the same request; a new wish is not. An id belongs to one exact body: it is kept while
 * that body has no answer, and forgotten on success and on any edit.
 */
export const requestIds = () => {
  let held: { body: string; id: string } | undefined;
  return {
    for(body: unknown): string {
      const text = JSON.stringify(body);
      if (held?.body !== text) held = { body: text, id: crypto.randomUUID() };
      return held.id;
    },
    /** The server has answered; the next body is a new request even when it reads the same. */
    answered(): void {
      held = undefined;
    },
  };
};

const kept = new WeakMap<object, Map<string, string>>();

/** One id for one chosen file, as long as its form (or other owner) lives: a retry uploads nothing twice. */
export const fileId = (owner: object, file: File): string => {
  const ids = kept.get(owner) ?? new Map<string, string>();
  kept.set(owner, ids);
  const known = fileKey(file);
  const id = ids.get(known) ?? crypto.randomUUID();
  ids.set(known, id);
  return id;
};

/** What a chosen file is known by. */
export const fileKey = (file: File): string => `${file.name}|${file.size}|${file.lastModified}`;
