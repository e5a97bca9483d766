/*
 * Compares two versions of one dotted line and checks that the first is drawn whole, with just its
 * differing piece made strong.
 */
import { expect, test } from 'vitest';
import { built } from '../../kit/markup.ts';
import { changedFrom } from './desk-words.ts';

test('only what a change replaces stands out', () => {
  const line = built(changedFrom('Jan 21 · Doors 8:30 PM · Anvil Room', 'Jan 21 · Doors 8:00 PM · Anvil Room'));
  expect(line.textContent).toBe('Jan 21 · Doors 8:30 PM · Anvil Room');
  expect([...line.querySelectorAll('strong')].map(({ textContent }) => textContent)).toEqual(['Doors 8:30 PM']);
});
