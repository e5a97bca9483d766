/*
 * Checks how a member's choices turn into the changes that are sent: `startOf` makes the starting
 * choices, a direct edit or `withPack` alters them, and `changesOf` compares the two. The tests
 * differ mainly in access, which is an empty list, `true` for everything, or a list of granted
 * keys.
 */
import { expect, test } from 'vitest';
import { type CosmeticPreset, cosmeticPreset } from '../../account/shared/community-cosmetic-presets.ts';
import { defaultBookDesign } from '../shared/book-paint.ts';
import { changesOf, startOf, withPack } from './customization.ts';

const pack = (id: string) => cosmeticPreset(id) as CosmeticPreset;

test('only what was changed is sent; a look that was withdrawn is shown as its fallback and left alone', () => {
  const design = defaultBookDesign();
  design.cover.material = 'stompbox';
  // With no access at all, `stompbox` starts as `vinyl`. `start` and `now` then both hold `vinyl`,
  // so the comparison finds no difference and the saved material is not overwritten.
  const start = startOf(design, []);
  const now = structuredClone(start);
  now.categories.attendance.paper = 'graph';
  expect(start.cover.material).toBe('vinyl');
  expect(changesOf(now, start, [])).toEqual({ cover: {}, inside: { categories: { attendance: { paper: 'graph' } } } });
});

test('a pack sends all its looks and no sticker; where it has none, the look from before the first pack stays', () => {
  const start = startOf(defaultBookDesign(), true);
  // Both calls get the same `start` as `before`, so nothing that the first pack set can leak into
  // the second.
  const now = withPack(withPack(start, start, pack('indie'), true), start, pack('pedal'), true);
  const page = { paper: 'circuit', view: 'pedalboard', categoryEmblem: 'eq' };
  expect(changesOf(now, start, true, pack('pedal'))).toEqual({
    preset: 'pedal',
    cover: { material: 'stompbox', materialColor: 'charcoal', spine: 'charcoal', placement: 'faceplate', emblem: 'eq' },
    inside: {
      reveal: 'footswitch',
      spreadLayout: 'pedalboard',
      noteStyle: 'label',
      noteFont: 'typewriter',
      categories: { shows: page, attendance: page, contributions: page },
    },
  });
});

test('the looks of a pack that are not granted are left out', () => {
  const access = ['pack:emo', 'book:material:diary'];
  const start = startOf(defaultBookDesign(), access);
  expect(changesOf(withPack(start, start, pack('emo'), access), start, access, pack('emo'))).toEqual({
    preset: 'emo',
    cover: { material: 'diary' },
    inside: { categories: {} },
  });
});
