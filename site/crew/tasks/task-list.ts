/** What a list of tasks does. After each paint it sends `kx-tasks-painted`, for whoever adds to its rows and cards. */
import { messageOf } from '../../kit/answers.ts';
import { type Redrawing, sendPress } from '../../kit/forms/after-write.ts';
import { sendForm } from '../../kit/forms/form-sender.ts';
import { forgetTyping } from '../../kit/forms/typing.ts';
import { fill } from '../../kit/markup.ts';
import { updateInPlace } from '../../kit/page/update-in-place.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import type { DeskPreferences } from '../../records/desk-records.ts';
import type { DeskTaskRow } from '../../records/task-records.ts';
import { pref } from '../shared/desk-markup.ts';
import { shiftMonth } from '../shared/workspace-calendar.ts';
import { mountOffers } from './offers.ts';
import { fitFilters, followMonth, sortLabel, taskFinder, useView } from './task-filters.ts';
import { mayChange } from './task-operations.ts';
import { countLabel, type TaskList, viewsMarkup } from './task-panel.ts';
import { firstRows, taskResults } from './task-results.ts';
import { keptTable, laterFrom } from './task-rows.ts';
import { taskSelection } from './task-selection.ts';

export type DeskShell = Redrawing & Pick<ScreenHelpers, 'api'>;

