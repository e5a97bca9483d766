/** A show's two ends: the comparison of dates that starts it, and the page that cancels or deletes it. */
import { staffRoute } from '../../cities/shared/staff-tool.ts';
import type { OpenRoom } from '../../kit/room.ts';

export const openRoom: OpenRoom = (shell) => ({
  name: 'show management',
  routes: [
    staffRoute(shell, 'work/staff/routing', async () => (await import('./routing.ts')).routing),
    staffRoute(shell, 'staff-show/:show/manage', async () => (await import('./manage-show.ts')).manageShow),
  ],
});
