/*
 * Builds the markup into elements and checks what a visitor would meet: which stickers and notes
 * appear, where they lie, and which artist credits become links.
 */
import { expect, test } from 'vitest';
import { built } from '../../kit/markup.ts';
import type { StickerDefinition } from '../../records/sticker-records.ts';
import { artistCredit, spreadArtwork } from './spread-artwork.ts';

test('an unavailable sticker is left out with its note, and the others keep their places', () => {
  const note = { text: 'Gone', style: 'hand', font: '' };
  const awards = [{ id: 'here', definition: { name: 'Here' } as StickerDefinition }];
  const page = built(
    spreadArtwork({ layout: 'four', entries: [{ sticker: 'gone', note }, { sticker: 'here' }] }, awards),
  );
  expect(page.textContent).not.toContain('Gone');
  // The remaining sticker is the second entry, so it keeps the right-hand column at 72% instead of
  // moving up to 28%.
  expect(page.querySelector('figure')?.style.getPropertyValue('--spread-x')).toBe('72%');
});

test('an artist is linked only by a web address', () => {
  const linked = (url: string) => built(artistCredit({ name: 'Io', url })).querySelector('a') !== null;
  expect(['https://io.example', 'javascript:alert(1)', '//io.example'].map(linked)).toEqual([true, false, false]);
});
