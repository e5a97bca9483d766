import { expect, test } from 'vitest';
import { built } from '../../kit/markup.ts';
import type { ReviewQueue, ReviewRequest } from '../../records/review-records.ts';
import { queuePage } from './queue-page.ts';

const request = (name: string, label: string): ReviewRequest => ({
  key: name,
  version: '1',
  queue: 'profiles',
  label,
  person: { name, username: name },
  status: 'pending',
  requestedActions: [],
  ready: { approve: true, issues: [] },
  received: '2026-12-28T12:00:00Z',
  ageSeconds: 60,
  verification: 'Email confirmed',
});

const photographers = [request('anouk', 'Photographer profile'), request('ty', 'Photographer profile')];

const queue = (items: ReviewRequest[], more: Partial<ReviewQueue>): ReviewQueue => ({
  queue: 'profiles',
  notice: '',
  items,
  total: items.length,
  page: 1,
  more: false,
  q: '',
  status: 'pending',
  owner: 'all',
  verification: 'all',
  sort: 'oldest',
  ...more,
});

test.each([
  ['of the queue, if it has one page', photographers, {}, '2 matching photographer profiles · page 1 · all ready'],
  [
    'of the page, if there are others',
    photographers,
    { total: 21, more: true },
    '21 matching requests · page 1: photographer profiles, all ready',
  ],
  [
    'nowhere, if the rows differ',
    [...photographers, request('owl', 'Band profile')],
    {},
    '3 matching requests · page 1 · all ready',
  ],
])('what all rows have in common is said %s', (_, items, more, said) => {
  const page = built(queuePage(queue(items, more), '#/admin/profile-approvals', 'sol'));
  expect(page.querySelector('.review-bar > p')?.textContent).toBe(said);
});

const editing = ['organization.edit', 'organization.publish'];

test.each<[string, Partial<ReviewRequest>, string]>([
  ['all rights', { requestedActions: [...editing, 'organization.manage', 'organization.owner'] }, 'full control'],
  ['some', { requestedActions: [...editing, 'organization.booking.view'] }, 'edit, publish, booking / view'],
  ['a place on the team', {}, 'membership only'],
])('each row says that it asks for %s', (_, asked, rights) => {
  const row = { ...request('wim', 'Band / artist'), queue: 'access' as const, ...asked };
  const page = built(queuePage(queue([row, row], { queue: 'access' }), '#/admin/band-access', 'sol'));
  const shown = [...page.querySelectorAll('tbody small [aria-hidden]')].map(({ textContent }) => textContent);
  expect(shown).toEqual([rights, rights]);
});
