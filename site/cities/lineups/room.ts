/** A show's roster and its set counts, and the queue of shows that lack a decision. */
import type { OpenRoom } from '../../kit/room.ts';
import { staffRoute } from '../shared/staff-tool.ts';

export const openRoom: OpenRoom = (shell) => ({
  name: 'lineups',
  routes: [
    staffRoute(shell, 'staff-show/:show/roster', async () => (await import('./band-roster.ts')).bandRoster),
    staffRoute(shell, 'staff-show/:show/set-crowds', async () => (await import('./set-crowds.ts')).setCrowds),
    staffRoute(shell, 'work/staff/show-queue', async () => (await import('./show-queue.ts')).showQueue),
  ],
});
