/** Four tabs of a show's staff tools that get its crew ready. */
import { staffRoute } from '../../cities/shared/staff-tool.ts';
import type { OpenRoom } from '../../kit/room.ts';

/**
 * Each tab is behind a dynamic import inside a function, so its code is not loaded with this room
 * but when the route calls that function.
 */
export const openRoom: OpenRoom = (shell) => ({
  name: 'crew preparation',
  routes: [
    staffRoute(shell, 'staff-show/:show/readiness', async () => (await import('./readiness.ts')).readiness),
    staffRoute(shell, 'staff-show/:show/rehearsal', async () => (await import('./rehearsal.ts')).rehearsal),
    staffRoute(shell, 'staff-show/:show/reconfirm', async () => (await import('./reconfirm.ts')).reconfirm),
    staffRoute(shell, 'staff-show/:show/briefs', async () => (await import('./briefs.ts')).briefs),
  ],
});
