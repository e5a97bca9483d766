/** What the control room keeps on the device. Signing out reads this without any page of Crew HQ, so it stays small. */
import { path } from '../../kit/answers.ts';
import { deviceStore } from '../../kit/sync/device-store.ts';
import type { Queued, QueueStore } from '../../kit/sync/write-queue.ts';
import type { Arrival } from '../../records/show-day-records.ts';

export const hours = 3_600_000;

/** By `<member>:<show>`. */
export const dayCopies = deviceStore<{ cachedAt: number }>('kx-showday-cache', { tab: true });

/** One copy, or without both arguments all of them. */
export const clearShowDayCache = (user?: string, showId?: string): void =>
  user && showId ? dayCopies.remove(`${user}:${showId}`) : dayCopies.clear();

interface OfflineArrivalQueue {
  items: Queued<Arrival>[];
  saved: number;
}

const arrivals = deviceStore<OfflineArrivalQueue>('kx-offline-arrivals');

/** A queue that is broken, or was last saved a day ago, is removed. */
const itemsAt = (key: string): Queued<Arrival>[] => {
  const { items, saved = 0 } = arrivals.get(key) ?? {};
  if (Array.isArray(items) && Date.now() - saved < 24 * hours) return items.filter((item) => item?.id);
  arrivals.remove(key);
  return [];
};

/** Of all members and shows. Counting sweeps the expired queues away. */
export const countOfflineArrivals = (): number => arrivals.members().flatMap(itemsAt).length;

export const clearOfflineArrivals = (): void => arrivals.clear();

export const arrivalStore = (user: string, showId: string): QueueStore<Arrival> => {
  const key = path`${user}:${showId}`;
  countOfflineArrivals();
  return {
    read: () => itemsAt(key),
    write: (items) => void (items.length ? arrivals.set(key, { items, saved: Date.now() }) : arrivals.remove(key)),
  };
};