/** `before`: the tasks that the page showed last. */
export const mountTaskList = (
  root: HTMLElement,
  list: TaskList,
  shell: DeskShell,
  signal: AbortSignal,
  before: readonly DeskTaskRow[],
): void => {
  const { tasks, today, viewer, members, memory } = list;
  const { filters } = memory;
  const part = <Kind extends HTMLElement>(hook: string) => root.querySelector(hook) as Kind;
  const results = part('[data-desk-task-results]');
  const form = part<HTMLFormElement>('[data-desk-filters]');
  const find = taskFinder(tasks, today);
  const table = keptTable(results, viewer);
  const selection = taskSelection(root, tasks, viewer, shell.toast);
  const nearing = new IntersectionObserver((seen) => seen.some((one) => one.isIntersecting) && showMore(), {
    rootMargin: '300px',
  });
  signal.addEventListener('abort', () => nearing.disconnect());

  const say = (hook: string, text: string) => {
    if (part(hook).textContent !== text) part(hook).textContent = text;
  };

  /** `isDrawn`: the results came with the page. */
  const paint = (isDrawn = false) => {
    const kept = find(filters);
    if (filters.mode === 'list' && kept.length) {
      const from = !viewer && filters.sort === 'due' ? laterFrom(kept) : kept.length;
      const rest = kept.length - from;
      const open = memory.later === true;
      table.show(kept.slice(0, rest && !open ? from : memory.rows), {
        hasMore: kept.length > memory.rows && (open || !rest),
        later: rest ? { from, count: rest, open } : undefined,
      });
    } else if (!isDrawn) fill(results, taskResults(kept, { ...memory, viewer, today }));
    results.classList.toggle('own-tasks', Boolean(viewer) && filters.owner === viewer);
    selection.keep(kept);
    say('[data-desk-count]', countLabel(kept.length));
    say('[data-desk-sort-label]', sortLabel(filters, tasks, viewer));
    for (const button of root.querySelectorAll<HTMLElement>('[data-desk-mode], [data-desk-status]')) {
      const { deskMode, deskStatus } = button.dataset;
      button.ariaPressed = String(deskMode === filters.mode || deskStatus === filters.status);
      button.dataset.shown = String(kept.length);
    }
    nearing.disconnect();
    const more = results.querySelector('[data-desk-more]');
    if (more) nearing.observe(more);
    results.dispatchEvent(new Event('kx-tasks-painted', { bubbles: true }));
  };

  const showMore = () => {
    memory.rows += 2 * firstRows;
    if (filters.mode === 'list') paint();
    else updateInPlace(results, paint);
  };

  const unfoldLater = (later: boolean) => {
    if (later === Boolean(memory.later)) return;
    memory.later = later;
    paint();
  };

  /** Draws as much of the list as it takes to see these tasks. */
  const reach = (wanted: ReadonlySet<string | undefined>) => {
    const kept = find(filters);
    const last = kept.findLastIndex(({ id }) => wanted.has(id));
    memory.rows = Math.max(memory.rows, last + 1);
    memory.later ||= last >= laterFrom(kept);
  };

  /** The filters were changed by something other than their fields. */
  const show = (changes: Partial<typeof filters> = {}) => {
    Object.assign(filters, changes);
    for (const field of form.elements as Iterable<HTMLInputElement>) field.value = filters[field.name as 'q'];
    memory.rows = firstRows;
    updateInPlace(results, paint);
  };

  const showViews = ({ views }: DeskPreferences) => {
    list.views = views;
    const slot = part('[data-desk-views]');
    updateInPlace(slot, () => fill(slot, viewsMarkup(views)));
  };

  const taskOf = (id: string) => memory.shown?.tasks.find((task) => task.id === id);
  const edit = async (items: DeskTaskRow[]) => {
    const { openChanges } = await import('./task-changes.ts');
    if (!signal.aborted) openChanges(shell, items, members, taskOf);
  };

  /** By the hook of the button, as its `dataset` names it. */
  const presses: Record<string, (value: string, button: HTMLElement) => unknown> = {
    deskMode: (mode) => show({ mode }),
    deskStatus: (status) => show({ status }),
    deskMore: showMore,
    deskMonth(step, { dataset }) {
      show({ calendarMonth: shiftMonth(filters.calendarMonth, Number(step)) });
      const isBelow = 'deskCalendarFooter' in dataset;
      part(isBelow ? '.task-month' : `[data-desk-month="${step}"]`).focus();
    },
    deskBulk: () => edit(selection.selected().filter(mayChange)),
    deskEdit: (id) => edit(tasks.filter((task) => task.id === id)),
    async deskBulkSubmit() {
      const { openSubmission } = await import('./submit-work.ts');
      if (!signal.aborted) openSubmission(shell, selection.selected(), viewer);
    },
    async inlineTask(id, button) {
      const { openInlineEdit } = await import('./inline-edit.ts');
      if (!signal.aborted) openInlineEdit(shell, button, id, memory);
    },
    deskViewAction: (action, button) =>
      sendPress(button, shell, {
        send: () => shell.api<DeskPreferences>(pref, 'POST', { action, id: button.dataset.id }),
        saved: showViews,
        draws: false,
      }),
    deskUseView(id) {
      useView(filters, list.views.find((view) => view.id === id)?.fields ?? {});
      fitFilters(filters, tasks, viewer);
      show();
    },
  };

  const saveView = (sent: HTMLFormElement) =>
    sendForm(
      sent,
      {
        send: (_, data, requestId) =>
          shell.api<DeskPreferences>(pref, 'POST', {
            action: 'save-view',
            name: data.get('name'),
            fields: filters,
            requestId,
          }),
        latest: 'unversioned',
        saved(answer) {
          showViews(answer);
          (sent.elements.namedItem('name') as HTMLInputElement).defaultValue = '';
          sent.reset();
          shell.toast('View saved.');
        },
      },
      shell,
    );

  const on = <Type extends keyof HTMLElementEventMap>(
    type: Type,
    hook: string,
    run: (element: HTMLInputElement & HTMLFormElement, event: Event) => unknown,
  ) =>
    root.addEventListener(
      type,
      async (event) => {
        const element = (event.target as Element).closest<HTMLInputElement & HTMLFormElement>(hook);
        try {
          if (element) await run(element, event);
        } catch (failure) {
          shell.toast(messageOf(failure));
        }
      },
      { signal, capture: type === 'toggle' },
    );

  on('click', 'button', (button) => {
    const hook = Object.keys(presses).find((name) => name in button.dataset);
    return hook && presses[hook]?.(button.dataset[hook] as string, button);
  });
  on('input', '[data-desk-filters], [data-desk-quick-search]', () => {
    Object.assign(filters, Object.fromEntries(new FormData(form)));
    // The filters are remembered here; they are nothing that waits to be saved.
    forgetTyping(form);
    followMonth(filters);
    memory.rows = firstRows;
    paint();
  });
  on('change', '[data-desk-select], [data-desk-select-all]', (box) => {
    selection.change(box);
    if (!box.matches('[data-desk-select-all]')) return;
    // What is ticked together is seen.
    reach(new Set(selection.selected().map(({ id }) => id)));
    paint();
  });
  on('toggle', 'details', (fold) => {
    if (fold.matches('.task-sort-panel')) filters.sortOpen = fold.hasAttribute('open');
    if (fold.matches('[data-desk-later]')) unfoldLater(fold.hasAttribute('open'));
  });
  on('submit', '[data-desk-filters], [data-desk-save-view]', (sent, event) => {
    event.preventDefault();
    event.stopPropagation();
    return sent !== form && saveView(sent);
  });

  const known = new Set(before.map(({ id }) => id));
  const wanted = new Set<string | undefined>(tasks.map(({ id }) => id).filter((id) => !known.has(id)));
  // Open edits go on in the rows of this drawing, however far down a newer deadline has moved those.
  for (const open of memory.inline) {
    const edited = open.dataset.inlineForm;
    const [row] = table.rowsOf(tasks.filter(({ id }) => id === edited));
    wanted.add(edited);
    const trigger = row?.querySelector(`[data-inline-operation="${open.dataset.operation}"]`);
    if (trigger) trigger.parentElement?.append(open);
    else memory.inline.delete(open);
  }
  reach(wanted);
  mountOffers(root, tasks, shell, signal);
  paint(true);
};
