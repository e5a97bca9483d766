import { apiError, mayBeDone, messageOf, statusOf } from '../answers.ts';
import { writing } from './writes.ts';

interface Attempt {
  id: string;
  body: string;
  /** An attempt got no answer and may have been saved, and the person does not know that yet. */
  mayBeDone: boolean;
}

/** Writes without an answer so far, by page and sender. */
const attempts = new Map<string, Attempt>();

const keyOf = (sender: string): string => `${location.hash.split('?')[0]} ${sender}`;

const ownChange = 'This may be your own change: your last try got no answer, but may have been saved.';

const maybeSaved = 'Your last try got no answer, but may have been saved.';
export const lookFirstMessage = `${maybeSaved} Check the page before you send again.`;
const unreadMessage = `${maybeSaved} The newest version could not be read. Try again.`;

const heldBack = new WeakMap<object, Attempt>();

/**
 * Whether the page itself raised this conflict, because something different was to be sent after an attempt that may
 * have been saved. The person first gets to see the newest records; the next press sends.
 */
export const isHeldBack = (conflict: unknown): boolean => heldBack.has(conflict as object);

/** Called when the newest records could not be loaded: the next press is then held back too. */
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

/** A conflict is an answer, so the attempt is over. The next one is made against the newer record. */
const conflictOf = (key: string, failure: unknown): unknown => {
  const attempt = attempts.get(key);
  attempts.delete(key);
  if (!attempt?.mayBeDone) return failure;
  return Object.assign(failure as Error, { message: `${messageOf(failure)} ${ownChange}` });
};

/**
 * Wraps the request for a preview. A preview saves nothing, but may meet a conflict with an earlier attempt that got no
 * answer.
 */
export const beforeSending = <Preview>(sender: string, preview: Promise<Preview>): Promise<Preview> =>
  preview.catch((failure) => {
    throw statusOf(failure) === 409 ? conflictOf(keyOf(sender), failure) : failure;
  });

/**
 * Sends a form's or button's write under a request id, which survives any redraw of the page. Sending the same body
 * again reuses the id until there is an answer, so that the server saves it only once. A changed body gets a new id.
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

/**
 * Gives a chosen file one id for as long as its form (or other owner) lives, so that a retry does not upload it twice.
 */
export const fileId = (owner: object, file: File): string => {
  const ids = kept.get(owner) ?? new Map<string, string>();
  kept.set(owner, ids);
  const known = fileKey(file);
  const id = ids.get(known) ?? crypto.randomUUID();
  ids.set(known, id);
  return id;
};

/** Recognises a chosen file by its name, size and date. */
export const fileKey = (file: File): string => `${file.name}|${file.size}|${file.lastModified}`;
