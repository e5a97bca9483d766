/*
 * Replaces what `Intl.DateTimeFormat` writes with one fixed text; the day and time helpers must
 * still give the right results.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { localTime } from './clock-display.ts';
import { dayInZone, sceneDayOf } from './scene-clock.ts';
import { wallClock } from './show-clock.ts';

afterEach(() => vi.restoreAllMocks());

test('days and times are the same however a browser writes a date', () => {
  const anyWriter: { format: unknown } = Intl.DateTimeFormat.prototype;
  vi.spyOn(anyWriter, 'format', 'get').mockReturnValue(() => '12/27/2026 at 11:30');
  // 04:05 UTC is 20:05 on the 27th in the scene's zone, but 05:05 on the 28th in Berlin.
  const late = Date.parse('2026-12-28T04:05:00Z');
  expect(dayInZone(late)).toBe('2026-12-27');
  expect(dayInZone(late, 'Europe/Berlin')).toBe('2026-12-28');
  expect(sceneDayOf('2026-12-28T04:05:00Z')).toBe('2026-12-27');
  expect(wallClock(late)).toEqual({ date: '2026-12-27', time: '20:05' });
  expect(localTime(late)).toBe('8:05 PM');
});
