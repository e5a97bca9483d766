/**
 * What a show's night needs of every page of Crew HQ: what waited when its page was closed is sent, and whoever works
 * tonight's door has its guests before the line drops.
 */
import type { OpenRoom } from '../../kit/room.ts';
import type { DoorShowList } from '../../records/door-records.ts';
import { keptEntries } from '../../specialist/shared/kept-entries.ts';
import { showsWaitingFor } from './kept-on-device.ts';

/** A door opens while a page stands. */
const askedAgainAfter = 5 * 60_000;

export const openRoom: OpenRoom = (shell) => {
  const controlRoom = shell.screen('controlRoom');
  let asked = { user: '', at: 0 };

  const standByTonight = async (): Promise<void> => {
    const user = shell.userId();
    const mayWorkDoor = shell.state.session.user?.permissions.some(({ capability }) => capability === 'checkin');
    if (!mayWorkDoor || (asked.user === user && Date.now() - asked.at < askedAgainAfter)) return;
    asked = { user, at: Date.now() };
    try {
      const { shows } = await shell.api<DoorShowList>('/workspace/door');
      const tonight = shows.flatMap(({ id, open, assigned }) => (open && assigned ? id : []));
      if (!tonight.length) return;
      await controlRoom.call('standBy', tonight);
      await shell.screen('door').call('getReady');
    } catch {
      asked.at = 0;
    }
  };

  return {
    name: 'a show’s night',
    steps: [
      {
        at: 'session',
        name: 'unsent of a show day',
        async run() {
          const shows = showsWaitingFor(shell.userId());
          if (shows.length) await controlRoom.call('sendFor', shows);
          if (keptEntries.count()) await shell.screen('door').call('sendWaiting');
        },
      },
      { at: 'drawn', name: 'tonight’s door', run: () => void standByTonight() },
    ],
  };
};
