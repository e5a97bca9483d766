/** The statement that K.X. shares with a show's co-promoter. */
import { deferredForm } from '../../kit/deferred.ts';
import { route } from '../../kit/places.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { PartnerSettlementUI } from './partner-settlement.ts';

/**
 * Registers the settlement screen and its route, loading the screen's code on demand. Drawing,
 * failures and form posts all go through the one screen entry, and this declaration gives it its
 * type.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    partnerSettlement: PartnerSettlementUI;
  }
}

export const openRoom: OpenRoom = (shell) => {
  const screen = () => shell.screen('partnerSettlement');
  return {
    name: 'partner settlement',
    screens: {
      partnerSettlement: async () => (await import('./partner-settlement.ts')).createPartnerSettlementUI(shell),
    },
    routes: [
      route({
        path: 'work/finance/show/:show/partner-settlement',
        catalogue: 'none',
        screen: 'partnerSettlement',
        draw: (visit) => screen().call('page', visit),
        failed(failure) {
          const loaded = screen().current();
          // If the screen never loaded, there is no failed method to draw with, so the failure
          // passes on to the caller.
          if (!loaded) throw failure;
          return loaded.failed(failure);
        },
      }),
    ],
    forms: [deferredForm('[data-partner-action]', async () => (await screen().ready()).form)],
  };
};
