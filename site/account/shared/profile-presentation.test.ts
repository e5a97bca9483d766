/*
 * Checks the rules for sections, badges, song links and text colours by calling the functions
 * directly, without shared state. The colour tests rest on real hex values from the palette and
 * the grounds, so a change to either can alter the results expected here.
 */
import { describe, expect, test } from 'vitest';
import { contrast, profileTrack, readableProfile, sectionLayout, shownRoles } from './profile-presentation.ts';
import { freeColors } from './worn-looks.ts';

// The first `pages` keeps its place, its repeat and the unknown `x` are dropped, and the sections
// left out follow in their usual order.
test('a stored order keeps every section once, and managed pages come last without one', () => {
  expect(sectionLayout().order.at(-1)).toBe('pages');
  expect(sectionLayout({ order: ['pages', 'about', 'pages', 'x'], hidden: ['x', 'plans'] })).toEqual({
    order: ['pages', 'about', 'rotation', 'creative', 'plans', 'memories', 'stickers'],
    hidden: ['plans'],
  });
});

test('who never chose badges shows them all; who chose none shows none', () => {
  expect(shownRoles(['crew', 'promoter'])).toEqual(['crew', 'promoter']);
  expect(shownRoles(['crew', 'promoter'], [])).toEqual([]);
});

/**
 * The id has exactly 22 characters. Cutting off one makes the link invalid.
 */
const track = 'https://open.spotify.com/track/4uLU6hMCjMI75M1A2tKUQC';
test.each([
  [track, track],
  [`${track}/?si=abc#x`, track],
  ['', ''],
  [track.slice(0, -1), null],
  [track.replace('track', 'album'), null],
  [track.replace('open', 'play'), null],
  [track.replace('//', '//me:secret@'), null],
  ['not a link', null],
])('the song %j is drawn as %j', (link, drawn) => expect(profileTrack(link)).toBe(drawn));

describe('text can be read whatever look was chosen', () => {
  test('white on the usual ground stays as it is', () => {
    const { adjusted, ratio } = readableProfile();
    expect(adjusted).toBe(false);
    expect(ratio).toBeCloseTo(15.3, 0);
  });

  // Charcoal on #101014 has a contrast of about 2, below the required 4.5. The other four free
  // colours pass, and the list stops at three.
  test('charcoal on dark ground gives way to the nearest free colours', () => {
    const { adjusted, suggestions, text } = readableProfile({ fontColor: 'charcoal' });
    expect(adjusted).toBe(true);
    expect(suggestions).toHaveLength(3);
    expect(suggestions.some(({ value }) => !freeColors.includes(value))).toBe(false);
    expect(contrast(text, '#101014')).toBeGreaterThanOrEqual(4.5);
  });

  test('over artwork and textures the chosen ground does not count', () => {
    // Both grounds become #55545e. On it gold reaches about 4.1 and ice about 4.4, so white, at
    // about 6, is the only free colour left.
    const overArt = readableProfile({ fontColor: 'gold', backgroundPhoto: 'm1', backgroundColor: 'white' });
    expect(overArt.suggestions.map(({ value }) => value)).toEqual(['white']);
    expect(readableProfile({ background: 'grid', backgroundColor: 'white' }).surface).toBe('#55545e');
  });

  test('on light ground text turns dark, and the name plate keeps its own light text', () => {
    // Jet-black is readable on the white ground and stays, but not on the dark name plate, so only
    // `identityText` is replaced.
    const { text, identityText } = readableProfile({ backgroundColor: 'white', fontColor: 'jet-black' });
    expect([text, identityText]).toEqual(['#08080a', '#e5e6ee']);
  });
});
