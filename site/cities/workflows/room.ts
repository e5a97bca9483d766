/** The grid of dates and venues, follow-ups, and the rollout. */
import type { OpenRoom } from '../../kit/room.ts';
import { staffRoute } from '../shared/staff-tool.ts';

/**
 * Each tool's module is imported by a function, so its code loads when that runs and not with the
 * room. Both waiting routes share one module but take different exports.
 */
export const openRoom: OpenRoom = (shell) => ({
  name: 'workflows',
  routes: [
    staffRoute(shell, 'staff-show/:show/booking-grid', async () => (await import('./booking-grid.ts')).bookingGrid),
    staffRoute(shell, 'staff-show/:show/waiting', async () => (await import('./waiting.ts')).showWaiting),
    staffRoute(shell, 'work/staff/waiting', async () => (await import('./waiting.ts')).allWaiting),
    staffRoute(shell, 'work/staff/rollout', async () => (await import('./rollout.ts')).rollout),
  ],
});
