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

test('the last few items stand on the first page, each once, and their show is named once', () => {
  const items = [bins, radio, carnival];
  const board = drawn({
    items,
    total: 4,
    hasMore: true,
    sections: { reply: [], due: [bins], next: [radio, sign] },
  });
  expect([...board.querySelectorAll<HTMLElement>('[data-work-key]')].map(({ dataset }) => dataset.workKey)).toEqual([
    'bins',
    'radio',
    'carnival',
    'sign',
  ]);
  expect(board.querySelector('.my-work-show')?.textContent?.match(/Tin Cathedral/g)).toHaveLength(1);
  expect(board.querySelector('[aria-label="Work pages"]')).toBeNull();
});

test('where more is left than the first page knows, the pages lead there', () => {
  const board = drawn({
    items: [bins, radio],
    total: 9,
    hasMore: true,
    sections: { reply: [], due: [], next: [sign] },
  });
  expect(board.querySelectorAll('[data-work-key]')).toHaveLength(2);
  expect(board.querySelector('[aria-label="Work pages"]')?.textContent).toContain('Next');
});

test('coming shows stand beside every page of the tasks, and the one to close out says so', () => {
  const board = drawn({
    items: [bins, radio],
    total: 24,
    page: 2,
    management: {
      canManage: true,
      canStart: false,
      toClose: ['#/work/closeout/show/Exit%20Sign', 'Close out Exit Sign'],
    },
    sections: { reply: [], due: [], next: [], shows: [carnival, sign] },
  });
  expect([...board.querySelectorAll('.my-work-groups h3')].map(({ textContent }) => textContent)).toEqual([
    'Tasks',
    'Shows you manage',
  ]);
  const closeout = board.querySelectorAll('[href^="#/work/closeout/"]');
  expect(closeout).toHaveLength(1);
  expect(closeout[0]?.closest<HTMLElement>('[data-work-key]')?.dataset.workKey).toBe('sign');
});

test('what comes next stays above the search while somebody types', () => {
  const before = viewOf({ items: [bins, radio], total: 2, sections: { reply: [], due: [radio], next: [] } });
  const view = viewOf({ q: 'bins', items: [bins], total: 1, sections: { reply: [], due: [], next: [bins] } });
  const board = built(workBoard({ view, session: {}, here: '#/work/home?q=bins' }, before));
  expect(board.querySelector('.my-work-top')?.textContent).toContain('Test the radio');
  expect([...board.querySelectorAll('[data-work-key]')]).toHaveLength(1);
});
