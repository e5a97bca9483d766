/** The night of a show in its staff tools: the door tally, the cash worksheet and incidents. */
import { staffTabRoute } from '../../cities/shared/staff-tool.ts';
import type { OpenRoom } from '../../kit/room.ts';

export const openRoom: OpenRoom = (shell) => ({
  name: 'tally, cash and incidents',
  routes: [
    staffTabRoute(shell, 'door-tally', async () => (await import('./door-tally.ts')).doorTally),
    staffTabRoute(shell, 'settlement', async () => (await import('./cash-settlement.ts')).cashSettlement),
    staffTabRoute(shell, 'incidents', async () => (await import('./incidents.ts')).showIncidents),
  ],
});
