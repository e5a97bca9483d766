import { expect, test } from 'vitest';
import type { WorkTaskRow } from '../../records/task-records.ts';
import type { WorkspaceView } from '../../records/work-page-records.ts';
import { attentionItems } from '../board/attention.ts';
import { matchesFilters, sortedTasks } from './task-order.ts';

const task = (title: string, due: string, status: string, owner: string, show = 'low', overdue = false) =>
  ({
    title,
    due,
    status,
    overdue,
    assignee: owner,
    eventId: show,
    event: { id: show, title: show },
    ...(owner && { assigneePerson: { name: owner, username: `${owner}.k` } }),
  }) as WorkTaskRow;

const tasks = [
  task('a', '', 'requested', ''),
  task('b', '2027-03-01', 'blocked', '', 'low', true),
  task('c', '2027-04-01', 'approved', 'Zoe'),
  task('d', '2027-02-01', 'complete', 'Ann'),
  task('e', '2027-05-01', 'requested', '', 'high'),
  task('f', '2027-03-20', 'requested', '', 'elsewhere'),
  task('g', '', 'delivered', 'Ann'),
];
const titles = (list: { title: string }[]) => list.map(({ title }) => title).join('');

test.each([
  ['due', 'dbfceag'],
  ['due-last', 'ecfbdag'],
  ['owner', 'dgcbfea'],
] as const)('sorted by %s, what has no value comes last', (sort, order) => {
  expect(titles(sortedTasks(tasks, sort))).toBe(order);
});

test.each([
  [{ status: 'overdue' }, 'b'],
  [{ status: 'review' }, 'cg'],
  [{ owner: 'unassigned', month: '2027-03' }, 'bf'],
  [{ q: ' ANN.K ', status: 'open' }, 'g'],
])('filtered by %o', (filters, left) => {
  expect(titles(tasks.filter((one) => matchesFilters(one, filters, '2027-03-10')))).toBe(left);
});

test('attention goes by reason, then by the show’s priority, then by deadline', () => {
  const projects = ['high', 'low'].map((id) => ({ event: { id }, priority: id })) as WorkspaceView['projects'];
  expect(titles(attentionItems({ tasks, projects }))).toBe('bgefa');
});
