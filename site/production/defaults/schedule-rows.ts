/** A promotion schedule as rows of tasks. They write the schedule's text, which is what the form sends. */
import { built, html, type Markup } from '../../kit/markup.ts';
import { repeatList, repeatRow } from '../../kit/parts/repeat-rows.ts';
import { fieldset } from '../../kit/parts.ts';
import type { TemplateRow } from '../../records/work-page-records.ts';
import { templateRows, templateText } from './template-lines.ts';

/** The record counts towards the show, people count back from it. */
const taskRow = ([title, offset]: TemplateRow | [] = []): Markup =>
  repeatRow(
    'Task',
    html`<label><span>Days before</span><input type="number" step="any" required value="${offset === undefined ? '' : 0 - offset}" data-task-days></label>
      <label><span>Task</span><input required value="${title}" data-task-title></label>`,
    { movable: false },
  );

export const scheduleFields = (name: string, title: string, rows: readonly TemplateRow[]): Markup =>
  fieldset(
    title,
    repeatList(rows.map(taskRow), {
      blank: taskRow(),
      add: 'Add a task',
      className: 'work-tasks',
      attributes: html`data-schedule="${name}"`,
    }),
  );

const textOf = (list: Element): string => {
  const typedIn = (row: Element, field: string) => row.querySelector<HTMLInputElement>(field)?.value ?? '';
  return templateText(
    [...list.querySelectorAll('.repeat-row')].map((row) => [
      typedIn(row, '[data-task-title]'),
      0 - Number(typedIn(row, '[data-task-days]')),
    ]),
  );
};

/** Text that is no schedule yet leaves the rows as they are: saving says what is wrong with it. */
const drawRows = (list: Element, text: string): void => {
  let rows: TemplateRow[];
  try {
    rows = templateRows(text);
  } catch {
    return;
  }
  if (templateText(rows) === textOf(list)) return;
  for (const row of list.querySelectorAll('.repeat-row')) row.remove();
  list.prepend(built(html`${rows.map(taskRow)}`));
};

/** Keeps rows and text alike, whichever of them somebody writes in. */
export const bindSchedules = (section: HTMLElement, signal: AbortSignal): void => {
  for (const list of section.querySelectorAll<HTMLElement>('[data-schedule]')) {
    const text = section.querySelector<HTMLTextAreaElement>(`textarea[name="${list.dataset.schedule}"]`);
    if (!text) continue;
    const write = (): void => {
      text.value = textOf(list);
    };
    drawRows(list, text.value);
    list.addEventListener('input', write, { signal });
    list.addEventListener('change', write, { signal });
    text.addEventListener('input', () => drawRows(list, text.value), { signal });
  }
};
