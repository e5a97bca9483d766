/** The reference library: three tools of the staff desk. */
import type { OpenRoom } from '../../kit/room.ts';
import { staffRoute } from '../shared/staff-tool.ts';

/**
 * Each tool's module is imported inside its route's function, so opening the room does not load
 * all three. The module's specifier and the export's name must be changed together.
 */
export const openRoom: OpenRoom = (shell) => ({
  name: 'reference',
  routes: [
    staffRoute(shell, 'work/staff/reference', async () => (await import('./crew-reference.ts')).crewReference),
    staffRoute(
      shell,
      'work/staff/reference-organization',
      async () => (await import('./organization.ts')).organization,
    ),
    staffRoute(shell, 'work/staff/venue-advance', async () => (await import('./venue-advance.ts')).venueAdvance),
  ],
});
