/** Keeps the rows of the task table: each is made once, so that a key in the search only moves the few that change. */
import { built, html } from '../../kit/markup.ts';
import { fold } from '../../kit/parts.ts';
import type { DeskTaskRow } from '../../records/task-records.ts';
import { firstRows, moreButton, taskTable } from './task-results.ts';

/** Where the later tasks begin: at the end of a day if one ends soon enough. Few tasks stand all together. */
export const laterFrom = (tasks: readonly DeskTaskRow[]): number => {
  if (tasks.length <= firstRows) return tasks.length;
  const earliest = 15;
  const latest = 20;
  const day = tasks.findIndex(({ due }, at) => at >= earliest && due !== tasks[at - 1]?.due);
  return day > 0 && day <= latest ? day : latest;
};

interface Shown {
  hasMore: boolean;
  /** The fold that stands before the task at `from`. */
  later?: { from: number; count: number; open: boolean } | undefined;
}

export const keptTable = (results: HTMLElement, viewer: string) => {
  const rows = new Map<string, HTMLElement>();
  const more = built(moreButton).firstElementChild as HTMLElement;
  const later = built(
    html`<tr class="task-later"><th colspan="6">${fold('Later tasks', '', { due: '0', attributes: html`data-desk-later` })}</th></tr>`,
  ).firstElementChild as HTMLElement;
  let frame: Element | null = null;

  const take = (from: ParentNode) => {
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
    show(tasks: readonly DeskTaskRow[], { hasMore, later: rest }: Shown): void {
      const drawn = rowsOf(tasks);
      const wanted = new Set(rest ? [...drawn.slice(0, rest.from), later, ...drawn.slice(rest.from)] : drawn);
      if (rest) {
        (later.querySelector('details') as HTMLDetailsElement).open = rest.open;
        (later.querySelector('.record-due') as Element).textContent = String(rest.count);
      }
      if (!frame) return;
      if (frame.parentElement !== results) results.replaceChildren(frame);
      const body = frame.querySelector('tbody') as HTMLElement;
      for (const row of [...body.children]) if (!wanted.has(row as HTMLElement)) row.remove();
      let next = body.firstElementChild;
      for (const row of wanted) {
        if (row === next) next = row.nextElementSibling;
        else body.insertBefore(row, next);
      }
      if (!hasMore) frame.nextElementSibling?.remove();
      else if (!frame.nextElementSibling) frame.after(more);
    },
  };
};
