/*
 * Checks where a card's menu opens and how large it gets, using plain boxes in place of elements.
 */
import { expect, test } from 'vitest';
import { placePopover } from './card-popovers.ts';

const box = (left: number, top: number, width: number, height: number) => ({
  left,
  top,
  right: left + width,
  bottom: top + height,
});
const card = box(20, 0, 700, 2000);
const free = box(0, 60, 800, 700);

// The x is counted from the button's left edge. In the third case 600 - 236 = 364, and 364 + 350 =
// 714, which stays 6 inside the card's right edge at 720.
test.each([
  ['below, at full size', box(100, 100, 120, 44), free, { above: false, x: 0, width: 350, height: 270 }],
  ['above, when it sits low', box(100, 640, 120, 44), free, { above: true, x: 0, width: 350, height: 270 }],
  ['inside the card’s right edge', box(600, 100, 120, 44), free, { above: false, x: -236, width: 350, height: 270 }],
  [
    'never too small to use',
    box(100, 100, 120, 44),
    box(0, 90, 300, 70),
    { above: false, x: -74, width: 266, height: 64 },
  ],
])('a menu opens %s', (_, anchor, room, placed) => expect(placePopover(anchor, card, room, false)).toEqual(placed));

test('on a narrow screen it leaves room for the page', () =>
  expect(placePopover(box(30, 100, 120, 44), box(10, 0, 370, 2000), box(0, 60, 390, 700), true).height).toBe(220));
