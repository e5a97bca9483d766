/** Sorting and filtering a list of assignments. */
import { isFinishedTask } from '../../crew/shared/finished-tasks.ts';
import { sceneDayOf } from '../../kit/time/scene-clock.ts';
import { sought } from '../../kit/words.ts';
import type { WorkTaskRow } from '../../records/task-records.ts';
import { taskStatusName } from '../shared/task-words.ts';
import { byText } from '../shared/text-order.ts';
import { awaitsReview } from '../shared/work-task.ts';

type Order = (one: WorkTaskRow, other: WorkTaskRow) => number;

const by = byText<WorkTaskRow>;

const dayDue = ({ due, event }: WorkTaskRow): string => sceneDayOf(due, event.timeZone);

/**
 * The day in the show's zone goes first, so 2027-01-01T01:00Z can sort under 2026-12-31; the raw
 * deadline then orders the hours within that day. A task without a deadline gives an empty text,
 * which sorts last in both directions.
 */
const dayAndHour = (task: WorkTaskRow): string => task.due && `${dayDue(task)} ${task.due}`;

export const byDue = by(dayAndHour);
const byTitle = by(({ title }) => title);

/**
 * `satisfies` checks the entries but keeps their exact keys, from which WorkSort takes its names.
 */
export const workSorts = {
  due: ['Due date · soonest', byDue],
  'due-last': ['Due date · latest', by(dayAndHour, -1)],
  show: ['Deliverable / show', by(({ event }) => event.title)],
  recent: ['Recently updated', by(({ updated }) => updated, -1)],
  owner: ['Assignee', by(({ assigneePerson }) => assigneePerson?.name)],
  status: ['Progress', by(({ status }) => taskStatusName(status))],
  title: ['Task name', byTitle],
} satisfies Record<string, [label: string, order: Order]>;

export type WorkSort = keyof typeof workSorts;

/**
 * Ties fall to the deadline, then to the title. `toSorted` returns a new array, so the caller's
 * list keeps its order.
 */
export const sortedTasks = (tasks: readonly WorkTaskRow[], sort: WorkSort): WorkTaskRow[] =>
  tasks.toSorted((one, other) => workSorts[sort][1](one, other) || byDue(one, other) || byTitle(one, other));

export type TaskFilters = Partial<Record<'q' | 'kind' | 'status' | 'owner' | 'show' | 'month', string>>;

/** A deadline with a time can pass before its day is over. */
const isLate = (task: WorkTaskRow, today: string): boolean =>
  task.overdue || (Boolean(task.due) && dayDue(task) < today);

/**
 * The groups overlap: a late task that is not finished is both 'open' and 'overdue'.
 */
export const progressFilters: Record<string, [label: string, holds: (task: WorkTaskRow, today: string) => boolean]> = {
  open: ['Open', (task) => !isFinishedTask(task)],
  review: ['Needs approval', (task) => awaitsReview(task) || task.status === 'approved'],
  overdue: ['Overdue', (task, today) => isLate(task, today) && !isFinishedTask(task)],
  done: ['Finished', isFinishedTask],
};

/**
 * `join` turns a missing name or username into empty text, so an unassigned task can still be
 * found by its title or show.
 */
export const searchText = ({ title, event, assigneePerson }: WorkTaskRow): string =>
  sought([title, event.title, assigneePerson?.name, assigneePerson?.username].join(' '));

/**
 * A task must pass every filter, and an absent or empty one lets it through. A status without an
 * entry in progressFilters filters nothing either, because the lookup falls back to true.
 */
export const matchesFilters = (task: WorkTaskRow, filters: TaskFilters, today: string): boolean => {
  const { q = '', kind, status = '', owner, show, month } = filters;
  return (
    (!kind || task.kind === kind) &&
    (!owner || (task.assignee || 'unassigned') === owner) &&
    (!show || task.event.id === show) &&
    (!month || dayDue(task).startsWith(month)) &&
    (progressFilters[status]?.[1](task, today) ?? true) &&
    searchText(task).includes(sought(q.trim()))
  );
};
