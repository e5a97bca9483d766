/** What the control room keeps on the device. Signing out reads this without any page of Crew HQ, so it stays small. */
import { deviceStore } from '../../kit/sync/device-store.ts';
import type { Arrival } from '../../records/show-day-records.ts';
import { keptQueues } from './kept-queues.ts';

export const hours = 3_600_000;

/** By `<member>:<show>`. */
export const dayCopies = deviceStore<{ cachedAt: number }>('kx-showday-cache', { tab: true });

export const clearShowDayCache = (user: string, showId: string): void => dayCopies.remove(`${user}:${showId}`);

export const keptArrivals = keptQueues<Arrival>('kx-offline-arrivals', ({ id }) => id);

export const countOfflineArrivals = keptArrivals.count;

export const clearOfflineArrivals = keptArrivals.clear;
