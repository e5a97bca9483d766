/** The copies of show days that this tab keeps. Every visit clears those of others, so this stays small. */
import { deviceStore } from '../../kit/sync/device-store.ts';

/** By `<member>:<show>`. */
export const dayCopies = deviceStore<{ cachedAt: number }>('kx-showday-cache', { tab: true });

/** A tab that was elsewhere while its member signed out still has theirs when it comes back. */
export const clearOthersDayCopies = (user: string): void => {
  for (const key of dayCopies.members()) if (!key.startsWith(`${user}:`)) dayCopies.remove(key);
};
