/** Tasks as a table, a board, a month or a timeline. A long list is drawn as far as it is read. */
import { path } from '../../kit/answers.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { board, boardCard } from '../../kit/parts/board.ts';
import { daysOfMonth, monthGrid } from '../../kit/parts/month-grid.ts';
import {
  button,
  dotted,
  emptyLine,
  iconButton,
  linkButton,
  recordList,
  recordRow,
  sectionHead,
  table,
} from '../../kit/parts.ts';
import { empty } from '../../kit/small-markup.ts';
import { awaitsReview } from '../../production/shared/work-task.ts';
import type { DeskTaskRow } from '../../records/task-records.ts';
import { dateLabel, person } from '../shared/desk-markup.ts';
import { isFinishedTask } from '../shared/finished-tasks.ts';
import { deadlineMarkup, nextTask, statusGroups, taskStates } from '../shared/state-vocabulary.ts';
import { byDeadline, type DeskTaskFilters, isAsItOpens, selectable } from './task-filters.ts';
import { mayChange } from './task-operations.ts';

/** More than a tall window shows. */
export const firstRows = 24;

export interface Showing {
  filters: DeskTaskFilters;
  /** How many of a long run of tasks are drawn. */
  rows: number;
  viewer: string;
  today: string;
}

const titleOf = ({ href, title, isNew }: DeskTaskRow): Markup =>
  html`<a href="${href}">${title}</a>${isNew && html` <span class="task-new">New</span>`}`;

const factsOf = (task: DeskTaskRow): Markup => statusGroups(task.stateGroups ?? taskStates(task), { stamped: true });

const dueOf = (task: DeskTaskRow): Markup =>
  // Finished work is not overdue.
  deadlineMarkup(task.due, task.timeZone, isFinishedTask(task) ? null : undefined);

export const moreButton = button('Show more', { small: true, attributes: html`data-desk-more` });

/* ---- The table ---- */

const offsetLabel = (days: number): string =>
  days ? `${Math.abs(days)}d ${days < 0 ? 'before' : 'after'}` : 'Show day';

const inlineTrigger = ({ id, title }: DeskTaskRow, operation: string, what: string): Markup =>
  button('Edit', {
    kind: 'text',
    small: true,
    attributes: html`data-inline-task="${id}" data-inline-operation="${operation}" aria-label="Change ${what} for ${title}"`,
  });

/** A commission's owner and deadlines are terms of its own, which are changed at the flyer desk. */
const hasOwnFields = ({ canEdit, versionedFlyer }: DeskTaskRow): boolean => canEdit && !versionedFlyer;

const everyRow = 'Select visible assignments';

const selectAll = html`<label class="tick">
    <input type="checkbox" data-desk-select-all aria-label="${everyRow}"><span aria-hidden="true">${everyRow}</span>
  </label><span class="sr-only">Select</span>`;

/** Who acts next, unless the row names them as the owner. */
const nextPerson = (task: DeskTaskRow): string => {
  const { owner } = nextTask(task);
  return owner === task.owner?.name ? '' : owner;
};

/** The member's own list spans shows, and so names the show of each task. */
export const taskTable = (tasks: readonly DeskTaskRow[], viewer: string): Markup =>
  table<DeskTaskRow>({
    label: 'Assignments',
    className: 'task-table',
    rows: tasks,
    row: ({ id }) => ({ attributes: html`data-id="${id}"` }),
    columns: [
      {
        label: 'Select',
        head: selectAll,
        kind: 'tick',
        cell: (task) =>
          selectable(task, viewer) &&
          html`<label class="tick"><input type="checkbox" data-desk-select="${task.id}" aria-label="Select ${task.title}"></label>`,
      },
      {
        label: 'Assignment',
        cell: (task) => html`${titleOf(task)}
          <small class="task-next">${dotted(task.next, nextPerson(task), viewer && html`<i>${task.event.title}</i>`)}</small>
          ${task.blockers.length > 0 && html`<small class="desk-attention">${dotted(...task.blockers.map(({ label }) => label))}</small>`}`,
      },
      {
        label: 'Owner',
        kind: 'text',
        cell: (task) =>
          html`${person(task.owner)} ${hasOwnFields(task) && !isFinishedTask(task) && inlineTrigger(task, 'reassign', 'owner')}`,
      },
      {
        label: 'Due',
        head: 'Deadline',
        kind: 'text',
        cell: (task) => html`${dueOf(task)}
          ${hasOwnFields(task) && inlineTrigger(task, 'due', 'deadline')}
          ${Number.isInteger(task.dueOffset) && html`<small>${offsetLabel(task.dueOffset as number)}</small>`}`,
      },
      { label: 'Progress', kind: 'text', cell: (task) => factsOf(task) },
      {
        label: 'Edit',
        kind: 'actions',
        cell: (task) => [
          mayChange(task) &&
            button('Edit', { kind: 'text', small: true, attributes: html`data-desk-edit="${task.id}"` }),
          linkButton(path`#/work/task/${task.id}`, 'Details', { small: true }),
        ],
      },
    ],
  });

