/**
 * A queue for writes that are made offline: they wait in order until there is a connection. A write only leaves the
 * queue once the server has answered it. If an answer is lost, the write is sent again, so the server must recognise
 * repeated writes.
 */
import { isUnanswered, messageOf, statusOf, unreachable } from '../answers.ts';
import { inTime } from './poller.ts';

/** `error` is the server's message when it refused the write. */
export type Queued<Write> = Write & { error?: string };

/** Read before every step, since another tab may use the same store. */
export interface QueueStore<Write> {
  read(): Queued<Write>[];
  write(items: Queued<Write>[]): void;
}

export interface QueueRules<Write> {
  /** Without a store, the queue lasts as long as the tab. */
  store?: QueueStore<Write>;
  /** Of several writes with the same key, only the first is kept. */
  keyOf(write: Write): string;
  limit: number;
  /** The error message when something is added to a full queue. */
  full: string;
  /**
   * What happens to a refused write. `marked`: it stays, and the others are sent. `blocks`: it stays, and those behind
   * it wait until it is removed. `dropped`: it is removed, and the run ends.
   */
  refused: 'marked' | 'blocks' | 'dropped';
  /** Whether a failure means that sending the write again is pointless. */
  isFinal?(failure: unknown): boolean;
  /** The queue has changed, or a run has begun or ended. */
  changed?(): void;
}

export interface Replay<Write, Answer> {
  send(write: Write): Promise<Answer>;
  /** Asked before each write, as the connection or the member may have changed. */
  goesOn?(): boolean;
  /** `accepted` and `refused` are called before the queue changes. */
  accepted?(write: Write, answer: Answer): void;
  refused?(write: Write, message: string): void;
  /** The server could not be reached or may accept the write later: it waits, with those behind it. */
  waits?(message: string): void;
}

/** An expired session, a timeout and a rate limit are temporary, like a lost connection. */
export const isFinalRefusal = (failure: unknown): boolean => {
  const status = statusOf(failure) ?? 0;
  return status >= 400 && status < 500 && ![401, 408, 429].includes(status);
};

/** On a weak signal, a request may neither arrive nor fail for a long time. */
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

  /** Sends one write. Returns whether the run continues. */
  const attempt = async <Answer>(write: Write, replay: Replay<Write, Answer>): Promise<boolean> => {
    const key = keyOf(write);
    let answer: Answer;
    try {
      answer = await inTime(replay.send(write), patience);
    } catch (failure) {
      const error = messageOf(failure);
      if (!isFinal(failure)) {
        // The desktop edition's own message is about edits that it keeps, but this write waits in the queue here.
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

    /**
     * Sends what is in the queue, including writes that are added meanwhile. Only one run happens at a time; `false`
     * when none could start.
     */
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
