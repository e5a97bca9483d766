/** The crew's two month calendars on the staff desk. */
import { staffRoute } from '../../cities/shared/staff-tool.ts';
import type { OpenRoom } from '../../kit/room.ts';

export const openRoom: OpenRoom = (shell) => ({
  name: 'crew calendars',
  routes: ['work/staff/coverage', 'work/staff/workload'].map((path) =>
    staffRoute(shell, path, async () => (await import('./crew-calendars.ts')).crewCalendar(shell)),
  ),
});
