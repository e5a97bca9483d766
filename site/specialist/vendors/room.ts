/** Vendors: a member's own applications, the desk that reviews them, and a show's booths. */
import { staffRoute } from '../../cities/shared/staff-tool.ts';
import { apiError } from '../../kit/answers.ts';
import { deferredForm } from '../../kit/deferred.ts';
import { route } from '../../kit/places.ts';
import type { OpenRoom, Visit } from '../../kit/room.ts';

/**
 * The screens are imported inside functions, so opening the room loads none of them. Each is
 * fetched when first needed, and later calls get the same module again.
 */
export const openRoom: OpenRoom = (shell) => {
  const forms = () => import('./vendor-forms.ts');
  // Two addresses lead to the same desk. The shared part is spread into both routes, so a change
  // here reaches both.
  const coordination = {
    catalogue: 'none',
    // Without the optional `show` part the value is undefined, and the page then covers all shows.
    draw: async ({ params: { show } }: Visit<{ show?: string }>) =>
      (await import('./vendor-coordinator.ts')).createVendorCoordinatorUI(shell).page(show),
  } as const;
  const ownWork = async () => (await import('./vendor-work.ts')).createVendorWorkUI(shell);
  return {
    name: 'vendors',
    routes: [
      route({ ...coordination, path: 'work/staff/vendors/:show?' }),
      route({ ...coordination, path: 'work/vending/desk/:show?' }),
      { path: 'work/vending', catalogue: 'none', draw: async () => (await ownWork()).overview() },
      route({
        path: 'work/vending/application/:application',
        catalogue: 'none',
        draw: async ({ params: { application } }) => (await ownWork()).application(application),
      }),
      route({
        path: 'work/vending/apply/:show?',
        catalogue: 'none',
        draw: async ({ params: { show } }) => (await ownWork()).applying(show),
      }),
      {
        path: 'work/vending/:unknown',
        catalogue: 'none',
        draw() {
          // Throwing makes an unknown word after `work/vending` end as a 404 failure instead of an
          // empty screen.
          throw apiError('There is no such vendor page.', 404);
        },
      },
      staffRoute(
        shell,
        'staff-show/:show/vendor-logistics',
        async () => (await import('./vendor-desk.ts')).vendorDeskUI,
      ),
    ],
    forms: [deferredForm('[data-vendor-form]', async () => (await forms()).vendorForm(shell))],
    guarded: ['[data-vendor-form]'],
    listeners: [
      {
        on: 'click',
        hook: '[data-vendor-photo]',
        // The pressed button carries the request path in `data-vendor-photo`, which
        // `applicationFacts` writes. Renaming the attribute there would leave this listener
        // without a button to answer.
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
