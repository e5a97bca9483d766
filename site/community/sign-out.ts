/** Signs a member out, here and on the server. */
import { fill, nothing } from '../kit/markup.ts';
import type { House } from './house.ts';
import type { LateRooms } from './late-rooms.ts';
import { keepEdits } from './navigation-guard.ts';

interface Around {
  house: Pick<House, 'moment'>;
  late: Pick<LateRooms, 'forMoment'>;
  main: HTMLElement;
  keeper: { end(): Promise<void>; refresh(): Promise<void> };
  header(): void;
  /** Asks about what is typed on the page and not saved. */
  mayLeave(): boolean;
}

const lossOf = (unsent: number): string =>
  unsent === 1
    ? '1 change made on this device was never sent. Sign out and lose it?'
    : `${unsent} changes made on this device were never sent. Sign out and lose them?`;

/** Gives `false` when the member chose to stay. */
export const createSignOut =
  ({ house, late, main, keeper, header, mayLeave }: Around) =>
  async (): Promise<boolean> => {
    // What a room kept on this device during an earlier visit counts too.
    await late.forMoment('signedOut');
    const counts = await Promise.all(house.moment('unsent', undefined));
    const unsent = counts.reduce<number>((sum, count) => sum + (Number(count) || 0), 0);
    try {
      if (!mayLeave() || (unsent && !confirm(lossOf(unsent)))) return false;
      await keeper.end();
    } finally {
      // Where the member stays, so does the care for what they typed.
      keepEdits();
    }
    fill(main, nothing);
    main.focus();
    // What comes now is another page, although it may have the same address.
    main.dataset.focusedPath = '';
    header();
    await Promise.allSettled(house.moment('signedOut', undefined));
    // The visitor's own session; without it the signed-out page still stands.
    await keeper.refresh().catch(() => {});
    return true;
  };
