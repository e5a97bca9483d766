/**
 * Sends the entries of a copy for the member who made them. Hours may have passed, so it asks for the session first.
 */
import { answerOf, apiError, unanswered } from '../kit/answers.ts';
import type { DoorVerdict } from '../records/door-records.ts';
import type { Session } from '../records/session-records.ts';
import type { DoorVault } from './queue.ts';

/**
 * The body is parsed before the status is checked, because a refusal carries its message in the
 * same JSON. A body that is not JSON ends as unanswered, whatever its status.
 */
const call = async <Answer>(route: string, init?: RequestInit): Promise<Answer> => {
  const response = await answerOf(() =>
    fetch(`/api/community${route}`, { ...init, signal: AbortSignal.timeout(12_000) }),
  );
  const answer = await response.json().catch(() => {
    throw unanswered('unknown');
  });
  if (!response.ok) throw apiError(answer?.error || 'Please try again.', response.status);
  return answer;
};

export const syncAs = (vault: DoorVault, actorId: string): Promise<void> => {
  let session: Session | undefined;
  return vault.sync(async (body) => {
    // Asked inside the callback, so the first entry fetches the session and later entries of this
    // run reuse it. A failed request leaves it unset, and the next entry asks again.
    session ??= await call<Session>('/session');
    if (session.user?.id !== actorId) throw apiError('Sign in as the member who prepared this copy, then sync.', 401);
    const headers = { 'Content-Type': 'application/json', 'X-CSRF-Token': session.csrf ?? '' };
    return call<DoorVerdict>('/workspace/door/admit', { method: 'POST', headers, body: JSON.stringify(body) });
  });
};
