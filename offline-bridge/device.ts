/** What all parts of the bridge share: the offline account, the connection, the member's queue and the status line. */
import { deviceHeader, type Fate, fateHeader } from '../site/kit/answers.ts';
import type { Session } from '../site/records/session-records.ts';
import type { Edit, OutboxItem } from './edits.ts';
import type { Host } from './host.ts';

export interface OfflineAccount {
  user: string;
  /** The member's grants. Reads kept under other grants are not found again. */
  scope: string;
  /** The end of the lease. */
  expires: number;
  epoch: string;
  data: Omit<Session, 'csrf'>;
}

/** What the bridge does in the page. */
export interface PageSide {
  /** A session was answered, by the server or from the store. */
  openEntry(session: Session, offline: boolean): void;
  /** Edits of these shows have left the queue or were set aside; a replay that changed nothing names none. */
  followed(shows: string[]): void;
  disconnected(): void;
  /** The line is back, and what waited has been sent. */
  reconnected(): void;
}

export const apiRoot = '/api/community';
export const hours = 3_600_000;
/** A timer that is set further ahead ends at once. */
const longestWait = 2 ** 31 - 1;

export const newId = (): string =>
  crypto.randomUUID?.() ??
  [...crypto.getRandomValues(new Uint8Array(16))].map((byte) => byte.toString(16).padStart(2, '0')).join('');

/** The bridge's own answers carry no `Date`: the page sets its clock by that. */
export const answer = (data: unknown, status = 200, headers: Record<string, string> = {}): Response =>
  new Response(JSON.stringify(data), { status, headers: { 'Content-Type': 'application/json', ...headers } });

/** What this device refuses by itself: the page finds no newer record behind it. */
export const refusal = (error: string, status: number): Response => answer({ error }, status, { [deviceHeader]: '1' });

/** There is no server to ask. The page takes it for a lost connection, whatever the status. */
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
    /** Whose session the server has confirmed on this page. */
    activeMember: '',
    /** The request token of that session. It is never stored. */
    token: '',
    /** Whose stored session this page was answered, which has no token. */
    shownMember: '',
    /** By member and address, the saves whose connection dropped: the server may hold them. */
    dropped: new Map<string, Edit[]>(),

    async start(): Promise<void> {
      device.offline = Boolean((await host.call<{ offline?: boolean }>('mode'))?.offline);
      device.account = await host.read<OfflineAccount>('session');
    },

    /** The account, while this device may work offline with it. */
    leased: (): OfflineAccount | undefined =>
      device.account && device.account.expires > Date.now() ? device.account : undefined,

    /** Whether an account that a step began with still holds; a renewed lease changes nothing. */
    holds: (account: OfflineAccount): boolean =>
      device.account?.user === account.user && device.account.epoch === account.epoch,

    /**
     * For whom a read is sent now. A page begins with reads beside that of its session; the stored account may be out of
     * date by then, so they are for whomever that session names.
     */
    asking: async (): Promise<OfflineAccount | null> => (isAnswered ? device.account : first),

    /** Whether somebody signed in or out since a session was asked for, whose answer is then of no use. */
    hasMoved: (before: OfflineAccount | null): boolean => device.account?.epoch !== before?.epoch,

    /** Without an admitted session the account is dropped; the member's queue stays. */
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

    /** Whatever changes a queue runs here, one after the other; a failure does not stop the next. */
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
    // Nothing else may happen on a device that lies there offline.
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
