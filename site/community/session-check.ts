/**
 * Loads the session again while the page is open. In another window, the same member may have got a new token, another
 * member may have signed in, or the staff may have changed the member's rights.
 */
import { hasTyping } from '../kit/forms/typing.ts';
import type { State } from '../kit/room.ts';
import type { Session } from '../records/session-records.ts';

interface SessionCheckOptions {
  state: State;
  /** Loads the whole page again if another member is signed in. */
  refresh(options: { session: Session; initialRoute: string }): Promise<void>;
  render(): unknown;
}

const standingOf = ({ user, admission }: Session): string => JSON.stringify([user, admission]);

const closeSignIn = (): void => {
  const form = document.querySelector('#auth-form');
  form?.closest('dialog')?.close();
  form?.remove();
};

const compare = async ({ state, refresh, render }: SessionCheckOptions): Promise<Session | undefined> => {
  const held = state.session;
  const answer = await fetch('/api/community/session', { credentials: 'same-origin' });
  const now: Session = await answer.json();
  // Without a connection, the desktop edition answers from its store, which does not know who is signed in.
  if (!navigator.onLine || state.session !== held) return undefined;
  if (now.user?.id === held.user?.id && now.csrf !== held.csrf) {
    Object.assign(held, { csrf: now.csrf });
    // The member has signed in again in another tab. A visitor may still be signing in here.
    if (now.user) closeSignIn();
    document.dispatchEvent(new Event('kx-signed-in'));
  }
  // A member whose session has run out is told when they next press something, so that their typing is kept.
  if (!now.user || standingOf(now) === standingOf(held)) return now;
  // Somebody is signed in, so the sign-in form is removed. They must not see what the person before has typed there.
  closeSignIn();
  await refresh({ session: now, initialRoute: location.hash }).catch(() => {});
  if (![...document.forms].some(hasTyping)) render();
  return now;
};

let checking: Promise<Session | undefined> | undefined;

/** Several calls at the same time share one request. Returns `undefined` when the session is not known. */
export const checkSession = (options: SessionCheckOptions): Promise<Session | undefined> => {
  checking ??= compare(options).finally(() => {
    checking = undefined;
  });
  return checking;
};
