/*
 * Checks the order and the filters of the task list, and the order of the attention items, against
 * one shared set of seven small tasks. Titles there are single letters, so a whole result reads as
 * one string such as 'dbfceag'. The test for deadlines with an hour builds its own tasks, because
 * it needs instants close to the end of a day.
 */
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

// Under 'owner', Ann's d and g tie, and d leads because it has a deadline. The unassigned b, f, e
// and a follow by deadline.
test.each([
  ['due', 'dbfceag'],
  ['due-last', 'ecfbdag'],
  ['owner', 'dgcbfea'],
] as const)('sorted by %s, what has no value comes last', (sort, order) => {
  expect(titles(sortedTasks(tasks, sort))).toBe(order);
});

// d is due before 2027-03-10 too, but it is complete, so 'overdue' leaves only b.
test.each([
  [{ status: 'overdue' }, 'b'],
  [{ status: 'review' }, 'cg'],
  [{ owner: 'unassigned', month: '2027-03' }, 'bf'],
  [{ q: ' ANN.K ', status: 'open' }, 'g'],
])('filtered by %o', (filters, left) => {
  expect(titles(tasks.filter((one) => matchesFilters(one, filters, '2027-03-10')))).toBe(left);
});

test('a deadline with an hour belongs to its day in the zone of the show, and is overdue once the hour is over', () => {
  const evening = task('evening', '2027-01-01T01:00:00.000Z', 'requested', '');
  const noon = task('noon', '2026-12-31T20:00:00.000Z', 'requested', '', 'low', true);
  const [day, next] = ['2026-12-31', '2027-01-01'].map((due) => task(due, due, 'requested', ''));
  const listed = [next, evening, noon, day] as WorkTaskRow[];
  const left = (filters: object, today: string) => listed.filter((one) => matchesFilters(one, filters, today));
  // The raw text of evening, 2027-01-01T01:00, would sort after next. The show's day in front of
  // it, 2026-12-31, puts it before.
  expect(sortedTasks(listed, 'due')).toEqual([day, noon, evening, next]);
  expect(left({ month: '2026-12' }, '2026-12-31')).toEqual([evening, noon, day]);
  // Noon is late by its flag alone, as its day is still today.
  expect(left({ status: 'overdue' }, '2026-12-31')).toEqual([noon]);
  expect(left({ status: 'overdue' }, '2027-01-01')).toEqual([evening, noon, day]);
});

test('attention goes by reason, then by the show’s priority, then by deadline', () => {
  const projects = ['high', 'low'].map((id) => ({ event: { id }, priority: id })) as WorkspaceView['projects'];
  expect(titles(attentionItems({ tasks, projects }))).toBe('bgefa');
});
