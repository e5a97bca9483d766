/** The behaviour of a list of tasks. */
import { messageOf } from '../../kit/answers.ts';
import { type Redrawing, sendPress } from '../../kit/forms/after-write.ts';
import { describeInvalid, goToField } from '../../kit/forms/field-messages.ts';
import { sendForm } from '../../kit/forms/form-sender.ts';
import { forgetTyping } from '../../kit/forms/typing.ts';
import { fill } from '../../kit/markup.ts';
import { updateInPlace } from '../../kit/page/page-position.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import type { DeskPreferences } from '../../records/desk-records.ts';
import type { DeskTaskRow } from '../../records/task-records.ts';
import { pref } from '../shared/desk-markup.ts';
import { shiftMonth } from '../shared/workspace-calendar.ts';
import { mountOffers } from './offers.ts';
import { fitFilters, followMonth, mayEdit, sortLabel, taskFinder, useView } from './task-filters.ts';
import { countLabel, type TaskList, viewsMarkup } from './task-panel.ts';
import { taskResults } from './task-results.ts';
import { keptTable } from './task-rows.ts';
import { taskSelection } from './task-selection.ts';

export type DeskShell = Redrawing & Pick<ScreenHelpers, 'api'>;

/**
 * Connects one drawing of the list to its behaviour. The markup of `taskPanel` has to be in `root`
 * first, because the parts are looked up right here. Presses and typing change `memory.filters` in
 * place and then paint, so the filters outlast this drawing, while the listeners registered here
 * end with `signal`.
 */
