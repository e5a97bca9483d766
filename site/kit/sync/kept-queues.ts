/**
 * Queues that a reload does not empty: one for each member and place of work, on the device until they are sent. What
 * they hold is in the clear, so no code that lets somebody in belongs there.
 */
import { path } from '../answers.ts';
import { deviceStore } from './device-store.ts';
import type { Queued, QueueStore } from './write-queue.ts';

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

  /** Of all members and places. Counting sweeps the expired queues away. */
  const count = (): number => kept.members().flatMap(itemsAt).length;

  return {
    count,
    clear: kept.clear,
    storeOf(user: string, place: string): QueueStore<Item> {
      const key = path`${user}:${place}`;
      count();
      return {
        read: () => itemsAt(key),
        write: (items) => void (items.length ? kept.set(key, { items, saved: Date.now() }) : kept.remove(key)),
      };
    },
    /** The places for which something of this member waits. */
    placesOf: (user: string): string[] =>
      kept.members().flatMap((key) => {
        const [member = '', place = ''] = key.split(':').map(decodeURIComponent);
        return member === user && itemsAt(key).length ? place : [];
      }),
  };
};
