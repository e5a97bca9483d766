import { expect, test } from 'vitest';
import { madeUpShell } from '../../../testing/made-up-shell.ts';
import { openRoom } from './room.ts';

test('a photographer’s first preferences accept no bookings until they say so', async () => {
  const { open, pageAt, main, writes } = madeUpShell({
    '/workspace/photography/profile': {
      profile: { galleryIds: null },
      scenes: [],
      galleries: [{ id: 'g1', title: 'One night' }],
    },
    'PUT /workspace/photography/profile': {},
  });
  open(openRoom);
  await pageAt('#/work/photography/profile');
  main.querySelector<HTMLButtonElement>('[type=submit]')?.click();
  await expect.poll(writes).toMatchObject([{ booking: 'not_accepting', galleryIds: [], revision: 0 }]);
});
