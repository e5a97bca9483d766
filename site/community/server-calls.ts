/** All requests of the member page to the community server are sent here. */
import {
  type Api,
  answerOf,
  apiError,
  deviceHeader,
  type Fate,
  fateHeader,
  type Method,
  statusOf,
  unanswered,
} from '../kit/answers.ts';
import type { State } from '../kit/room.ts';
import { writeEnded } from '../kit/sync/writes.ts';
import { observeServerTime } from '../kit/time/scene-clock.ts';
import type { Refusal } from '../records/plain-answers.ts';
import type { Session } from '../records/session-records.ts';
import { dropEarly, takeEarly } from './head-start.ts';

interface ServerCallOptions {
  state: State;
  /** Pauses polls during a write of the staff or Crew HQ. Returns the function that ends the pause. */
  pause(): () => void;
  /** Gets the answer to every write, if the session is still the same. */
  answered(route: string, answer: Record<string, unknown>): void;
  /** Loads the session again, as somebody else may be signed in now, or the member's rights may have changed. */
  checkSession(): Promise<Session | undefined>;
}

type Answer = Partial<Refusal>;

const changesNoPage = /^\/(?:presence$|measurements\/(?:event|ticket)|workspace\/shows\/[^/]+\/live$)/;
const staffWrite = /^\/(?:admin|workspace)\//;

export const createApi =
  ({ state, pause, answered, checkSession }: ServerCallOptions): Api =>
  async <Body>(
    route: string,
    method: Method = 'GET',
    data?: unknown,
    headers: Record<string, string> = {},
    keepalive = false,
  ) => {
    const writes = method !== 'GET';
    const asked = state.session;
    const changes = writes && !changesNoPage.test(route);
    if (changes) dropEarly();
    const resume = changes && staffWrite.test(route) ? pause() : undefined;
    try {
      const send = () =>
        fetch(`/api/community${route}`, {
          method,
          credentials: 'same-origin',
          keepalive,
          ...(writes && {
            headers: { 'Content-Type': 'application/json', 'X-CSRF-Token': asked.csrf ?? '', ...headers },
          }),
          ...(writes && data !== undefined && { body: JSON.stringify(data) }),
        });
      let response = await answerOf(() => (!writes && takeEarly(route)) || send());
      const fate = response.headers.get(fateHeader) as Fate | null;
      if (response.status === 403 && !fate) {
        const token = asked.csrf;
        const checked = checkSession();
        const session = writes ? await checked : undefined;
        // The session has run out. The write can be sent again from this page after signing in.
        if (session && !session.user && asked.user) throw apiError('Sign in to continue.', 401);
        // The same member has signed in again in another window, so the write is repeated with the new token.
        if (writes && asked.csrf !== token) response = await answerOf(send);
      }
      observeServerTime(response.headers.get('Date'));
      const answer = (await response.json().catch(() => {
        throw unanswered('unknown', 'Community accounts are not running on this host yet.');
      })) as Answer;
      if (fate) throw unanswered(fate, answer.error);
      if (!response.ok) {
        const isDevices = response.headers.has(deviceHeader);
        throw Object.assign(apiError(answer?.error || 'Please try again.', response.status), { isDevices });
      }
      // The presence poll handles its own answers, and drops those from before a write.
      const isPoll = route === '/presence';
      if (writes && !isPoll && answer instanceof Object && state.session === asked)
        answered(route, answer as Record<string, unknown>);
      return answer as Body;
    } catch (failure) {
      if (statusOf(failure) === 401) document.dispatchEvent(new Event('kx-sign-in-needed'));
      throw failure;
    } finally {
      resume?.();
      if (changes) writeEnded();
    }
  };
