/** The home of the staff desk, the crew pilot, handoffs and gear. */
import { deferredForm } from '../../kit/deferred.ts';
import type { OpenRoom } from '../../kit/room.ts';
import { staffTabRoute, staffToolRoute } from '../shared/staff-tool.ts';

const pilot = async () => (await import('./pilot.ts')).crewPilot;
const gear = () => import('./gear.ts');
const batchForm = '[data-handoff-batch]';

export const openRoom: OpenRoom = (shell) => ({
  name: 'staff desk home',
  routes: [
    staffToolRoute(shell, '', async () => (await import('./home.ts')).deskHome),
    staffToolRoute(shell, 'gear', async () => (await gear()).gearRoom),
    staffTabRoute(shell, '', pilot),
    staffTabRoute(shell, 'pilot', pilot),
    staffTabRoute(shell, 'handoffs', async () => (await import('./handoffs.ts')).handoffs),
    staffTabRoute(shell, 'gear', async () => (await gear()).showGear),
  ],
  forms: [deferredForm(batchForm, async () => (await import('./handoff-batch.ts')).batchSender(shell))],
  guarded: [batchForm],
});
