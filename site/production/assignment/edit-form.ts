/** Editing an assignment, and assigning it to somebody else. */
import { personOptions } from '../../crew/shared/crew-people.ts';
import { type Api, path } from '../../kit/answers.ts';
import { area, input, type PickerItem, selectField } from '../../kit/forms/form-controls.ts';
import { searchableSelect, setPickerOptions } from '../../kit/forms/searchable-pickers.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { formGrid, hint, submitButton, wide } from '../../kit/parts.ts';
import { payoutEditor } from '../../money/shared/expected-payout.ts';
import type { ProductionView } from '../../records/production-records.ts';
import type { AssignablePerson } from '../../records/production-store-records.ts';
import type { WorkTask } from '../../records/task-records.ts';
import { dueDay, hasPay, mayTake, workTools } from '../shared/work-task.ts';
import { longest, workForm } from '../workspace/work-markup.ts';

/** The people that were last loaded. A redraw starts with them, or it would lose an unsaved choice. */
let known: { task: string; members: AssignablePerson[] } | undefined;

/**
 * Loaded people count only for the task they were loaded for. For another task the list starts
 * empty, leaving just the current assignee, if there is one.
 */
const choicesFor = ({ id, kind, assignee, assigneePerson }: WorkTask): PickerItem[] => {
  const members = known?.task === id ? known.members : [];
  // The current assignee stays in the list even when mayTake would refuse them, so an edit of
  // other fields does not lose them.
  const fitting = members.filter((one) => one.id === assignee || mayTake(one, kind));
  const isMissing = assignee && !fitting.some((one) => one.id === assignee);
  return personOptions(
    isMissing ? [assigneePerson ?? { id: assignee, name: 'Current assignee' }, ...fitting] : fitting,
  );
};

/**
 * The fold starts closed, and chooseOwner opens it through the id on its summary. The payout
 * editor appears only for kinds of work that have pay.
 */
export const editFold = (task: WorkTask): Markup => {
  const { id, kind, assignee, data } = task;
  const fields = formGrid([
    wide(input('title', 'Title', data.title, 'text', html`required maxlength="180"`)),
    area('brief', 'Brief', data.brief, longest(12_000)),
    wide(formGrid(input('due', 'Due date', dueDay(task), 'date'))),
    hasPay(kind) && payoutEditor(data),
    selectField('workTool', 'Show tool', workTools, data.workTool),
    input('channel', 'Channel / format', data.channel, 'text', longest(100)),
    wide([
      searchableSelect('assignee', 'Assign to', choicesFor(task), {
        value: assignee,
        empty: 'Unassigned',
        placeholder: 'Name or @username',
        attributes: html`data-work-people`,
      }),
      hint("Reassigning sends a new offer and removes the previous person's access to this assignment."),
    ]),
  ]);
  return html`<details class="fold boxed">
    <summary id="assignment-edit"><span class="record-title">Edit assignment / reassign</span></summary>
    <div class="fold-body">${workForm('task-edit', fields, submitButton('Save assignment'), { key: `${id} edit` })}</div>
  </details>`;
};

/** Loads the show's people after the page. If that fails, the picker keeps its choices. */
export const mountPeople = async (section: Element, task: WorkTask, api: Api, held?: ProductionView): Promise<void> => {
  const picker = section.querySelector<HTMLSelectElement>('[data-work-people]');
  // Without a picker nothing is requested, and a production already held saves the request. A
  // failed request gives undefined, which ends the function below.
  const production =
    picker && (held ?? (await api<ProductionView>(path`/workspace/shows/${task.event_id}`).catch(() => {})));
  // The page may have been redrawn during the wait, which leaves this picker detached.
  if (!production || !picker.isConnected) return;
  // Must be set before choicesFor is called below, since that reads the people from here.
  known = { task: task.id, members: production.members };
  // Read before the options are replaced, or an unsaved choice would be lost.
  const chosen = picker.value;
  setPickerOptions(picker, choicesFor(task), task.assignee, 'Unassigned');
  // With assignee "a" saved and "b" chosen, "b" is restored if the new options include it.
  // Otherwise the picker stays as setPickerOptions left it.
  if (chosen === task.assignee || ![...picker.options].some(({ value }) => value === chosen)) return;
  picker.value = chosen;
  // Setting the value from code fires no event of its own, so one is sent by hand.
  picker.dispatchEvent(new Event('crew-options'));
};

/**
 * The button must sit inside the same data-work-page element as the edit fold. The fold is opened
 * first, because a field inside closed details cannot take the focus.
 */
export const chooseOwner = (from: Element): void => {
  const summary = from.closest('[data-work-page]')?.querySelector('#assignment-edit') as HTMLElement;
  const edit = summary.parentElement as HTMLDetailsElement;
  edit.open = true;
  edit.querySelector<HTMLElement>('[data-crew-query]')?.focus();
};
