/** Booking inquiries and deal memos. */
import type { OpenRoom } from '../../kit/room.ts';
import { staffRoute } from '../shared/staff-tool.ts';

/**
 * Sets up two staff routes, each with a loader that imports its screen only when called, so
 * opening the room loads neither.
 */
export const openRoom: OpenRoom = (shell) => ({
  name: 'deals',
  routes: [
    staffRoute(shell, 'work/staff/booking', async () => (await import('./inquiries.ts')).bookingInquiries),
    staffRoute(shell, 'staff-show/:show/agreements', async () => (await import('./deal-memos.ts')).dealMemos),
  ],
});
