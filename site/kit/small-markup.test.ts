/*
 * Checks the date, avatar and follow-label helpers with fixed inputs.
 */
import { expect, test } from 'vitest';
import { avatar, date, followLabel } from './small-markup.ts';

test('a calendar day stays itself in summer and winter', () => {
  expect([date('2026-11-08'), date('2026-07-01'), date('soon')]).toEqual(['Nov 8, 2026', 'Jul 1, 2026', 'soon']);
});

// The name is split by code point, so the emoji stays whole; without a name, the fallback 'K.X'
// gives K.
test('a person without a photo has their first letter', () => {
  expect(avatar({ display_name: '🎸 Ines' }).toString()).toContain('>🎸<');
  expect(avatar({}).toString()).toContain('>K<');
});

test('a request comes before following back', () => expect(followLabel(false, true, true)).toBe('Requested'));
