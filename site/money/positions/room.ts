/** Show positions: who holds which job on a show. */
import { deferredForm } from '../../kit/deferred.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { ShowPositionsUI } from './show-positions.ts';

declare module '../../kit/room.ts' {
  interface Screens {
    showPositions: ShowPositionsUI;
  }
}

export const openRoom: OpenRoom = (shell) => {
  const positions = () => shell.screen('showPositions');
  return {
    name: 'show positions',
    screens: { showPositions: async () => (await import('./show-positions.ts')).createShowPositions(shell) },
    routes: [
      {
        path: 'work/positions',
        screen: 'showPositions',
        catalogue: 'none',
        draw: (visit) => positions().call('page', visit),
      },
    ],
    forms: [deferredForm('[data-position-form]', async () => (await positions().ready()).form)],
    guarded: ['[data-position-form]'],
    listeners: [
      {
        on: 'input',
        hook: '[data-position-search]',
        run: (field) => positions().call('filter', field as HTMLInputElement),
      },
      {
        on: 'click',
        hook: '[data-position-edit]',
        run: ({ dataset }) => positions().call('edit', dataset.positionEdit),
      },
    ],
  };
};
