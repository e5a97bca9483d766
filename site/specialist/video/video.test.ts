/*
 * Opens a made-up project through the room's own route and checks that the owner of an offer can
 * reply, whether its compensation is blank or absent.
 */
import { expect, test } from 'vitest';
import { madeUpShell } from '../../../testing/made-up-shell.ts';
import { openRoom } from './room.ts';

// `kit` must be among `people`, or `offerPanel` shows nothing; `dev` is not, so the edit offer
// stays out.
test.each([{ compensation: '' }, {}])('an offer for which no pay was written down can be answered: %o', async (pay) => {
  const { open, pageAt, main } = madeUpShell({
    '/workspace/video/v1': {
      id: 'v1',
      status: 'edit_due',
      people: [{ id: 'kit', name: 'Kit' }],
      ownCapture: true,
      data: {
        type: 'live_set',
        brief: {},
        capture: { owner: 'kit', status: 'offered', ...pay },
        edit: { owner: 'dev', status: 'offered' },
        history: [],
      },
    },
  });
  open(openRoom);
  await pageAt('#/work/video/v1');
  expect(main.querySelector('[data-video-form=reply]')).not.toBeNull();
});
