/** Turns a change of the address into another page, and takes the reader to their place on it. */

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
    /** Draws the page and waits until it stands. */
    arrive(): Promise<unknown>;
    /** The address of the page that was last put in place. */
    committedRoute(): string;
    /** Replaces an old address by the one that took its place. */
    followMoves(): void;
  };
  /** Who is signed in; empty for a visitor. */
  member(): string;
}

/** The member page that Crew HQ was entered from, by member. */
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
    // In a long list the cards above it may have another height than they had; what still moves a little is left alone.
    const card = origin.resolve()?.card;
    const moved = card?.checkVisibility() ? card.getBoundingClientRect().top - origin.top : 0;
    if (Math.abs(moved) > innerHeight / 4) scrollBy({ top: moved, behavior: 'instant' });
    await import('../kit/page/restore-card.ts').then(
      ({ restoreCard }) => isNewest() && restoreCard(origin),
      () => {},
    );
  };

  /** Keeps what the way back to a page will need. */
  const leave = (from: string, to: string): void => {
    document.querySelector<HTMLDialogElement>('dialog[open][data-kx-overlay]')?.close();
    // A dialog belongs to its page. One that the new page opens comes after this.
    if (!samePageView(from, to)) document.querySelector<HTMLDialogElement>('#community-dialog[open]')?.close();
    const entered = communityOrigin(from, to);
    if (entered) communityPage.set(member(), entered);
    if (router.committedRoute() === from) navigation.record(from);
  };

  /** Where the tab in use stands in the window; not a number without one. */
  const tabTop = (): number =>
    Number(main.querySelector('.page-tabs:not(.sticky) > a:focus')?.getBoundingClientRect().top);

  /** Draws the page of the present address and takes the reader to their place on it. The first page comes from nowhere. */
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
      // Another address is the reader's own next move, unless the page itself has sent them there.
      if (to !== router.committedRoute()) return;
      navigation.readdress(to);
    }
    const scroll = () => {
      const position = returning && navigation.position(asked);
      if (position) restorePagePosition(main, position, { focus: false });
      else {
        // The tab that was pressed has the focus again, and stays where it was, unless the reader has moved on.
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
