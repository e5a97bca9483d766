/** What the control room keeps on the device. Signing out reads this without any page of Crew HQ, so it stays small. */
import { path } from '../../kit/answers.ts';
import { deviceStore } from '../../kit/sync/device-store.ts';
import type { Queued, QueueStore } from '../../kit/sync/write-queue.ts';
import type { Arrival, GuestAdmission } from '../../records/show-day-records.ts';

export const hours = 3_600_000;

/** By `<member>:<show>`. */
export const dayCopies = deviceStore<{ cachedAt: number }>('kx-showday-cache', { tab: true });

/** One copy, or without both arguments all of them. */
export const clearShowDayCache = (user?: string, showId?: string): void =>
  user && showId ? dayCopies.remove(`${user}:${showId}`) : dayCopies.clear();

interface KeptQueue<Item> {
  items: Queued<Item>[];
  saved: number;
}

const keptQueues = <Item extends object>(name: string, keyOf: (item: Item) => string) => {
  const kept = deviceStore<KeptQueue<Item>>(name);

  /** A queue that is broken, or was last saved a day ago, is removed. */
  const itemsAt = (key: string): Queued<Item>[] => {
    const { items, saved = 0 } = kept.get(key) ?? {};
    if (Array.isArray(items) && Date.now() - saved < 24 * hours) return items.filter((item) => item && keyOf(item));
    kept.remove(key);
    return [];
  };

  /** Of all members and shows. Counting sweeps the expired queues away. */
  const count = (): number => kept.members().flatMap(itemsAt).length;

  return {
    count,
    clear: kept.clear,
    storeOf(user: string, showId: string): QueueStore<Item> {
      const key = path`${user}:${showId}`;
      count();
      return {
        read: () => itemsAt(key),
        write: (items) => void (items.length ? kept.set(key, { items, saved: Date.now() }) : kept.remove(key)),
      };
    },
    /** The shows for which something of this member waits. */
    showsOf: (user: string): string[] =>
      kept.members().flatMap((key) => {
        const [member = '', show = ''] = key.split(':').map(decodeURIComponent);
        return member === user && itemsAt(key).length ? show : [];
      }),
  };
};

export const keptArrivals = keptQueues<Arrival>('kx-offline-arrivals', ({ id }) => id);

export const keptGuests = keptQueues<GuestAdmission>('kx-offline-guests', ({ guest }) => guest);

export const countOfflineArrivals = keptArrivals.count;

export const clearOfflineArrivals = keptArrivals.clear;

export const showsWaitingFor = (user: string): string[] => [
  ...new Set([...keptArrivals.showsOf(user), ...keptGuests.showsOf(user)]),
];
