/**
 * Live shared editing, as plain logic: keeps one member's fields in step with the draft that the server holds. Edits
 * wait a moment and go out in one write at a time; a field that somebody else changed too becomes a conflict, and
 * nothing is sent until the member has chosen.
 */
import { beforeWrite, messageOf } from '../../kit/answers.ts';
import { afterPause } from '../../kit/forms/after-pause.ts';
import { mergeParts, sameValue } from '../../kit/sync/merge.ts';
import type { DraftPatch, FieldChange, FieldConflict, SharedEditSnapshot } from '../../records/shared-edit-records.ts';

type Answer = Promise<SharedEditSnapshot>;

export interface DraftServer {
  read(): Answer;
  patch(patch: DraftPatch): Answer;
  finish(how: 'retain' | 'publish', draft: { generation: string; revision: number }): Answer;
}

/** The member's fields. */
export interface DraftView {
  /** `undefined` for a field without a control. */
  read(field: string): unknown;
  write(field: string, value: unknown): void;
  /** The first answer has arrived, and is about to be shown. */
  connected(): void;
  /** The draft, the pending edits or the conflicts have changed. */
  changed(): void;
  say(status: string, isTrouble?: boolean): void;
  isHidden(): boolean;
}

/** An edit that is not sent yet, and the draft's value when it began. */
interface Edit extends FieldChange {
  base: unknown;
}

/** Another version of a field, and the facts or rows that differ. An empty name stands for the whole field. */
export interface OpenConflict extends FieldConflict {
  clashes: readonly string[];
}

/** Edits that an editor could not send before it ended. */
export interface Unsent {
  snapshot: SharedEditSnapshot;
  pending: ReadonlyMap<string, Edit>;
}

const pause = 450;
const pollEvery = 1500;
const heartbeat = 15_000;
const currentPage = 'the current page';

/** The draft was started again, and accepted none of the changes. */
class DraftReset extends Error {}

