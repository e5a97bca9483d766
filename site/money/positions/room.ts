/** Show positions: who holds which job on a show. */
import { deferredForm } from '../../kit/deferred.ts';
import { route } from '../../kit/places.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { ShowPositionsUI } from './show-positions.ts';

/**
 * Registers the screen's type under the name that the routes and listeners below pass to
 * `shell.screen`.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    showPositions: ShowPositionsUI;
  }
}

/**
 * Connects addresses, the dialog's form and page events to one screen, whose module is imported
 * when its loader runs. The hooks must match the data attributes that the list, the position rows
 * and the dialog draw.
 */
export const openRoom: OpenRoom = (shell) => {
  const positions = () => shell.screen('showPositions');
  const page = { catalogue: 'none', screen: 'showPositions' } as const;
  return {
    name: 'show positions',
    screens: { showPositions: async () => (await import('./show-positions.ts')).createShowPositions(shell) },
    routes: [
      { ...page, path: 'work/positions', draw: () => positions().call('list') },
      route({ ...page, path: 'work/positions/:show', draw: (visit) => positions().call('show', visit) }),
    ],
    forms: [deferredForm('[data-position-form]', async () => (await positions().ready()).form)],
    guarded: ['[data-position-form]'],
    listeners: [
      {
        on: 'input',
        hook: '[data-position-search]',
        // Runs for each input event in the search field of the list and filters the rows already
        // drawn, with no request.
        run: (field) => positions().call('filter', field as HTMLInputElement),
      },
      {
        on: 'click',
        hook: '[data-position-edit]',
        // The button's attribute holds the position's key, which `edit` looks up in the show that
        // was loaded last.
        run: ({ dataset }) => positions().call('edit', dataset.positionEdit),
      },
    ],
  };
};
