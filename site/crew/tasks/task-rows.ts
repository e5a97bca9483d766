/** Caches the rows of the task table: each is created once, so that a search only moves the rows that change. */
import { built } from '../../kit/markup.ts';
import type { DeskTaskRow } from '../../records/task-records.ts';
import { taskTable } from './task-results.ts';

/**
 * Rows are reused by id and not refreshed, so a changed task needs a new drawing with a new cache.
 */
export const keptTable = (results: HTMLElement, viewer: string) => {
  const rows = new Map<string, HTMLElement>();
  let frame: Element | null = null;

  const take = (from: ParentNode) => {
    // The first table found stays the frame; tables built later just supply rows. It is null while
    // no table has been drawn, for instance when the page opened as a board.
    frame ??= from.querySelector('.task-table');
    for (const row of from.querySelectorAll<HTMLElement>('tbody tr')) rows.set(row.dataset.id as string, row);
  };
  take(results);

  const rowsOf = (tasks: readonly DeskTaskRow[]): HTMLElement[] => {
    const missing = tasks.filter(({ id }) => !rows.has(id));
    if (missing.length) take(built(taskTable(missing, viewer)));
    return tasks.map(({ id }) => rows.get(id) as HTMLElement);
  };

  return {
    rowsOf,
    show(tasks: readonly DeskTaskRow[]): void {
      const wanted = new Set(rowsOf(tasks));
      if (!frame) return;
      // Another view or the empty message may have taken the place of the table.
      if (frame.parentElement !== results) results.replaceChildren(frame);
      const body = frame.querySelector('tbody') as HTMLElement;
      // Copied first, since `children` is live and would shift during the removal.
      for (const row of [...body.children]) if (!wanted.has(row as HTMLElement)) row.remove();
      // `next` is the row expected at the current place. From A, B, C to A, C, B: A stays, C is
      // moved before B, and B is then already in place, so one row moves.
      let next = body.firstElementChild;
      for (const row of wanted) {
        if (row === next) next = row.nextElementSibling;
        else body.insertBefore(row, next);
      }
    },
  };
};
