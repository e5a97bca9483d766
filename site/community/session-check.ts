/**
 * Reads the session anew while the page stands open: in another window somebody may have signed in, the same member
 * with a new token or another one, and the staff may have changed what a member may do.
 */
import { hasTyping } from '../kit/forms/typing.ts';
import { offerToCopy } from '../kit/forms/unplaced-typing.ts';
import type { State } from '../kit/room.ts';
import type { Session } from '../records/session-records.ts';

interface Around {
  state: State;
  refresh(options: { session: Session; initialRoute: string }): Promise<void>;
  render(): unknown;
  toast(message: string): void;
}

const standingOf = ({ user, admission }: Session): string => JSON.stringify([user, admission]);

/** The page goes over to whoever is signed in now. What its former member was writing is there to be copied. */
const handOver = async (session: Session, { refresh, render, toast }: Around): Promise<void> => {
  const left = [...document.forms].filter(hasTyping);
  document.querySelector<HTMLDialogElement>('#community-dialog[open]')?.close();
  await refresh({ session, initialRoute: location.hash }).catch(() => {});
  const message = `@${session.user?.username} has signed in.`;
  toast(message);
  offerToCopy(left, message);
  render();
};

const compare = async (around: Around): Promise<void> => {
  const { state, refresh, render } = around;
  const held = state.session;
  const answer = await fetch('/api/community/session', { credentials: 'same-origin' });
  const now: Session = await answer.json();
  // Without a connection the desktop edition answers from its store, which holds no token and cannot tell.
  if (!now.csrf || state.session !== held) return;
  const isSame = now.user?.id === held.user?.id;
  if (isSame) held.csrf = now.csrf;
  // Whoever was signed out hears of it at their next step, which keeps what they have typed.
  if (!now.user || standingOf(now) === standingOf(held)) return;
  if (!isSame) return handOver(now, around);
  await refresh({ session: now, initialRoute: location.hash }).catch(() => {});
  if (![...document.forms].some(hasTyping)) render();
};

let checking: Promise<void> | undefined;

/** Whoever asks while an answer is on its way gets that one. It does not wait for the page that may follow. */
export const checkSession = (around: Around): Promise<void> => {
  checking ??= compare(around).finally(() => {
    checking = undefined;
  });
  return checking;
};
