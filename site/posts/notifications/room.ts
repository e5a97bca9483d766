/** The notifications room: its three addresses, and the rows of the center behind them. */
import { route } from '../../kit/places.ts';
import type { OpenRoom, Visit } from '../../kit/room.ts';
import type { View } from './center.ts';
import { createNotificationsUI } from './community-notifications.ts';

type CenterVisit = Visit<{ item?: string }>;

/**
 * The `settings/notifications` route has no item parameter, so the page name settles its item:
 * 'preferences'. Elsewhere an address without an item gives an empty string.
 */
const viewOf = ({ page, params: { item = '' } }: CenterVisit): View => ({
  item: page === 'settings' ? 'preferences' : item,
  work: page === 'work',
  settings: page === 'settings',
});

export const openRoom: OpenRoom = (shell) => {
  const { page, failed, forms, listeners } = createNotificationsUI(shell);
  // The three routes share these handlers and differ in their path alone. Both handlers derive the
  // view from the visit, so a failure is drawn for the same view that was asked for.
  const center = {
    catalogue: 'none',
    draw: (visit: CenterVisit) => page(viewOf(visit), visit),
    failed: (failure: unknown, visit: CenterVisit) => failed(viewOf(visit), failure),
  } as const;
  return {
    name: 'notifications',
    routes: [
      route({ ...center, path: 'notifications/:item?' }),
      route({ ...center, path: 'settings/notifications' }),
      route({ ...center, path: 'work/notifications/:item?' }),
    ],
    forms,
    listeners,
    guarded: ['preferences', 'broadcast', 'delivery'].map((name) => `[data-notification-form="${name}"]`),
  };
};
