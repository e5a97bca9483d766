/** Counts the writes of this page, so that an answer which was asked for before one of them ended is known to be old. */
import { isRefusal, statusOf } from '../answers.ts';

let ended = 0;
let running = 0;

export const writeEnded = (): void => void ended++;

export const writesEnded = (): number => ended;

/** Whether a form, a button or a confirmation is being sent. */
export const isWriting = (): boolean => running > 0;

/** Runs a write. One that fails counts too: its answer may only have been lost. */
export const writing = async <Answer>(write: () => Promise<Answer>): Promise<Answer> => {
  running++;
  try {
    return await write();
  } finally {
    running--;
    writeEnded();
  }
};

let awaited = 0;

/** Whether somebody waits for what they did on the page. */
export const isAwaited = (): boolean => awaited > 0;

/** Runs what somebody has pressed, and waits for. */
export const whileAwaited = async <Result>(work: () => Result): Promise<Awaited<Result>> => {
  awaited++;
  try {
    return await work();
  } finally {
    awaited--;
  }
};

/** Heard around the form or button of a refused write; its detail is the status. */
export interface WriteRefused extends CustomEvent<number> {
  confirming?: boolean;
  /** Given by the live page that takes it: whether there is a newer record, as after many a conflict there is none. */
  isOutdated?: Promise<boolean>;
}

/** Tells the live page around `sender` that a write met a newer record or a lost right; `true` when there is one. */
export const tellOfRefusal = (sender: Element, failure: unknown, confirming = false): boolean => {
  const status = statusOf(failure);
  if (status !== 409 && !isRefusal(failure)) return false;
  const event = new CustomEvent('kx-write-refused', { bubbles: true, cancelable: true, detail: status });
  return !sender.dispatchEvent(Object.assign(event, { confirming }));
};
