/** Closeout: reviewing a show after it took place, and assigning the remaining work. */
import { route } from '../../kit/places.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { CloseoutUI } from './closeout-workspace.ts';

/**
 * Adds the closeout to the known screens by declaration merging, which gives
 * shell.screen('closeout') its type.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    closeout: CloseoutUI;
  }
}

export const openRoom: OpenRoom = (shell) => {
  // Looked up at each use and not once on opening, since the workspace module is imported only
  // when the screen is created.
  const closeout = () => shell.screen('closeout');
  const page = {
    catalogue: 'none',
    screen: 'closeout',
    // An error goes to the page on display if there is one, which can then keep its content. With
    // nothing loaded there is no place to show it, so it is thrown on.
    failed(failure: unknown) {
      const loaded = closeout().current();
      if (!loaded) throw failure;
      return loaded.failed(failure);
    },
  } as const;
  return {
    name: 'closeout',
    screens: { closeout: async () => (await import('./closeout-workspace.ts')).createCloseoutUI(shell) },
    routes: [
      { ...page, path: 'work/closeout', draw: (visit) => closeout().call('list', visit) },
      route({ ...page, path: 'work/closeout/show/:show', draw: (visit) => closeout().call('show', visit) }),
      route({ ...page, path: 'work/closeout/followup/:task', draw: (visit) => closeout().call('followup', visit) }),
      route({ ...page, path: 'work/closeout/coaching/:note', draw: (visit) => closeout().call('coaching', visit) }),
      {
        path: 'work/closeout/archive',
        catalogue: 'none',
        // Only the first match is cut out, which turns #/work/closeout/archive into #/archive.
        draw: ({ hash, redirect }) => redirect(hash.replace('work/closeout/', '')),
      },
    ],
  };
};
