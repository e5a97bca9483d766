/*
 * Checks that one to three whole parts become seconds, empty text becomes 0 and everything else is
 * refused.
 */
import { expect, test } from 'vitest';
import { secondsOf } from './video-terms.ts';

test.each([
  ['1:30', 90],
  ['1:00:00', 3600],
  ['90', 90],
  ['', 0],
  ['1:2:3:4', undefined],
  ['1.5', undefined],
  ['-1', undefined],
])('the timecode "%s" is %s seconds', (typed, seconds) => expect(secondsOf(typed)).toBe(seconds));