/** `before` is the previous editor of the same page, if this one follows a redraw. */
export const createSharedDraft = (
  server: DraftServer,
  view: DraftView,
  me: string,
  before?: Promise<Unsent | undefined>,
) => {
  const pending = new Map<string, Edit>();
  const conflicts = new Map<string, OpenConflict>();
  /** Values that were sent without an answer so far, by field. The server may have stored any of them. */
  const unanswered = new Map<string, unknown[]>();
  let snapshot: SharedEditSnapshot | undefined;
  let writing: Promise<unknown> | undefined;
  let writesBegun = 0;
  let lastAccepted = Number.NEGATIVE_INFINITY;
  let debounce: (() => void) | undefined;
  let polling: ReturnType<typeof setInterval> | undefined;
  let isPolling = false;
  let locked = false;
  let stopped = false;

  const mayHold = (field: string): unknown[] => unanswered.get(field) ?? [];
  const say = (status: string, isTrouble = false): void => void (stopped || view.say(status, isTrouble));
  const tellFailure = (failure: unknown): void => say(messageOf(failure), true);

  /* ---- Merging ---- */

  const statusOf = ({ participants }: SharedEditSnapshot): string => {
    if (conflicts.size) return 'Resolve the highlighted changes before saving.';
    if (pending.size) return 'Sharing changes…';
    const others = participants.filter(({ id }) => id !== me).map(({ name }) => name);
    return others.length ? `Editing live with ${others.join(', ')}.` : 'Shared draft connected.';
  };

  const mergeField = (field: string, next: SharedEditSnapshot, wasReset: boolean): void => {
    const value = next.values[field];
    const version = next.versions[field] ?? 0;
    const edit = pending.get(field);
    const open = conflicts.get(field);
    if (!edit || (sameValue(edit.value, value) && !mayHold(field).length)) {
      pending.delete(field);
      conflicts.delete(field);
      if (!stopped) view.write(field, value);
      return;
    }
    if (!wasReset && (open ?? edit).version === version) return;
    const base = wasReset ? undefined : edit.base;
    // A write whose answer was lost comes back as a newer version. That is not a conflict.
    const isHeld = (sent: unknown) => !sameValue(sent, base) && sameValue(mergeParts(base, sent, value).merged, value);
    const held = wasReset || open ? [] : mayHold(field).filter(isHeld);
    const { merged, clashes } = mergeParts(held.length ? held.at(-1) : base, edit.value, value);
    if (clashes.length) {
      pending.set(field, { ...edit, base });
      conflicts.set(field, { value, version, by: wasReset ? currentPage : next.authors[field], clashes });
      return;
    }
    pending.set(field, { value: merged, version, base: value });
    conflicts.delete(field);
    if (!stopped && !sameValue(merged, edit.value)) view.write(field, merged);
  };

  const apply = (next: SharedEditSnapshot): void => {
    const wasReset = snapshot !== undefined && snapshot.generation !== next.generation;
    const outside = Object.entries(next.externalConflicts ?? {}).filter(([field]) => field in next.values);
    for (const field of Object.keys(next.values)) mergeField(field, next, wasReset);
    for (const [field, other] of outside) {
      const version = next.versions[field] ?? 0;
      const value = next.values[field];
      if (!pending.has(field)) pending.set(field, { value, version, base: undefined });
      conflicts.set(field, { ...other, version, clashes: mergeParts(undefined, value, other.value).clashes });
    }
    snapshot = next;
    if (stopped) return;
    view.changed();
    say(statusOf(next), conflicts.size > 0);
  };

  /* ---- Sending ---- */

  const patch = async (generation: string): Promise<void> => {
    const sent = new Map(pending);
    for (const [field, { value }] of sent) unanswered.set(field, [...mayHold(field), value]);
    const changes = Object.fromEntries([...sent].map(([field, { value, version }]) => [field, { value, version }]));
    const answer = await server.patch({ generation, changes });
    if (answer.ok) {
      lastAccepted = Date.now();
      for (const [field, change] of sent) {
        const edit = pending.get(field);
        unanswered.delete(field);
        if (edit === change) pending.delete(field);
        else if (edit)
          pending.set(field, { value: edit.value, version: answer.versions[field] ?? 0, base: change.value });
      }
    } else for (const field of sent.keys()) mayHold(field).pop();
    apply(answer);
    if (answer.reset) throw new DraftReset(answer.message);
  };

  /** Runs a write alone. The answer to a read that was sent earlier is then ignored. */
  const alone = <Result>(write: () => Promise<Result>): Promise<Result> => {
    writesBegun++;
    const running = write().finally(() => {
      writing = undefined;
    });
    writing = running.catch(() => {});
    return running;
  };

  const send = async (force = false): Promise<void> => {
    while (writing) await writing;
    if (!snapshot || locked || conflicts.size || !(pending.size || force)) return;
    const { generation } = snapshot;
    await alone(() => patch(generation));
  };

  const endPause = (): void => {
    debounce?.();
    debounce = undefined;
  };

  const sendNow = (): Promise<void> => {
    endPause();
    return send().catch(tellFailure);
  };

  const poll = async (): Promise<void> => {
    if (isPolling || writing || locked || view.isHidden()) return;
    isPolling = true;
    const isDue = (pending.size > 0 && !debounce) || Date.now() - lastAccepted > heartbeat;
    const asked = writesBegun;
    try {
      if (isDue && !conflicts.size) return await send(true);
      const answer = await server.read();
      if (asked === writesBegun) apply(answer);
    } catch (failure) {
      const lead = failure instanceof DraftReset ? '' : 'Connection interrupted. Your local edits are kept. ';
      say(lead + messageOf(failure), true);
    } finally {
      isPolling = false;
    }
  };

  const connect = async (): Promise<void> => {
    const unsent = await before;
    const first = await server.read();
    if (stopped) return;
    view.connected();
    snapshot = unsent?.snapshot;
    for (const [field, edit] of unsent?.pending ?? []) {
      pending.set(field, edit);
      view.write(field, edit.value);
    }
    apply(first);
    polling = setInterval(poll, pollEvery);
    // This also tells the others that the member is editing. If it fails, the next poll sends it again.
    void send(true).catch(tellFailure);
  };

  const ready = connect();
  ready.catch(tellFailure);

  /* ---- Saving ---- */

  const sendAll = async (): Promise<void> => {
    await ready;
    endPause();
    await send();
    // The first answer may only have confirmed an earlier write, so send again.
    await send();
  };

  const flush = async (): Promise<SharedEditSnapshot> => {
    try {
      await beforeWrite(sendAll());
    } catch (failure) {
      tellFailure(failure);
      throw failure;
    }
    if (conflicts.size) throw new Error('Resolve the highlighted shared edits before saving.');
    if (pending.size || !snapshot) throw new Error('Some edits have not synced yet. Try saving again.');
    return snapshot;
  };

  const finish = async (how: 'retain' | 'publish'): Answer => {
    await flush();
    locked = how === 'publish';
    try {
      while (writing) await writing;
      const { generation, revision } = snapshot as SharedEditSnapshot;
      return await alone(async () => {
        const answer = await server.finish(how, { generation, revision });
        apply(answer);
        if (answer.ok === false || (how === 'publish' && !answer.ok)) throw new Error(answer.message);
        return answer;
      });
    } finally {
      locked = false;
    }
  };

  return {
    /** Resolves after the first read. */
    ready,
    pending: pending as ReadonlyMap<string, FieldChange>,
    conflicts: conflicts as ReadonlyMap<string, OpenConflict>,
    snapshot: () => snapshot,
    takesEdits: (): boolean => Boolean(snapshot) && !locked && !stopped,
    sendNow,
    flush,
    publish: (): Answer => finish('publish'),

    async retain(): Answer {
      const answer = await finish('retain');
      say('Draft saved privately. The public page has not changed.');
      return answer;
    },

    /** The member has changed a field. */
    edit(field: string, value: unknown = view.read(field)): void {
      if (!snapshot || locked || stopped || !(field in snapshot.values)) return;
      // Typing the draft's value again is still an edit if the server may have stored another one.
      const isUndone =
        sameValue(value, snapshot.values[field]) && !snapshot.externalConflicts?.[field] && !mayHold(field).length;
      if (isUndone) {
        pending.delete(field);
        conflicts.delete(field);
      } else {
        const begun = pending.get(field) ?? { version: snapshot.versions[field] ?? 0, base: snapshot.values[field] };
        pending.set(field, { ...begun, value });
      }
      endPause();
      debounce = afterPause(sendNow, pause);
      view.changed();
    },

    resolve(field: string, choice: 'mine' | 'theirs'): void {
      const other = conflicts.get(field);
      if (!other) return;
      const { base, value: mine } = pending.get(field) ?? { base: undefined, value: view.read(field) };
      const [first, second] = choice === 'theirs' ? [other.value, mine] : [mine, other.value];
      // Parts that only one of the two has changed are kept in either case.
      const value = mergeParts(base, first, second).merged;
      pending.set(field, { value, version: other.version, base: other.value });
      conflicts.delete(field);
      view.write(field, value);
      view.changed();
      void sendNow();
    },

    /**
     * Stops. Pending edits are sent once more after the running write, unless somebody else has signed in: they would
     * be saved under the wrong name.
     */
    async destroy(isStillHere = true): Promise<Unsent | undefined> {
      stopped = true;
      clearInterval(polling);
      endPause();
      if (!isStillHere) return undefined;
      await sendNow();
      return snapshot && pending.size ? { snapshot, pending } : undefined;
    },
  };
};
