/** Tasks as a table, a board, a month or a timeline. */
import { path } from '../../kit/answers.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { board, boardCard } from '../../kit/parts/board.ts';
import { daysOfMonth, monthGrid } from '../../kit/parts/month-grid.ts';
import { button, dotted, emptyLine, iconButton, linkButton, sectionHead, table } from '../../kit/parts.ts';
import { awaitsReview } from '../../production/shared/work-task.ts';
import type { DeskTaskRow } from '../../records/task-records.ts';
import { dateLabel, person } from '../shared/desk-markup.ts';
import { isFinishedTask } from '../shared/finished-tasks.ts';
import { deadlineMarkup, nextTask, statusGroups, taskStates } from '../shared/state-vocabulary.ts';
import { byDeadline, type DeskTaskFilters, mayEdit, selectable } from './task-filters.ts';

/**
 * The tasks arrive already filtered. Of the filters, just `mode` and `calendarMonth` are read
 * here.
 */
export interface Showing {
  filters: DeskTaskFilters;
  viewer: string;
  today: string;
}

const titleOf = ({ href, title, isNew }: DeskTaskRow): Markup =>
  html`<a href="${href}">${title}</a>${isNew && html` <span class="task-new">New</span>`}`;

/**
 * Groups that come with the task win; otherwise they are worked out from its state.
 */
const factsOf = (task: DeskTaskRow): Markup => statusGroups(task.stateGroups ?? taskStates(task));

/* ---- The table ---- */

const offsetLabel = (days: number): string =>
  days ? `${Math.abs(days)}d ${days < 0 ? 'before' : 'after'}` : 'Show day';

/**
 * The task's id makes the press open the inline form. The operation lets a new drawing find this
 * button again and put a form that is still open beside it.
 */
const inlineTrigger = ({ id, title }: DeskTaskRow, operation: string, what: string): Markup =>
  button('Edit', {
    kind: 'text',
    small: true,
    attributes: html`data-inline-task="${id}" data-inline-operation="${operation}" aria-label="Change ${what} for ${title}"`,
  });

const everyRow = 'Select visible assignments';

/**
 * The visible words are hidden from screen readers, because the checkbox already has them as its
 * label and they would be read twice.
 */
const selectAll = html`<label class="tick">
    <input type="checkbox" data-desk-select-all aria-label="${everyRow}"><span aria-hidden="true">${everyRow}</span>
  </label><span class="sr-only">Select</span>`;

/**
 * Also builds single missing rows for `keptTable`, so a row must depend on its own task and the
 * viewer, not on its neighbours. A `dueOffset` of -3 reads "3d before", 2 reads "2d after" and 0
 * reads "Show day".
 */
export const taskTable = (tasks: readonly DeskTaskRow[], viewer: string): Markup =>
  table<DeskTaskRow>({
    label: 'Assignments',
    className: 'task-table',
    rows: tasks,
    // `keptTable` files the row under this id. Without it the rows would overwrite one another in
    // its map.
    row: ({ id }) => ({ attributes: html`data-id="${id}"` }),
    columns: [
      {
        label: 'Select',
        head: selectAll,
        kind: 'tick',
        // A task that cannot be selected gets an empty cell. The selection looks for these
        // checkboxes to learn whether a visible row can be ticked.
        cell: (task) =>
          selectable(task, viewer) &&
          html`<label class="tick"><input type="checkbox" data-desk-select="${task.id}" aria-label="Select ${task.title}"></label>`,
      },
      {
        label: 'Assignment',
        cell: (task) => html`${titleOf(task)}
          <small>${dotted(task.next, nextTask(task).owner)}</small>
          ${task.blockers.length > 0 && html`<small class="desk-attention">${dotted(...task.blockers.map(({ label }) => label))}</small>`}`,
      },
      {
        label: 'Owner',
        kind: 'text',
        // The button needs the same conditions as the `reassign` operation: the right to edit and
        // a task that is not finished.
        cell: (task) =>
          html`${person(task.owner)} ${task.canEdit && !isFinishedTask(task) && inlineTrigger(task, 'reassign', 'owner')}`,
      },
      {
        label: 'Due',
        head: 'Deadline',
        kind: 'text',
        // A finished task is never overdue.
        cell: (task) => html`${deadlineMarkup(task.due, task.timeZone, isFinishedTask(task) ? null : undefined)}
          ${task.canEdit && inlineTrigger(task, 'due', 'deadline')}
          ${Number.isInteger(task.dueOffset) && html`<small>${offsetLabel(task.dueOffset as number)}</small>`}`,
      },
      { label: 'Progress', kind: 'text', cell: factsOf },
      {
        label: 'Edit',
        kind: 'actions',
        // Details stays for tasks that may not be edited.
        cell: (task) => [
          mayEdit(task) && button('Edit', { small: true, attributes: html`data-desk-edit="${task.id}"` }),
          linkButton(path`#/work/task/${task.id}`, 'Details', { small: true }),
        ],
      },
    ],
  });

