/** A member who has signed in again in another window goes on here: their writes take over the new session's token. */
import type { Session } from '../records/session-records.ts';

/** Sends a refused write once more, unless somebody else is signed in now or the token was not what it was refused for. */
export const sendAnew = async (session: Session, refusal: Response, send: () => Promise<Response>) => {
  const now: Session = await fetch('/api/community/session', { credentials: 'same-origin' })
    .then((response) => response.json())
    .catch(() => session);
  if (!now.csrf || now.csrf === session.csrf || now.user?.id !== session.user?.id) return refusal;
  session.csrf = now.csrf;
  return send();
};
