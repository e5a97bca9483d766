/*
 * Checks who may use which look, what replaces a look that may not be used, the colours, and the
 * reading of home towns. The access tests pass the same lists that the functions search, because a
 * key depends on which list it is asked for.
 */
import { expect, test } from 'vitest';
import {
  appearanceChoice,
  cosmeticAllowed,
  hometownChoice,
  hometowns,
  profileColorHex,
  profileColors,
  profileFont,
  profileFonts,
  profileOptionAllowed,
  profileOptionKey,
  profileSurfaceColors,
} from './community-customization.ts';

test('a restricted look opens with its own key, in the list it was given for', () => {
  // Both lists hold the same `hot-pink` option; only the list decides between `surface` and
  // `accent`.
  expect(profileOptionKey(profileSurfaceColors, 'hot-pink')).toBe('profile:surface:hot-pink');
  expect(profileOptionKey(profileColors, 'hot-pink')).toBe('profile:accent:hot-pink');
  const script = profileFonts.find(({ value }) => value === 'dancing-script') as (typeof profileFonts)[number];
  expect(profileOptionAllowed(profileFonts, script, ['profile:font:dancing-script'])).toBe(true);
  expect(profileOptionAllowed(profileFonts, script, ['pack:emo'])).toBe(false);
  expect(cosmeticAllowed(undefined, 'pack:emo')).toBe(false);
  expect(cosmeticAllowed(true, 'profile:font:none')).toBe(true);
});

test('a look that is unknown or locked falls back', () => {
  expect(profileFont('comic')).toBe('scene');
  // With an empty access list the restricted font falls back. Leaving the argument out, as in the
  // next line, means full access.
  expect(profileFont('rudire', [])).toBe('scene');
  expect(profileFont('rudire')).toBe('rudire');
  // `default` belongs to the surface colours only, so it is unknown among the accents.
  expect(appearanceChoice(profileColors, 'default', 'white')).toBe('white');
});

test('colours of scene packs count among the others, and every accent has one', () => {
  expect(profileColorHex('scene-soft-focus')).toBe('#B8AFE8');
  expect(profileColorHex('default')).toBe('');
  // Comparing the offenders with an empty list makes a failure name them.
  expect(profileColors.filter(({ value }) => !/^#[\da-f]{6}$/i.test(profileColorHex(value)))).toEqual([]);
});

// `ca` alone is the state, but after the city's name it is part of the city. States count by code,
// so a full name gives an empty string.
test.each([
  [' mv ', 'MV'],
  ['Morvane, CA', 'MV'],
  ['morvane california', 'MV'],
  ['ca', 'CA'],
  ['Oregon', ''],
  ['', ''],
])('home town %j is %j', (typed, code) => expect(hometownChoice(typed)).toBe(code));

// The set counts distinct codes: 50 states and MV.
test('the home towns are the city and every state', () => expect(new Set(hometowns).size).toBe(51));
