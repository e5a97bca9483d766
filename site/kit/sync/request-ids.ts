import { type ApiError, mayBeDone, messageOf, statusOf } from '../answers.ts';
import { writing } from './writes.ts';

/** What the server says of an id that it knows from another body. */
export const arrivedMessage = 'What you sent before did arrive, and is saved.';

/** Whether a refusal says that an earlier try of the same sender is saved. */
export const hasArrived = (failure: unknown): boolean => Boolean((failure as ApiError).arrived);

const ownChange = 'This may be your own change: your last try had no answer, and may have been saved.';

interface Attempt {
  id: string;
  body: string;
  /** What may have been carried out although it had no answer, by its body; each sends the same once more. */
  tries: Map<string, () => Promise<unknown>>;
}

/** The writes that have had no answer yet, by page and sender. */
const attempts = new Map<string, Attempt>();

const keyOf = (sender: string): string => `${location.hash.split('?')[0]} ${sender}`;

const repeats = new WeakSet<object>();

/** By the refusal that says so: the tries of which one has arrived, and how the next one is kept under their id. */
export const arrivals = new WeakMap<object, { tries: Attempt['tries']; keep(): void }>();

/** Whether a conflict met the very same body as an earlier try that may have been carried out. */
export const isRepeat = (conflict: unknown): boolean => repeats.has(conflict as object);

/** A conflict is an answer too, and what is sent after it is made against another record. */
const conflictOf = (key: string, failure: unknown, body?: string): unknown => {
  const attempt = attempts.get(key);
  attempts.delete(key);
  if (!attempt?.tries.size) return failure;
  if (hasArrived(failure)) {
    arrivals.set(failure as object, { tries: attempt.tries, keep: () => attempts.set(key, attempt) });
    return failure;
  }
  if (attempt.tries.has(String(body))) repeats.add(failure as object);
  return Object.assign(failure as Error, { message: `${messageOf(failure)} ${ownChange}` });
};

/** Asks for the preview of a sender's write. It stores nothing, but may meet what a try without an answer has changed. */
export const beforeSending = <Preview>(sender: string, preview: Promise<Preview>): Promise<Preview> =>
  preview.catch((failure) => {
    throw statusOf(failure) === 409 ? conflictOf(keyOf(sender), failure) : failure;
  });

/**
 * Sends the body of a form or button under a request id, which outlives every redraw of the page. A retry is the same
 * request; a new wish is not: an id belongs to one exact body, and is forgotten with its answer. Only while an earlier
 * try may have been carried out does an edited body keep it, so that the server can say so and stores nothing twice.
 */
export const underRequestId = async <Answer>(
  sender: string,
  sent: unknown,
  send: (requestId: string) => Promise<Answer>,
): Promise<Answer> => {
  const key = keyOf(sender);
  const body = JSON.stringify(sent);
  const known = attempts.get(key);
  const isSame = known?.body === body || known?.tries.size;
  const attempt = isSame ? known : { id: crypto.randomUUID(), body, tries: new Map() };
  attempts.set(key, attempt);
  try {
    const answer = await writing(() => send(attempt.id));
    attempts.delete(key);
    return answer;
  } catch (failure) {
    if (statusOf(failure) === 409) throw conflictOf(key, failure, body);
    if (mayBeDone(failure)) attempt.tries.set(body, () => send(attempt.id));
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
