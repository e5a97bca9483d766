/*
 * Pins down the calendar's date ranges, the priority thresholds and the wording of the priority
 * fact. Months and today are passed as fixed texts, so no result depends on the clock.
 */
import { expect, test } from 'vitest';
import { addDays, calendarDays, priorityFact, shiftMonth, showPriority } from './workspace-calendar.ts';

test.each([
  ['month', '2026-02', '2026-01-26', '2026-03-01', 35],
  ['month', '2027-02', '2027-02-01', '2027-02-28', 28],
  ['month', '2026-03', '2026-02-23', '2026-04-05', 42],
  ['agenda', '2028-02', '2028-02-01', '2028-02-29', 29],
  ['week', '2026-11', '2026-10-26', '2026-11-01', 7],
  ['day', '2026-11', '2026-11-01', '2026-11-01', 1],
])('%s mode in %s runs from %s to %s', (mode, month, first, last, length) => {
  // This week is given as a Sunday, so week mode has to step back six days to Monday 2026-10-26.
  // Day mode gets no cursor and falls back to it.
  const days = calendarDays({ mode, month, week: '2026-11-01' });
  expect([days[0], days.at(-1), days.length]).toEqual([first, last, length]);
});

test('months carry over into other years', () =>
  expect([-1, 12, -25].map((offset) => shiftMonth('2026-01', offset))).toEqual(['2025-12', '2027-01', '2023-12']));

test('priority follows the date unless it was set by hand', () => {
  const today = '2026-03-07';
  // Both limits are inclusive: day 42 is still high and day 70 still medium. The override 'urgent'
  // is no known priority, so the date decides.
  expect([-1, 0, 42, 43, 70, 71].map((days) => showPriority(addDays(today, days), today, 'urgent')).join()).toBe(
    'done,high,high,medium,medium,low',
  );
  expect([showPriority('', today), showPriority(today, today, 'low')]).toEqual(['low', 'low']);
});

// Completion counts only for the event's own date, or when the occurrence has none.
test.each([
  [{ event: { status: 'cancelled' }, priorityOverride: 'done' }, 'Cancelled'],
  [{ event: { date: '2026-03-07', occurrence: { state: 'completed' } } }, 'Completed'],
  [
    { event: { date: '2026-03-07', occurrence: { state: 'completed', date: '2026-03-01' } }, priority: 'done' },
    'Date passed',
  ],
  [{ event: {}, priority: 'done', contentStage: 'settled' }, 'Settlement recorded'],
  [{ event: {}, priority: 'done', priorityOverride: 'done' }, 'Done priority'],
])('%j reads "%s"', (project, fact) => expect(priorityFact(project)).toBe(fact));
