/** Loads the member's current work in advance, so that it is available offline. */
import { apiRoot, type Device } from './device.ts';

interface Work {
  eventId?: string | null;
  key?: string;
}

const general = [
  '/bootstrap?include=member',
  '/show-discovery?include=member',
  '/borough-preference',
  '/measurements/preferences',
  '/workspace/desk',
];

const showsIn = ({ items = [], sections = {} }: { items?: Work[]; sections?: Record<string, Work[]> }): string[] => {
  const work = [...items, ...Object.values(sections).filter(Array.isArray).flat()] as Work[];
  const ids = work.flatMap(({ eventId, key }) => eventId || (key?.startsWith('show:') ? key.slice(5) : []));
  return [...new Set(ids.map(encodeURIComponent))].slice(0, 8);
};

interface Calls {
  /** The bridge's own `fetch`, which stores the answers. */
  fetch: typeof fetch;
  running(): Promise<void> | undefined;
  /** Whether the last answer of a route has been stored. */
  stored(route: string): Promise<boolean> | undefined;
}

export const prepare = async (device: Device, calls: Calls): Promise<void> => {
  const read = (route: string) => calls.fetch(apiRoot + route, { credentials: 'same-origin' }).catch(() => undefined);
  try {
    await device.setStatus('Preparing offline work…');
    const session = await read('/session');
    // The session has started to send the queue. Its last status message would replace the one from here.
    await calls.running();
    if (!session?.ok || !device.leased()) return await device.setStatus('Sign in to prepare your work offline');
    await device.setStatus('Preparing offline work…');
    const work = await read('/workspace/my-work');
    const ofShows = showsIn(work?.ok ? await work.json() : {}).flatMap((id) => [
      `/workspace/desk/show/${id}`,
      `/workspace/desk/show/${id}/navigation`,
      `/workspace/shows/${id}`,
    ]);
    const routes = [...general, ...ofShows];
    let prepared = 0;
    for (const route of routes) {
      if (device.offline) break;
      if ((await read(route))?.ok && (await calls.stored(route))) prepared++;
    }
    const unavailable = routes.length - prepared;
    await device.setStatus(
      prepared
        ? `${prepared} screens prepared${unavailable ? ` · ${unavailable} unavailable` : ''}`
        : 'Offline preparation needs a connection',
    );
  } catch {
    await device.setStatus('Could not finish preparing offline work');
  }
};
