/** The input field for each change of tasks. */
import { input } from '../../kit/forms/form-controls.ts';
import { searchableSelect } from '../../kit/forms/searchable-pickers.ts';
import { html, type Markup, nothing } from '../../kit/markup.ts';
import { hinted } from '../../kit/parts.ts';
import { mayTake } from '../../production/shared/work-task.ts';
import { type CrewPerson, personOptions } from '../shared/crew-people.ts';
import type { Editable } from './task-operations.ts';

/** An owner who is no longer a member stays in the list, so that saving does not take the task away from them. */
export const ownerChoices = (members: readonly CrewPerson[], items: readonly Editable[]): CrewPerson[] =>
  [...new Map([...items.flatMap(({ owner }) => owner ?? []), ...members].map((one) => [one.id, one])).values()].filter(
    (person: CrewPerson) => items.every(({ assignee, kind }) => assignee === person.id || mayTake(person, kind)),
  );

/** With a single task, the field starts with the task's present value. */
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
