/** Four tabs of a show's staff tools for its last days and its aftermath. */
import { staffRoute } from '../../cities/shared/staff-tool.ts';
import type { OpenRoom } from '../../kit/room.ts';

export const openRoom: OpenRoom = (shell) => ({
  name: 'production cycle',
  routes: [
    staffRoute(shell, 'staff-show/:show/backup-lead', async () => (await import('./backup-lead.ts')).backupLead),
    staffRoute(
      shell,
      'staff-show/:show/reconciliation',
      async () => (await import('./reconciliation.ts')).reconciliation,
    ),
    staffRoute(shell, 'staff-show/:show/promo-links', async () => (await import('./promo-links.ts')).promoLinks),
    staffRoute(
      shell,
      'staff-show/:show/photo-delivery',
      async () => (await import('./photo-delivery.ts')).photoDelivery,
    ),
  ],
  listeners: [
    {
      on: 'submit',
      hook: '[data-staff-ops-form]:has([data-question])',
      // If the question is declined, the form is not sent.
      takes: (form) => !confirm(form.querySelector<HTMLElement>('[data-question]')?.dataset.question),
      stops: true,
      run() {},
    },
  ],
});
