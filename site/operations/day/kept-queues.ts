/**
 * Queues that a reload does not empty: one for each member and place of work, on the device until they are sent. What
 * they hold is in the clear, so no code that lets somebody in belongs there.
 */
import { path } from '../../kit/answers.ts';
import { deviceStore } from '../../kit/sync/device-store.ts';
import type { Queued, QueueStore } from '../../kit/sync/write-queue.ts';

const hour = 3_600_000;

interface KeptQueue<Item> {
  items: Queued<Item>[];
  saved: number;
}

export const keptQueues = <Item extends object>(
  name: string,
  keyOf: (item: Item) => string | undefined,
  { hours = 24 } = {},
) => {
  const kept = deviceStore<KeptQueue<Item>>(name);

  /** A queue that is broken, or was last saved so many hours ago, is removed. */
  const itemsAt = (key: string): Queued<Item>[] => {
    const { items, saved = 0 } = kept.get(key) ?? {};
    if (Array.isArray(items) && Date.now() - saved < hours * hour) return items.filter((item) => item && keyOf(item));
    kept.remove(key);
    return [];
  };

  const keysOf = (user: string): string[] => kept.members().filter((key) => key.startsWith(path`${user}:`));

  return {
    /** What waits for a member, at all places. */
    count: (user: string): number => keysOf(user).flatMap(itemsAt).length,
    clear: (user: string): void => keysOf(user).forEach(kept.remove),
    storeOf(user: string, place: string): QueueStore<Item> {
      const key = path`${user}:${place}`;
      // The expired queues of everybody are swept away.
      kept.members().forEach(itemsAt);
      return {
        read: () => itemsAt(key),
        write: (items) => void (items.length ? kept.set(key, { items, saved: Date.now() }) : kept.remove(key)),
      };
    },
  };
};
