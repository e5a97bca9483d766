/** The review queues of the Admin Desk, and a member's own requests. */
import { deferredForm } from '../../kit/deferred.ts';
import { route } from '../../kit/places.ts';
import type { OpenRoom } from '../../kit/room.ts';
import { privatePageFailed } from '../shared/private-page.ts';
import type { OwnReviews } from './own-reviews.ts';
import type { StaffReviews } from './staff-reviews.ts';

/**
 * Merges two keys into the kit's `Screens`, so that `shell.screen('staffReviews')` and its calls
 * are type-checked. The keys have to match those under `screens` below.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    staffReviews: StaffReviews;
    ownReviews: OwnReviews;
  }
}

/**
 * Joins one attribute selector per kind with commas, so a single form row serves several kinds:
 * `forms('resubmit', 'appeal')` gives
 * `[data-staff-review-form="resubmit"],[data-staff-review-form="appeal"]`.
 */
const forms = (...kinds: string[]): string => kinds.map((kind) => `[data-staff-review-form="${kind}"]`).join();

export const openRoom: OpenRoom = (shell) => {
  // Looked up at each use, not once when the room opens, because the screens are created by the
  // asynchronous factories below.
  const staff = () => shell.screen('staffReviews');
  const own = () => shell.screen('ownReviews');
  // Spread into every staff route. `as const` keeps the two values as literal types instead of
  // widening them to `string`.
  const desk = { catalogue: 'none', screen: 'staffReviews' } as const;
  return {
    name: 'reviews',
    screens: {
      // The screen types above are imported as types only and vanish at run time, so a screen's
      // code is fetched by this `import()` when its factory runs, not together with the room.
      staffReviews: async () => (await import('./staff-reviews.ts')).createStaffReviews(shell),
      ownReviews: async () => (await import('./own-reviews.ts')).createOwnReviews(shell),
    },
    routes: [
      { ...desk, path: 'admin/account-approvals', draw: (visit) => staff().call('queue', visit, 'accounts') },
      { ...desk, path: 'admin/profile-approvals', draw: (visit) => staff().call('queue', visit, 'profiles') },
      { ...desk, path: 'admin/band-access', draw: (visit) => staff().call('queue', visit, 'access') },
      // The queues are on the desk's first page.
      { ...desk, path: 'admin/reviews', draw: (visit) => visit.redirect('#/admin') },
      route({ ...desk, path: 'admin/reviews/item/:review', draw: (visit) => staff().call('item', visit) }),
      route({
        path: 'reviews/:review?',
        for: 'signed-in',
        screen: 'ownReviews',
        // `:review?` is optional, so the address of the list and that of a single review both
        // arrive at this call.
        draw: (visit) => own().call('page', visit),
        failed: privatePageFailed('Your private reviews', 'Retry your reviews', '#/reviews'),
      }),
    ],
    forms: [
      deferredForm(forms('filters'), async () => (await import('../shared/desk-fields.ts')).filterForm(shell.go)),
      deferredForm(
        forms('decision', 'appeal-resolution', 'bulk'),
        async () => (await staff().call('deciding')).reviewed,
      ),
      deferredForm(forms('assign'), async () => (await staff().call('deciding')).assignment),
      deferredForm(forms('resubmit', 'appeal'), async () => (await own().ready()).form),
    ],
    actions: {
      'refresh-reviews': async (button) => (await import('./review-live.ts')).refreshByHand(shell, button),
      'select-reviews': (button) => staff().call('selectAll', button.dataset.id === 'all'),
    },
    listeners: [
      { on: 'change', hook: '[data-staff-reviews] [name="selected"]', run: () => staff().current()?.count() },
    ],
    guarded: ['[data-staff-review-form]:not([data-staff-review-form="filters"])'],
  };
};
