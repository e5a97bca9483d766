/** Counts the writes of this page. An answer that was requested before a write ended may be out of date. */
import { isRefusal, statusOf } from '../answers.ts';

let ended = 0;
let running = 0;

export const writeEnded = (): void => void ended++;

export const writesEnded = (): number => ended;

/** Whether a form, a button or a confirmation is being sent. */
export const isWriting = (): boolean => running > 0;

/** Runs a write and counts it. A failed write counts too, as perhaps only its answer was lost. */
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

/** Whether somebody is waiting for the result of something they pressed. */
export const isAwaited = (): boolean => awaited > 0;

/** Runs the work behind a press. Until it is done, `isAwaited` is true. */
export const whileAwaited = async <Result>(work: () => Result): Promise<Awaited<Result>> => {
  awaited++;
  try {
    return await work();
  } finally {
    awaited--;
  }
};

/** Sent from the form or button of a refused write. `detail` is the status. */
export interface WriteRefused extends CustomEvent<number> {
  confirming?: boolean;
  /**
   * Set by the live page that handles the event: whether there is a newer record. Many conflicts are about something
   * else.
   */
  isOutdated?: Promise<boolean>;
}

/**
 * Tells the live page around `sender` that a write was refused, because of a conflict or a lost right. Returns `true`
 * when there is such a live page.
 */
export const tellOfRefusal = (sender: Element, failure: unknown, confirming = false): boolean => {
  const status = statusOf(failure);
  if (status !== 409 && !isRefusal(failure)) return false;
  const event = new CustomEvent('kx-write-refused', { bubbles: true, cancelable: true, detail: status });
  return !sender.dispatchEvent(Object.assign(event, { confirming }));
};
