/**
 * Remembers which page somebody wanted when they met the gate. It lasts as long as the tab, so that they get there
 * after signing in and being admitted.
 */
import { deviceStore } from '../../kit/sync/device-store.ts';
import type { Session } from '../../records/session-records.ts';

/** By member. A page that a visitor wanted belongs to whoever signs in next. */
const intent = deviceStore('kx-entry-intent', { tab: true, plain: true });

/** Who was signed in last, even after their session has run out. */
let member = '';

/** The pages for signing in and waiting. Nobody wants to go back to them. */
const entryPage = /^#\/(?:me|join|login|account|signup-invite|forgot-password|reset-password|account-help)(?=[/?]|$)/;

/** Whether an address is a page that somebody can be taken to afterwards. */
export const isDestination = (hash: string | null | undefined): hash is string =>
  Boolean(hash?.startsWith('#/')) && !entryPage.test(hash as string);

/** Remembers a page as the one that somebody wanted. */
export const rememberEntry = (hash = location.hash): void => {
  if (!isDestination(hash)) return;
  intent.clear();
  intent.set(member, hash);
};

/** From now on, the remembered page belongs to this member, and nobody else is taken there. */
export const ownEntry = ({ user }: Session): void => {
  member = user?.id ?? member;
};

/** Returns the remembered page and forgets it. Without one, it is the page that the server suggests, or the shows. */
export const entryDestination = (session: Session): string => {
  const kept = intent.get() ?? intent.get(session.user?.id);
  intent.clear();
  // A sign-in over a page sends that page's address, which may belong to the member before.
  const sent = !member || member === session.user?.id ? session.entry?.returnTo : undefined;
  return [kept, sent].find(isDestination) ?? '#/shows';
};
