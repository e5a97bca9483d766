/** The changes that the desk can make to several tasks at once. */
import type { DeskOperation, DeskTaskRow } from '../../records/task-records.ts';
import { isFinishedTask } from '../shared/finished-tasks.ts';

export type Editable = Pick<
  DeskTaskRow,
  'id' | 'title' | 'revision' | 'kind' | 'status' | 'assignee' | 'due' | 'dueOffset' | 'canEdit' | 'canReview'
> &
  Partial<Pick<DeskTaskRow, 'owner' | 'versionedFlyer' | 'blockers'>>;

const isOpen = (task: Editable) => task.canEdit && !isFinishedTask(task);
const startable = ['requested', 'accepted', 'blocked', 'revisions_requested'];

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
    ({ canReview, kind, status, blockers }) =>
      canReview && kind !== 'flyer' && (status === 'review' || status === 'delivered') && !blockers?.length,
  ],
];

/** A commission has its own terms: the desk only calls it off or opens it again. */
const isForCommissions = (operation: string) => operation === 'cancel' || operation === 'reopen';

/** The tasks that an operation is for. */
export const takenBy = (operation: string, items: readonly Editable[]): Editable[] =>
  items.filter(({ versionedFlyer }) => !versionedFlyer || isForCommissions(operation));

/** Those that fit every one of the tasks that they are for. */
export const operationOptions = (items: readonly Editable[]): [DeskOperation, string][] =>
  operations.flatMap(([key, label, fits]) => {
    const taken = takenBy(key, items);
    return taken.length && taken.every(fits) ? [[key, label]] : [];
  });

/** Nothing can be done to some tasks that a reviewer sees: their work is not handed in yet. */
export const mayChange = (task: Editable): boolean => operationOptions([task]).length > 0;
