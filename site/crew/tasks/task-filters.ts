/** Searching, filtering and sorting a list of tasks on the device. */
import type { PickerItem } from '../../kit/forms/choices.ts';
import { spaced } from '../../kit/markup.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { dayAfter } from '../../kit/time/show-days.ts';
import { sought } from '../../kit/words.ts';
import { byText, compare } from '../../production/shared/text-order.ts';
import { awaitsReview } from '../../production/shared/work-task.ts';
import type { DeskSavedView } from '../../records/desk-records.ts';
import type { DeskTaskRow } from '../../records/task-records.ts';
import { comingWeek } from '../shared/coming-week.ts';
import { isFinishedTask } from '../shared/finished-tasks.ts';

/**
 * Holds the filter values of a task list and turns them into rows. firstFilters() makes the
 * object, useView() and fitFilters() change it in place, and the function from taskFinder() reads
 * it. useView() copies saved values unchecked apart from the calendar month, so fitFilters() has
 * to follow it. An empty text means no limit.
 */
export const defaults = {
  q: '',
  kind: '',
  status: 'open',
  owner: '',
  show: '',
  month: '',
  range: '',
  mode: 'list',
  sort: 'due',
};

/**
 * `calendarMonth` is not among the defaults, so loops over them pass it by and it is handled
 * separately.
 */
export type DeskTaskFilters = typeof defaults & { calendarMonth: string; sortOpen?: boolean };

/**
 * The day is written like 2027-03-10, and its first seven characters give the month 2027-03.
 */
export const firstFilters = (day: string, viewer = ''): DeskTaskFilters => ({
  ...defaults,
  owner: viewer,
  calendarMonth: day.slice(0, 7),
});

const named = (labels: Record<string, string>): PickerItem[] => Object.entries(labels);

const types = named({
  '': 'All',
  decision: 'General',
  flyer: 'Artwork',
  promo: 'Promotion',
  coverage: 'Photo coverage',
});
const modes = named({ list: 'Table', board: 'Board', calendar: 'Calendar', timeline: 'Timeline' });
const statuses = named({ open: 'Open', review: 'Needs review', blocked: 'Blocked', done: 'History', '': 'All' });
const ranges = named({ '': 'Any time', week: `Next ${comingWeek.words}`, past: 'Overdue', none: 'No date' });

type Order = (one: DeskTaskRow, other: DeskTaskRow) => number;

const by = byText<DeskTaskRow>;

export const byDeadline = by(({ due }) => due);
const byTitle = by(({ title }) => title);

/**
 * Deadlines are compared as text, which works because year, month and day stand in that order. The
 * -1 turns the order round, yet tasks without a value still come last.
 */
const sorts: Record<string, [label: string, order: Order]> = {
  due: ['Due date · soonest', byDeadline],
  'due-last': ['Due date · latest', by(({ due }) => due, -1)],
  show: ['Deliverable / show', by(({ event }) => event.title)],
  owner: ['Assignee', by(({ owner }) => owner?.name)],
  status: ['Progress', by(({ status }) => spaced(status))],
  recent: ['Recently updated', by(({ updated }) => updated, -1)],
  title: ['Task name', byTitle],
};

export const sortLabel = ({ sort, owner }: DeskTaskFilters, viewer: string): string =>
  `${viewer && owner === viewer ? 'Assigned to me · ' : ''}${sorts[sort]?.[0]}`;

/** The choices of each filter for these tasks. With a single show, that filter is left out. */
export const choicesFor = (tasks: readonly DeskTaskRow[], viewer: string) => {
  // The map keeps one entry for each owner. The viewer is left out here because they are already
  // listed as "Me".
  const owners = new Map(tasks.flatMap(({ owner }) => (owner && owner.id !== viewer ? [[owner.id, owner.name]] : [])));
  // Shows are told apart by id, so two with the same title both stay, ordered by date.
  const shows = [...new Map(tasks.map(({ event }) => [event.id, event])).values()]
    .sort((one, other) => compare(one.title, other.title) || compare(one.date, other.date))
    .map(({ id, title, date }): PickerItem => [id, date ? `${title} · ${dayLabel(date)}` : title]);
  // `unassigned` is the word that taskFinder() puts in place of an empty assignee.
  const own = named({ '': 'Everyone', ...(viewer && { [viewer]: 'Me' }), unassigned: 'Unassigned' });
  return {
    kind: types,
    mode: modes,
    status: statuses,
    range: ranges,
    owner: [...own, ...owners],
    show: shows.length > 1 ? [...named({ '': 'All shows' }), ...shows] : [],
    sort: Object.entries(sorts).map(([key, [label]]): PickerItem => [key, label]),
  };
};

/**
 * Accepts 2027-05 but not 2027-5 or 2027-13.
 */
const isMonth = (text: string): boolean => /^\d{4}-(?:0[1-9]|1[0-2])$/.test(text);

