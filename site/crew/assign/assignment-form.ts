/** The form that assigns a task: its fields, how they depend on each other, and the request it sends. */
import { signupInviteButton } from '../../account/shared/signup-invite-button.ts';
import { area, checked, input, selectField } from '../../kit/forms/form-controls.ts';
import { mountCrewPickers, searchableSelect, setPickerOptions } from '../../kit/forms/searchable-pickers.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { button, dialogFrame, fold, formGrid, hinted, submitButton, wide } from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { bindPayoutEditors, payoutEditor } from '../../money/shared/expected-payout.ts';
import { hasPay, mayTake, payNeeded, taskKinds, workTools } from '../../production/shared/work-task.ts';
import type { AssignmentOptions, AssignmentShow, NewWorkTask } from '../../records/task-records.ts';
import { personOptions } from '../shared/crew-people.ts';

/**
 * Each kind in taskKinds needs a name here, because the list of work types looks up its labels by
 * these keys.
 */
const kindNames = { decision: 'General task', promo: 'Promotion', flyer: 'Flyer', coverage: 'Photo coverage' };

/**
 * Empty parts are dropped before joining, so a show without a venue reads as title and day, with
 * no separator left at the end.
 */
const showLabel = ({ title, date, venue }: AssignmentShow): string =>
  [title, dayLabel(date), venue].filter(Boolean).join(' · ');

/**
 * These texts serve twice: the pickers receive them when they are mounted, and isComplete sets
 * them as the message of an empty search field.
 */
const unchosen = { show: 'Select a show from the results.', assignee: 'Select a person from the results.' };

/**
 * With a preset, the show is a hidden input instead of a search field. The code that binds the
 * form therefore has to work with either one under the name show.
 */
export const assignmentForm = ({ shows }: AssignmentOptions, preset?: AssignmentShow, kind = 'decision'): Markup => {
  const details = formGrid([
    wide(
      area(
        'brief',
        'Instructions',
        '',
        html`rows="3" maxlength="12000" placeholder="What should be ready when this is done?"`,
      ),
    ),
    selectField(
      'kind',
      'Work type',
      taskKinds.map((key) => [key, kindNames[key]] as const),
      kind,
    ),
    selectField('workTool', 'Show tool', workTools),
    payoutEditor({}, false, { hidden: true }),
    input('channel', 'Channel / format', '', 'text', html`maxlength="100"`),
    hinted(
      input('days', 'Days from show date', '', 'number', html`min="-180" max="90" step="1"`),
      'Optional. Use a negative number for days before.',
    ),
    wide(checked('unassigned', 'Leave unassigned for now')),
  ]);
  const showChoices = shows.map((show) => [show.id, showLabel(show)] as const);
  return dialogFrame({
    title: 'Assign task',
    line: preset && showLabel(preset),
    form: true,
    // The browser cannot check the two search fields, and would report only a missing title.
    attributes: html`novalidate`,
    body: html`${preset ? html`<input type="hidden" name="show" value="${preset.id}">` : searchableSelect('show', 'Show', showChoices, { placeholder: 'Search by show or venue' })}
      ${input('title', 'Task title', '', 'text', html`required maxlength="180" placeholder="e.g. Confirm set times" autocomplete="off"`)}
      <div class="quick-assign-person">
        ${searchableSelect('assignee', 'Assign to', [], { placeholder: 'Name or @username' })}
        ${signupInviteButton('task', preset?.id, kind)}
      </div>
      ${hinted(input('due', 'Due date', '', 'date'), 'Optional')}
      ${fold('Add details', details)}
      <div data-duplicate hidden>${checked('confirmDuplicate', 'Create another task with this title')}</div>`,
    foot: [button('Cancel', { attributes: html`data-own-close` }), submitButton('Assign task')],
  });
};

