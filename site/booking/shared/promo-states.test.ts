import { expect, test } from 'vitest';
import type { PromoState } from '../../records/promotion-records.ts';
import { needsAttention } from './promo-states.ts';

const [yesterday, today, tomorrow] = ['2027-01-07', '2027-01-08', '2027-01-09'] as const;

test.each<[state: PromoState, day: string, current: boolean, needed: boolean]>([
  ['draft', tomorrow, false, false],
  ['draft', yesterday, true, true],
  ['approved', today, true, false],
  ['approved', today, false, true],
  ['scheduled_external', tomorrow, true, false],
  ['scheduled_external', yesterday, true, true],
  ['published', yesterday, true, true],
  ['confirmed_published', yesterday, true, false],
  ['confirmed_published', yesterday, false, true],
  ['cancelled', yesterday, false, false],
])('an item that is %s for %s, with current facts %s, needs somebody: %s', (state, calendarDate, current, needed) => {
  expect(needsAttention({ state, calendarDate, current, staleAsset: false }, today)).toBe(needed);
});