/** A filter without a control would hide tasks with no way to undo it, so it is reset. */
export const fitFilters = (filters: DeskTaskFilters, tasks: readonly DeskTaskRow[], viewer: string): void => {
  const choices = choicesFor(tasks, viewer);
  // With a single show its list of choices is empty, so a value such as `another` falls back to
  // ''. A kind stays even if no task here has it, because those choices are fixed.
  for (const name of Object.keys(choices) as (keyof typeof choices)[])
    if (!choices[name].some(([value]) => value === filters[name])) filters[name] = defaults[name];
  // The month has no list of choices, so it is checked by its form instead.
  followMonth(filters);
};

/** The calendar shows the month of the filter. */
export const followMonth = (filters: DeskTaskFilters): void => {
  if (isMonth(filters.month)) filters.calendarMonth = filters.month;
  else filters.month = '';
};

/**
 * Goes through the known names and not the saved ones: an unknown saved field is ignored, and a
 * missing one returns to its default instead of keeping the present value. The calendar month
 * changes only if the saved one is valid.
 */
export const useView = (filters: DeskTaskFilters, fields: DeskSavedView['fields']): void => {
  for (const name of Object.keys(defaults) as (keyof typeof defaults)[])
    filters[name] = String(fields[name] ?? defaults[name]);
  if (isMonth(String(fields.calendarMonth))) filters.calendarMonth = String(fields.calendarMonth);
};

/**
 * These tests may overlap: a delivered task with a blocker is found under both review and blocked.
 * A status without a test here, such as '', lets all tasks through.
 */
const statusTests: Record<string, (task: DeskTaskRow) => boolean> = {
  open: (task) => !isFinishedTask(task),
  review: awaitsReview,
  done: isFinishedTask,
  blocked: ({ status, blockers }) => status === 'blocked' || blockers.length > 0,
};

/**
 * Returns a function that finds the matching tasks. Order and search texts are prepared once, so that typing is fast.
 */
export const taskFinder = (tasks: readonly DeskTaskRow[], today: string) => {
  const weekEnd = dayAfter(today, comingWeek.days);
  const rangeTests: typeof statusTests = {
    // Both ends count. A missing deadline becomes '', which sorts before today and so falls
    // outside.
    week: ({ due = '' }) => due >= today && due <= weekEnd,
    // A finished task is never overdue, however old its deadline.
    past: (task) => Boolean(task.due && task.due < today) && !isFinishedTask(task),
    none: ({ due }) => !due,
  };
  const entries = tasks.map((task) => ({
    task,
    words: sought([task.title, task.owner?.name, task.owner?.username, task.event.title].join(' ')),
  }));
  // The last order is kept between calls, so typing in the search only filters.
  let sortedBy = '';
  let sorted = entries;
  // A task must pass all the filters. The month is compared with the start of the deadline, so
  // 2027-02 finds 2027-02-09 and drops undated tasks. The range and status tests exclude only on a
  // plain false, so a name without a test excludes nothing.
  return ({ q, kind, status, owner, show, month, range, sort }: DeskTaskFilters): DeskTaskRow[] => {
    const text = sought(q.trim());
    const order = sorts[sort]?.[1] ?? byDeadline;
    // Sorts a copy, leaving `entries` as it was. Ties are settled by deadline and then by title.
    if (sort !== sortedBy)
      sorted = entries.toSorted(({ task: a }, { task: b }) => order(a, b) || byDeadline(a, b) || byTitle(a, b));
    sortedBy = sort;
    return sorted
      .filter(
        ({ task, words }) =>
          words.includes(text) &&
          (!show || task.event.id === show) &&
          (!kind || task.kind === kind) &&
          (!owner || (task.assignee || 'unassigned') === owner) &&
          (task.due ?? '').startsWith(month) &&
          rangeTests[range]?.(task) !== false &&
          statusTests[status]?.(task) !== false,
      )
      .map(({ task }) => task);
  };
};

/** Whether the viewer can submit it from the list, without opening it. */
export const maySubmit = ({ assignee, kind, status, blockers }: DeskTaskRow, viewer: string): boolean =>
  Boolean(viewer) &&
  assignee === viewer &&
  (kind === 'promo' || kind === 'decision') &&
  ['accepted', 'in_progress', 'revisions_requested'].includes(status) &&
  !blockers.length;

/**
 * The right to review is enough to open the edit dialog, which then narrows its choices.
 */
export const mayEdit = ({ canEdit, canReview }: Pick<DeskTaskRow, 'canEdit' | 'canReview'>): boolean =>
  canEdit || canReview;

/**
 * One selection serves both editing and submitting, so either right is enough; openSubmission()
 * picks out its own tasks again.
 */
export const selectable = (task: DeskTaskRow, viewer: string): boolean => mayEdit(task) || maySubmit(task, viewer);
