/** What stands below the guide of a production. The first drawing of a visit does not wait for it. */
import { path } from '../../kit/answers.ts';
import { fieldMounts } from '../../kit/forms/field-mounts.ts';
import { built, html, type Markup } from '../../kit/markup.ts';
import { fold, panel, recordList, recordRow } from '../../kit/parts.ts';
import type { ProductionView } from '../../records/production-records.ts';
import { taskChip } from '../shared/task-words.ts';
import { mountTaskList, taskDatabase } from '../task-list/task-list.ts';
import { serveWorkPage } from '../workspace/work-forms.ts';
import type { WorkContext } from '../workspace/work-page.ts';
import { mountPriority, productionTools, toolActions } from './production-tools.ts';

const onRecord = ({ tasks }: ProductionView): Markup =>
  panel(
    'Assignments on record',
    recordList(
      tasks.map(({ id, title, status }) =>
        recordRow({ title, href: path`#/assignment/${id}`, stamp: taskChip(status) }),
      ),
      { empty: 'No assignments on record.' },
    ),
  );

export const productionFoot = (view: ProductionView, context: WorkContext, isArchive: boolean) => {
  const { event, tasks, rights } = view;
  const list = { member: context.userId(), scope: event.id, title: 'Assignments', canAssign: rights.assign };
  const body = isArchive
    ? onRecord(view)
    : html`${taskDatabase(tasks, list)}${fold('Production tools, assignments + access', productionTools(view), { attributes: html`data-work-access` })}`;

  /** `toAccess`: its reader has come for the tools. */
  const mount = (section: HTMLElement, signal: AbortSignal, toAccess = false): void => {
    serveWorkPage(section, toolActions(view, context), context, signal);
    mountTaskList(section, tasks, list, signal);
    mountPriority(section, view, context, signal);
    const tools = toAccess && section.querySelector<HTMLDetailsElement>('[data-work-access]');
    if (!tools) return;
    tools.open = true;
    requestAnimationFrame(() => tools.scrollIntoView({ block: 'start' }));
  };

  return {
    body,
    mount,
    /** Adds it to a page that was drawn without it. */
    append(section: HTMLElement, signal: AbortSignal): void {
      section.querySelector('[data-guide-shell]')?.after(built(body));
      for (const mountFields of fieldMounts) mountFields(section);
      mount(section, signal);
    },
  };
};
