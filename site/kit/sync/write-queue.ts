/**
 * An offline queue: writes wait in order until the connection carries them. A write leaves only once the server has
 * answered it, so one whose answer was lost is sent again, and must be known to the server when it comes twice.
 */
import { isUnanswered, messageOf, statusOf, unreachable } from '../answers.ts';
import { inTime } from './poller.ts';

/** `error` is what the server refused it with. */
export type Queued<Write> = Write & { error?: string };

/** It is read before every step, since another tab may share it. */
export interface QueueStore<Write> {
  read(): Queued<Write>[];
  write(items: Queued<Write>[]): void;
}

export interface QueueRules<Write> {
  /** Without one the queue lives as long as the tab. */
  store?: QueueStore<Write>;
  /** Of writes with one key only the first is kept. */
  keyOf(write: Write): string;
  limit: number;
  /** What adding to a full queue fails with. */
  full: string;
  /**
   * A refused write stays `marked` while the others go on, `blocks` those behind it until it is removed, or is
   * `dropped`, which ends the run.
   */
  refused: 'marked' | 'blocks' | 'dropped';
  /** Whether a failure is the server's last word on a write. */
  isFinal?(failure: unknown): boolean;
  /** The items have changed, or a run has begun or ended. */
  changed?(): void;
}

export interface Replay<Write, Answer> {
  send(write: Write): Promise<Answer>;
  /** Asked before each write: is the line there, and the member still the same? */
  goesOn?(): boolean;
  /** Both are told before the queue changes. */
  accepted?(write: Write, answer: Answer): void;
  refused?(write: Write, message: string): void;
  /** A write got no last word: it and those behind it wait. */
  waits?(message: string): void;
}

/** An expired sign-in, a timeout and a rate limit pass, as a lost connection does. */
export const isFinalRefusal = (failure: unknown): boolean => {
  const status = statusOf(failure) ?? 0;
  return status >= 400 && status < 500 && ![401, 408, 429].includes(status);
};

/** On a weak signal a call may neither arrive nor fail. */
const patience = 15_000;

const inMemory = <Write>(): QueueStore<Write> => {
  let kept: Queued<Write>[] = [];
  return {
    read: () => kept,
    write(items) {
      kept = items;
    },
  };
};

export const writeQueue = <Write extends object>(rules: QueueRules<Write>) => {
  const { store = inMemory<Write>(), keyOf, limit, full, refused, isFinal = isFinalRefusal, changed } = rules;
  let running = false;

  const keep = (items: Queued<Write>[]): void => {
    store.write(items);
    changed?.();
  };
  const find = (key: string) => store.read().find((item) => keyOf(item) === key);
  const remove = (key: string): void => keep(store.read().filter((item) => keyOf(item) !== key));

  const next = (): Write | undefined => {
    const items = refused === 'blocks' ? store.read().slice(0, 1) : store.read();
    return items.find(({ error }) => error === undefined);
  };

  /** Whether the run goes on. */
  const attempt = async <Answer>(write: Write, replay: Replay<Write, Answer>): Promise<boolean> => {
    const key = keyOf(write);
    let answer: Answer;
    try {
      answer = await inTime(replay.send(write), patience);
    } catch (failure) {
      const error = messageOf(failure);
      if (!isFinal(failure)) {
        // The desktop edition's own words speak of edits that it keeps; this one waits here.
        replay.waits?.(isUnanswered(failure) ? unreachable : error);
        return false;
      }
      replay.refused?.(write, error);
      if (refused === 'dropped') remove(key);
      else keep(store.read().map((item) => (keyOf(item) === key ? { ...item, error } : item)));
      return refused === 'marked';
    }
    replay.accepted?.(write, answer);
    remove(key);
    return true;
  };

  return {
    items: (): readonly Queued<Write>[] => store.read(),
    find,
    remove,
    isRunning: (): boolean => running,

    add(write: Write): void {
      if (find(keyOf(write))) return;
      if (store.read().length >= limit) throw new Error(full);
      keep([...store.read(), write]);
    },

    /** One run at a time, which also takes what is added meanwhile. `false` when there was nothing to begin. */
    async flush<Answer>(replay: Replay<Write, Answer>): Promise<boolean> {
      const due = () => ((replay.goesOn?.() ?? true) ? next() : undefined);
      if (running || !due()) return false;
      running = true;
      try {
        changed?.();
        for (let write = due(); write && (await attempt(write, replay)); ) write = due();
      } finally {
        running = false;
      }
      changed?.();
      return true;
    },
  };
};
