/** The crew's show tools: coverage, the call sheet and the door's drawer. */
import { deferredForm } from '../../kit/deferred.ts';
import { route } from '../../kit/places.ts';
import { queryOf } from '../../kit/return-links.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { ShowOperationsTools } from './show-tools.ts';

/**
 * Adds this screen to the kit's list of screens by declaration merging, so that
 * shell.screen('showTools') has a type. The import above is for types alone, which leaves the
 * screen's code to load on demand.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    showTools: ShowOperationsTools;
  }
}

export const openRoom: OpenRoom = (shell) => {
  // A function, so that the screen is looked up when a route or form needs it, not while this
  // description is still being built.
  const tools = () => shell.screen('showTools');
  const page = { catalogue: 'none', screen: 'showTools' } as const;
  return {
    name: 'show tools',
    screens: { showTools: async () => (await import('./show-tools.ts')).createShowOperationsTools(shell) },
    routes: [
      {
        path: 'work/show-tools/exceptions',
        catalogue: 'none',
        // This page keeps no state on the screen, so it is imported and drawn directly instead of
        // going through tools.
        draw: async () => (await import('./show-week-exceptions.ts')).showWeekExceptionsPage(shell),
      },
      { ...page, path: 'work/show-tools/coverage', draw: () => tools().call('coverage') },
      { ...page, path: 'work/show-tools/call-sheet', draw: () => tools().call('callSheet') },
      route({ ...page, path: 'work/show-tools/door-drawer/:show', draw: (visit) => tools().call('doorDrawer', visit) }),
      {
        path: 'work/show-tools',
        catalogue: 'none',
        // The bare address names no tool, so it fails with a message instead of drawing an empty
        // page.
        draw() {
          throw new Error('Choose a show tool.');
        },
      },
    ],
    forms: [deferredForm('[data-drawer-action]', async () => (await tools().ready()).drawerForm)],
    steps: [
      {
        at: 'placing',
        name: 'named call or receipt',
        // Brings the card named by ?shift= or ?receipt= into view. A parameter that is absent
        // gives null and an attribute that is absent gives undefined; strict comparison keeps
        // these apart, so an address with neither parameter matches no card and the step returns
        // false.
        run({ root, to }) {
          const query = queryOf(to);
          const card = [...root.querySelectorAll<HTMLElement>('[data-call-shift], [data-drawer-receipt]')].find(
            ({ dataset }) => dataset.callShift === query.get('shift') || dataset.drawerReceipt === query.get('receipt'),
          );
          card?.scrollIntoView({ block: 'start', behavior: 'instant' });
          // Focusing would by itself scroll again and could undo the placement just made.
          card?.querySelector('h2')?.focus({ preventScroll: true });
          return Boolean(card);
        },
      },
    ],
    guarded: ['[data-drawer-action]'],
  };
};
