/** What waited at a show's day when its page was reloaded or closed goes out from any page of Crew HQ. */
import type { OpenRoom } from '../../kit/room.ts';
import { showsWaitingFor } from './kept-on-device.ts';

export const openRoom: OpenRoom = (shell) => ({
  name: 'unsent of a show day',
  steps: [
    {
      at: 'session',
      name: 'unsent of a show day',
      async run() {
        const shows = showsWaitingFor(shell.userId());
        if (shows.length) await shell.screen('controlRoom').call('sendFor', shows);
      },
    },
  ],
});
