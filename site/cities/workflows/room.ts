/** The grid of dates and venues, follow-ups, and the rollout. */
import type { OpenRoom } from '../../kit/room.ts';
import { staffTabRoute, staffToolRoute } from '../shared/staff-tool.ts';

export const openRoom: OpenRoom = (shell) => ({
  name: 'workflows',
  routes: [
    staffTabRoute(shell, 'booking-grid', async () => (await import('./booking-grid.ts')).bookingGrid),
    staffTabRoute(shell, 'waiting', async () => (await import('./waiting.ts')).showWaiting),
    staffToolRoute(shell, 'waiting', async () => (await import('./waiting.ts')).allWaiting),
    staffToolRoute(shell, 'rollout', async () => (await import('./rollout.ts')).rollout),
  ],
});
