/** The home of the staff desk, the crew pilot, handoffs and gear. */
import { deferredForm } from '../../kit/deferred.ts';
import type { OpenRoom } from '../../kit/room.ts';
import { staffRoute } from '../shared/staff-tool.ts';

/**
 * Two routes share this loader, so a show's bare address and its 'pilot' address open the same
 * page. The module loads when the loader is first called.
 */
const pilot = async () => (await import('./pilot.ts')).crewPilot;
/**
 * Returns the whole module, because the two gear routes take different exports from it.
 */
const gear = () => import('./gear.ts');
/**
 * Used for both the deferred sender and the guard, and it must match the attribute on the drawn
 * batch form, or neither will find it.
 */
const batchForm = '[data-handoff-batch]';

export const openRoom: OpenRoom = (shell) => ({
  name: 'staff desk home',
  routes: [
    staffRoute(shell, 'work/staff/$', async () => (await import('./home.ts')).deskHome),
    staffRoute(shell, 'work/staff/gear', async () => (await gear()).gearRoom),
    staffRoute(shell, 'staff-show/:show/$', pilot),
    staffRoute(shell, 'staff-show/:show/pilot', pilot),
    staffRoute(shell, 'staff-show/:show/handoffs', async () => (await import('./handoffs.ts')).handoffs),
    staffRoute(shell, 'staff-show/:show/gear', async () => (await gear()).showGear),
  ],
  forms: [deferredForm(batchForm, async () => (await import('./handoff-batch.ts')).batchSender(shell))],
  guarded: [batchForm],
});
