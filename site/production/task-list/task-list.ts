/** The list of assignments at the foot of the work board and of a production. It filters what is drawn, without the server. */
import { assignTaskButton } from '../../crew/shared/assign-task-button.ts';
import { input, longChoice, type PickerItem, selectField } from '../../kit/forms/form-controls.ts';
import { fill, html, type Markup } from '../../kit/markup.ts';
import { setText } from '../../kit/page/set-text.ts';
import { updateInPlace } from '../../kit/page/update-in-place.ts';
import { button, cluster, emptyLine, section, segmented } from '../../kit/parts.ts';
import { localToday } from '../../kit/time/scene-clock.ts';
import type { WorkTaskRow } from '../../records/task-records.ts';
import { kindNames, workDate } from '../shared/task-words.ts';
import { matchesFilters, progressFilters, type TaskFilters, type WorkSort, workSorts } from './task-order.ts';
import { type ListLooks, ownerName, taskRecords } from './task-records.ts';
import './task-list.css';

interface TaskList {
  member: string;
  /** "board", or the id of a show. */
  scope: string;
  title: string;
  /** Starts on the member's own assignments. */
  mine?: boolean;
  canAssign?: boolean | undefined;
  today?: string;
}

/** How many rows stand open in a list by itself, and in one of several. */
const firstRows = { alone: 24, ofSeveral: 8 };

/** `whole`: the groups of which more than the first rows were asked for. */
type Memory = ListLooks & { filters: TaskFilters; whole: Set<string> };

/** How each member left each list, for as long as the page lives. */
const memories = new Map<string, Memory>();

const memoryOf = ({ member, scope, mine }: TaskList): Memory => {
  const key = `${member} ${scope}`;
  const memory = memories.get(key) ?? {
    mode: 'list',
    sort: 'due',
    whole: new Set(),
    filters: mine ? { owner: member } : {},
  };
  memories.set(key, memory);
  return memory;
};

const labelsOf = (choices: Record<string, readonly [string, unknown]>): PickerItem[] =>
  Object.entries(choices).map(([value, [label]]) => [value, label]);

const eachOnce = (items: PickerItem[]): PickerItem[] =>
  [...new Map(items.map((item) => [item[0], item])).values()].sort((one, other) => one[1].localeCompare(other[1]));

const filterFields = (tasks: readonly WorkTaskRow[], member: string, filters: TaskFilters): Markup => {
  const others = tasks.filter(({ assignee }) => assignee && assignee !== member);
  const owners = eachOnce(others.map((task) => [task.assignee, ownerName(task)]));
  const shows = eachOnce(tasks.map(({ event }) => [event.id, `${event.title} · ${workDate(event.date)}`]));
  const everyone: PickerItem[] = [['', 'Everyone'], [member, 'Me'], ['unassigned', 'Unassigned'], ...owners];
  return html`<div class="task-filters">
    ${selectField('kind', 'Work type', [['', 'All work'], ...Object.entries(kindNames)], filters.kind)}
    ${selectField('status', 'Progress', [['', 'All'], ...labelsOf(progressFilters)], filters.status)}
    ${longChoice('owner', 'Assigned to', everyone, filters.owner)}
    ${shows.length > 1 && longChoice('show', 'Deliverable / show', [['', 'All shows'], ...shows], filters.show)}
    ${input('month', 'Due month', filters.month, 'month')}
  </div>`;
};

/** Whose tasks are listed is chosen in the open; the fold has the same choice with everybody's name. */
export const taskDatabase = (tasks: readonly WorkTaskRow[], list: TaskList): Markup => {
  const { member, scope, title, canAssign } = list;
  const memory = memoryOf(list);
  const { filters } = memory;
  const mode = (value: ListLooks['mode'], label: string): Markup =>
    button(label, { pressed: memory.mode === value, attributes: html`data-task-mode="${value}"` });
  const looks = cluster(
    [
      segmented('Assignment view', [mode('list', 'List'), mode('board', 'Board')]),
      selectField('workSort', 'Sort by', labelsOf(workSorts), memory.sort),
    ],
    { apart: true, className: 'work-task-looks' },
  );
  const owner = (value: string, label: string): Markup =>
    button(label, { small: true, pressed: false, attributes: html`data-task-owner="${value}"` });
  return section(
    title,
    [
      html`<form class="task-finding" data-work-filter>
        ${input('q', 'Search work', filters.q, 'search', html`placeholder="Show, assignment or person"`)}
        <details class="task-sort-panel filter-sign" data-key="task filters">
          <summary class="pill"><span>Sort &amp; filter</span> <small data-work-task-chosen></small></summary>
          <div class="task-drawer stack">${looks} ${filterFields(tasks, member, filters)}</div>
        </details>
        ${segmented('Whose assignments', [owner('', 'All'), owner(member, 'Mine')])}
        <p data-work-task-count aria-live="polite"></p>
      </form>`,
      html`<div data-work-task-results>${taskRecords(tasks, memory)}</div>`,
      emptyLine('No assignments match these filters.', { attributes: html`data-work-task-empty hidden` }),
    ],
    { actions: canAssign && assignTaskButton(scope), attributes: html`data-work-task-scope="${scope}"` },
  );
};

