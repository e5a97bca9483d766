/** The offers inbox, where a member answers offers and assignments from the desks of shows. */
import { route } from '../../kit/places.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { OffersInbox } from './offers-inbox.ts';

/**
 * The key merged into `Screens` has to match both the key under `screens` below and the name
 * handed to `shell.screen`.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    offersInbox: OffersInbox;
  }
}

export const openRoom: OpenRoom = (shell) => {
  // The screen is looked up at each call, not once here, because its module is imported on demand
  // and has not been loaded when `openRoom` runs.
  const inbox = () => shell.screen('offersInbox');
  // `as const` keeps the two values as literal types when they are spread into the routes;
  // otherwise they would widen to `string`.
  const page = { catalogue: 'none', screen: 'offersInbox' } as const;
  return {
    name: 'offers inbox',
    screens: { offersInbox: async () => (await import('./offers-inbox.ts')).createOffersInbox(shell) },
    routes: [
      { ...page, path: 'work/partners', draw: (visit) => inbox().call('page', visit, 'offers') },
      { ...page, path: 'work/partners/offers', draw: (visit) => inbox().call('page', visit, 'offers') },
      { ...page, path: 'work/partners/swaps', draw: (visit) => inbox().call('page', visit, 'swaps') },
      { ...page, path: 'work/partners/roles', draw: (visit) => inbox().call('page', visit, 'roles') },
      { ...page, path: 'work/partners/availability', draw: (visit) => inbox().call('page', visit, 'availability') },
      { ...page, path: 'work/partners/changes', draw: (visit) => inbox().call('page', visit, 'changes') },
      route({ ...page, path: 'work/partners/:assignment', draw: (visit) => inbox().call('assignment', visit) }),
    ],
    listeners: [
      {
        on: 'toggle',
        hook: '[data-swap-shift]',
        // A fold fires `toggle` on closing as well as on opening, so the check for `[open]` keeps
        // a closing fold from loading replacements.
        takes: (fold) => fold.matches('[open]'),
        run: (fold) => inbox().call('loadReplacements', fold),
      },
    ],
  };
};
