/*
 * Checks the state names on sample records: the fallback for unmapped statuses, the facts of
 * shows, work and operational records, the next step and the markup of deadlines. The first test
 * has to run before the others that report a server time, because the clock keeps that time and
 * nothing here resets it. Until a time is known, even a deadline in 2001 reads as due, not
 * overdue.
 */
import { expect, test, vi } from 'vitest';
import type { Markup } from '../../kit/markup.ts';
import { dayInZone, observeServerTime, serverNow } from '../../kit/time/scene-clock.ts';
import {
  agencyStates,
  deadlineMarkup,
  eventStates,
  nextTask,
  normalizeState,
  statusGroups,
  taskStates,
} from './state-vocabulary.ts';

/**
 * Strips the tags together with their attributes, so a match must come from the visible text and
 * not from a title or an aria-label.
 */
const wordsOf = (markup: Markup): string => markup.toString().replace(/<[^>]*>/g, '');

/**
 * This is 12:00 at seven hours behind UTC, the offset that the expected times below have in the
 * default zone.
 */
const noonInMay = '2026-05-08T19:00:00Z';

test('the clock is the server’s once it has answered, and stands still for a bad header', () => {
  expect(serverNow()).toBeNull();
  expect(wordsOf(deadlineMarkup('2001-01-01'))).toContain('Due · Jan 1, 2001');
  expect(agencyStates({ kind: 'cost', data: { status: 'committed', due: '2001-01-01' } })[0]?.state).toBe('agreed');
  // Only the performance clock is faked, and it moves on by five seconds. The unreadable header
  // and the missing one must leave the first answer in force, so the result is that answer plus
  // 5000 milliseconds.
  vi.useFakeTimers({ toFake: ['performance'] });
  observeServerTime(noonInMay);
  vi.advanceTimersByTime(5000);
  observeServerTime('soon');
  observeServerTime(null);
  expect(serverNow()).toBe(Date.parse(noonInMay) + 5000);
  vi.useRealTimers();
});

test('a calendar day is that of its zone', () => {
  // 05:30 UTC is 22:30 of the day before in the default zone, but 07:30 of the same day in Berlin.
  const lateEvening = Date.parse('2026-05-09T05:30:00Z');
  expect(dayInZone(lateEvening)).toBe('2026-05-08');
  expect(dayInZone(lateEvening, 'Europe/Berlin')).toBe('2026-05-09');
});

// A deliverable stored as "delivered" has been handed in for review, so it does not get the state
// of the same name. The last row is a name that plain objects inherit.
test.each([
  ['payment', 'estimate', 'terms_needed', 'Terms needed'],
  ['deliverable', 'delivered', 'submitted', 'Submitted for review'],
  ['booking', 'paused', 'unknown', 'Unmapped status · paused'],
  ['shift', undefined, 'unknown', 'Unmapped status'],
  ['shift', 'constructor', 'unknown', 'Unmapped status · constructor'],
])('a stored %s status %s reads as %s', (domain, raw, state, label) =>
  expect(normalizeState(domain, raw)).toEqual({ domain, raw: raw ?? null, state, label }),
);

const labels = (facts: { label: string }[]) => facts.map(({ label }) => label).join(' | ');

// The clock stands at May 8. A show of May 7 has passed unless it was postponed or cancelled, a
// completion on May 5 does not count for a show now set for May 9, and a show of May 8 itself has
// not passed.
test.each([
  [{ date: '2026-05-07' }, 'Draft | Date passed · completion unverified | Not recorded'],
  [
    { date: '2026-05-07', published: true, occurrence: { state: 'postponed' }, status: 'available' },
    'Published | Postponed | Available',
  ],
  [{ date: '2026-05-07', publication: 'private', status: 'cancelled' }, 'Private | Cancelled | Unavailable'],
  [
    { date: '2026-05-09', occurrence: { state: 'completed', date: '2026-05-05' }, status: 'unavailable' },
    'Draft | Scheduled | Tickets unavailable',
  ],
  [
    { date: '2026-05-08', previousDate: '2026-05-01', status: 'unavailable', statusNote: 'SOLD-OUT!' },
    'Draft | Rescheduled | Sold out',
  ],
])('a show %o', (show, expected) => expect(labels(eventStates(show, Date.parse(noonInMay)))).toBe(expected));

