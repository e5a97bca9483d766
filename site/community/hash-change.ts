/** Draws another page when the address changes, and scrolls to the right place on it. */

import { communityOrigin } from '../crew/shared/crew-routes.ts';
import { loadGuard } from '../kit/load-guard.ts';
import { restorePagePosition, samePageView } from '../kit/page/page-position.ts';
import type { Arrival } from '../kit/room.ts';
import { deviceStore } from '../kit/sync/device-store.ts';
import type { CommunityNavigation } from './community-navigation.ts';
import { refuseMove } from './refused-move.ts';
import type { RoomRegistry } from './room-registry.ts';

interface HashChangeOptions {
  main: HTMLElement;
  registry: Pick<RoomRegistry, 'steps'>;
  navigation: CommunityNavigation;
  router: {
    /** Draws the page and waits until it is on the screen. */
    arrive(): Promise<unknown>;
    /** The address of the page on the screen. */
    committedRoute(): string;
    /** Replaces an old address by the current one for the same page. */
    followMoves(): void;
  };
  /** The signed-in member; empty for a visitor. */
  member(): string;
}

/** The page in the member area from which Crew HQ was opened, by member. */
const communityPage = deviceStore('kx-community-return', { tab: true, plain: true });

export const createHashChange = ({ main, registry, navigation, router, member }: HashChangeOptions) => {
  const moves = loadGuard();

  const mayLeave = (from: string, to: string): boolean =>
    document.dispatchEvent(new CustomEvent('kx-before-hash-route', { cancelable: true })) &&
    registry.steps('departing').every((step) => step.run({ from, to }) !== false);

  const placeReader = async (arrival: Arrival, isNewest: () => boolean): Promise<void> => {
    for (const step of registry.steps('placing')) {
      const placed = await step.run(arrival);
      if (placed === true || !isNewest()) return;
    }
    arrival.scroll();
    const origin = arrival.returning && navigation.returnOrigin(arrival.from, arrival.to);
    if (!origin) return;
    // In a long list, the cards above may have another height than before, so the position is corrected. Small
    // differences are ignored.
    const card = origin.resolve()?.card;
    const moved = card?.checkVisibility() ? card.getBoundingClientRect().top - origin.top : 0;
    if (Math.abs(moved) > innerHeight / 4) scrollBy({ top: moved, behavior: 'instant' });
    await import('../kit/page/restore-card.ts').then(
      ({ restoreCard }) => isNewest() && restoreCard(origin),
      () => {},
    );
  };

  /** Remembers what is needed to come back to a page. */
  const leave = (from: string, to: string): void => {
    document.querySelector<HTMLDialogElement>('dialog[open][data-kx-overlay]')?.close();
    // A dialog closes with its page. If the new page opens one, that happens after this.
    if (!samePageView(from, to)) document.querySelector<HTMLDialogElement>('#community-dialog[open]')?.close();
    const entered = communityOrigin(from, to);
    if (entered) communityPage.set(member(), entered);
    if (router.committedRoute() === from) navigation.record(from);
  };

  /** The distance of the focused tab from the top of the window; `NaN` without one. */
  const tabTop = (): number =>
    Number(main.querySelector('.page-tabs:not(.sticky) > a:focus')?.getBoundingClientRect().top);

  /**
   * Draws the page of the current address and scrolls to the reader's place on it. `left` is missing for the first
   * page.
   */
  const arrive = async (left?: string): Promise<void> => {
    const from = left ?? '';
    const isNewest = moves.begin();
    const top = scrollY;
    const pressedAt = tabTop();
    router.followMoves();
    const asked = location.hash;
    if (left !== undefined) leave(left, asked);
    const returning = navigation.route(asked, from);
    await router.arrive();
    const to = location.hash;
    if (!isNewest()) return;
    if (to !== asked) {
      // The address has changed again. Either the reader has gone on by themselves, or the page has redirected them.
      if (to !== router.committedRoute()) return;
      navigation.readdress(to);
    }
    const scroll = () => {
      const position = returning && navigation.position(asked);
      if (position) restorePagePosition(main, position, { focus: false });
      else {
        // The pressed tab gets the focus back and stays where it was in the window, unless the reader has moved on.
        const held = tabTop() - pressedAt + scrollY;
        if (!samePageView(from, to) || (held >= 0 && scrollY === top))
          scrollTo({ top: held || 0, left: 0, behavior: 'instant' });
      }
    };
    await placeReader({ root: main, from, to, returning, top, scroll }, isNewest);
  };

  const change = async (event: HashChangeEvent): Promise<void> => {
    const from = new URL(event.oldURL).hash;
    if (!mayLeave(from, location.hash)) {
      refuseMove(event);
      return;
    }
    await arrive(from);
  };

  return {
    arrive,
    communityReturn: (): string => communityPage.get(member()) ?? '#/me',
    listen: (): void => addEventListener('hashchange', change),
  };
};
