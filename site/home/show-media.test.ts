/*
 * Puts one row film and an empty dialog on the page, swaps real playback for a flag with its
 * events, and follows the film through a redraw, two clicks and a dialog.
 */
import { expect, test, vi } from 'vitest';
import { fill, html } from '../kit/markup.ts';
import { showVideos } from './show-media.ts';

test('the film behind a row obeys its button, however often the list is drawn, and rests under a dialog', async () => {
  fill(
    document.body,
    html`<article class="show-row"><video class="show-row-video" width="300" height="200" data-src="/a.mp4" data-title="Marrow"></video><button type="button" data-background-toggle>▶</button></article><dialog id="show-dialog"></dialog>`,
  );
  const film = document.querySelector('video') as HTMLVideoElement;
  const toggle = document.querySelector('button') as HTMLButtonElement;
  const dialog = document.querySelector('dialog') as HTMLDialogElement;
  let isPlaying = false;
  // The flag changes before the event goes out, because the label listener reads `paused` during
  // it.
  const turn = (on: boolean) => async () => {
    isPlaying = on;
    film.dispatchEvent(new Event(on ? 'play' : 'pause'));
  };
  Object.assign(film, { play: turn(true), pause: turn(false) });
  Object.defineProperty(film, 'paused', { get: () => !isPlaying });

  showVideos().observeRows();
  await vi.waitUntil(() => isPlaying);
  expect([toggle.textContent, toggle.ariaLabel]).toEqual(['Ⅱ', 'Pause Marrow background video']);
  // If this bound the button twice, one click would pause the film and start it again at once.
  showVideos().observeRows();
  toggle.click();
  expect([isPlaying, toggle.textContent]).toEqual([false, '▶']);
  toggle.click();
  expect(isPlaying).toBe(true);

  dialog.showModal();
  showVideos().startDialog();
  expect(isPlaying).toBe(false);
  dialog.close();
  // The close event arrives later, hence the wait.
  await vi.waitUntil(() => isPlaying);
});
