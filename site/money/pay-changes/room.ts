/** Requests to change the pay of an offer, and their receipts. */
import { deferredForm } from '../../kit/deferred.ts';
import { route } from '../../kit/places.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { DirectPayUI } from './direct-pay-changes.ts';

/**
 * Adds this screen's name and type to the shared interface, so that `shell.screen` knows its
 * methods.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    payChanges: DirectPayUI;
  }
}

/**
 * The screen's module is imported when its loader is called, not with the room. The import at the
 * top is for types and loads nothing, which must stay so for the delay to work.
 */
export const openRoom: OpenRoom = (shell) => {
  const payChanges = () => shell.screen('payChanges');
  const page = { catalogue: 'none', screen: 'payChanges' } as const;
  return {
    name: 'pay changes',
    screens: { payChanges: async () => (await import('./direct-pay-changes.ts')).createDirectPayUI(shell) },
    routes: [
      { ...page, path: 'work/pay-changes', draw: (visit) => payChanges().call('list', visit) },
      route({
        ...page,
        path: 'work/pay-changes/:type/:offer',
        // `call` reaches `receipt` by name, and the two path parameters arrive there as `type` and
        // `offer`.
        draw: (visit) => payChanges().call('receipt', visit),
      }),
    ],
    forms: [deferredForm('[data-pay-action]', async () => (await payChanges().ready()).form)],
    guarded: ['[data-pay-action]'],
  };
};
