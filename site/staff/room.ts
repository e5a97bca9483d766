/** The staff room: what the people behind the scene keep in order. */
import type { OpenRoom } from '../kit/room.ts';
import type { ReleaseStatus } from './release-status.ts';

export const openStaffRoom: OpenRoom = ({ api }) => ({
  name: 'staff',
  routes: [
    {
      path: 'admin/release',
      catalogue: 'none',
      async draw() {
        const [{ releaseStatusMarkup }, release] = await Promise.all([
          import('./release-status.ts'),
          api<ReleaseStatus>('/admin/release'),
        ]);
        return releaseStatusMarkup(release);
      },
    },
  ],
});
