/** Booking inquiries and deal memos. */
import type { OpenRoom } from '../../kit/room.ts';
import { staffTabRoute, staffToolRoute } from '../shared/staff-tool.ts';

export const openRoom: OpenRoom = (shell) => ({
  name: 'deals',
  routes: [
    staffToolRoute(shell, 'booking', async () => (await import('./inquiries.ts')).bookingInquiries),
    staffTabRoute(shell, 'agreements', async () => (await import('./deal-memos.ts')).dealMemos),
  ],
});
