/** The older, tabbed console of the Admin Desk, for addresses that belong to no newer desk. */
import { deferredForm } from '../../kit/deferred.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { StaffConsole } from './staff-console.ts';

/**
 * Adds the screen to the shared type, so that `shell.screen('staffConsole')` knows the methods
 * that may be called.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    staffConsole: StaffConsole;
  }
}

/**
 * These markers are the dashed forms of the keys in review-forms.ts, such as `data-band-review`
 * for `bandReview`. A new kind of review has to be added in both places.
 */
const reviews =
  '[data-console] :is([data-account-review], [data-profile-review], [data-band-review], [data-shared-review], [data-venue-revoke])';
const batches = '[data-console] [id^=bulk-], #correction-form';

/**
 * Loads the console's code only when a form, a button or a page first needs it. The import of
 * `StaffConsole` above is for types alone and loads nothing.
 */
export const openRoom: OpenRoom = (shell) => {
  const screen = () => shell.screen('staffConsole');
  return {
    name: 'older console',
    screens: { staffConsole: async () => (await import('./staff-console.ts')).createStaffConsole(shell) },
    forms: [
      deferredForm(reviews, async () => (await screen().ready()).reviewForm),
      deferredForm(batches, async () => (await screen().ready()).batchForm),
      deferredForm('#checkin-form', async () => (await screen().ready()).checkinForm),
    ],
    guarded: [reviews, batches],
    actions: {
      'access-kind': (button) => screen().call('showKind', button.dataset.kind),
      'apply-bulk': (button) => screen().call('applyBulk', button as HTMLButtonElement),
      'scan-checkin': () => screen().call('scan'),
      'preview-checkin': () => screen().call('preview'),
      'sync-instagram': async (button) =>
        (await import('../../cities/shared/watch-catalog.ts')).requestSync(shell, button, 'instagram'),
    },
  };
};
