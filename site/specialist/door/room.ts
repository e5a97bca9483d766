/** The door station. */
import { deferredForm } from '../../kit/deferred.ts';
import type { OpenRoom, Visit } from '../../kit/room.ts';
import { keptEntries } from '../shared/kept-entries.ts';
import type { DoorDeskUI } from './crew-door.ts';

declare module '../../kit/room.ts' {
  interface Screens {
    door: DoorDeskUI;
  }
}

export const openRoom: OpenRoom = (shell) => {
  const door = () => shell.screen('door');
  const page = {
    catalogue: 'none',
    screen: 'door',
    draw: (visit: Visit) => door().call('page', visit),
  } as const;
  return {
    name: 'door',
    screens: { door: async () => (await import('./crew-door.ts')).createDoorDeskUI(shell) },
    routes: [
      { ...page, path: 'admin/door' },
      { ...page, path: 'work/door' },
    ],
    steps: [
      {
        at: 'unsent',
        name: 'door',
        run: () => door().current()?.waiting.items().length ?? keptEntries.count(shell.userId()),
      },
      {
        at: 'signedOut',
        name: 'door',
        run(member) {
          door().current()?.waiting.forget();
          keptEntries.clear(member);
        },
      },
    ],
    forms: (['lookup', 'admit', 'prepare', 'unlock'] as const).map((name) =>
      deferredForm(`[data-door-desk] form[data-door-${name}]`, async () => (await door().ready()).forms[name]),
    ),
  };
};