export const mountTaskList = (root: HTMLElement, list: TaskList, shell: DeskShell, signal: AbortSignal): void => {
  const { tasks, today, viewer, members, memory } = list;
  const { filters } = memory;
  // The cast hides a null, so a hook that is absent fails at the first use of the result. Ask for
  // parts that the panel or the current view has drawn.
  const part = <Kind extends HTMLElement>(hook: string) => root.querySelector(hook) as Kind;
  const results = part('[data-desk-task-results]');
  const form = part<HTMLFormElement>('[data-desk-filters]');
  const find = taskFinder(tasks, today);
  // Takes over the rows that the page already shows, so the first paint in list mode moves
  // existing elements instead of building them.
  const table = keptTable(results, viewer);
  const selection = taskSelection(root, tasks, viewer, shell.toast);

  const say = (hook: string, text: string) => {
    // An equal text is left alone. The count is a live region, and writing to it would be a change
    // to announce even when the number stays the same.
    if (part(hook).textContent !== text) part(hook).textContent = text;
  };

  /** `isDrawn`: the results were drawn together with the page. */
  const paint = (isDrawn = false) => {
    const kept = find(filters);
    // Matches in list mode go through the kept rows, also on the first paint. The other modes and
    // an empty list are built from scratch, unless the page already came with them.
    if (filters.mode === 'list' && kept.length) table.show(kept);
    else if (!isDrawn) fill(results, taskResults(kept, { filters, viewer, today }));
    // Has to follow the drawing, because it ticks the checkboxes that are in the page at that
    // moment.
    selection.keep(kept);
    say('[data-desk-count]', countLabel(kept.length));
    say('[data-desk-sort-label]', sortLabel(filters, viewer));
    for (const button of root.querySelectorAll<HTMLElement>('[data-desk-mode], [data-desk-status]')) {
      const { deskMode, deskStatus } = button.dataset;
      // A button carries one of the two attributes. The other one is undefined, which equals no
      // filter text.
      button.ariaPressed = String(deskMode === filters.mode || deskStatus === filters.status);
    }
  };

  /** Call it when the filters were changed by something other than their fields. */
  const show = (changes: Partial<typeof filters> = {}) => {
    Object.assign(filters, changes);
    // The elements of the form include the search box outside it and the hidden status. Their
    // names are keys of `filters`. Setting a value fires no input event, so the paint has to be
    // started here.
    for (const field of form.elements as Iterable<HTMLInputElement>) field.value = filters[field.name as 'q'];
    updateInPlace(results, paint);
  };

  const showViews = ({ views }: DeskPreferences) => {
    // `deskUseView` looks views up in `list.views`, so the answer is stored there as well as
    // drawn.
    list.views = views;
    const slot = part('[data-desk-views]');
    updateInPlace(slot, () => fill(slot, viewsMarkup(views)));
  };

  // Reads the list that the page shows now and not `tasks`, which stays as it was when this
  // drawing was mounted. Gives undefined when the task is gone from the list or nothing is shown.
  const taskOf = (id: string) => memory.shown?.tasks.find((task) => task.id === id);
  const edit = async (items: DeskTaskRow[]) => {
    const { openChanges } = await import('./task-changes.ts');
    // The import takes time, and the list may have been left or redrawn meanwhile. An aborted
    // drawing opens nothing.
    if (!signal.aborted) openChanges(shell, items, members, taskOf);
  };

  /** By the button's data attribute, as in `dataset`. */
  const presses: Record<string, (value: string, button: HTMLElement) => unknown> = {
    deskMode: (mode) => show({ mode }),
    deskStatus: (status) => show({ status }),
    deskMonth(step, { dataset }) {
      // The step is the text of the attribute, "-1" or "1", and becomes a number here.
      show({ calendarMonth: shiftMonth(filters.calendarMonth, Number(step)) });
      const isBelow = 'deskCalendarFooter' in dataset;
      // The calendar is drawn anew, so focus is placed by hand: on the button with the same step
      // in the heading, or, after the button below the grid, on the heading itself, which brings
      // the reader back to the top of the month.
      part(isBelow ? '.task-month' : `[data-desk-month="${step}"]`).focus();
    },
    // The same test gives the number on the button, so the editor receives the tasks that were
    // counted there.
    deskBulk: () => edit(selection.selected().filter(mayEdit)),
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
      // A view that is no longer in the list counts as one without fields. The order matters: the
      // view goes into the filters, `fitFilters` then works on them with the tasks of this list,
      // and `show` copies the result into the form.
      useView(filters, list.views.find((view) => view.id === id)?.fields ?? {});
      fitFilters(filters, tasks, viewer);
      show();
    },
  };

  const saveView = (sent: HTMLFormElement) => {
    // The filters are another form. A month that the browser cannot read would be left out.
    const unread = form.querySelector<HTMLElement>('input:invalid');
    // Nothing is sent in this case; the member is led to the filter field instead.
    if (unread) return goToField(describeInvalid(unread));
    return sendForm(
      sent,
      {
        // The name comes from the submitted form, but the fields come from `filters`, which also
        // holds values without a form field, such as the mode.
        send: (_, data, requestId) =>
          shell.api<DeskPreferences>(pref, 'POST', {
            action: 'save-view',
            name: data.get('name'),
            fields: filters,
            requestId,
          }),
        onConflict: 'kept',
        saved(answer) {
          showViews(answer);
          // `reset` returns a field to its default value, so the default is emptied first.
          // Otherwise a name stored as the default would come back.
          (sent.elements.namedItem('name') as HTMLInputElement).defaultValue = '';
          sent.reset();
          shell.toast('View saved.');
        },
      },
      shell,
    );
  };

  // One listener on `root` serves elements that are drawn later too. `run` is awaited inside the
  // try, so both a thrown error and a rejected promise end as a toast. A `toggle` event does not
  // bubble, so it is caught in the capture phase.
  const on = <Type extends keyof HTMLElementEventMap>(
    type: Type,
    hook: string,
    run: (element: HTMLInputElement & HTMLFormElement, event: Event) => unknown,
  ) =>
    root.addEventListener(
      type,
      async (event) => {
        // The target can be an element inside the button or form, so the search goes upwards from
        // it. Events outside the hook find null and are ignored.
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
    // Buttons without one of these attributes are left to other listeners. If a button had
    // several, the first name in the order of `presses` would win.
    const hook = Object.keys(presses).find((name) => name in button.dataset);
    return hook && presses[hook]?.(button.dataset[hook] as string, button);
  });
  on('input', '[data-desk-filters], [data-desk-quick-search]', () => {
    // The form data includes the search box and the hidden status, so typing does not lose the
    // chosen status. Values without a field, such as `mode` and `calendarMonth`, stay as they are.
    Object.assign(filters, Object.fromEntries(new FormData(form)));
    // The filters are stored here, so they do not count as unsaved typing.
    forgetTyping(form);
    followMonth(filters);
    paint();
  });
  on('change', '[data-desk-select], [data-desk-select-all]', (box) => selection.change(box));
  on('toggle', '.task-sort-panel', (fold) => {
    // Kept with the filters so that `taskPanel` draws the fold open again after a redraw.
    filters.sortOpen = fold.hasAttribute('open');
  });
  on('submit', '[data-desk-filters], [data-desk-save-view]', (sent, event) => {
    event.preventDefault();
    event.stopPropagation();
    // Enter in the filters sends nothing, since typing has already applied them. The other form
    // saves a view.
    return sent !== form && saveView(sent);
  });

  // Open edits continue in the rows of this drawing.
  for (const open of memory.inline) {
    // `rowsOf` builds the row if the current filters hide it, so an open edit also survives
    // outside the visible list. A task that is gone gives no row, and its form is then dropped
    // from the memory.
    const [row] = table.rowsOf(tasks.filter(({ id }) => id === open.dataset.inlineForm));
    // A task can lose its button, for instance when its deadline may no longer be edited. The form
    // then has no cell to go to and is forgotten as well.
    const trigger = row?.querySelector(`[data-inline-operation="${open.dataset.operation}"]`);
    if (trigger) trigger.parentElement?.append(open);
    else memory.inline.delete(open);
  }
  mountOffers(root, tasks, shell, signal);
  paint(true);
};
