/**
 * Reads the session anew while the page stands open: in another window somebody may have signed in, the same member
 * with a new token or another one, and the staff may have changed what a member may do.
 */
import { hasTyping } from '../kit/forms/typing.ts';
import type { State } from '../kit/room.ts';
import type { Session } from '../records/session-records.ts';

interface SessionCheckOptions {
  state: State;
  /** Starts anew where another member is signed in. */
  refresh(options: { session: Session; initialRoute: string }): Promise<void>;
  render(): unknown;
}

const standingOf = ({ user, admission }: Session): string => JSON.stringify([user, admission]);

const compare = async ({ state, refresh, render }: SessionCheckOptions): Promise<Session | undefined> => {
  const held = state.session;
  const answer = await fetch('/api/community/session', { credentials: 'same-origin' });
  const now: Session = await answer.json();
  // Without a connection the desktop edition answers from its store, and cannot tell who is signed in.
  if (!navigator.onLine || state.session !== held) return undefined;
  if (now.user?.id === held.user?.id) Object.assign(held, { csrf: now.csrf });
  // Whoever's session has run out hears of it at their next step, which keeps what they have typed.
  if (!now.user || standingOf(now) === standingOf(held)) return now;
  // Whoever is in needs no way in. What somebody has written there, with a password, is not for them to see.
  const wayIn = document.querySelector('#auth-form');
  wayIn?.closest('dialog')?.close();
  wayIn?.remove();
  await refresh({ session: now, initialRoute: location.hash }).catch(() => {});
  if (![...document.forms].some(hasTyping)) render();
  return now;
};

let checking: Promise<Session | undefined> | undefined;

/** Whoever asks while an answer is on its way gets that one. Gives the session, unless it cannot be told. */
export const checkSession = (options: SessionCheckOptions): Promise<Session | undefined> => {
  checking ??= compare(options).finally(() => {
    checking = undefined;
  });
  return checking;
};