/* ---- Cards and rows ---- */

const nextOwner = (task: DeskTaskRow): string => nextTask(task).owner || task.owner?.name || 'Unassigned';

const nextStep = ({ next }: DeskTaskRow): Markup => html`<span class="sr-only">${next}</span>`;

/** Among the cards of one day, its date is not said again. */
const card = (task: DeskTaskRow, isDated: boolean): Markup =>
  boardCard({
    title: titleOf(task),
    line: nextOwner(task),
    foot: [isDated && dueOf(task), factsOf(task), nextStep(task)],
    attributes: html`data-id="${task.id}"`,
  });

const dayCards = (tasks: readonly DeskTaskRow[]): Value =>
  tasks.length > 0 && html`<ul class="task-cards">${tasks.map((task) => card(task, false))}</ul>`;

/** Tasks under the day that they share. */
const dayRows = (tasks: readonly DeskTaskRow[]): Markup =>
  recordList(
    tasks.map((task) =>
      recordRow({
        title: titleOf(task),
        line: html`${nextOwner(task)}${nextStep(task)}`,
        stamp: factsOf(task),
        attributes: html`data-id="${task.id}"`,
      }),
    ),
    { className: 'titled-rows' },
  );

const laneOf = (task: DeskTaskRow): string => {
  if (isFinishedTask(task)) return 'History';
  if (awaitsReview(task)) return 'Review';
  return ['requested', 'offered', 'accepted'].includes(task.status) ? 'To do' : 'In progress';
};

const laneTones = { 'To do': 'quiet', 'In progress': 'waiting', Review: 'attention', History: 'good' } as const;

const taskBoard = (tasks: readonly DeskTaskRow[], { rows }: Showing): Markup => {
  const lanes = Object.entries(laneTones).map(([title, tone]) => {
    const all = tasks.filter((task) => laneOf(task) === title);
    return {
      title,
      tone,
      count: all.length,
      cards: all.slice(0, rows).map((task) => card(task, true)),
      empty: 'No work here.',
    };
  });
  return html`${board(lanes, { level: 3 })}${lanes.some(({ count }) => count > rows) && moreButton}`;
};

const taskTimeline = (tasks: readonly DeskTaskRow[], { rows, today }: Showing): Markup => {
  const drawn = tasks.toSorted(byDeadline).slice(0, rows);
  const days = [...new Set(drawn.map(({ due }) => due))].map(
    (day) => html`<li ${day === today && html`aria-current="date"`}>
      <h3>${dateLabel(day, 'Friday, March 5')}</h3>
      ${dayRows(drawn.filter(({ due }) => due === day))}
    </li>`,
  );
  return html`<ol class="task-timeline">${days}</ol>${tasks.length > rows && moreButton}`;
};

const taskCalendar = (tasks: readonly DeskTaskRow[], { filters: { calendarMonth }, rows, today }: Showing): Markup => {
  const name = dateLabel(`${calendarMonth}-01`, 'March 2027');
  const days = daysOfMonth(calendarMonth).map((date) => ({ date, due: tasks.filter(({ due }) => due === date) }));
  const undated = tasks.filter(({ due }) => !due);
  const grid = days.map(({ date, due }) => ({
    date,
    items: dayCards(due.slice(0, rows)),
    className: due.length ? '' : 'desk-no-day-work',
  }));
  return html`<div class="task-month cluster" tabindex="-1">
      ${iconButton('‹', 'Previous month', { attributes: html`data-desk-month="-1"` })}
      <strong aria-live="polite">${name}</strong>
      ${iconButton('›', 'Next month', { attributes: html`data-desk-month="1"` })}
    </div>
    ${monthGrid(grid, { label: name, today, listUpTo: 820 })}
    ${days.every(({ due }) => !due.length) && emptyLine('No assignments due this month.')}
    ${undated.length > 0 && [sectionHead('Without a deadline', { level: 3 }), dayRows(undated.slice(0, rows))]}
    ${[undated, ...days.map(({ due }) => due)].some(({ length }) => length > rows) && moreButton}
    ${button(html`Next month <span aria-hidden="true">→</span>`, { attributes: html`data-desk-month="1" data-desk-calendar-footer` })}`;
};

export const taskResults = (tasks: readonly DeskTaskRow[], showing: Showing): Markup => {
  const { filters, rows, viewer } = showing;
  if (filters.mode === 'calendar') return taskCalendar(tasks, showing);
  if (!tasks.length && viewer && isAsItOpens(filters, viewer))
    return empty(
      'No open assignments',
      'What a show lead assigns to u appears here.',
      linkButton('#/work/opportunities', 'Find open opportunities'),
    );
  if (!tasks.length)
    return emptyLine('No tasks match this view. Use Sort & filter to change the selected scope or clear a filter.');
  if (filters.mode === 'board') return taskBoard(tasks, showing);
  if (filters.mode === 'timeline') return taskTimeline(tasks, showing);
  return html`${taskTable(tasks.slice(0, rows), viewer)}${tasks.length > rows && moreButton}`;
};
