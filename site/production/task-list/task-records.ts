/** Assignments as the rows of a table, or as cards in a lane for each kind. */
import { nextTask, statusGroups, taskStates } from '../../crew/shared/state-vocabulary.ts';
import { path } from '../../kit/answers.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { board } from '../../kit/parts/board.ts';
import { dotted, stamp, table, toned } from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { WorkTaskRow } from '../../records/task-records.ts';
import { kindNames, taskChip, workDate } from '../shared/task-words.ts';
import { taskDeadline } from '../workspace/task-deadline.ts';
import { searchText, sortedTasks, type WorkSort } from './task-order.ts';

/**
 * Rows and cards carry the same attributes. `data-date` holds the deadline as stored, not the day
 * in the show's zone, and `data-search` holds the text that matchesFilters searches.
 */
export const taskAttributes = (task: WorkTaskRow): Markup => {
  const about = html`data-owner="${task.assignee}" data-show="${task.event.id}" data-date="${task.due}"`;
  return html`data-work-item data-id="${task.id}" data-kind="${task.kind}" data-status="${task.status}" ${about} data-search="${searchText(task)}"`;
};

const titleLink = ({ id, title, isNew }: WorkTaskRow): Markup =>
  html`<a href="${path`#/assignment/${id}`}">${title}</a> ${isNew && stamp('new', 'New')}`;

/**
 * `||` also covers an empty name. The person record decides here, not `assignee`, which the owner
 * filter compares.
 */
export const ownerName = ({ assigneePerson }: WorkTaskRow): string => assigneePerson?.name || 'Unassigned';

export const taskCard = (task: WorkTaskRow): Markup => {
  const { event } = task;
  // This `owner` is whoever nextTask names for the action; the assignee is printed separately by
  // ownerName.
  const { action, owner } = nextTask(task);
  return html`<article class="board-card" ${taskAttributes(task)}>
    ${statusGroups(taskStates(task), { stamped: true })}
    <h4>${titleLink(task)}</h4>
    <small>${event.title} · ${workDate(event.date)}</small>
    <div class="cluster">
      <span>${ownerName(task)}</span>
      ${taskDeadline(task, task.due, event.timeZone)}
      <span>${dotted(action, owner)}</span>
    </div>
  </article>`;
};

/**
 * The lanes follow the order of kindNames, and a kind without tasks still gets its lane. Filtering
 * keeps the order of the given list, so cards stay sorted within a lane. A task of a kind that
 * kindNames lacks gets no card.
 */
const lanes = (tasks: readonly WorkTaskRow[]): Markup =>
  board(
    Object.entries(kindNames).map(([kind, title]) => ({
      title,
      cards: tasks.filter((task) => task.kind === kind).map((task) => html`<li>${taskCard(task)}</li>`),
      empty: 'Nothing assigned yet.',
    })),
    { level: 3 },
  );

const rows = (tasks: readonly WorkTaskRow[]): Markup =>
  table({
    label: 'Assignment list',
    rows: tasks,
    row: (task) => ({ attributes: taskAttributes(task) }),
    columns: [
      { label: 'Task', cell: (task) => html`${titleLink(task)} <small>${kindNames[task.kind]}</small>` },
      { label: 'Show', kind: 'text', cell: ({ event }) => event.title },
      { label: 'Assignee', kind: 'text', cell: ownerName },
      {
        label: 'Due',
        kind: 'text',
        // The day is taken in the show's zone, as in the month filter. The word 'Overdue' depends
        // on the task's own flag; nothing is compared with today here.
        cell: ({ due, event, overdue }) =>
          html`<time>${dayLabel(due, { zone: event.timeZone, empty: 'No date' })}</time> ${overdue && html`<small>${toned('stopped', 'Overdue')}</small>`}`,
      },
      { label: 'Progress', kind: 'stamp', cell: ({ status }) => taskChip(status) },
    ],
  });

export interface ListOptions {
  mode: 'list' | 'board';
  sort: WorkSort;
}

/**
 * Sorting happens once, before the choice of layout, so both modes follow the same order.
 */
export const taskRecords = (tasks: readonly WorkTaskRow[], { mode, sort }: ListOptions): Markup =>
  (mode === 'board' ? lanes : rows)(sortedTasks(tasks, sort));
