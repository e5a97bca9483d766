/** Answers that are stored on the device, and how they are read while offline. */
import type { Session } from '../site/records/session-records.ts';
import { answer, apiRoot, type Device, hours, type OfflineAccount, refusal, unreached } from './device.ts';
import { applyEdit, type Edit, editedShow, type Guide, type Production } from './edits.ts';

interface OfflineCacheEntry<Data> {
  at: number;
  data: Data;
}

const keptRoutes = [
  'bootstrap',
  'show-discovery',
  'saves',
  'follows',
  'borough-preference',
  'measurements/preferences',
  'sticker-book(/[\\w-]+)?',
  'workspace/(my-work|promoter)',
  'workspace/desk(/(assignments|flyer-assignments|todays-shows|preferences))?',
  'workspace/desk/show/[^/]+(/navigation)?',
  'workspace/shows/[^/]+(/guide)?',
  'workspace/tasks/[^/]+',
];
const kept = new RegExp(`^/(${keptRoutes.join('|')})$`);

export const isKept = (route: string): boolean => kept.test(route);

/** The show that an address belongs to, as it is written there. */
export const showIn = (route: string): string | undefined => /^\/workspace\/shows\/([^/]+)/.exec(route)?.[1];

export const productionOf = (show: string): string => `/workspace/shows/${show}`;

/** An address is a route with its query. */
const keyOf = ({ user, epoch }: OfflineAccount, address: string) => `cache/${user}/${epoch}/${apiRoot}${address}`;

const entryOf = <Data>(device: Device, account: OfflineAccount, address: string) =>
  device.host.read<OfflineCacheEntry<Data>>(keyOf(account, address));

export const keptData = async <Data>(device: Device, account: OfflineAccount, address: string) => {
  const entry = await entryOf<Data>(device, account, address);
  return entry && Date.now() - entry.at <= 7 * 24 * hours ? entry.data : undefined;
};

/**
 * Stores an answer for the account that requested it, unless the member or their permissions have changed meanwhile.
 */
export const keepRead = async (
  device: Device,
  account: OfflineAccount | null,
  address: string,
  response: Response,
): Promise<void> => {
  const gone = [401, 403, 404].includes(response.status);
  if (!gone && !(response.ok && response.headers.get('Content-Type')?.includes('application/json'))) return;
  const entry = gone ? null : { at: Date.now(), data: await response.json() };
  if (account?.user === device.activeMember && device.holds(account))
    await device.host.write(keyOf(account, address), entry);
};

/** Applies a saved edit to the stored copy of its show, so that the copy is never older than what the member wrote. */
export const keepSaved = async (device: Device, account: OfflineAccount, route: string, data: Edit): Promise<void> => {
  const address = productionOf(editedShow(route) as string);
  const entry = await entryOf<Production>(device, account, address);
  if (!entry?.data.guide) return;
  applyEdit(entry.data.guide, entry.data.event, { route, data });
  if (device.holds(account)) await device.host.write(keyOf(account, address), entry);
};

/**
 * The catalogue and the shows list are stored with the member's own part, but the page also requests them without it.
 */
const withoutMember = async (device: Device, account: OfflineAccount, address: string) => {
  if (address !== '/bootstrap' && address !== '/show-discovery') return undefined;
  const data = await keptData<{ member?: unknown }>(device, account, `${address}?include=member`);
  delete data?.member;
  return data;
};

export const readOffline = async (device: Device, route: string, query: string): Promise<Response> => {
  const account = device.leased();
  if (route === '/session') {
    const session = (account ? { ...account.data, csrf: '' } : { user: null, csrf: null }) as Session;
    device.shownMember = account?.user ?? '';
    device.page.openEntry(session, true);
    return answer(session);
  }
  if (route === '/presence') return answer({});
  // Checked before the lease: other screens would take a 401 for lost rights and delete what was typed.
  if (!isKept(route)) return unreached('This screen needs a connection.');
  if (!account) return unreached('Sign in online before opening work offline.', 401);

  const address = route + query;
  const data = (await keptData<object>(device, account, address)) ?? (await withoutMember(device, account, address));
  if (!data || !device.holds(account)) return unreached('Open this screen online once to make it available offline.');
  const items = await device.outbox(account.user);
  if (!device.holds(account)) return refusal('The account changed. Reload K.X. Community.', 401);

  const show = showIn(route);
  const { guide = data as Guide, event } = data as Production;
  if (show && guide?.sheetFacts) for (const item of items) if (item.show === show) applyEdit(guide, event, item);
  return answer(data);
};
