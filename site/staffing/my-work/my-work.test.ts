/*
 * Draws the My Work board from hand-made views and checks what the resulting elements contain.
 * Small builders fill in a work item and a view with defaults, a test overrides the fields it is
 * about, and the board's markup is turned into elements that can be queried. The tests cover how
 * items are divided between the lead panel and the folds, and when the panel for the next call
 * appears.
 */
import { expect, test } from 'vitest';
import { built } from '../../kit/markup.ts';
import type { MyWorkItem, MyWorkView } from '../../records/my-work-records.ts';
import { workBoard } from './work-board.ts';

const item = (key: string, source: string, title: string, event: string): MyWorkItem => ({
  key,
  eventId: event,
  source,
  title,
  group: 'active',
  state: source === 'show' ? 'published' : 'accepted',
  roles: ['production'],
  event: { title: event, date: '2027-01-08', venue: 'The Tin Cathedral', timeZone: 'America/Los_Angeles' },
  contact: { name: 'Ines Kaplan' },
  href: `#/${key}`,
  action: 'Open',
});

const bins = item('bins', 'task', 'Place bins', 'Rust Carnival');
const radio = item('radio', 'task', 'Test the radio', 'Rust Carnival');
const carnival = item('carnival', 'show', 'Rust Carnival', 'Rust Carnival');
const sign = item('sign', 'show', 'Exit Sign', 'Exit Sign');

/**
 * The cast through `unknown` lets a test leave out required fields, so a board part that starts
 * reading another field finds undefined here without a type error.
 */
const viewOf = (view: Partial<MyWorkView>) =>
  ({
    actor: { id: '', name: 'Ines Kaplan' },
    filter: 'current',
    page: 1,
    roles: [],
    links: {},
    management: { canManage: true },
    opportunities: [],
    ...view,
  }) as unknown as MyWorkView;

const drawn = (view: Partial<MyWorkView>) => built(workBoard({ view: viewOf(view), session: {}, here: '#/work/home' }));

test('all that is coming stands beside the list, also when the list has it', () => {
  const sections = { reply: [], due: [bins, radio], next: [carnival, sign] };
  // `sign` is missing from the listed items but counted in the total, as if it stood on a later
  // page.
  const board = drawn({ items: [bins, radio, carnival], total: 4, sections });
  expect(board.querySelector('.my-work-priority')?.textContent).toContain('Place bins');
  const folded = (name: string) =>
    [...board.querySelectorAll('details')]
      .filter((fold) => fold.querySelector('summary')?.textContent?.includes(name))
      .flatMap((fold) => [...fold.querySelectorAll<HTMLElement>('[data-work-key]')])
      .map(({ dataset }) => dataset.workKey);
  expect(folded('More upcoming work')).toEqual(['carnival', 'sign']);
  // With no replies wanted, `bins` is the first due item and becomes the lead, which leaves
  // `radio` for this fold.
  expect(folded('Due soon, open work')).toEqual(['radio']);
});

test('the next call leads the page, until a role or a search narrows it', () => {
  const first = (view: Partial<MyWorkView>) =>
    drawn({ items: [bins], total: 1, sections: { reply: [], due: [], next: [] }, ...view }).querySelector(
      '.my-work-top > :first-child',
    )?.textContent;
  expect(first({})).toContain('No upcoming accepted calls.');
  // A search drops the call panel, so the first child is now the panel for upcoming work.
  expect(first({ q: 'bins' })).not.toContain('call');
});
