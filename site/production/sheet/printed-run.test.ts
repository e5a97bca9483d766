/*
 * Checks the three printed cells of a row, joined with `|`, for current and older field names.
 */
import { expect, test } from 'vitest';
import { printedActivity } from './printed-run.ts';

// The first row has no `dayOffset`; its end counts as next day because `00:15` sorts before
// `23:30`.
test.each([
  [
    { time: '23:30', end: '00:15', kind: 'set', activity: 'Owl Tax' },
    '11:30 PM|Set time · Owl Tax|Next day · 12:15 AM',
  ],
  [
    { dayOffset: 1, time: '00:30', end: '01:00', kind: 'other', activity: 'Load-out' },
    'Next day · 12:30 AM|Load-out|Next day · 1:00 AM',
  ],
  [{ dayOffset: 0, time: '19:00', end: '', kind: 'doors', activity: 'Doors' }, '7:00 PM|Doors|'],
  [{ call: '17:00', out: '18:00', title: 'Crew call' }, '5:00 PM|Crew call|6:00 PM'],
  [{ kind: 'curfew' }, '—|Curfew|'],
])('%o prints as %s', (row, printed) => expect(printedActivity(row).join('|')).toBe(printed));
