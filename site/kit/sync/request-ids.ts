import { apiError, mayBeDone, messageOf, statusOf } from '../answers.ts';
import { writing } from './writes.ts';

interface Attempt {
  id: string;
  body: string;
  /** A try had no answer and may have been carried out, and the person has not been told so. */
  mayBeDone: boolean;
}

/** The writes that have had no answer yet, by page and sender. */
const attempts = new Map<string, Attempt>();

const keyOf = (sender: string): string => `${location.hash.split('?')[0]} ${sender}`;

const ownChange = 'This may be your own change: your last try had no answer, and may have been saved.';

const maybeSaved = 'Your last try had no answer, and may have been saved.';
export const lookFirstMessage = `${maybeSaved} Check the page before you send again.`;
const unreadMessage = `${maybeSaved} The newest version could not be read. Try again.`;

const heldBack = new WeakMap<object, Attempt>();

/**
 * Whether a conflict is the page's own: something else was to go out in place of a try that may have been saved. The
 * person looks at the newest records first, and the next press sends.
 */
export const isHeldBack = (conflict: unknown): boolean => heldBack.has(conflict as object);

/** The newest records could not be read, so the next press is held back as well. */
export const holdBackAgain = (conflict: unknown): void => {
  const attempt = heldBack.get(conflict as object);
  if (!attempt) return;
  attempt.mayBeDone = true;
  (conflict as Error).message = unreadMessage;
};

const holdBack = (attempt: Attempt): Error => {
  const conflict = apiError(lookFirstMessage, 409);
  heldBack.set(conflict, attempt);
  attempt.mayBeDone = false;
  return conflict;
};

/** A conflict is an answer too, and what is sent after it is made against another record. */
const conflictOf = (key: string, failure: unknown): unknown => {
  const attempt = attempts.get(key);
  attempts.delete(key);
  if (!attempt?.mayBeDone) return failure;
  return Object.assign(failure as Error, { message: `${messageOf(failure)} ${ownChange}` });
};

/** Asks for the preview of a sender's write. It stores nothing, but may meet what a try without an answer has changed. */
export const beforeSending = <Preview>(sender: string, preview: Promise<Preview>): Promise<Preview> =>
  preview.catch((failure) => {
    throw statusOf(failure) === 409 ? conflictOf(keyOf(sender), failure) : failure;
  });

/**
 * Sends the body of a form or button under a request id, which outlives every redraw of the page. A retry is the same
 * request; a new wish is not: an id belongs to one exact body, and is forgotten with its answer.
 */
export const underRequestId = async <Answer>(
  sender: string,
  sent: unknown,
  send: (requestId: string) => Promise<Answer>,
): Promise<Answer> => {
  const key = keyOf(sender);
  const body = JSON.stringify(sent);
  const known = attempts.get(key);
  const isSame = known?.body === body;
  if (known?.mayBeDone && !isSame) throw holdBack(known);
  const attempt = isSame ? known : { id: crypto.randomUUID(), body, mayBeDone: false };
  attempts.set(key, attempt);
  try {
    const answer = await writing(() => send(attempt.id));
    attempts.delete(key);
    return answer;
  } catch (failure) {
    if (statusOf(failure) === 409) throw conflictOf(key, failure);
    attempt.mayBeDone ||= mayBeDone(failure);
    throw failure;
  }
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
