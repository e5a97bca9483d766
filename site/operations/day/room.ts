/** The control room of a show's day, and what happens to its copies and queues after signing out. */
import { route } from '../../kit/places.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { ControlRoom } from './control-room.ts';
import { clearOfflineArrivals, countOfflineArrivals } from './kept-on-device.ts';

declare module '../../kit/room.ts' {
  interface Screens {
    controlRoom: ControlRoom;
  }
}

export const openRoom: OpenRoom = (shell) => {
  const room = () => shell.screen('controlRoom');
  return {
    name: 'show day',
    screens: { controlRoom: async () => (await import('./control-room.ts')).createControlRoom(shell) },
    routes: [
      route({
        path: 'show-day/:show',
        catalogue: 'none',
        screen: 'controlRoom',
        draw: (visit) => room().call('page', visit),
      }),
    ],
    guarded: ['[data-door-member]'],
    steps: [
      {
        at: 'unsent',
        name: 'show day',
        // Arrivals are counted from the device, so they count even if the control room was never
        // opened; its door actions are added once it is loaded. Three kept arrivals and no room
        // give 3 + 0.
        run: () => countOfflineArrivals(shell.userId()) + (room().current()?.pendingAtDoors() ?? 0),
      },
      {
        at: 'signedOut',
        name: 'show day',
        // A loaded room is told to forget, and the copies on the device go by the member given to
        // the step, whether or not a room was loaded.
        run(member) {
          room().current()?.forget();
          clearOfflineArrivals(member);
        },
      },
    ],
  };
};
