/*
 * Checks liveCue and progressRows against one made-up night of five activities, some of which pass
 * midnight or lack times. Each case names what has been logged and an hour counted from midnight
 * on March 5, so 25 is 1 AM on March 6. The expected results follow the order of the plan.
 */
import { expect, test } from 'vitest';
import { newActivity } from '../../production/shared/run-of-show-rows.ts';
import { liveCue, type Night, progressRows } from './cues.ts';

/** Hours after midnight on March 5, in the scene's time zone. */
const at = (hours: number) => Date.parse('2027-03-05T00:00:00-08:00') + hours * 3_600_000;
const plan = [
  [20, null],
  [21, 22],
  [23.5, 24.5],
  [25, 26],
  [null, null],
] as const;

/**
 * `logged` fills both the timing rows and the progress list, since liveCue reads the first and
 * progressRows reads both. `more` is spread last, so its `access` replaces the default one whole.
 */
const nightOf = (logged: Record<number, 'running' | 'done'> = {}, more: Partial<Night> = {}): Night => {
  const startedAt = new Date(at(23.5)).toISOString();
  const rows = plan.map(([from, to], step) => ({
    step,
    startedAt,
    status: logged[step] ?? 'queued',
    planned: from && at(from),
    end: to && at(to),
  }));
  return {
    event: { date: '2027-03-05' },
    access: { canProgress: true },
    timing: { stamp: 0, rows },
    schedule: plan.map(([from]) => ({ ...newActivity, dayOffset: Number((from ?? 0) >= 24) })),
    scheduleProgress: Object.entries(logged).map(([step, status]) => ({ step: Number(step), status, startedAt })),
    ...more,
  };
};

// Running over: 25.25 − 23.5 is 1.75 hours, so 105 minutes. The next activity is still step 3,
// planned for 25, because the search starts from the running activity's planned time. At 23.4 the
// difference is negative and becomes 0.
test.each([
  ['before anything', {}, 19, ['Next up', 0, 1, undefined]],
  ['the later of two windows', {}, 21.5, ['Scheduled now', 1, 2, undefined]],
  ['a gap', { 0: 'done' }, 22, ['Next up', 2, 3, undefined]],
  ['started by a clock that is ahead', { 2: 'running' }, 23.4, ['Running now', 2, 3, 0]],
  ['running over', { 2: 'running' }, 25.25, ['Running now', 2, 3, 105]],
  ['only what has no time is left', { 0: 'done' }, 27, ['Run of show', undefined, undefined, undefined]],
] as const)('the live cue: %s', (_, logged, hours, expected) => {
  const { label, cue, after, elapsed } = liveCue(nightOf(logged), at(hours));
  expect([label, cue?.step, after?.step, elapsed]).toEqual(expected);
});

// One character for each activity: "r" can be started, "d" can be marked done, "-" has no button.
// A running activity can be finished on any later day, but it blocks the start of the others.
test.each([
  ['the day before', {}, {}, -1, '-----'],
  ['on the day, with or without a time', { 0: 'done' }, {}, 21, '-rrrr'],
  ['a set that runs past midnight', { 2: 'running' }, {}, 24.2, '--d--'],
  ['a set delayed past midnight', { 0: 'done', 1: 'done' }, {}, 24.2, '--rrr'],
  ['left running for days', { 2: 'running' }, {}, 80, '--d--'],
  ['without the right', {}, { access: {} }, 21, '-----'],
  ['in the copy', { 2: 'running' }, { offline: true }, 23.6, '-----'],
] as const)('what can be started or marked done: %s', (_, logged, more, hours, moves) => {
  const rows = progressRows(nightOf(logged, more), at(hours));
  expect(rows.map(({ move }) => move?.[0] ?? '-').join('')).toBe(moves);
});
