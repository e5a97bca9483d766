/**
 * What all parts of the bridge share: the offline account, the state of the connection, the member's queue and the
 * status line.
 */
import { deviceHeader, type Fate, fateHeader } from '../site/kit/answers.ts';
import type { Session } from '../site/records/session-records.ts';
import type { Edit, OutboxItem } from './edits.ts';
import type { Host } from './host.ts';

export interface OfflineAccount {
  user: string;
  /** The member's permissions. Answers that were stored under other permissions are not used. */
  scope: string;
  /** When the device may no longer work offline with this account. */
  expires: number;
  epoch: string;
  data: Omit<Session, 'csrf'>;
}

/** What the bridge does on the page. */
export interface PageSide {
  /**
   * The page gets its session, from the server or from the store. Called before the session is stored: the page could
   * get another answer in the meantime, and would leave the entry address by itself.
   */
  openEntry(session: Session, offline: boolean): void;
  /** Edits of these shows have left the queue or need a review. The list is empty when nothing changed. */
  followed(shows: string[]): void;
  disconnected(): void;
  /** The connection is back, and the queue has been sent. */
  reconnected(): void;
}

export const apiRoot = '/api/community';
export const hours = 3_600_000;
/** The longest time a browser timer can wait. With more, it would run at once. */
const longestWait = 2 ** 31 - 1;

export const newId = (): string =>
  crypto.randomUUID?.() ??
  [...crypto.getRandomValues(new Uint8Array(16))].map((byte) => byte.toString(16).padStart(2, '0')).join('');

/** An answer made on this device. It has no `Date` header, as the page sets its clock by that. */
export const answer = (data: unknown, status = 200, headers: Record<string, string> = {}): Response =>
  new Response(JSON.stringify(data), { status, headers: { 'Content-Type': 'application/json', ...headers } });

/** A refusal by this device. It tells the page that there is no newer record on the server. */
export const refusal = (error: string, status: number): Response => answer({ error }, status, { [deviceHeader]: '1' });

/** The server cannot be reached. The page treats this as a lost connection, whatever the status is. */
export const unreached = (error: string, status = 503, fate: Fate = 'unsent'): Response =>
  answer({ error }, status, { [fateHeader]: fate });

export const isAdmitted = (session: Session | undefined): boolean =>
  Boolean(session?.user?.id && session.user.verified === true && session.admission?.approved === true);

export type Device = ReturnType<typeof createDevice>;

export const createDevice = (host: Host, page: PageSide) => {
  let chain: Promise<unknown> = Promise.resolve();
  let isAnswered = false;
  let answered: (account: OfflineAccount | null) => void = () => {};
  const first = new Promise<OfflineAccount | null>((resolve) => {
    answered = resolve;
  });

  const device = {
    host,
    page,
    offline: false,
    account: null as OfflineAccount | null,
    /** The member whose session the server has confirmed since the page was opened. */
    activeMember: '',
    /** The request token of that session. It is never stored. */
    token: '',
    /** The member whose stored session the page was given. Such a session has no token. */
    shownMember: '',
    /** Saves during which the connection dropped, by member and address. The server may have them. */
    dropped: new Map<string, Edit[]>(),

    async start(): Promise<void> {
      device.offline = Boolean((await host.call<{ offline?: boolean }>('mode'))?.offline);
      device.account = await host.read<OfflineAccount>('session');
    },

    /** The account, if this device may currently work offline with it. */
    leased: (): OfflineAccount | undefined =>
      device.account && device.account.expires > Date.now() ? device.account : undefined,

    /** Whether the account is the same as when the step began. Only its `expires` may differ. */
    holds: (account: OfflineAccount): boolean =>
      device.account?.user === account.user && device.account.epoch === account.epoch,

    /**
     * The member for whom a request is sent now. The first requests of a page run at the same time as the one for its
     * session. The stored account may be out of date then, so they belong to the member whom that session names.
     */
    asking: async (): Promise<OfflineAccount | null> => (isAnswered ? device.account : first),

    /** Whether somebody has signed in or out since a session was requested. Its answer is then ignored. */
    hasMoved: (before: OfflineAccount | null): boolean => device.account?.epoch !== before?.epoch,

    /** Without an admitted member, the account is removed, but the queue of the member before stays. */
    async remember(session?: Session): Promise<void> {
      const user = isAdmitted(session) ? session?.user : undefined;
      device.activeMember = user?.id ?? '';
      device.token = (user && session?.csrf) || '';
      if (session && user) {
        const { csrf: _token, ...data } = session;
        const grants = (user.permissions ?? []).map(({ capability, event_id }) => [capability, event_id]);
        const scope = JSON.stringify(grants.sort());
        const earlier = device.account;
        const epoch = earlier?.user === user.id && earlier.scope === scope ? earlier.epoch : newId();
        device.account = { user: user.id, scope, expires: Date.now() + 24 * hours, epoch, data };
      } else device.account = null;
      isAnswered = true;
      answered(device.account);
      await host.write('session', device.account);
    },

    outbox: async (user: string): Promise<OutboxItem[]> => (await host.read<OutboxItem[]>(`outbox/${user}`)) ?? [],
    saveOutbox: (user: string, items: OutboxItem[]) => host.write(`outbox/${user}`, items),

    /** Runs all changes of a queue one after the other. An error does not stop the next one. */
    inTurn<Result>(step: () => Promise<Result>): Promise<Result> {
      const result = chain.then(step);
      chain = result.catch(() => {});
      return result;
    },

    async setStatus(message?: string): Promise<void> {
      await host.call('status', { text: message ?? (await usualStatus()) });
    },
  };

  let leaseEnd: ReturnType<typeof setTimeout> | undefined;
  const usualStatus = async (): Promise<string> => {
    const account = device.leased();
    // While a device lies around offline, nothing else may cause the status to change, so a timer does it when the
    // lease ends.
    clearTimeout(leaseEnd);
    if (account)
      leaseEnd = setTimeout(
        () => device.setStatus().catch(() => {}),
        Math.min(account.expires - Date.now(), longestWait),
      );
    const items = account ? await device.outbox(account.user) : [];
    const inReview = items.filter(({ state }) => state === 'review').length;
    return [
      device.offline ? 'Offline' : 'Online',
      device.offline && !account && 'sign in online to prepare this device',
      items.length && `${items.length} saved on device`,
      inReview && `${inReview} need review`,
    ]
      .filter(Boolean)
      .join(' · ');
  };

  return device;
};
