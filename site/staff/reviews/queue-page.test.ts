/*
 * Reads the table of a queue page as plain text, to hold that a row spells out what a decision
 * needs even when everything is ordinary. A base request with a few changed fields goes through
 * `cells`, which draws the whole page and returns the body cells in column order.
 */
import { expect, test } from 'vitest';
import { built } from '../../kit/markup.ts';
import type { ReviewQueue, ReviewRequest } from '../../records/review-records.ts';
import { queuePage } from './queue-page.ts';

const request: ReviewRequest = {
  key: 'access:wim',
  version: '1',
  queue: 'access',
  label: 'Band / artist',
  person: { name: 'Wim Oster', username: 'wim.o' },
  pageName: 'Attic Ferns',
  status: 'pending',
  requestedActions: ['organization.edit', 'organization.booking.view'],
  ready: { approve: true, issues: [] },
  received: '2026-12-28T12:00:00Z',
  ageSeconds: 7200,
  verification: 'Email confirmed',
};

const cells = (row: Partial<ReviewRequest>): (string | undefined)[] => {
  const filters = { q: '', status: 'pending', owner: 'all', verification: 'all', sort: 'oldest' };
  const items = [{ ...request, ...row }];
  const queue: ReviewQueue = { queue: 'access', notice: '', items, total: 1, page: 1, more: false, ...filters };
  const page = built(queuePage(queue, '#/admin/band-access'));
  // White space is collapsed because the line breaks of the markup would otherwise end up in the
  // expected texts.
  return [...page.querySelectorAll('tbody :is(th, td)')].map((cell) => cell.textContent?.replace(/\s+/g, ' ').trim());
};

test('a row says whatever a decision needs, also what is as usual', () => {
  // Noon UTC in December is 4:00 AM Pacific, eight hours behind, and 7200 seconds make 2h. Words
  // such as "artistEdit" run together because the elements touch without a space.
  expect(cells({})).toEqual([
    'Wim Oster @wim.o Attic Ferns pending',
    'Band / artistEdit page content, Booking / viewReady for approval',
    'Dec 28, 2026, 4:00 AM PT 2h waiting',
    'Email confirmed',
    'Not assigned',
    'Review request',
  ]);
});

test.each<[string, Partial<ReviewRequest>, string]>([
  ['an account', { queue: 'accounts' }, 'Ordinary community access'],
  ['a profile', { queue: 'profiles' }, 'This public profile type'],
  ['a place on a team', { requestedActions: [] }, 'Page membership; editing is separate'],
])('what is asked for with %s is said in words', (_, row, rights) => {
  // Index 1 is the "Request / rights" column.
  expect(cells(row)[1]).toContain(rights);
});
