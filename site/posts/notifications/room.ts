/** The notifications room: its three addresses, and the rows of the center behind them. */
import type { OpenRoom, Route, Visit } from '../../kit/room.ts';
import type { View } from './center.ts';
import { createNotificationsUI } from './community-notifications.ts';

export const openRoom: OpenRoom = (shell) => {
  const { page, failed, forms, listeners } = createNotificationsUI(shell);
  const route = (path: string, viewOf: (visit: Visit) => View): Route => ({
    path,
    catalogue: 'none',
    draw: (visit) => page(viewOf(visit), visit),
    failed: (failure, visit) => failed(viewOf(visit), failure),
  });
  return {
    name: 'notifications',
    routes: [
      route('notifications', ({ id = '' }) => ({ id, work: false })),
      route('settings/notifications', () => ({ id: 'preferences', work: false })),
      route('work/notifications', ({ section = '' }) => ({ id: section, work: true })),
    ],
    forms,
    listeners,
    guarded: ['preferences', 'broadcast', 'delivery'].map((name) => `[data-notification-form="${name}"]`),
  };
};
