/**
 * What a show's night needs of every page of Crew HQ: what waited when its page was closed is sent, and whoever works
 * tonight's door has its guests before the line drops.
 */
import type { OpenRoom } from '../../kit/room.ts';
import type { DoorShowList } from '../../records/door-records.ts';
import { entriesOf } from '../../specialist/shared/kept-entries.ts';
import { showsWaitingFor } from './kept-on-device.ts';

/** Where somebody turns for a moment from the door or Show Day, in the same dark room. */
const nightPages =
  /^#\/(?:work\/show-tools\/door-drawer|work\/safety|staff-show\/[^/]+\/(?:incidents|set-crowds|door-report))\b/;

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
        },
      },
      {
        at: 'session',
        name: 'unsent of a door',
        async run() {
          if (entriesOf(shell.userId()).read().length) await shell.screen('door').call('sendWaiting');
        },
      },
      { at: 'drawn', name: 'tonight’s door', run: () => void standByTonight() },
      {
        at: 'drawn',
        name: 'low light',
        async run({ root }) {
          if (nightPages.test(location.hash)) (await import('../../kit/parts/night.ts')).keepLowLight(root);
        },
      },
    ],
  };
};
