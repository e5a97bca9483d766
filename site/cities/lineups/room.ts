/** A show's roster and its set counts, and the queue of shows that lack a decision. */
import type { OpenRoom } from '../../kit/room.ts';
import { staffTabRoute, staffToolRoute } from '../shared/staff-tool.ts';

export const openRoom: OpenRoom = (shell) => ({
  name: 'lineups',
  routes: [
    staffTabRoute(shell, 'roster', async () => (await import('./band-roster.ts')).bandRoster),
    staffTabRoute(shell, 'set-crowds', async () => (await import('./set-crowds.ts')).setCrowds),
    staffToolRoute(shell, 'show-queue', async () => (await import('./show-queue.ts')).showQueue),
  ],
});