/** `suggested` is the person to offer first for a show. */
export const bindAssignmentForm = (
  form: HTMLFormElement,
  { members }: AssignmentOptions,
  suggested: (show: string) => string,
) => {
  // The cast is not checked at run time, so a name that the form lacks gives null and fails at the
  // first use.
  const field = <Kind = HTMLInputElement>(name: string) => form.elements.namedItem(name) as Kind;
  const part = (hook: string) => form.querySelector(hook) as HTMLElement;
  // The named field holds the chosen id, while the reader types into a separate input of the same
  // picker. Messages and focus must go to that input. A hidden preset show has no picker, so
  // queryOf gives undefined for it.
  const pickerOf = (name: string) => field<HTMLElement>(name).closest<HTMLElement>('[data-crew-picker]');
  const queryOf = (name: string) => pickerOf(name)?.querySelector('input');
  const show = field('show');
  const title = field('title');
  const kind = field('kind');
  const unassigned = field('unassigned');
  const assignee = field<HTMLSelectElement>('assignee');
  const options = { maxResults: 12, showEmptyOption: false, noMatches: 'No matches. Try a different search.' };
  // The person picker lies inside the form as well. It gets its own text from this narrower call
  // before the call for the whole form, which carries the text for shows.
  mountCrewPickers(part('.quick-assign-person'), { ...options, unchosen: unchosen.assignee });
  mountCrewPickers(form, { ...options, unchosen: unchosen.show });

  // Rebuilds the list from the members who may take the current kind of work. Without an argument
  // the present choice is passed on to the new list. The invite button is updated in the same
  // step, so that it carries the show and kind the list was made for.
  const offerPeople = (chosen = assignee.value) => {
    const qualified = members.filter((person) => mayTake(person, kind.value));
    setPickerOptions(assignee, personOptions(qualified), chosen);
    Object.assign(part('[data-signup-invite]').dataset, { inviteShow: show.value, inviteRole: kind.value });
  };
  const offerDuplicate = (isOffered: boolean) => {
    part('[data-duplicate]').hidden = !isOffered;
    // A confirmation counts for one title and show only. Unticking the hidden box keeps it from
    // being sent along with the next title.
    if (!isOffered) field('confirmDuplicate').checked = false;
  };

  show.addEventListener('change', () => {
    offerDuplicate(false);
    if (!show.value) return;
    offerPeople(suggested(show.value));
    title.focus();
  });
  assignee.addEventListener('change', () => assignee.value && field('due').focus());
  kind.addEventListener('change', () => offerPeople());
  unassigned.addEventListener('change', () => {
    // A disabled field is left out of the form data, so assignmentOf falls back to an empty
    // assignee even if a person was chosen before.
    assignee.disabled = unassigned.checked;
    offerPeople();
    part('[type=submit]').textContent = unassigned.checked ? 'Save task' : 'Assign task';
  });
  title.addEventListener('input', () => {
    // A custom message keeps the field invalid until it is cleared, and isComplete only ever sets
    // this one. Without this line a corrected title would still be refused.
    title.setCustomValidity('');
    offerDuplicate(false);
  });

  bindPayoutEditors(form)();
  offerPeople(show.value && suggested(show.value));
  // With a preset show there is no search field, so typing starts at the title.
  (queryOf('show') ?? title).focus();

  return {
    offerDuplicate,
    /** Marks each missing field with a message. */
    isComplete(): boolean {
      const isAssigned = !unassigned.checked;
      if (!show.value) queryOf('show')?.setCustomValidity(unchosen.show);
      if (isAssigned && !assignee.value) queryOf('assignee')?.setCustomValidity(unchosen.assignee);
      if (!title.value.trim()) title.setCustomValidity('Add a task title.');
      const isTwice = field('due').value && field('days').value;
      // Setting an empty text clears the message from an earlier attempt. Both values are strings,
      // so 0 days together with a due date is refused too.
      field('days').setCustomValidity(isTwice ? 'Enter a due date or a number of days, not both.' : '');
      // The novalidate attribute only stops the browser's own check on submit. This call still
      // applies the limits of the inputs, such as -180 to 90 days, along with the messages set
      // above.
      if (!form.reportValidity()) return false;
      if (!isAssigned || !hasPay(kind.value) || field('payoutBasis').value) return true;
      // The pay fields are inside the fold, and a field in a closed fold cannot take the focus.
      part('details').toggleAttribute('open', true);
      field('payoutBasis').focus();
      part('.form-error').textContent = payNeeded;
      return false;
    },
  };
};

/** The show, and the task to create for it. */
export const assignmentOf = (data: FormData): { show: string; task: NewWorkTask } => {
  // Takes out what must not reach the task as it stands: the show goes into the address of the
  // request, days becomes a number, and unassigned is dropped because an empty assignee already
  // says it.
  const {
    show = '',
    days,
    unassigned,
    confirmDuplicate,
    ...fields
  } = Object.fromEntries(data) as Record<string, string>;
  // The text -3 becomes a dueOffset of -3, and 0 is kept because the text is not empty. With an
  // empty field, no dueOffset is added.
  const task = { assignee: '', ...fields, ...(days && { dueOffset: Number(days) }) } as NewWorkTask;
  // An unticked box is missing from the form data, which turns into false here.
  return { show, task: { ...task, confirmDuplicate: Boolean(confirmDuplicate) } };
};
