/** Starting a show by comparing dates, and the page that cancels or deletes one. */
import { staffRoute } from '../../cities/shared/staff-tool.ts';
import { deferredForm, deferredPage } from '../../kit/deferred.ts';
import type { OpenRoom } from '../../kit/room.ts';

/**
 * Matches the attribute that the form in cancelling.ts carries. Renaming it there without changing
 * it here would leave the form unhandled and unguarded.
 */
const cancelForm = '[data-show-cancel]';

export const openRoom: OpenRoom = (shell) => {
  // One deferred page is shared by the form handler, which waits for it to be ready, and the
  // leaving step, which stops it. Two separate ones would leave the wrong one running.
  const cancelling = deferredPage(async () => (await import('./cancelling.ts')).showCancelling(shell));
  return {
    name: 'show management',
    routes: [
      staffRoute(shell, 'work/staff/routing', async () => (await import('./routing.ts')).routing),
      staffRoute(shell, 'staff-show/:show/manage', async () => (await import('./manage-show.ts')).manageShow),
    ],
    forms: [deferredForm(cancelForm, async () => (await cancelling.ready()).form)],
    guarded: [cancelForm],
    steps: [{ at: 'leaving', name: 'show management', run: () => cancelling.stop() }],
  };
};
