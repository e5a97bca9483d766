/** The work pages: the board, a production, an assignment, the request for a show, and the defaults of new shows. */
import { route } from '../../kit/places.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { WorkspaceUI } from './workspace.ts';

/**
 * Adds this screen's key to the shared `Screens` type, so that the name 'workspace' stands for the
 * methods of WorkspaceUI.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    workspace: WorkspaceUI;
  }
}

export const openRoom: OpenRoom = (shell) => {
  // A function, so that the screen is looked up when a route is drawn and not when the room opens.
  const workspace = () => shell.screen('workspace');
  const page = { catalogue: 'none', screen: 'workspace' } as const;
  return {
    name: 'work pages',
    screens: {
      // The import above is for types only; the code of the screen loads when this function is
      // called.
      workspace: async () => (await import('./workspace.ts')).workspaceWithTools(shell),
    },
    routes: [
      { ...page, path: 'work/board', draw: () => workspace().call('board') },
      route({ ...page, path: 'work/new-show/:day?', draw: (visit) => workspace().call('newShow', visit) }),
      { ...page, path: 'work/presets', draw: () => workspace().call('presets') },
      { ...page, path: 'work/rules', draw: () => workspace().call('rules') },
      { ...page, path: 'work/templates', draw: () => workspace().call('templates') },
      route({ ...page, path: 'production/:show/:phase?', draw: (visit) => workspace().call('production', visit) }),
      route({
        ...page,
        path: 'assignment/:task',
        // `assignment` takes the bare id, while `production` and `newShow` take the whole visit.
        draw: ({ params: { task } }) => workspace().call('assignment', task),
      }),
    ],
    guarded: ['[data-work-form]'],
  };
};
