/** Requests for other pay on an offer, and their receipts. */
import { deferredForm } from '../../kit/deferred.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { DirectPayUI } from './direct-pay-changes.ts';

declare module '../../kit/room.ts' {
  interface Screens {
    payChanges: DirectPayUI;
  }
}

export const openRoom: OpenRoom = (shell) => {
  const payChanges = () => shell.screen('payChanges');
  return {
    name: 'pay changes',
    screens: { payChanges: async () => (await import('./direct-pay-changes.ts')).createDirectPayUI(shell) },
    routes: [
      {
        path: 'work/pay-changes',
        catalogue: 'none',
        screen: 'payChanges',
        draw: (visit) => payChanges().call('page', visit),
      },
    ],
    forms: [deferredForm('[data-pay-action]', async () => (await payChanges().ready()).form)],
    guarded: ['[data-pay-action]'],
  };
};
