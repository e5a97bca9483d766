/**
 * Live pages breathe quietly: a view is asked for again only while the page is visible, never twice
 * at once, less often after errors, and an answer equal to the last changes nothing.
 */
import { statusOf } from '../answers.ts';

export interface Polling<Answer> {
  every: number;
  load(): Promise<Answer>;
  /** Takes an answer that differs from the last. */
  apply(answer: Answer): unknown;
  /** While this holds, a new answer is offered instead of pushed. */
  busy?(): boolean;
  offer?(answer: Answer, take: () => Promise<void>): void;
  /** The right or the record is gone (401, 403, 404); polling has ended. */
  ended?(failure: unknown): void;
  /** What the page shows already, so that the first equal answer changes nothing. */
  shown?: Answer;
}

export interface Poller {
  /** Asks now, unless an answer is on its way. */
  now(): Promise<void>;
  stop(): void;
}

export const poll = <Answer>(polling: Polling<Answer>): Poller => {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let running = false;
  let stopped = false;
  let misses = 0;
  let last = polling.shown === undefined ? undefined : JSON.stringify(polling.shown);

  const schedule = () => {
    clearTimeout(timer);
    if (!stopped && !document.hidden) timer = setTimeout(now, polling.every * 2 ** Math.min(misses, 5));
  };
  const stop = () => {
    stopped = true;
    clearTimeout(timer);
    document.removeEventListener('visibilitychange', seen);
  };
  const now = async (): Promise<void> => {
    if (stopped || running || document.hidden) return;
    running = true;
    clearTimeout(timer);
    try {
      const answer = await polling.load();
      misses = 0;
      const text = JSON.stringify(answer);
      if (stopped || text === last) return;
      // What could not be applied is still news the next time.
      const take = async () => {
        await polling.apply(answer);
        last = text;
      };
      if (!polling.busy?.()) await take();
      else polling.offer?.(answer, take);
    } catch (failure) {
      misses++;
      if (!stopped && [401, 403, 404].includes(statusOf(failure) ?? 0)) {
        stop();
        polling.ended?.(failure);
      }
    } finally {
      running = false;
      schedule();
    }
  };
  const seen = () => (document.hidden ? clearTimeout(timer) : void now());

  document.addEventListener('visibilitychange', seen);
  schedule();
  return { now, stop };
};
