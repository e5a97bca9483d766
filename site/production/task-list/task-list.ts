/**
 * The list of assignments at the bottom of the work board and of a production. It filters on the page, without the
 * server.
 */
import { assignTaskButton } from '../../crew/shared/assign-task-button.ts';
import { input, longChoice, type PickerItem, selectField } from '../../kit/forms/form-controls.ts';
import { fill, html, type Markup } from '../../kit/markup.ts';
import { updateInPlace } from '../../kit/page/page-position.ts';
import { button, cluster, emptyLine, fold, formGrid, hint, section, segmented } from '../../kit/parts.ts';
import { localToday } from '../../kit/time/scene-clock.ts';
import type { WorkTaskRow } from '../../records/task-records.ts';
import { kindNames, workDate } from '../shared/task-words.ts';
import { matchesFilters, progressFilters, type TaskFilters, type WorkSort, workSorts } from './task-order.ts';
import { type ListOptions, ownerName, taskRecords } from './task-records.ts';
import './task-list.css';

interface TaskList {
  member: string;
  /** "board", or the id of a show. */
  scope: string;
  title: string;
  /** Starts with the member's own assignments. */
  mine?: boolean;
  canAssign?: boolean | undefined;
  today?: string;
}

type Memory = ListOptions & { filters: TaskFilters };

/** The filters of each list and member, kept until the site is reloaded. */
const memories = new Map<string, Memory>();

/**
 * Returns the remembered object itself, so what `filter` and `show` change in it is still there
 * when the list is drawn again. `mine` counts only the first time: once a member has cleared the
 * owner filter, a later drawing does not set it back.
 */
const memoryOf = ({ member, scope, mine }: TaskList): Memory => {
  const key = `${member} ${scope}`;
  const memory = memories.get(key) ?? { mode: 'list', sort: 'due', filters: mine ? { owner: member } : {} };
  memories.set(key, memory);
  return memory;
};

const labelsOf = (choices: Record<string, readonly [string, unknown]>): PickerItem[] =>
  Object.entries(choices).map(([value, [label]]) => [value, label]);

/**
 * A Map keeps one item per value, the last one given, in this case with its latest label. The
 * result is sorted by label, not by value.
 */
const eachOnce = (items: PickerItem[]): PickerItem[] =>
  [...new Map(items.map((item) => [item[0], item])).values()].sort((one, other) => one[1].localeCompare(other[1]));

const filterForm = (tasks: readonly WorkTaskRow[], member: string, filters: TaskFilters): Markup => {
  // The member and the unassigned are left out here, because they have fixed choices of their own
  // below.
  const others = tasks.filter(({ assignee }) => assignee && assignee !== member);
  const owners = eachOnce(others.map((task) => [task.assignee, ownerName(task)]));
  // Keyed by the event's id, so two shows with the same title stay two choices, told apart by
  // their dates.
  const shows = eachOnce(tasks.map(({ event }) => [event.id, `${event.title} · ${workDate(event.date)}`]));
  const everyone: PickerItem[] = [['', 'Everyone'], [member, 'Me'], ['unassigned', 'Unassigned'], ...owners];
  return html`<form data-work-filter>${formGrid(
    [
      input('q', 'Search work', filters.q, 'search', html`placeholder="Show, assignment or person"`),
      selectField('kind', 'Work type', [['', 'All work'], ...Object.entries(kindNames)], filters.kind),
      selectField('status', 'Progress', [['', 'All'], ...labelsOf(progressFilters)], filters.status),
      longChoice('owner', 'Assigned to', everyone, filters.owner),
      shows.length > 1 && longChoice('show', 'Deliverable / show', [['', 'All shows'], ...shows], filters.show),
      input('month', 'Due month', filters.month, 'month'),
    ],
    { columns: 3 },
  )}</form>`;
};

/**
 * Draws the controls with their remembered values, but all the tasks as rows. The count is empty
 * and nothing is filtered until mountTaskList has run on the same tasks and list.
 */