/* ---- Cards ---- */

const card = (task: DeskTaskRow): Markup =>
  boardCard({
    title: titleOf(task),
    line: [nextTask(task).owner || task.owner?.name || 'Unassigned', task.next],
    foot: factsOf(task),
    attributes: html`data-id="${task.id}"`,
  });

/**
 * Gives false for no tasks, so that a day without work gets no empty list.
 */
const cards = (tasks: readonly DeskTaskRow[]): Value =>
  tasks.length > 0 && html`<ul class="task-cards">${tasks.map(card)}</ul>`;

/**
 * The order decides: a finished task goes to History before its status is looked at, and one that
 * awaits review comes next. Of the rest, `offered` is "To do", while a status outside the three,
 * such as `blocked`, is "In progress".
 */
const laneOf = (task: DeskTaskRow): string => {
  if (isFinishedTask(task)) return 'History';
  if (awaitsReview(task)) return 'Review';
  return ['requested', 'offered', 'accepted'].includes(task.status) ? 'To do' : 'In progress';
};

/**
 * The order of the keys is the order of the columns, and the keys are the names that `laneOf`
 * returns. A name that differs between the two would drop its tasks from the board.
 */
const laneTones = { 'To do': 'quiet', 'In progress': 'waiting', Review: 'attention', History: 'good' } as const;

const taskBoard = (tasks: readonly DeskTaskRow[]): Markup =>
  board(
    Object.entries(laneTones).map(([title, tone]) => ({
      title,
      tone,
      cards: tasks.filter((task) => laneOf(task) === title).map(card),
      empty: 'No work here.',
    })),
    { level: 3 },
  );

const taskTimeline = (tasks: readonly DeskTaskRow[], today: string): Markup => {
  // Sorting comes first because the groups keep the order in which their days first appear.
  const days = Map.groupBy(tasks.toSorted(byDeadline), ({ due }) => due);
  return html`<ol class="task-timeline">${[...days].map(
    ([day, due]) => html`<li ${day === today && html`aria-current="date"`}>
      <h3>${dateLabel(day, 'Friday, March 5')}</h3>
      ${cards(due)}
    </li>`,
  )}</ol>`;
};

/**
 * Takes the month as 2027-03; its first day, 2027-03-01, gives the name in the heading.
 */
const taskCalendar = (tasks: readonly DeskTaskRow[], month: string, today: string): Markup => {
  const name = dateLabel(`${month}-01`, 'March 2027');
  // Days without work stay in the array, with an empty list, because the grid needs the complete
  // month.
  const days = daysOfMonth(month).map((date) => ({ date, due: tasks.filter(({ due }) => due === date) }));
  // These fit no day of the grid and are listed below it, whichever month is shown.
  const undated = tasks.filter(({ due }) => !due);
  const grid = days.map(({ date, due }) => ({
    date,
    items: cards(due),
    className: due.length ? '' : 'desk-no-day-work',
  }));
  // The negative tabindex lets code focus the heading without adding a stop for the Tab key. A
  // press on the button below the grid moves the focus here.
  return html`<div class="task-month cluster" tabindex="-1">
      ${iconButton('‹', 'Previous month', { attributes: html`data-desk-month="-1"` })}
      <strong aria-live="polite">${name}</strong>
      ${iconButton('›', 'Next month', { attributes: html`data-desk-month="1"` })}
    </div>
    ${monthGrid(grid, { label: name, today, listUpTo: 820 })}
    ${days.every(({ due }) => !due.length) && emptyLine('No assignments due this month.')}
    ${undated.length > 0 && [sectionHead('Without a deadline', { level: 3 }), cards(undated)]}
    ${button(html`Next month <span aria-hidden="true">→</span>`, { attributes: html`data-desk-month="1" data-desk-calendar-footer` })}`;
};

export const taskResults = (tasks: readonly DeskTaskRow[], { filters, viewer, today }: Showing): Markup => {
  // Comes before the test for an empty list: the calendar must keep its month buttons when nothing
  // matches, and tasks without a deadline have their own place in it.
  if (filters.mode === 'calendar') return taskCalendar(tasks, filters.calendarMonth, today);
  if (!tasks.length)
    return emptyLine('No tasks match this view. Use Sort & filter to change the selected scope or clear a filter.');
  if (filters.mode === 'board') return taskBoard(tasks);
  if (filters.mode === 'timeline') return taskTimeline(tasks, today);
  // The table also serves a mode that none of the lines above names.
  return taskTable(tasks, viewer);
};
