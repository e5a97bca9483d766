/** Where somebody was going when they met the gate: kept for this tab, so that signing in and admission land there. */
import { deviceStore } from '../../kit/sync/device-store.ts';
import type { Session } from '../../records/session-records.ts';

/** By member; what a visitor asks for is theirs who signs in next. */
const intent = deviceStore('kx-entry-intent', { tab: true, plain: true });

/** Who was signed in last, also once their session has run out. */
let member = '';

/** Pages of the way in itself; nobody wants to be sent back to them. */
const entryPage = /^#\/(?:me|join|login|account|signup-invite|forgot-password|reset-password|account-help)(?=[/?]|$)/;

/** Whether an address is a page that somebody can be taken to once they are through. */
export const isDestination = (hash: string | null | undefined): hash is string =>
  Boolean(hash?.startsWith('#/')) && !entryPage.test(hash as string);

/** Keeps a page as the one that was asked for. */
export const rememberEntry = (hash = location.hash): void => {
  if (!isDestination(hash)) return;
  intent.clear();
  intent.set(member, hash);
};

/** From now on what is asked for is this member's, and nobody else is led there. */
export const ownEntry = ({ user }: Session): void => {
  member = user?.id ?? member;
};

/** Takes the page that was asked for; asked again, it gives the server's choice or the shows. */
export const entryDestination = (session: Session): string => {
  const kept = intent.get() ?? intent.get(session.user?.id);
  intent.clear();
  // Whoever signs in over a page sends its address, which may be the last member's.
  const sent = !member || member === session.user?.id ? session.entry?.returnTo : undefined;
  return [kept, sent].find(isDestination) ?? '#/shows';
};
