/*
 * Checks how values for a book's look are resolved: options against grants, numbers against their
 * ranges, artwork against the addresses that are accepted, and sticker rules into a category and a
 * sentence. The tables pair an input with its exact result, so a new case is a new row. Defaults,
 * limits and wording live in the tested modules and are repeated here, so a change there has to be
 * made here too.
 */
import { expect, test } from 'vitest';
import type { StickerDefinition } from '../../records/sticker-records.ts';
import { bookChoice, coverMaterials, papers, views } from './book-design.ts';
import { coverToggleValues, pedalValues } from './book-paint.ts';
import { noteFont } from './note-looks.ts';
import { spreadPlacement } from './spread-placement.ts';
import { stickerArtMarkup, stickerArtwork } from './sticker-art.ts';
import { stickerCategory, stickerCriteria } from './sticker-rules.ts';

/**
 * The cast lets a case give just the fields it is about; the type checker will not point out the
 * missing ones.
 */
const sticker = (fields: object) => ({ id: 'a', name: 'A', ...fields }) as StickerDefinition;

test.each([
  ['a free option', views, 'grid', undefined, 'grid'],
  ['no grant', views, 'pedalboard', [], 'fallback'],
  ['its grant', views, 'pedalboard', ['book:view:pedalboard'], 'pedalboard'],
  ['an administrator', coverMaterials, 'scene-tape-hiss', true, 'scene-tape-hiss'],
  [
    'other grants of the pack',
    papers,
    'scene-tape-hiss',
    ['book:material:scene-tape-hiss', 'pack:scene-tape-hiss'],
    'fallback',
  ],
  ['a word that every object knows', views, 'constructor', true, 'fallback'],
] as const)('choosing with %s', (_, table, value, access, chosen) => {
  // `fallback` is not an option of these tables, so it cannot be mistaken for an accepted value.
  // Grants hold per group: one for `book:material:scene-tape-hiss` does not open the paper of the
  // same name.
  expect(bookChoice(table, value, 'fallback', access)).toBe(chosen);
});

test('saved values that cannot be used fall back', () => {
  // 101 is out of range and 12.5 is not whole, so both give way to their defaults. The 0 is kept,
  // which a test for truthiness would get wrong, and the missing `eq5` is filled in.
  expect(pedalValues({ drive: 101, tone: 12.5, level: 0 })).toMatchObject({ drive: 37, tone: 50, level: 0, eq5: 83 });
  expect(Object.entries(coverToggleValues({})).filter(([, on]) => on)).toEqual([['scene-kx-tv-static', true]]);
  // An empty list of grants differs from no list: `clipping` gives `scene` with the first and
  // `rubik-dirt` with the second.
  expect([noteFont('', 'clipping', []), noteFont('', 'clipping'), noteFont('', 'scene-low-mass')]).toEqual([
    'scene',
    'rubik-dirt',
    'scene-low-mass',
  ]);
  // The values are corrected one by one and not refused: `x` comes down to 88 and `size` to 1.6,
  // while `y` is rounded to one decimal.
  expect(spreadPlacement({ x: 95.26, y: 40.25, rotation: -12.5, size: 2 })).toEqual({
    x: 88,
    y: 40.3,
    rotation: -12,
    size: 1.6,
  });
  // Not-a-number is treated like a missing value and replaced by a starting place.
  expect(spreadPlacement({ x: Number.NaN }, 9)).toEqual({ x: 72, y: 88, rotation: 4, size: 1 });
});

test.each([
  [{ criteria: { kind: 'attendance', threshold: '5' } }, 'attendance', '0 remaining · 7 of 5 verified show check-ins.'],
  [
    { criteria: { kind: 'month_total', threshold: 9 } },
    'attendance',
    '2 remaining · 7 of 9 verified shows in one calendar month.',
  ],
  [
    { criteria: { kind: 'contribution', contribution: 'discord_joined' }, automatic: false },
    'contributions',
    'Requires staff approval for 1 accepted discord joined credits.',
  ],
  [
    { criteria: { kind: 'event' }, series: 'kx-attendance', earningState: 'cancelled' },
    'shows',
    'Show cancelled · attendance can no longer be earned for this date.',
  ],
  [{}, 'contributions', '0 remaining · 7 of 1 reviewed credits.'],
])('%j is filed and explained', (fields, category, sentence) => {
  // The 7 is the progress so far. Against a threshold of 5, what remains stops at 0 and does not
  // become -2; a threshold saved as text counts as a number.
  expect([stickerCategory(sticker(fields)), stickerCriteria(sticker(fields), 7)]).toEqual([category, sentence]);
  expect(stickerCriteria(sticker(fields), 7, true)).toMatch(/^Earned for /);
});

test('art comes only from this site, and a seal gives nothing away', () => {
  // In order: a path that climbs out of its folder, another site, a file type that is not
  // accepted, and a bare id, which becomes a media address.
  const addresses = ['/assets/../x.png', 'https://elsewhere.example/x.png', '/assets/x.svg', 'm-1'];
  expect(addresses.map((artwork) => stickerArtwork(sticker({ artwork })))).toEqual([
    '',
    '',
    '',
    '/community/media/m-1',
  ]);
  expect(String(stickerArtMarkup(sticker({ artwork: 'm-1', color: '#123456' }), { sealed: true }))).not.toMatch(
    /m-1|#123456/,
  );
});
