/*
 * Draws covers into the page and checks which sticker, hardware, link and inputs appear, and how
 * emblems answer a press. The `drawn` helper lays a few chosen fields over the default design,
 * fills a new element with the markup and returns a lookup limited to that element. Earlier covers
 * stay in the body, so the tests query through this lookup and not through the document. Some
 * checks read computed styles and running animations, so they need a browser that applies the
 * style sheets.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { fill } from '../../kit/markup.ts';
import type { BookCover } from '../../records/book-design-records.ts';
import type { StickerDefinition } from '../../records/sticker-records.ts';
import { coverEmblems } from '../shared/book-design.ts';
import { defaultBookDesign } from '../shared/book-paint.ts';
import { openedAwards } from '../shared/sticker-rules.ts';
import { type CoverOptions, coverMarkup } from './community-book-cover.ts';
import { activateCoverEmblem, bookEmblemMarkup } from './scene-book-emblems.ts';

/**
 * The id doubles as the sticker's name, so the alt text of a drawn image tells which one it is.
 * The second is sealed through the list in `drawn`, the third differs by its definition.
 */
const book = ['open', 'sealed', 'unpublished'].map((id) => ({
  id,
  earned: '',
  definition: { name: id, artwork: id, published: id !== 'unpublished' } as StickerDefinition,
}));

const drawn = (cover: Partial<BookCover>, options?: CoverOptions) => {
  const root = document.body.appendChild(document.createElement('div'));
  fill(
    root,
    coverMarkup(
      { ...defaultBookDesign().cover, ...cover },
      openedAwards({ book, unopenedStickers: ['sealed'] }),
      options,
    ),
  );
  // The cast hides that a lookup may find nothing. Tests for absent parts count on getting null.
  return (selector: string) => root.querySelector(selector) as HTMLElement;
};

// The sealed and the unpublished sticker give undefined because no image is drawn at all. Choosing
// one of them is the same as choosing none, so a sample can take its place, as the last line
// checks.
test('only an opened sticker shows on a cover', () => {
  expect(book.map(({ id }) => drawn({ sticker: id })('.kx-cover-mount img')?.getAttribute('alt'))).toEqual([
    'open',
    undefined,
    undefined,
  ]);
  expect(drawn({ sticker: 'sealed' }, { sampleSticker: true })('.kx-cover-mount').textContent).toBe('K.X');
});

// Knobs belong to the stompbox material and the graphic EQ to the emblem, so each cover here has
// one and lacks the other. Without `editable` the same hardware is drawn with no inputs.
test('the hardware follows the material and the emblem, and only its owner gets inputs', () => {
  const pedal = drawn(
    { material: 'stompbox' },
    { controls: { drive: 100 }, openHref: '#/book/~/contents', waiting: 3 },
  );
  // The markup passes the value on as a custom property and the style sheet makes an angle of it,
  // so this checks the two together at the top of the range.
  expect(getComputedStyle(pedal('.kx-pedal-knob i')).rotate).toBe('135deg');
  expect([pedal('input'), pedal('.kx-pedal-eq')]).toEqual([null, null]);
  expect(pedal('[data-book-open-waiting]').textContent).toBe('3 ready to open');
  const eq = drawn({ emblem: 'eq' }, { editable: true });
  expect([eq('.kx-pedal-knob'), eq('input').ariaLabel]).toEqual([null, 'EQ band 1']);
});

// No toggles are given, and the first press turns the emblem off, so it starts switched on.
// `activateCoverEmblem` returns the new state, and the marker attribute follows it.
test('a toggle emblem flips from its saved state', () => {
  const find = drawn({ emblem: 'scene-kx-tv-static' }, { playEmblem: true, saveEmblemToggle: true });
  expect(activateCoverEmblem(find('[data-save-cover-toggle]'))).toBe(false);
  expect(find('[data-emblem-on]')).toBeNull();
  expect(activateCoverEmblem(find('button'))).toBe(true);
});

test('a second press plays an emblem for its whole time again', () => {
  vi.useFakeTimers();
  // Runs even if an expectation fails, so fake time does not leak into the next tests.
  onTestFinished(() => void vi.useRealTimers());
  const button = drawn({ emblem: 'scene-tape-hiss' }, { playEmblem: true })('button');
  // The second press comes 600 ms after the first. At 899 ms after it, 1499 ms after the first,
  // the emblem must still play, and one more millisecond completes its 900. A timer left from the
  // first press would have ended it 300 ms after the second.
  for (const wait of [600, 899]) {
    activateCoverEmblem(button);
    vi.advanceTimersByTime(wait);
  }
  expect(button.matches('[data-emblem-playing]')).toBe(true);
  vi.advanceTimersByTime(1);
  expect(button.matches('[data-emblem-playing]')).toBe(false);
});

// Collecting the names of failing emblems, instead of a yes or no, makes a failed run say which
// drawing is missing.
test('every emblem is drawn, and each of the seven that play moves and is done in time', () => {
  const emblems = Object.keys(coverEmblems).filter((value) => value !== 'none');
  expect(emblems.filter((value) => !String(bookEmblemMarkup(value)).includes('<svg'))).toEqual([]);
  // Toggle emblems have `aria-pressed` and are passed over. An emblem without a matching button
  // adds nothing to the list.
  const buttons = emblems.flatMap(
    (emblem) => drawn({ emblem }, { playEmblem: true })('button:not([aria-pressed])') ?? [],
  );
  // Guards the selector above: with an empty list the loop below would check nothing. The number
  // has to change along with the set of emblems that play.
  expect(buttons).toHaveLength(7);
  for (const button of buttons) {
    activateCoverEmblem(button);
    // The moving parts are inside the button, hence `subtree`. The end time includes delays and
    // repeats, so an endless animation gives Infinity and fails the limit.
    const ends = button
      .getAnimations({ subtree: true })
      .map(({ effect }) => Number(effect?.getComputedTiming().endTime));
    // The maximum of an empty list is -Infinity, which would pass the next check, so an emblem
    // that does not move has to be caught here.
    expect(ends.length, button.title).toBeGreaterThan(0);
    // The playing mark goes after 900 ms, as the test above shows, and a longer animation would be
    // cut off.
    expect(Math.max(...ends), button.title).toBeLessThanOrEqual(900);
  }
});
