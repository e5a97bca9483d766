/**
 * Polling: a view is asked for again only while the page is visible, never twice at once, and less often after
 * errors. An answer equal to the last changes nothing, and one that a write has overtaken is dropped.
 */
import { isRefusal, unanswered } from '../answers.ts';
import { writesEnded } from './writes.ts';

export interface Polling<Answer> {
  every: number;
  /** The longest wait after errors; half a minute, or `every` where that is longer. */
  longest?: number;
  /** How long an answer may take before it counts as lost; 15 seconds. */
  limit?: number;
  /** Goes on while the page is hidden. */
  unseen?: boolean;
  load(): Promise<Answer>;
  /** What tells one answer from another, where it is not the whole of it. */
  compare?(answer: Answer): unknown;
  /** Takes an answer that differs from the last. */
  apply(answer: Answer): unknown;
  /** While this holds, nothing is asked and no answer counts. */
  paused?(): boolean;
  /** While this holds, a new answer is offered instead of pushed. */
  busy?(answer: Answer): boolean;
  /** Called once for each new answer. */
  offer?(answer: Answer, take: () => Promise<void>): void;
  /** The answer is the one that is shown; what was offered before is news no more. */
  unchanged?(): void;
  /** An answer did not come, or could not be applied; polling goes on. */
  failed?(failure: unknown): void;
  /** The first answer after failures has come. */
  recovered?(): void;
  /** Whether a failure ends the polling; by default when the right or the record is gone (401, 403, 404). */
  ends?(failure: unknown): boolean;
  ended?(failure: unknown): void;
  /** What the page shows already, so that the first equal answer changes nothing. */
  shown?: Answer;
}

export interface Poller<Answer = unknown> {
  /** Asks now, unless an answer is on its way. */
  now(): Promise<void>;
  /** Asks now and applies the answer, new or not, and whoever is busy. Its failure is raised. */
  renew(): Promise<void>;
  /** The page shows this answer now, as after a write; what was asked for before is dropped. */
  shown(answer: Answer): void;
  stop(): void;
}

const tooLate = 'The community did not answer in time. Check your connection and try again.';

/** An answer that takes longer than `limit` counts as lost. */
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

  /** Grows with everything that makes an answer old. */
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
    removeEventListener('online', seen);
  };

  /** What could not be applied is still news the next time. */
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
    // An offer may stand for long; taken after a write, it would put the page back.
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