/** What narrows the list, in words, as far as it is folded away. */
const chosenIn = (form: HTMLFormElement, member: string): string =>
  [...form.querySelectorAll<HTMLInputElement | HTMLSelectElement>('.task-filters [name]')]
    .filter(({ value }) => value && value !== member)
    .map((field) => (field instanceof HTMLSelectElement ? field.selectedOptions[0]?.text : field.value))
    .join(' · ');

export const mountTaskList = (root: Element, tasks: readonly WorkTaskRow[], list: TaskList, signal: AbortSignal) => {
  const frame = root.querySelector<HTMLElement>('[data-work-task-scope]');
  if (!frame) return;
  const part = (name: string) => frame.querySelector(`[data-work-task-${name}]`) as HTMLElement;
  const form = frame.querySelector('[data-work-filter]') as HTMLFormElement;
  const results = part('results');
  const memory = memoryOf(list);

  /** The tasks that a button shows more of: those of one group, or all. */
  const listOf = (more: Element): HTMLElement => more.closest<HTMLElement>('[data-task-group]') ?? results;
  const idOf = ({ dataset }: HTMLElement): string => dataset.taskGroup ?? '';

  const filter = (): void => {
    memory.filters = Object.fromEntries(new FormData(form));
    const today = list.today ?? localToday();
    const shown = new Set(tasks.filter((task) => matchesFilters(task, memory.filters, today)).map(({ id }) => id));
    for (const more of results.querySelectorAll<HTMLElement>('[data-work-task-more]')) {
      const list = listOf(more);
      const lanes = list.querySelectorAll<HTMLElement>('.lane');
      const isAlone = list === results && !lanes.length;
      const room = memory.whole.has(idOf(list)) ? tasks.length : firstRows[isAlone ? 'alone' : 'ofSeveral'];
      const cuts = [...(lanes.length ? lanes : [list])].map((group) => {
        const items = [...group.querySelectorAll<HTMLElement>('[data-work-item]')];
        const found = items.filter(({ dataset }) => shown.has(dataset.id ?? ''));
        const drawn = new Set(found.slice(0, room));
        for (const item of items) item.hidden = !drawn.has(item);
        setText(group.querySelector('.head-count'), String(found.length));
        return found.length > room;
      });
      more.hidden = !cuts.includes(true);
      list.hidden = !list.querySelector('[data-work-item]:not([hidden])');
    }
    results.hidden = !shown.size;
    part('empty').hidden = shown.size > 0;
    part('chosen').textContent = chosenIn(form, list.member);
    for (const choice of form.querySelectorAll<HTMLElement>('[data-task-owner]'))
      choice.ariaPressed = String(choice.dataset.taskOwner === (memory.filters.owner ?? ''));
    part('count').textContent = `${shown.size} ${shown.size === 1 ? 'assignment' : 'assignments'}`;
  };

  const show = (looks: Partial<ListLooks>): void =>
    updateInPlace(frame, () => {
      fill(results, taskRecords(tasks, Object.assign(memory, looks)));
      for (const choice of frame.querySelectorAll<HTMLElement>('[data-task-mode]'))
        choice.ariaPressed = String(choice.dataset.taskMode === memory.mode);
      filter();
    });

  const chooseSort = ({ target }: Event): void => {
    if (target instanceof HTMLSelectElement && target.name === 'workSort') show({ sort: target.value as WorkSort });
  };
  const chooseMode = ({ target }: Event): void => {
    const mode = (target as Element).closest<HTMLElement>('[data-task-mode]')?.dataset.taskMode;
    if (mode) show({ mode: mode as ListLooks['mode'] });
  };

  const chooseOwner = ({ target }: Event): void => {
    const owner = (target as Element).closest<HTMLElement>('[data-task-owner]')?.dataset.taskOwner;
    if (owner === undefined) return;
    const field = form.elements.namedItem('owner') as HTMLSelectElement;
    field.value = owner;
    field.dispatchEvent(new Event('change', { bubbles: true }));
  };

  const showMore = ({ target }: Event): void => {
    const more = (target as Element).closest('[data-work-task-more]');
    if (!more) return;
    const list = listOf(more);
    const linksInSight = () => [...list.querySelectorAll<HTMLElement>('[data-work-item]:not([hidden]) a')];
    const before = new Set(linksInSight());
    memory.whole.add(idOf(list));
    filter();
    linksInSight()
      .find((link) => !before.has(link))
      ?.focus({ preventScroll: true });
  };

  results.addEventListener('click', showMore, { signal });
  for (const type of ['input', 'change']) form.addEventListener(type, filter, { signal });
  form.addEventListener('submit', (event) => event.preventDefault(), { signal });
  frame.addEventListener('change', chooseSort, { signal });
  frame.addEventListener('click', chooseMode, { signal });
  form.addEventListener('click', chooseOwner, { signal });
  filter();
};
