/** The changes that the desk can make to several tasks at once. */
import type { DeskOperation, DeskTaskRow } from '../../records/task-records.ts';
import { isFinishedTask } from '../shared/finished-tasks.ts';

/**
 * The fields that the tests below need, so a caller can pass less than a complete row. The owner
 * may be missing.
 */
export type Editable = Pick<
  DeskTaskRow,
  'id' | 'title' | 'revision' | 'kind' | 'status' | 'assignee' | 'due' | 'dueOffset' | 'canEdit' | 'canReview'
> &
  Partial<Pick<DeskTaskRow, 'owner'>>;

const isOpen = (task: Editable) => task.canEdit && !isFinishedTask(task);
/**
 * Work can start from these statuses. One that is still `offered` is not among them.
 */
const startable = ['requested', 'accepted', 'blocked', 'revisions_requested'];

/**
 * Options appear in this order, and one is offered if its test holds for the whole selection: a
 * single finished task removes `reassign` and `cancel` for the others too. With no tasks the tests
 * hold trivially and all seven are returned. `complete` asks for the right to review, not to edit.
 */
const operations: [DeskOperation, label: string, fits: (task: Editable) => boolean][] = [
  ['due', 'Set deadline', ({ canEdit }) => canEdit],
  ['relative', 'Deadline relative to show', ({ canEdit }) => canEdit],
  ['reassign', 'Change owner', isOpen],
  ['cancel', 'Cancel assignments', isOpen],
  ['start', 'Start work', ({ canEdit, status }) => canEdit && startable.includes(status)],
  ['reopen', 'Reopen assignments', (task) => task.canEdit && isFinishedTask(task)],
  [
    'complete',
    'Mark reviewed work complete',
    ({ canReview, kind, status }) => canReview && kind !== 'flyer' && (status === 'review' || status === 'delivered'),
  ],
];

/** The changes that are possible for all of these tasks. */
export const operationOptions = (items: readonly Editable[]): [DeskOperation, string][] =>
  operations.flatMap(([key, label, fits]) => (items.every(fits) ? [[key, label]] : []));
