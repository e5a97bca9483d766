/** Closeout: a show is looked over after it took place, and what is left of it is given to somebody. */
import type { OpenRoom } from '../../kit/room.ts';
import type { CloseoutUI } from './closeout-workspace.ts';

declare module '../../kit/room.ts' {
  interface Screens {
    closeout: CloseoutUI;
  }
}

export const openRoom: OpenRoom = (shell) => {
  const closeout = () => shell.screen('closeout');
  return {
    name: 'closeout',
    screens: { closeout: async () => (await import('./closeout-workspace.ts')).createCloseoutUI(shell) },
    routes: [
      {
        path: 'work/closeout',
        catalogue: 'none',
        screen: 'closeout',
        draw: (visit) => closeout().call('page', visit),
        failed(failure) {
          const loaded = closeout().current();
          if (!loaded) throw failure;
          return loaded.failed(failure);
        },
      },
      {
        path: 'work/closeout/archive',
        catalogue: 'none',
        draw: ({ hash, redirect }) => redirect(hash.replace('work/closeout/', '')),
      },
    ],
  };
};
