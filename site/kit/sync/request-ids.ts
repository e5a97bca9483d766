import { messageOf, statusOf } from '../answers.ts';
import { writing } from './writes.ts';

/**
 * A retry is the same request; a new wish is not. An id belongs to one exact body: it is kept while
 * that body has no answer, and forgotten on success and on any edit.
 */
export const requestIds = () => {
  let held: { body: string; id: string } | undefined;
  return {
    for(body: unknown): string {
      const text = JSON.stringify(body);
      if (held?.body !== text) held = { body: text, id: crypto.randomUUID() };
      return held.id;
    },
    /** The server has answered; the next body is a new request even when it reads the same. */
    answered(): void {
      held = undefined;
    },
  };
};

interface Unanswered {
  ids: ReturnType<typeof requestIds>;
  /** An earlier try may have been carried out all the same: its repeat then meets the person's own change. */
  mayHaveArrived: boolean;
}

/** The writes that have had no answer, by page and sender. */
const unanswered = new Map<string, Unanswered>();

const ownChange = 'This may be your own change: your last try had no answer, and may have been saved.';

/** Sends the body of a form or button under its request id, which outlives every redraw of the page. */
export const underRequestId = async <Answer>(
  sender: string,
  body: unknown,
  send: (requestId: string) => Promise<Answer>,
): Promise<Answer> => {
  const key = `${location.hash.split('?')[0]} ${sender}`;
  const held = unanswered.get(key) ?? { ids: requestIds(), mayHaveArrived: false };
  unanswered.set(key, held);
  try {
    const answer = await writing(() => send(held.ids.for(body)));
    unanswered.delete(key);
    return answer;
  } catch (failure) {
    // A conflict is an answer too, and what is sent after it is made against another record.
    if (statusOf(failure) === 409) {
      unanswered.delete(key);
      if (held.mayHaveArrived) throw Object.assign(failure as Error, { message: `${messageOf(failure)} ${ownChange}` });
    }
    held.mayHaveArrived ||= failure instanceof TypeError || (statusOf(failure) ?? 0) >= 500;
    throw failure;
  }
};

/** One id for one drawing of a form, whatever is edited in it: for writes that must not happen twice in two versions. */
export const drawnFormId = (form: HTMLFormElement): string => {
  form.dataset.request ??= crypto.randomUUID();
  return form.dataset.request;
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
