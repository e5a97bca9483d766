/** The ticked tasks in one drawing of a list, and the buttons for them. */
import type { DeskTaskRow } from '../../records/task-records.ts';
import { mayEdit, maySubmit, selectable } from './task-filters.ts';

export const batchSize = 50;

export const taskSelection = (
  root: HTMLElement,
  tasks: readonly DeskTaskRow[],
  viewer: string,
  toast: (message: string) => void,
) => {
  let ids = new Set<string>();
  /** Matching tasks with a checkbox, in the table's order. */
  let offered: string[] = [];
  const selected = () => tasks.filter(({ id }) => ids.has(id));

  const label = (hook: string, text: string, hidden: boolean, disabled: boolean) => {
    const button = root.querySelector<HTMLButtonElement>(hook);
    if (button && !(hidden && button.hidden)) Object.assign(button, { textContent: text, hidden, disabled });
  };

  const sync = () => {
    const chosen = selected();
    const editable = chosen.filter(mayEdit).length;
    const ready = chosen.filter((task) => maySubmit(task, viewer)).length;
    label('[data-desk-bulk]', `Review ${editable} selected`, !editable, !editable);
    label('[data-desk-bulk-submit]', `Submit ${ready} of ${ids.size} for review`, !ids.size, !ready);
    root.toggleAttribute('data-selecting', ids.size > 0);
    const boxes = root.querySelectorAll<HTMLInputElement>('[data-desk-select]');
    for (const box of boxes) box.checked = ids.has(box.dataset.deskSelect as string);
    const all = root.querySelector<HTMLInputElement>('[data-desk-select-all]');
    if (!all) return;
    // If no visible row has a checkbox, this one would select hidden tasks.
    all.closest('tr')?.classList.toggle('desk-task-select-head', boxes.length > 0 || ids.size > 0);
    all.checked = ids.size > 0 && ids.size === offered.length;
    all.indeterminate = ids.size > 0 && !all.checked;
  };

  return {
    selected,
    /** Tasks that no longer match the filters are unselected. */
    keep(kept: readonly DeskTaskRow[]): void {
      offered = kept.filter((task) => selectable(task, viewer)).map(({ id }) => id);
      if (ids.size) ids = new Set(offered.filter((id) => ids.has(id)));
      sync();
    },
    change({ dataset, checked }: HTMLInputElement): void {
      const id = dataset.deskSelect;
      if (id === undefined) {
        // If a full batch is selected out of a longer list, this checkbox is unticked, so the next press clears the
        // selection.
        const selects = checked && !(ids.size === batchSize && offered.length > batchSize);
        ids = new Set(selects ? offered.slice(0, batchSize) : []);
        if (selects && offered.length > batchSize) toast('Selected the first 50 assignments.');
      } else if (!checked) ids.delete(id);
      else if (ids.size < batchSize) ids.add(id);
      else toast('Select up to 50 assignments per batch.');
      sync();
    },
  };
};
