/**
 * Asks the server for a view again and again: only while the page is visible, never twice at the same time, and less
 * often after errors. An answer that equals the last one changes nothing. An answer that was requested before a write
 * ended is dropped.
 */
import { isRefusal, unanswered } from '../answers.ts';
import { writesEnded } from './writes.ts';

export interface Polling<Answer> {
  every: number;
  /** The longest time between two requests after errors: half a minute, or `every` if that is longer. */
  longest?: number;
  /** After this time an answer counts as lost. The default is 15 seconds. */
  limit?: number;
  /** Continues while the page is hidden. */
  unseen?: boolean;
  load(): Promise<Answer>;
  /** The part of an answer that tells whether it is new. By default, the whole answer is compared. */
  compare?(answer: Answer): unknown;
  /** Called with an answer that differs from the last. */
  apply(answer: Answer): unknown;
  /** While this returns `true`, nothing is requested and answers are ignored. */
  paused?(): boolean;
  /** While this returns `true`, a new answer is offered to the person and not applied. */
  busy?(answer: Answer): boolean;
  /** Called once for each new answer. `take` applies it. */
  offer?(answer: Answer, take: () => Promise<void>): void;
  /** The answer equals what the page shows, so an earlier offer is no longer needed. */
  unchanged?(): void;
  /** A request failed, or its answer could not be applied. Polling continues. */
  failed?(failure: unknown): void;
  /** Called at the first answer after failures. */
  recovered?(): void;
  /** Whether a failure ends the polling. By default, it ends when the right or the record is gone (401, 403, 404). */
  ends?(failure: unknown): boolean;
  ended?(failure: unknown): void;
  /** What the page already shows, so that an equal first answer changes nothing. */
  shown?: Answer;
}

export interface Poller<Answer = unknown> {
  /** Polls at once, unless a request is already running. */
  now(): Promise<void>;
  /** Requests and applies an answer, even if it is not new or somebody is typing. A failure is thrown. */
  renew(): Promise<void>;
  /** Tells the poller what the page now shows, as after a write. Answers that were requested before are dropped. */
  shown(answer: Answer): void;
  stop(): void;
}

const tooLate = 'The community did not answer in time. Check your connection and try again.';

/** Fails if an answer takes longer than `limit`. */
export const inTime = <Answer>(answer: Promise<Answer>, limit: number): Promise<Answer> =>
  new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(unanswered('unknown', tooLate)), limit);
    answer.then(resolve, reject).finally(() => clearTimeout(timer));
  });

export const poll = <Answer>(polling: Polling<Answer>): Poller<Answer> => {
  const { every, longest = Math.max(every, 30_000), limit = 15_000, ends = isRefusal } = polling;
  const textOf = (answer: Answer) => JSON.stringify(polling.compare ? polling.compare(answer) : answer);
  let timer: ReturnType<typeof setTimeout> | undefined;
  let running = false;
  let stopped = false;
  let misses = 0;
  let drawings = 0;
  let last = polling.shown === undefined ? undefined : textOf(polling.shown);
  let offered: string | undefined;

  /** Grows whenever something happens that makes earlier answers out of date. */
  const moment = () => writesEnded() + drawings;

  const isResting = () => document.hidden && !polling.unseen;

  const schedule = () => {
    clearTimeout(timer);
    if (!stopped && !isResting()) timer = setTimeout(now, Math.min(every * 2 ** misses, longest));
  };
  const stop = () => {
    stopped = true;
    clearTimeout(timer);
    document.removeEventListener('visibilitychange', seen);
    document.removeEventListener('kx-signed-in', seen);
    removeEventListener('online', seen);
  };

  /**
   * `last` only changes after the answer is applied, so an answer that could not be applied counts as new next time.
   */
  const push = async (answer: Answer): Promise<void> => {
    drawings++;
    offered = undefined;
    await polling.apply(answer);
    last = textOf(answer);
  };

  const consider = async (answer: Answer): Promise<void> => {
    const text = textOf(answer);
    if (text === last) {
      offered = undefined;
      return polling.unchanged?.();
    }
    if (!polling.busy?.(answer)) return push(answer);
    if (text === offered) return;
    offered = text;
    const since = moment();
    // An offer may be taken long after it was made. If there was a write meanwhile, the old answer would undo it on the
    // page.
    polling.offer?.(answer, () => (moment() === since && offered === text && !stopped ? push(answer) : renew()));
  };

  const renew = async (): Promise<void> => {
    const asked = moment();
    const answer = await inTime(polling.load(), limit);
    if (!stopped) await (moment() > asked ? renew() : push(answer));
  };

  const now = async (): Promise<void> => {
    if (stopped || running || isResting()) return;
    if (polling.paused?.()) return schedule();
    running = true;
    clearTimeout(timer);
    const asked = moment();
    try {
      const answer = await inTime(polling.load(), limit);
      if (stopped) return;
      if (moment() <= asked && !polling.paused?.()) await consider(answer);
      if (misses && !stopped) polling.recovered?.();
      misses = 0;
    } catch (failure) {
      if (stopped) return;
      misses++;
      if (!ends(failure)) return polling.failed?.(failure);
      stop();
      polling.ended?.(failure);
    } finally {
      running = false;
      schedule();
    }
  };
  const seen = () => (isResting() ? clearTimeout(timer) : void now());

  document.addEventListener('visibilitychange', seen);
  document.addEventListener('kx-signed-in', seen);
  addEventListener('online', seen);
  schedule();
  return {
    now,
    renew,
    stop,
    shown(answer) {
      drawings++;
      offered = undefined;
      last = textOf(answer);
    },
  };
};
