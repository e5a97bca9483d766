/** Signs a member out, here and on the server. */

import type { LateRooms } from './late-rooms.ts';
import { keepEdits } from './navigation-guard.ts';
import type { RoomRegistry } from './room-registry.ts';
import { startAnew } from './start-anew.ts';

interface SignOutOptions {
  registry: Pick<RoomRegistry, 'runSteps'>;
  late: Pick<LateRooms, 'forMoment'>;
  keeper: { end(): Promise<void>; member(): string | undefined };
  /** Tells the other tabs. */
  tell(): void;
  /** Asks about what is typed on the page and not saved. */
  mayLeave(): boolean;
}

const lossOf = (unsent: number): string =>
  unsent === 1
    ? '1 change made on this device was never sent. Sign out and lose it?'
    : `${unsent} changes made on this device were never sent. Sign out and lose them?`;

/** Ends only when the member chose to stay: otherwise the page is loaded anew. */
export const createSignOut =
  ({ registry, late, keeper, tell, mayLeave }: SignOutOptions) =>
  async (): Promise<void> => {
    // What a room kept on this device during an earlier visit counts too.
    await late.forMoment('signedOut');
    const counts = await Promise.all(registry.runSteps('unsent', undefined));
    const unsent = counts.reduce<number>((sum, count) => sum + (Number(count) || 0), 0);
    try {
      if (!mayLeave() || (unsent && !confirm(lossOf(unsent)))) return;
      await keeper.end();
    } finally {
      // Where the member stays, so does the care for what they typed.
      keepEdits();
    }
    await Promise.allSettled(registry.runSteps('signedOut', keeper.member() ?? ''));
    tell();
    await startAnew();
  };
