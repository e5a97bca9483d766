/** The reference library: three tools of the staff desk. */
import type { OpenRoom } from '../../kit/room.ts';
import { staffToolRoute } from '../shared/staff-tool.ts';

export const openRoom: OpenRoom = (shell) => ({
  name: 'reference',
  routes: [
    staffToolRoute(shell, 'reference', async () => (await import('./crew-reference.ts')).crewReference),
    staffToolRoute(shell, 'reference-organization', async () => (await import('./organization.ts')).organization),
    staffToolRoute(shell, 'venue-advance', async () => (await import('./venue-advance.ts')).venueAdvance),
  ],
});
