/** Booking & advance: a show's holds, offers, lineup and advance, and the same for artists. */
import { deferredForm } from '../../kit/deferred.ts';
import { route } from '../../kit/places.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { BookingUI } from './booking-workspace.ts';

/**
 * Adds the type of this screen to the shared interface, so that `shell.screen('booking')` is
 * typed. It exists for the compiler only and does not load the workspace.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    booking: BookingUI;
  }
}

/**
 * Which form handler of the workspace takes which `data-booking-action` values, separated by
 * spaces. The `share` form, for example, goes to `reviewed`, while `save_packet` and
 * `revoke_share` go to `direct`. The Record type demands an entry for each form of `BookingUI`,
 * but an action missing from these strings is not caught by the compiler.
 */
const actionsOf: Record<keyof BookingUI['forms'], string> = {
  search: 'search',
  compare: 'compare',
  lineup: 'lineup',
  download: 'download',
  reviewed: 'offer_decision share',
  direct: 'hold save_draft save_packet request_item review_item revoke_share acknowledge answer request_info',
};

export const openRoom: OpenRoom = (shell) => {
  // A function, because the screen is defined only in the object returned below; it is looked up
  // when a visit, form or click needs it.
  const booking = () => shell.screen('booking');
  const page = { catalogue: 'none', screen: 'booking' } as const;
  // Handed to the workspace when that is created, so the operations desk is asked for only when a
  // lineup is.
  const legacyLineup = (show: string) => shell.screen('operationsDesk').call('lineup', show);
  return {
    name: 'booking',
    screens: { booking: async () => (await import('./booking-workspace.ts')).createBookingUI(shell, legacyLineup) },
    routes: [
      { ...page, path: 'work/booking', draw: (visit) => booking().call('list', visit) },
      route({ ...page, path: 'work/booking/:show', draw: (visit) => booking().call('board', visit) }),
      route({ ...page, path: 'work/booking/:show/offer/:offer', draw: (visit) => booking().call('offer', visit) }),
      route({ ...page, path: 'work/booking/:show/advance/:band', draw: (visit) => booking().call('advance', visit) }),
      route({ ...page, path: 'work/booking/artist/:band', draw: (visit) => booking().call('band', visit) }),
      route({
        ...page,
        path: 'work/booking/artist/:band/show/:show',
        draw: (visit) => booking().call('bandAdvance', visit),
      }),
    ],
    forms: Object.entries(actionsOf).map(([name, actions]) =>
      deferredForm(
        actions
          .split(' ')
          .map((action) => `[data-booking-action="${action}"]`)
          .join(),
        async () => (await booking().ready()).forms[name as keyof typeof actionsOf],
      ),
    ),
    listeners: [
      {
        on: 'click',
        hook: 'button[data-booking-document]',
        // The cast is sound because the hook matches nothing but `button` elements.
        run: (button) => booking().call('openDocument', button as HTMLButtonElement),
      },
      { on: 'click', hook: '[data-booking-copy]', run: (button) => booking().call('copyLink', button) },
    ],
  };
};
