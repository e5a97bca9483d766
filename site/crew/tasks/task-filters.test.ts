/*
 * Runs the filters, saved views, edit choices and sort labels against a few small tasks and a
 * fixed day. The table cases start from the first filters, replace some of them and compare the
 * ids found, so they check both which tasks remain and in what order.
 */
import { expect, test } from 'vitest';
import type { DeskTaskRow } from '../../records/task-records.ts';
import { ownerChoices } from './operation-fields.ts';
import { firstFilters, fitFilters, sortLabel, taskFinder, useView } from './task-filters.ts';
import { operationOptions } from './task-operations.ts';

const today = '2027-03-10';
/**
 * The owner and the assignee are set together: sorting by owner reads the first, the owner filter
 * the second.
 */
const [ana, zoe] = ['Ana', 'Zoe'].map((name) => ({
  owner: { id: name, name, username: name.toLowerCase() },
  assignee: name,
}));

/**
 * Without changes this is an open, undated task that belongs to nobody and may be edited and
 * reviewed.
 */
const task = (id: string, more: Partial<DeskTaskRow> = {}) =>
  ({
    id,
    title: id,
    kind: 'decision',
    status: 'accepted',
    assignee: '',
    owner: null,
    due: '',
    blockers: [],
    event: { id: 'show', title: 'Exit Sign', date: today },
    canEdit: true,
    canReview: true,
    ...more,
  }) as DeskTaskRow;

/**
 * Deliberately unsorted. `edge` and `later` lie on either side of the end of the week. `late` and
 * `over` share a deadline, so their titles decide between them.
 */
const tasks = [
  task('undated', { blockers: [{ label: 'Flyer' }] }),
  task('later', { due: '2027-03-18', ...ana, updated: '2' }),
  task('edge', { due: '2027-03-17', status: 'complete', ...zoe, updated: '1' }),
  task('today', { due: today, status: 'delivered', ...ana }),
  task('late', { due: '2027-02-09', status: 'blocked' }),
  task('over', { due: '2027-02-09', status: 'declined' }),
];

// ` TER an` matches across the end of the title "later" and the start of the owner "Ana". Blocked
// finds `late` by its status and `undated` by its blocker. Undated tasks come last in both
// deadline orders.
test.each([
  [{}, 'late today later undated'],
  [{ status: '', range: 'week' }, 'today edge'],
  [{ status: '', range: 'past' }, 'late'],
  [{ status: 'blocked' }, 'late undated'],
  [{ status: 'review' }, 'today'],
  [{ owner: 'unassigned', month: '2027-02' }, 'late'],
  [{ q: ' TER an' }, 'later'],
  [{ sort: 'due-last' }, 'later today late undated'],
  [{ status: '', sort: 'owner' }, 'today later edge late over undated'],
  [{ status: '', sort: 'recent' }, 'later edge late over today undated'],
])('%o finds %s', (filters, found) => {
  const kept = taskFinder(tasks, today)({ ...firstFilters(today), ...filters });
  expect(kept.map(({ id }) => id).join(' ')).toBe(found);
});

test('a saved view keeps only the filters that this list has a control for', () => {
  const filters = firstFilters(today);
  // `constructor` is a name that plain objects inherit, so it must not pass as a sort.
  useView(filters, { show: 'another', owner: 'gone', sort: 'constructor', kind: 'flyer', month: '2027-05' });
  fitFilters(filters, tasks, '');
  expect(filters).toMatchObject({ show: '', owner: '', sort: 'due', kind: 'flyer', calendarMonth: '2027-05' });
});

test('the edit dialog offers what fits every task', () => {
  const offered = (...items: Partial<DeskTaskRow>[]) =>
    operationOptions(items.map((more) => task('', more))).map(([key]) => key);
  expect(offered({ canEdit: false, status: 'delivered' })).toEqual(['complete']);
  expect(offered({ canEdit: false, status: 'delivered', kind: 'flyer' })).toEqual([]);
  // The second task is complete, so only the deadline changes fit both.
  expect(offered({}, { status: 'complete' })).toEqual(['due', 'relative']);
  const members = [
    { id: 'artist', name: '', qualifies: ['flyer'] },
    { id: 'crew', name: '' },
  ];
  // Ana is no member but stays, because she holds the flyer task and may take the other. Zoe and
  // `crew` drop out, as neither may take the flyer.
  const items = [task('', { kind: 'flyer', ...ana }), task('', zoe)];
  expect(ownerChoices(members, items).map(({ id }) => id)).toEqual(['Ana', 'artist']);
});

test('the sort is named while its field is folded away', () => {
  expect(sortLabel({ ...firstFilters(today), owner: 'Ana', sort: 'title' }, 'Zoe')).toBe('Task name');
  expect(sortLabel(firstFilters(today, 'Zoe'), 'Zoe')).toBe('Assigned to me · Due date · soonest');
});
