/** A show's operations desk. The forms room handles its forms and download buttons. */
import { route } from '../../kit/places.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { OperationsDesk } from './operations-desk.ts';

/**
 * Adds the desk to the known screens, so that shell.screen('operationsDesk') is typed. The desk is
 * imported as a type, which loads none of its code.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    operationsDesk: OperationsDesk;
  }
}

export const openRoom: OpenRoom = (shell) => {
  // Looked up at each use and not kept, since the desk's code is imported later, through
  // `screens`. The drawn step skips arrive while there is no current desk.
  const desk = () => shell.screen('operationsDesk');
  return {
    name: 'show operations',
    screens: { operationsDesk: async () => (await import('./operations-desk.ts')).createAgencyUI(shell) },
    routes: [
      route({
        path: 'operations/:show/:tab?/:focus?',
        screen: 'operationsDesk',
        catalogue: 'none',
        draw: (visit) => desk().call('page', visit),
      }),
    ],
    listeners: [
      {
        on: 'click',
        hook: '[data-change-preview]',
        // The preview's code is imported on a click, so opening the desk does not wait for it.
        run: async (button) => (await import('./change-preview.ts')).previewChange(shell.api, button),
      },
      {
        on: 'click',
        hook: '[data-crew-shortlist]',
        run: async (button) => (await import('./crew-choices.ts')).findCrew(shell.api, button),
      },
    ],
    steps: [{ at: 'drawn', name: 'show operations', run: (drawn) => desk().current()?.arrive(drawn) }],
  };
};
