/** The staff room: what the people behind the scene keep in order. */
import type { OpenRoom } from '../kit/room.ts';
import type { ReleaseStatus } from '../records/staff-records.ts';

export const openStaffRoom: OpenRoom = (shell) => ({
  name: 'staff',
  routes: [
    {
      path: 'admin/release',
      catalogue: 'none',
      async draw() {
        const [{ releaseStatusMarkup }, release] = await Promise.all([
          import('./release-status.ts'),
          shell.api<ReleaseStatus>('/admin/release'),
        ]);
        return releaseStatusMarkup(release);
      },
    },
  ],
  listeners: [
    {
      on: 'change',
      hook: '[data-staff-route]',
      run: (list) => shell.go((list as HTMLSelectElement).value),
    },
  ],
  steps: [
    {
      at: 'staffPage',
      name: 'admin desk',
      run: async ({ section, body }) => (await import('./staff-desk-shell.ts')).frameStaffPage(shell, section, body),
    },
  ],
});
