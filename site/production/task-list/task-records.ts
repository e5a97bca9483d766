/** Assignments as the rows of a table, or as cards in a lane for each kind. */
import { isFinishedTask } from '../../crew/shared/finished-tasks.ts';
import { nextTask, statusGroups, taskStates } from '../../crew/shared/state-vocabulary.ts';
import { path } from '../../kit/answers.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { board } from '../../kit/parts/board.ts';
import { button, dotted, section, stack, stamp, table, toned } from '../../kit/parts.ts';
import type { WorkTaskRow } from '../../records/task-records.ts';
import { kindNames, taskChip, workDate } from '../shared/task-words.ts';
import { taskDeadline } from '../workspace/task-deadline.ts';
import { searchText, sortedTasks, type WorkSort } from './task-order.ts';

export const taskAttributes = (task: WorkTaskRow): Markup => {
  const about = html`data-owner="${task.assignee}" data-show="${task.event.id}" data-date="${task.due}"`;
  return html`data-work-item data-id="${task.id}" data-kind="${task.kind}" data-status="${task.status}" ${about} data-search="${searchText(task)}"`;
};

const titleLink = ({ id, title, isNew }: WorkTaskRow): Markup =>
  html`<a href="${path`#/assignment/${id}`}">${title}</a> ${isNew && stamp('new', 'New')}`;

export const ownerName = ({ assigneePerson }: WorkTaskRow): string => assigneePerson?.name || 'Unassigned';

export const taskCard = (task: WorkTaskRow): Markup => {
  const { event } = task;
  const { action, owner } = nextTask(task);
  return html`<article class="board-card" ${taskAttributes(task)}>
    <h4>${titleLink(task)}</h4>
    <small>${event.title} · ${workDate(event.date)}</small>
    <small>${ownerName(task)}</small>
    <div class="cluster apart">${taskDeadline(task, task.due, event.timeZone)} ${statusGroups(taskStates(task), { stamped: true })}</div>
    <span class="sr-only">${dotted(action, owner)}</span>
  </article>`;
};

const lanes = (tasks: readonly WorkTaskRow[]): Markup =>
  board(
    Object.entries(kindNames).map(([kind, title]) => ({
      title,
      cards: tasks.filter((task) => task.kind === kind).map((task) => html`<li>${taskCard(task)}</li>`),
      empty: 'Nothing assigned yet.',
    })),
    { level: 3 },
  );

/** Most are of the general kind, which says nothing. */
const kindOf = ({ kind }: WorkTaskRow): Value => kind !== 'decision' && kindNames[kind];

interface LineLooks {
  /** The shows have a column of their own. */
  isMixed?: boolean;
  /** What is said beside a task's assignee. */
  about?: (task: WorkTaskRow) => Value;
}

const lines = (
  tasks: readonly WorkTaskRow[],
  label: string,
  { isMixed = false, about = kindOf }: LineLooks = {},
): Markup =>
  table({
    label,
    className: 'task-lines',
    rows: tasks,
    row: (task) => ({ attributes: taskAttributes(task) }),
    columns: [
      { label: 'Task', cell: titleLink },
      { label: 'Show', kind: 'text', sparse: true, cell: ({ event }) => isMixed && event.title },
      {
        label: 'Assignee',
        kind: 'text',
        cell: (task) => dotted(ownerName(task), about(task)),
      },
      {
        label: 'Due',
        kind: 'text',
        cell: ({ due, overdue }) => {
          const day = html`<time>${workDate(due)}</time>`;
          return overdue ? html`${toned('stopped', day)} <small>${toned('stopped', 'Overdue')}</small>` : day;
        },
      },
      { label: 'Progress', kind: 'stamp', cell: ({ status }) => taskChip(status) },
    ],
  });

/** Shows what was left out of the list that it stands in. */
const more = button('Show more', { small: true, attributes: html`data-work-task-more hidden` });

/** `id` tells groups of one title apart. */
const group = (id: string, title: string, tasks: readonly WorkTaskRow[], looks?: LineLooks): Markup =>
  section(title, [lines(tasks, `Assignment list / ${title}`, looks), more], {
    level: 3,
    count: tasks.length,
    className: 'task-show',
    attributes: html`data-task-group="${id}"`,
  });

/** Under their shows, the most urgent first, unless the order asked for runs across the shows. */
const rows = (tasks: readonly WorkTaskRow[], sort: WorkSort): Value => {
  const isOneShow = new Set(tasks.map(({ event }) => event.id)).size < 2;
  if (isOneShow) return [lines(tasks, 'Assignment list'), more];
  if (sort !== 'due' && sort !== 'show') return [lines(tasks, 'Assignment list', { isMixed: true }), more];
  // What is finished stands above nothing that is still to be done.
  const last = sort === 'due' ? tasks.filter(isFinishedTask) : [];
  const shows = Map.groupBy(
    tasks.filter((task) => !last.includes(task)),
    ({ event }) => event.id,
  );
  return [
    html`<div class="task-heads" aria-hidden="true"><span>Task</span><span>Assignee</span><span>Due</span><span>Progress</span></div>`,
    [...shows].map(([id, some]) => group(`show ${id}`, some[0]?.event.title ?? '', some)),
    last.length > 0 && group('finished', 'Finished', last, { about: ({ event }) => event.title }),
  ];
};

export interface ListLooks {
  mode: 'list' | 'board';
  sort: WorkSort;
}

export const taskRecords = (tasks: readonly WorkTaskRow[], { mode, sort }: ListLooks): Markup => {
  const sorted = sortedTasks(tasks, sort);
  return stack(mode === 'board' ? [lanes(sorted), more] : rows(sorted, sort));
};
