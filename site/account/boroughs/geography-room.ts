/** The staff's map of venues and of where members are based. */
import { deferredForm } from '../../kit/deferred.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { GeographyDeskUI } from './geography-desk.ts';

/**
 * Adds the desk to the known screens, so that calls through screen('geographyDesk') are typed. The
 * type import does not load the desk's code.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    geographyDesk: GeographyDeskUI;
  }
}

export const openRoom: OpenRoom = (shell) => {
  const { screen } = shell;
  return {
    name: 'geography',
    screens: {
      geographyDesk: async () => (await import('./geography-desk.ts')).createGeographyDesk(shell),
    },
    routes: [
      {
        path: 'admin/geographical-intelligence',
        catalogue: 'none',
        screen: 'geographyDesk',
        // The desk's page method finishes first: it fetches the data and fills the list that the
        // mounted dialog reads.
        draw: async () => shell.staffFrame('geographical-intelligence', await screen('geographyDesk').call('page')),
      },
    ],
    forms: [deferredForm('[data-venue-place]', async () => (await screen('geographyDesk').ready()).form)],
    guarded: ['[data-venue-place]'],
  };
};
