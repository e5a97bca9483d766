/** The door station. */
import { deferredForm } from '../../kit/deferred.ts';
import type { OpenRoom, Visit } from '../../kit/room.ts';
import type { DoorDeskUI } from './crew-door.ts';

/**
 * Adds the door to the shared list of screens, so that shell.screen('door') is typed as
 * DoorDeskUI.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    door: DoorDeskUI;
  }
}

/**
 * Both addresses draw the same page. The station's code is imported when its screen is asked for,
 * and each form waits for it through ready() before its handler is looked up.
 */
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
    forms: (['lookup', 'admit', 'prepare', 'unlock'] as const).map((name) =>
      deferredForm(`[data-door-desk] form[data-door-${name}]`, async () => (await door().ready()).forms[name]),
    ),
  };
};