export const taskDatabase = (tasks: readonly WorkTaskRow[], list: TaskList): Markup => {
  const { member, scope, title, canAssign } = list;
  const memory = memoryOf(list);
  const mode = (value: ListOptions['mode'], label: string): Markup =>
    button(label, { pressed: memory.mode === value, attributes: html`data-task-mode="${value}"` });
  const options = cluster(
    [
      segmented('Assignment view', [mode('list', 'List'), mode('board', 'Board')]),
      selectField('workSort', 'Sort by', labelsOf(workSorts), memory.sort),
    ],
    { apart: true },
  );
  return section(
    title,
    [
      fold('Sort & filter', [options, filterForm(tasks, member, memory.filters)], {
        attributes: html`data-key="task filters"`,
      }),
      hint('', { attributes: html`data-work-task-count aria-live="polite"` }),
      html`<div data-work-task-results>${taskRecords(tasks, memory)}</div>`,
      emptyLine('No assignments match these filters.', { attributes: html`data-work-task-empty hidden` }),
    ],
    { actions: canAssign && assignTaskButton(scope), attributes: html`data-work-task-scope="${scope}"` },
  );
};

/**
 * Brings the markup of taskDatabase to life. Choosing a filter hides or shows the rows that are
 * there, while choosing a sort or a view draws them again. Without the list in `root` it does
 * nothing, and aborting the signal removes its listeners.
 */
export const mountTaskList = (root: Element, tasks: readonly WorkTaskRow[], list: TaskList, signal: AbortSignal) => {
  const frame = root.querySelector<HTMLElement>('[data-work-task-scope]');
  if (!frame) return;
  const part = (name: string) => frame.querySelector(`[data-work-task-${name}]`) as HTMLElement;
  const form = frame.querySelector('[data-work-filter]') as HTMLFormElement;
  const results = part('results');
  const memory = memoryOf(list);

  const filter = (): void => {
    // Takes the whole form each time, so a filter set back to its first choice is stored as an
    // empty string and replaces the earlier value.
    memory.filters = Object.fromEntries(new FormData(form));
    // Asked for at each run unless the list sets a day, so a page left open past midnight filters
    // by the new date.
    const today = list.today ?? localToday();
    const shown = new Set(tasks.filter((task) => matchesFilters(task, memory.filters, today)).map(({ id }) => id));
    // Rows are matched to tasks by id and only hidden, so widening the filter brings them back in
    // their order.
    for (const item of results.querySelectorAll<HTMLElement>('[data-work-item]'))
      item.hidden = !shown.has(item.dataset.id ?? '');
    results.hidden = !shown.size;
    part('empty').hidden = shown.size > 0;
    part('count').textContent = `${shown.size} ${shown.size === 1 ? 'assignment' : 'assignments'}`;
  };

  const show = (options: Partial<ListOptions>): void =>
    updateInPlace(frame, () => {
      // Object.assign changes the remembered object and returns it, so an option that is not given
      // stays: choosing "board" keeps the sort.
      fill(results, taskRecords(tasks, Object.assign(memory, options)));
      for (const choice of frame.querySelectorAll<HTMLElement>('[data-task-mode]'))
        choice.ariaPressed = String(choice.dataset.taskMode === memory.mode);
      // The rows drawn just now are all visible, so the filters have to be applied again.
      filter();
    });

  const chooseSort = ({ target }: Event): void => {
    // The frame also hears changes that bubble up from the filter form, so the name tells the sort
    // apart from the other selects.
    if (target instanceof HTMLSelectElement && target.name === 'workSort') show({ sort: target.value as WorkSort });
  };
  const chooseMode = ({ target }: Event): void => {
    // The click may land on something inside the button, so the button is searched for upwards. A
    // click elsewhere gives undefined and changes nothing.
    const mode = (target as Element).closest<HTMLElement>('[data-task-mode]')?.dataset.taskMode;
    if (mode) show({ mode: mode as ListOptions['mode'] });
  };

  // Text fields report each keystroke through "input". Filtering twice for one choice does no
  // harm, since the result depends only on the form, the tasks and the day.
  for (const type of ['input', 'change']) form.addEventListener(type, filter, { signal });
  // Enter in the search field would otherwise submit the form and leave the page.
  form.addEventListener('submit', (event) => event.preventDefault(), { signal });
  frame.addEventListener('change', chooseSort, { signal });
  frame.addEventListener('click', chooseMode, { signal });
  // Applies the remembered filters to the rows as they were drawn and fills in the count for the
  // first time.
  filter();
};
