/** Signs a member out, here and on the server. */

import { saveUnsavedWork } from '../kit/forms/unsaved-work.ts';
import { inTime } from '../kit/sync/poller.ts';
import type { LateRooms } from './late-rooms.ts';
import { keepEdits } from './navigation-guard.ts';
import type { RoomRegistry } from './room-registry.ts';
import { startAnew } from './start-anew.ts';

interface SignOutOptions {
  registry: Pick<RoomRegistry, 'runSteps'>;
  late: Pick<LateRooms, 'forMoment'>;
  keeper: { end(): Promise<void>; member(): string | undefined };
  /** Tells the other tabs that the member has signed out. */
  tell(): void;
  /** Asks before unsaved typing on the page is lost. */
  mayLeave(): boolean;
}

const lossOf = (unsent: number): string =>
  unsent === 1
    ? '1 change made on this device was never sent. Sign out and lose it?'
    : `${unsent} changes made on this device were never sent. Sign out and lose them?`;

/** Whether nothing on this device would ask before the site is closed. A reload after signing out no longer asks. */
const mayClose = (): boolean => dispatchEvent(new Event('beforeunload', { cancelable: true }));

/** The result only resolves when the member chose to stay, as the page is loaded again otherwise. */
export const createSignOut =
  ({ registry, late, keeper, tell, mayLeave }: SignOutOptions) =>
  async (): Promise<void> => {
    // Opens all rooms that may have stored something on this device, even during an earlier visit.
    await late.forMoment('signedOut');
    const counts = await Promise.all(registry.runSteps('unsent', undefined));
    const unsent = counts.reduce<number>((sum, count) => sum + (Number(count) || 0), 0);
    await inTime(saveUnsavedWork(document.body), 5000).catch(() => {});
    try {
      if (!mayLeave()) return;
      const question = unsent ? lossOf(unsent) : !mayClose() && 'Sign out and discard what is not saved yet?';
      if (question && !confirm(question)) return;
      await keeper.end();
    } finally {
      // If the member stays, they are asked again before their typing is lost.
      keepEdits();
    }
    await Promise.allSettled(registry.runSteps('signedOut', keeper.member() ?? ''));
    tell();
    await startAnew();
  };
