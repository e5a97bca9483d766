/*
 * Opens the photography room in a made-up shell and checks what its profile form writes and how
 * the shell reacts. Both tests go to the profile address and press submit, then poll the recorded
 * writes, since the screen and its forms are loaded on demand.
 */
import { expect, test, vi } from 'vitest';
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
  // The profile above has null for its galleries, yet the write must carry an empty list.
  await expect.poll(writes).toMatchObject([{ booking: 'not_accepting', galleryIds: [], revision: 0 }]);
});

test('preferences that are saved while the photographer turns to their own page are on it', async () => {
  let answer = () => {};
  const { open, pageAt, main, shell, writes } = madeUpShell({
    '/workspace/photography/profile': { scenes: [], galleries: [] },
    'PUT /workspace/photography/profile': () => new Promise<void>((resolve) => (answer = resolve)),
  });
  open(openRoom);
  await pageAt('#/work/photography/profile');
  main.querySelector<HTMLButtonElement>('[type=submit]')?.click();
  await expect.poll(writes).toHaveLength(1);
  history.replaceState(null, '', '#/me');
  // Forgets earlier renders, so that the wait below ends only with one after the answer.
  shell.render.mockClear();
  answer();
  await vi.waitFor(() => expect(shell.render).toHaveBeenCalled());
  expect(shell.refresh).toHaveBeenCalledBefore(shell.render);
});
