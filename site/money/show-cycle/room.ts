/** Four tabs of a show's staff tools for its last days and its aftermath. */
import { staffTabRoute } from '../../cities/shared/staff-tool.ts';
import type { OpenRoom } from '../../kit/room.ts';

export const openRoom: OpenRoom = (shell) => ({
  name: 'production cycle',
  routes: [
    staffTabRoute(shell, 'backup-lead', async () => (await import('./backup-lead.ts')).backupLead),
    staffTabRoute(shell, 'reconciliation', async () => (await import('./reconciliation.ts')).reconciliation),
    staffTabRoute(shell, 'promo-links', async () => (await import('./promo-links.ts')).promoLinks),
    staffTabRoute(shell, 'photo-delivery', async () => (await import('./photo-delivery.ts')).photoDelivery),
  ],
});
