/** The door report: a tab of a show's staff tools. */
import { staffRoute } from '../../cities/shared/staff-tool.ts';
import type { OpenRoom } from '../../kit/room.ts';

export const openRoom: OpenRoom = (shell) => ({
  name: 'door report',
  routes: [
    staffRoute(shell, 'staff-show/:show/door-report', async () => (await import('./crew-door-report.ts')).doorReportUI),
  ],
  guarded: ['[data-door-report]'],
});
