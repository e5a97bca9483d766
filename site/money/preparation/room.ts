/** Four tabs of a show's staff tools that get its crew ready. */
import { staffTabRoute } from '../../cities/shared/staff-tool.ts';
import type { OpenRoom } from '../../kit/room.ts';

export const openRoom: OpenRoom = (shell) => ({
  name: 'crew preparation',
  routes: [
    staffTabRoute(shell, 'readiness', async () => (await import('./readiness.ts')).readiness),
    staffTabRoute(shell, 'rehearsal', async () => (await import('./rehearsal.ts')).rehearsal),
    staffTabRoute(shell, 'reconfirm', async () => (await import('./reconfirm.ts')).reconfirm),
    staffTabRoute(shell, 'briefs', async () => (await import('./briefs.ts')).briefs),
  ],
});
