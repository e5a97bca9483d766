/** The night of a show in its staff tools: the door tally, the cash worksheet and incidents. */
import { staffRoute } from '../../cities/shared/staff-tool.ts';
import type { OpenRoom } from '../../kit/room.ts';

export const openRoom: OpenRoom = (shell) => ({
  name: 'tally, cash and incidents',
  routes: [
    staffRoute(shell, 'staff-show/:show/door-tally', async () => (await import('./door-tally.ts')).doorTally),
    staffRoute(shell, 'staff-show/:show/settlement', async () => (await import('./cash-settlement.ts')).cashSettlement),
    staffRoute(shell, 'staff-show/:show/incidents', async () => (await import('./incidents.ts')).showIncidents),
  ],
});
