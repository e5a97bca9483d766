/*
 * Checks `needsAttention` against a table of states, with and without current facts. `staleAsset`
 * is false in each case, so only the state and the facts decide the result.
 */
import { expect, test } from 'vitest';
import type { PromoState } from '../../records/promotion-records.ts';
import { needsAttention } from './promo-states.ts';

test.each<[state: PromoState, current: boolean, needed: boolean]>([
  ['draft', false, false],
  ['approved', true, false],
  ['approved', false, true],
  ['failed', true, true],
  ['published', true, true],
  ['confirmed_published', true, false],
  ['confirmed_published', false, true],
  ['cancelled', false, false],
])('an item that is %s, with current facts %s, needs somebody: %s', (state, current, needed) => {
  expect(needsAttention({ state, current, staleAsset: false })).toBe(needed);
});
