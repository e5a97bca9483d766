/** A list of tasks with its search, filters and saved views. */
import type { PickerItem } from '../../kit/forms/choices.ts';
import { options } from '../../kit/forms/choices.ts';
import { input } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { button, formFrame, recordList, recordRow, segmented } from '../../kit/parts.ts';
import type { DeskSavedView } from '../../records/desk-records.ts';
import type { AssignablePerson } from '../../records/production-store-records.ts';
import type { DeskTaskRow } from '../../records/task-records.ts';
import { offersMarkup } from './offers.ts';
import { choicesFor, type DeskTaskFilters, mayEdit, maySubmit, sortLabel, taskFinder } from './task-filters.ts';
import { taskResults } from './task-results.ts';

/** The state of a list that survives a redraw. */
export interface ListMemory {
  /**
   * One object for all drawings: `mountTaskList` changes it in place and `taskPanel` reads it for
   * the next drawing. Replacing it would leave the mounted listeners with the old one.
   */
  filters: DeskTaskFilters;
  /** The open edit forms in its cells. */
  inline: Set<HTMLFormElement>;
  /** The list as the page shows it now. */
  shown?: TaskList;
}

/**
 * What one drawing starts from. The tasks belong to that drawing, whereas `memory` is handed on to
 * the next.
 */
export interface TaskList {
  tasks: DeskTaskRow[];
  members: AssignablePerson[];
  /**
   * In the same form as `due`, for example 2027-03-05, because the timeline compares the two as
   * text.
   */
  today: string;
  /**
   * Replaced after a view is saved, pinned or removed.
   */
  views: DeskSavedView[];
  /** The member's id on their own list; empty on the list of a show. */
  viewer: string;
  memory: ListMemory;
}

/**
 * Gives "0 assignments", "1 assignment", "2 assignments". The panel and the later paints share it,
 * so an unchanged count gives the same text.
 */
export const countLabel = (count: number): string => `${count} assignment${count === 1 ? '' : 's'}`;

/**
 * Pinned views come first. The sort is stable and works on a copy: of A, B and C with B pinned,
 * the order becomes B, A, C, and the given array keeps its own.
 */
export const viewsMarkup = (views: readonly DeskSavedView[]): Markup => {
  // The verb is sent as the `action` of the request. Pin and Unpin send the same one, `pin-view`;
  // the label alone tells them apart.
  const action = (id: string, verb: string, label: string) =>
    button(label, { id, small: true, attributes: html`data-desk-view-action="${verb}"` });
  return recordList(
    views
      .toSorted((one, other) => Number(other.pinned) - Number(one.pinned))
      .map(({ id, name, pinned }) =>
        recordRow({
          title: button(name, { kind: 'text', attributes: html`data-desk-use-view="${id}"` }),
          actions: [action(id, 'pin-view', pinned ? 'Unpin' : 'Pin'), action(id, 'delete-view', 'Remove')],
          attributes: html`data-key="${id}"`,
        }),
      ),
    { empty: 'Save a view to reuse these filters.' },
  );
};

/**
 * Built once, as nothing in it depends on the list. It holds just the name; the filters are added
 * when it is sent.
 */
const saveForm = formFrame({
  attributes: html`data-desk-save-view`,
  body: html`<label>Save current filters as<input name="name" required maxlength="65" autocomplete="off"></label>`,
  actions: button('Save view', { submit: true }),
});

/**
 * Draws the list with the filters from the memory already applied, which is why the mounting code
 * can leave these results in place on its first paint.
 */
export const taskPanel = ({ tasks, today, views, viewer, memory }: TaskList, showsOffers: boolean): Markup => {
  const { filters } = memory;
  // Taken from the whole list and not from the matches, so a chosen filter does not remove the
  // other choices.
  const choices = choicesFor(tasks, viewer);
  const kept = taskFinder(tasks, today)(filters);
  // Without choices the field is left out. The form data then lacks that name, and the stored
  // filter keeps its value.
  const choice = (name: keyof typeof choices, label: string) =>
    choices[name].length > 0 &&
    html`<label>${label}<select name="${name}">${options(choices[name], filters[name])}</select></label>`;
  // The name becomes part of the attribute: `data-desk-mode` and `data-desk-status` arrive as
  // `deskMode` and `deskStatus`, the keys under which the presses are found.
  const toggles = (name: 'mode' | 'status', items: PickerItem[]) =>
    items.map(([value, label]) =>
      button(label, { small: true, pressed: value === filters[name], attributes: html`data-desk-${name}="${value}"` }),
    );
  // Starts hidden and disabled because nothing is ticked in a new drawing. The selection later
  // sets its text and shows it. The button is drawn if some task of the whole list allows the
  // action, so filtering does not take it away.
  const bulk = (label: string, hook: Markup) =>
    button(label, { kind: 'primary', small: true, disabled: true, attributes: html`${hook} hidden` });
  // Looks at the whole list, so the link to the commissions stays when the filters hide the flyer.
  const hasCommissions = tasks.some(
    (task) => task.versionedFlyer && task.status === 'offered' && task.assignee === viewer,
  );
  const search = html`value="${filters.q}" maxlength="120" placeholder="Task, owner or show" autocomplete="off"`;
  // The search box stands outside the form and belongs to it through its `form` attribute, which
  // must equal the form's id. The status buttons are no fields either; the hidden input carries
  // their value. Without these two links, reading the form would miss the search and the status.
  return html`<div class="task-desk stack" data-task-desk>
    <div class="task-finding">
      <label>Find tasks<input type="search" name="q" form="desk-advanced-filters" data-desk-quick-search ${search}></label>
      <details class="task-sort-panel" ${filters.sortOpen && html`open`}>
        <summary class="pill">Sort &amp; filter <small data-desk-sort-label>${sortLabel(filters, viewer)}</small></summary>
        <div class="task-drawer stack">
          ${segmented('Assignment view', toggles('mode', choices.mode))}
          <form class="task-filters" id="desk-advanced-filters" data-desk-filters>
            ${choice('kind', 'Work type')}
            <input type="hidden" name="status" value="${filters.status}">
            ${choice('owner', 'Owner')}
            ${choice('show', 'Deliverable / show')}
            ${input('month', 'Due month', filters.month, 'month')}
            ${choice('range', 'Due window')}
            ${choice('sort', 'Sort by')}
          </form>
        </div>
      </details>
      ${segmented('Task status', toggles('status', choices.status))}
    </div>
    ${offersMarkup(tasks, viewer, showsOffers)}
    ${hasCommissions && html`<p>Flyer commissions have individual terms. <a href="#/work/flyers">Review commissions</a></p>`}
    <div class="task-controls line-folds">
      <details>
        <summary class="pill small">Saved views</summary>
        <div class="task-drawer task-views">${saveForm}<div data-desk-views>${viewsMarkup(views)}</div></div>
      </details>
      ${tasks.some(mayEdit) && bulk('Review selected changes', html`data-desk-bulk`)}
      ${tasks.some((task) => maySubmit(task, viewer)) && bulk('Submit selected work for review', html`data-desk-bulk-submit`)}
      <p data-desk-count aria-live="polite">${countLabel(kept.length)}</p>
    </div>
    <div class="stack" data-desk-task-results>${taskResults(kept, { filters, viewer, today })}</div>
  </div>`;
};
