/** Vendors: a member's own applications, the desk that answers them, and a show's booths. */
import { staffTabRoute } from '../../cities/shared/staff-tool.ts';
import { deferredForm } from '../../kit/deferred.ts';
import type { OpenRoom, Route } from '../../kit/room.ts';

export const openRoom: OpenRoom = (shell) => {
  const forms = () => import('./vendor-forms.ts');
  const coordination = (path: string): Route => ({
    path,
    catalogue: 'none',
    draw: async ({ segments }) =>
      (await import('./vendor-coordinator.ts')).createVendorCoordinatorUI(shell).page(segments[3] ?? ''),
  });
  return {
    name: 'vendors',
    routes: [
      coordination('work/staff/vendors'),
      coordination('work/vending/desk'),
      {
        path: 'work/vending',
        catalogue: 'none',
        draw: async ({ segments: [, , section = '', detail = ''] }) =>
          (await import('./vendor-work.ts')).createVendorWorkUI(shell).page(section, detail),
      },
      staffTabRoute(shell, 'vendor-logistics', async () => (await import('./vendor-desk.ts')).vendorDeskUI),
    ],
    forms: [deferredForm('[data-vendor-form]', async () => (await forms()).vendorForm(shell))],
    guarded: ['[data-vendor-form]'],
    listeners: [
      {
        on: 'click',
        hook: '[data-vendor-photo]',
        run: async (pressed) =>
          (await import('../shared/private-documents.ts')).downloadPrivate(
            shell.api,
            pressed,
            pressed.dataset.vendorPhoto,
          ),
      },
    ],
  };
};
