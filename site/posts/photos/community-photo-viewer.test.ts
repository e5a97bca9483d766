/*
 * Drives the photo viewer in a browser, through clicks, keys and touch events. `openAt` builds a
 * group of ten photos over made-up answers, opens one and waits until it is shown, so the tests
 * step, swipe or close from a settled start. A test that needs another answer sets it after
 * opening, which leaves the first photo unaffected. Results are read from the dialog and from the
 * list of calls.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { madeUpShell, refusal } from '../../../testing/made-up-shell.ts';
import { html } from '../../kit/markup.ts';
import { rememberPhotos } from '../shared/photo-cache.ts';
import { openRoom as openPhotosRoom } from './room.ts';

const src = URL.createObjectURL(
  new Blob(['<svg xmlns="http://www.w3.org/2000/svg" width="3" height="2"/>'], { type: 'image/svg+xml' }),
);

const openAt = async (first: number, broken?: number) => {
  const photos = Array.from({ length: 10 }, (_, at) => ({
    id: `p ${at}`,
    src: at === broken ? 'blob:lost' : src,
    alt: '',
    label: `Photo ${at}`,
  }));
  const made = madeUpShell(Object.fromEntries(photos.map((photo, at) => [`/photos/p%20${at}/view`, { photo }])));
  made.open(openPhotosRoom);
  rememberPhotos(made.shell.state, photos);
  // One repeated id and one that the photo cache does not know: the viewer has to drop both, so
  // twelve buttons still make a group of ten.
  const ids = [...photos.map(({ id }) => id), 'p 0', 'unknown'];
  await made.page(
    () =>
      html`<div class="feed-grid">${ids.map((id) => html`<button data-action="view-photo" data-id="${id}">o</button>`)}</div>`,
  );
  const opener = made.main.querySelectorAll('button')[first];
  opener?.click();
  const { dialog } = made.shell;
  const part = (selector: string) => dialog.querySelector<HTMLElement>(selector) as HTMLButtonElement;
  const shows = (place: number) => expect.poll(() => part('.kx-photo-steps span')?.textContent).toBe(`${place} of 10`);
  await shows(first + 1);
  return { ...made, dialog, opener, part, shows, step: (by: number) => part(`[data-photo-step="${by}"]`).click() };
};

// The numbers follow from up to three neighbours on either side: 1 + 3 = 4 thumbnails at index 0,
// and 3 + 1 + 3 = 7 at index 4.
test.each([
  [0, 4, [true, false]],
  [4, 7, [false, false]],
  [9, 4, [false, true]],
])('photo %i of a group stands among %i thumbnails', async (first, thumbnails, disabled) => {
  const { dialog, calls } = await openAt(first);
  expect(dialog.querySelectorAll('[data-photo-index]')).toHaveLength(thumbnails);
  expect([...dialog.querySelectorAll<HTMLButtonElement>('[data-photo-step]')].map((each) => each.disabled)).toEqual(
    disabled,
  );
  expect(calls().join()).not.toContain('repost-options');
});

test('quick steps add up or undo each other, and closing leads back to the card', async () => {
  const { step, shows, calls, opener } = await openAt(0);
  for (const by of [1, 1]) step(by);
  await shows(3);
  // From index 2 the steps want 3 and then 2 again, which cancels the move before the data of
  // photo 3 is asked for. The arrow key then leads to index 1, the second place.
  for (const by of [1, -1]) step(by);
  await userEvent.keyboard('{ArrowLeft}');
  await shows(2);
  expect(calls()).not.toContain('/photos/p%203/view');
  await userEvent.keyboard('{Escape}');
  await expect.poll(() => document.activeElement).toBe(opener);
});

test.each([
  [-46, 20, false, true],
  [-46, 40, false, false],
  [-45, 0, false, false],
  [-90, 0, true, false],
])('a swipe of %i by %i px, zoomed: %s', async (across, down, zoomed, moves) => {
  const { part } = await openAt(4);
  const target = part('.kx-photo-zoom');
  if (zoomed) target.click();
  const at = (clientX: number, clientY: number) => [new Touch({ identifier: 1, target, clientX, clientY })];
  target.dispatchEvent(new TouchEvent('touchstart', { bubbles: true, touches: at(100, 0) }));
  target.dispatchEvent(new TouchEvent('touchend', { bubbles: true, changedTouches: at(100 + across, down) }));
  // The viewer is marked busy before the move first waits, so this can be read right after the
  // touch ends.
  expect(part('.kx-photo-viewer').ariaBusy === 'true').toBe(moves);
});

// A picture that decodes leads on to the drawing, which falls back on the remembered photo after a
// 503, so the place is 2. A picture that fails keeps the viewer at place 1, unless the server
// answers 404: then the words for a removed photo appear.
test.each([
  ['a lost connection', 503, undefined, /Could not load photo\. Try again\..*2 of 10/s],
  ['a picture that cannot be decoded', 503, 1, /Could not load photo\. Try again\..*1 of 10/s],
  ['a removed photo', 404, undefined, /^This item is no longer available/],
  ['a removed photo whose picture went with it', 404, 1, /^This item is no longer available/],
])('stepping into %s', async (_, status, broken, words) => {
  const { answers, step, dialog } = await openAt(0, broken);
  answers['/photos/p%201/view'] = refusal(status, 'No.');
  step(1);
  await expect.poll(() => dialog.textContent).toMatch(words);
});

test('a late photo does not replace what has taken the viewer’s place', async () => {
  const { answers, step, dialog, shell, calls } = await openAt(0);
  const late = Promise.withResolvers();
  const answer = answers['/photos/p%201/view'];
  answers['/photos/p%201/view'] = () => late.promise;
  step(1);
  await vi.waitFor(() => expect(calls()).toContain('/photos/p%201/view'));
  // The photo's data is still on its way when the dialog gets other content. The answer must then
  // find no viewer and draw nothing.
  shell.modal(html`A report`);
  late.resolve(answer);
  await new Promise(requestAnimationFrame);
  expect(dialog.textContent).toBe('A report');
});
