/** The offers inbox: where a member answers what the desks of shows have sent them. */
import type { OpenRoom } from '../../kit/room.ts';
import type { OffersInbox } from './offers-inbox.ts';

declare module '../../kit/room.ts' {
  interface Screens {
    offersInbox: OffersInbox;
  }
}

export const openRoom: OpenRoom = (shell) => {
  const inbox = () => shell.screen('offersInbox');
  return {
    name: 'offers inbox',
    screens: { offersInbox: async () => (await import('./offers-inbox.ts')).createOffersInbox(shell) },
    routes: [
      { path: 'work/partners', catalogue: 'none', screen: 'offersInbox', draw: (visit) => inbox().call('page', visit) },
    ],
    listeners: [
      {
        on: 'toggle',
        hook: '[data-swap-shift]',
        takes: (fold) => fold.matches('[open]'),
        run: (fold) => inbox().call('loadReplacements', fold),
      },
    ],
  };
};
