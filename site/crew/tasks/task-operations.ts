/** The changes that the desk can make to several tasks at once, and the field that each asks for. */
import { input } from '../../kit/forms/form-controls.ts';
import { searchableSelect } from '../../kit/forms/searchable-pickers.ts';
import { html, type Markup, nothing } from '../../kit/markup.ts';
import { hinted } from '../../kit/parts.ts';
import { mayTake } from '../../production/shared/work-task.ts';
import type { DeskOperation, DeskTaskRow } from '../../records/task-records.ts';
import { type CrewPerson, personOptions } from '../shared/crew-people.ts';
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

/** An owner who is no longer among the members stays choosable, so that saving does not take the task from them. */
export const ownerChoices = (members: readonly CrewPerson[], items: readonly Editable[]): CrewPerson[] =>
  [...new Map([...items.flatMap(({ owner }) => owner ?? []), ...members].map((one) => [one.id, one])).values()].filter(
    (person: CrewPerson) => items.every(({ assignee, kind }) => assignee === person.id || mayTake(person, kind)),
  );

/** With one task the field shows what that task has now. */
export const dialogValue = (operation: string, members: readonly CrewPerson[], items: readonly Editable[]): Markup => {
  const only = items.length === 1 ? items[0] : undefined;
  switch (operation) {
    case 'due':
      return hinted(input('value', 'Deadline', only?.due, 'date'), 'Leave empty to clear the deadline.');
    case 'relative':
      return hinted(
        input('value', 'Days from show date', only?.dueOffset, 'number', html`required min="-180" max="90" step="1"`),
        'Use a negative number for days before the show. 0 is show day.',
      );
    case 'reassign':
      return searchableSelect('value', 'Owner', personOptions(ownerChoices(members, items)), {
        value: only?.assignee ?? '',
        empty: 'Unassigned',
        placeholder: 'Name or @username',
      });
    case 'cancel':
      return input('value', 'Why cancel?', '', 'text', html`required maxlength="1000"`);
    default:
      return nothing;
  }
};
