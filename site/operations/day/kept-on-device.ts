/** The control room's data on the device. Signing out needs this code on every page, so it stays small. */
import { path } from '../../kit/answers.ts';
import { deviceStore } from '../../kit/sync/device-store.ts';
import type { Queued, QueueStore } from '../../kit/sync/write-queue.ts';
import type { Arrival } from '../../records/show-day-records.ts';

export const hours = 3_600_000;

/** By `<member>:<show>`. */
export const dayCopies = deviceStore<{ cachedAt: number }>('kx-showday-cache', { tab: true });

export const clearShowDayCache = (user: string, showId: string): void => dayCopies.remove(`${user}:${showId}`);

/* ---- Arrivals that wait for the connection, also after a reload ---- */

interface WaitingArrivals {
  items: Queued<Arrival>[];
  saved: number;
}

/** By `<member>:<show>`. They are stored unencrypted, so never put an entry code here. */
const waiting = deviceStore<WaitingArrivals>('kx-offline-arrivals');

/** The valid arrivals that are stored under a key. They are deleted a day after they were last saved. */
const arrivalsAt = (key: string): Queued<Arrival>[] => {
  const { items, saved = 0 } = waiting.get(key) ?? {};
  if (Array.isArray(items) && Date.now() - saved < 24 * hours) return items.filter((item) => item?.id);
  waiting.remove(key);
  return [];
};

const placesOf = (user: string): string[] => waiting.members().filter((key) => key.startsWith(path`${user}:`));

/** The number for all shows. */
export const countOfflineArrivals = (user: string): number => placesOf(user).flatMap(arrivalsAt).length;

export const clearOfflineArrivals = (user: string): void => placesOf(user).forEach(waiting.remove);

export const arrivalStore = (user: string, show: string): QueueStore<Arrival> => {
  const key = path`${user}:${show}`;
  // Also removes the expired arrivals of every member.
  waiting.members().forEach(arrivalsAt);
  return {
    read: () => arrivalsAt(key),
    write: (items) => void (items.length ? waiting.set(key, { items, saved: Date.now() }) : waiting.remove(key)),
  };
};
