/** Entries of the door station that waited when its page was closed are sent from any page of Crew HQ. */
import type { OpenRoom } from '../../kit/room.ts';
import { keptEntries } from '../../specialist/shared/kept-entries.ts';

export const openRoom: OpenRoom = (shell) => ({
  name: 'a show’s night',
  steps: [
    {
      at: 'session',
      name: 'unsent at the door station',
      async run({ session }) {
        if (session.user && keptEntries.count(session.user.id)) await shell.screen('door').call('sendWaiting');
      },
    },
  ],
});
