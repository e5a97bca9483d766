/** The crew's two month calendars at the staff desk. */
import { staffToolRoute } from '../../cities/shared/staff-tool.ts';
import type { OpenRoom } from '../../kit/room.ts';

export const openRoom: OpenRoom = (shell) => ({
  name: 'crew calendars',
  routes: ['coverage', 'workload'].map((key) =>
    staffToolRoute(shell, key, async () => (await import('./crew-calendars.ts')).crewCalendar(shell)),
  ),
});