test('work says its delivery, its approval and its pay', () => {
  // "Approved" comes twice because the one status is read both as an assignment and as a
  // deliverable.
  const flyer = (data: object) => labels(taskStates({ kind: 'flyer', status: 'approved', data }));
  expect(flyer({ expectedPayout: 0 })).toBe('Approved | Approved | No payout agreed');
  expect(flyer({ approvedDeliveryId: 'd1' })).toBe('Approved | Approved | Approved version recorded | Terms needed');
  expect(flyer({ expectedPayout: 500 })).toContain('Payout agreed · payment not recorded here');
  expect(taskStates({ kind: 'promo', status: 'offered' })).toHaveLength(1);
});

/**
 * In the default zone, this instant is still the evening of May 1.
 */
const confirmed = { to: 'confirmed', at: '2026-05-02T02:05:09Z' };
test.each([
  ['shift', { status: 'confirmed', arrivedAt: noonInMay, expectedPayout: 0 }, 'Arrived | No payout agreed'],
  ['shift', { status: 'accepted' }, 'Accepted · waiting for Mara to confirm | Terms needed'],
  ['shift', { status: 'confirmed' }, 'Confirmed · time not recorded | Terms needed'],
  ['shift', { status: 'confirmed', stateHistory: [confirmed] }, 'Confirmed · May 1, 2026, 7:05:09 PM | Terms needed'],
  ['cost', { status: 'committed', due: '2026-05-08' }, 'Payment due · not recorded paid'],
  ['cost', { status: 'committed', due: '2026-05-09' }, 'Agreed · not recorded paid'],
  ['offer', { status: 'tentative' }, 'Candidate'],
])('a %s record %o', (kind, data, expected) => {
  // Sets the clock again for each row, so that the costs are judged on May 8: one due that day is
  // due, one due on May 9 is only agreed.
  observeServerTime(noonInMay);
  expect(labels(agencyStates({ kind, data }, { leadName: 'Mara' }))).toBe(expected);
});

test.each([
  [{ kind: 'coverage', status: 'accepted', reviewerName: 'Dev' }, 'Dev: Confirm accepted coverage'],
  [{ kind: 'promo', status: 'accepted', assignee: 'u1', owner: { name: 'Ines' } }, 'Ines: Continue assigned work'],
  [{ kind: 'promo', status: 'requested' }, 'show lead: Assign this work'],
  [{ kind: 'promo', status: 'complete', assignee: 'u1' }, ': View history'],
])('the next step of %o', (task, expected) => {
  const { owner, action } = nextTask(task);
  expect(`${owner}: ${action}`).toBe(expected);
});

/**
 * At noon, a deadline of that day still runs, while an instant one minute earlier is already
 * overdue.
 */
const dueDay = Date.parse(noonInMay);
test.each([
  ['2026-05-08', dueDay, 'Due · May 8, 2026'],
  ['2026-05-08', dueDay + 24 * 3600e3, 'Overdue · May 8, 2026'],
  ['2026-05-08T18:59:00Z', dueDay, 'Overdue · May 8, 2026'],
  ['', dueDay, 'No deadline recorded'],
])('a deadline %s', (value, clock, expected) =>
  expect(wordsOf(deadlineMarkup(value, undefined, clock))).toMatch(new RegExp(`^${expected}`)),
);

test('facts stand side by side', () =>
  expect(statusGroups([normalizeState('assignment', '<b>')]).toString()).toContain(
    'data-state="unknown" data-tone="quiet"><small>work</small> <strong>Unmapped status · &lt;b&gt;</strong>',
  ));
