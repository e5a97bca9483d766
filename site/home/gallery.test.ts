/*
 * Runs the gallery in a real browser page against a small copy of its markup. The first test
 * checks the photo list alone; the others send clicks, keys, drags and wheel events to one
 * carousel that is built before them. They share its position, so their order matters: the key
 * test ends at set 0, the drag test leaves set 1 active, and the wheel test turns back from there.
 */
import { beforeAll, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import './home.css';
import { fill, html } from '../kit/markup.ts';
import type { SitePhoto } from '../records/photo-records.ts';
import { openGallery } from './gallery.ts';
import { nextPhotoIndex, photos, rankedPhotoSets, replacePhotoCatalog } from './photos.ts';

const photo = (id: string): SitePhoto => ({ id, src: `/assets/${id}.webp`, alt: id, label: id });
const seven = ['a', 'b', 'c', 'd', 'e', 'f', 'g'].map(photo);

test('photos are taken all or not at all', () => {
  // Sets of three and four take turns: three pairs of 7 make 21 photos.
  expect(rankedPhotoSets().map(({ length }) => length)).toEqual([3, 4, 3, 4, 3, 4]);
  const { label: _, ...unlabelled } = photo('b');
  // One bad entry is enough to refuse the whole list, here a missing label or an image on another
  // host. An empty list and null are refused too.
  for (const bad of [
    [],
    null,
    [photo('a'), unlabelled],
    [photo('a'), { ...photo('b'), src: 'https://a.example/b.webp' }],
  ])
    expect(replacePhotoCatalog(bad)).toBe(false);
  expect(photos).toHaveLength(21);
  expect(rankedPhotoSets(seven).map(({ length }) => length)).toEqual([3, 3, 1]);
  // Stepping past either end wraps round, so 20 + 1 gives 0 and 0 - 1 gives 20.
  expect([nextPhotoIndex(20, 1), nextPhotoIndex(0, -1)]).toEqual([0, 20]);
});

const track = () => document.getElementById('photo-track') as HTMLElement;
/**
 * The active set is recognised as the first one that is not inert.
 */
const active = () => [...track().children].findIndex((set) => !(set as HTMLElement).inert);
const settled = (index: number) => vi.waitUntil(() => active() === index);

beforeAll(async () => {
  // With status 503 sitePhotos gives undefined, so the built-in 21 photos stay and the counts
  // below hold.
  vi.spyOn(window, 'fetch').mockResolvedValue(new Response('', { status: 503 }));
  fill(
    document.body,
    html`<section id="photos"><span id="gallery-position"></span><button id="gallery-previous">←</button><button id="gallery-next">→</button><div id="photo-track"></div></section><dialog id="photo-dialog"><div id="photo-thumbnails"></div></dialog>`,
  );
  await openGallery(document.getElementById('photos') as HTMLElement);
});

test('the carousel turns by button and by key, and loads only what is near', async () => {
  const loaded = () => track().querySelectorAll('img[src]').length;
  // Set 0 and its neighbour are loaded, 3 + 4 = 7 images. Turning to set 1 adds the 3 of set 2,
  // which makes 10.
  expect([active(), loaded(), document.getElementById('gallery-position')?.textContent]).toEqual([
    0,
    7,
    'Set 1 of 6 / 21 photos',
  ]);
  await userEvent.click(document.getElementById('gallery-next') as Element);
  await settled(1);
  expect(loaded()).toBe(10);
  // The focused photo disappears together with its set.
  track().querySelector<HTMLElement>('.photo-set:not([inert]) button')?.focus();
  await userEvent.keyboard('{End}');
  await settled(5);
  // This key reaches the track because update moved the focus there when the focused photo's set
  // became inert.
  await userEvent.keyboard('{Home}');
  await settled(0);
});

test('a drag of a hand’s breadth turns one set, a twitch none, and neither opens a photo', async () => {
  const opened = vi.fn();
  document.addEventListener('click', opened);
  const button = track().querySelector('button') as HTMLElement;
  const drag = (distance: number) => {
    const at = (type: string, clientX: number, target: Element) =>
      target.dispatchEvent(
        new PointerEvent(type, { clientX, pointerType: 'mouse', button: 0, pointerId: 1, bubbles: true }),
      );
    // The pointer is made up, and the browser would refuse to capture it.
    vi.spyOn(track(), 'setPointerCapture').mockReturnValue();
    at('pointerdown', 300, button);
    at('pointermove', 300 + distance, track());
    at('pointerup', 300 + distance, track());
    // The click follows at once, before the timer in turnByDrag takes away the handler that
    // swallows it.
    button.click();
  };
  // 40 pixels are past the 8 that start a drag but short of the 60 that turn a set. The wait
  // leaves time for a wrong turn to show.
  drag(-40);
  await new Promise((resolve) => setTimeout(resolve, 400));
  expect(active()).toBe(0);
  drag(-80);
  await settled(1);
  expect(opened).not.toHaveBeenCalled();
});

test('one push of the wheel turns one set', async () => {
  // Two events add up to -40, which passes the limit of 35 and turns back from set 1 to 0. The
  // other four come too soon to turn again.
  for (let push = 0; push < 6; push++)
    track().dispatchEvent(new WheelEvent('wheel', { deltaX: -20, bubbles: true, cancelable: true }));
  await settled(0);
  // There is no set before the first, so this event is left to the page, as is the upright one.
  const beyond = new WheelEvent('wheel', { deltaX: -90, bubbles: true, cancelable: true });
  track().dispatchEvent(beyond);
  const upright = new WheelEvent('wheel', { deltaY: 90, bubbles: true, cancelable: true });
  track().dispatchEvent(upright);
  expect([beyond.defaultPrevented, upright.defaultPrevented]).toEqual([false, false]);
});
