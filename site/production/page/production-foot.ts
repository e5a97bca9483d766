/** The part below the guide on a production's page. Its code loads after the first drawing. */
import { path } from '../../kit/answers.ts';
import { fieldMounts } from '../../kit/forms/field-mounts.ts';
import { built, html, type Markup } from '../../kit/markup.ts';
import { fold, panel, recordList, recordRow } from '../../kit/parts.ts';
import type { ProductionView } from '../../records/production-records.ts';
import { mountPriority } from '../shared/show-priority.ts';
import { mountTaskList, taskDatabase } from '../task-list/task-list.ts';
import { serveWorkPage } from '../workspace/work-forms.ts';
import type { WorkContext } from '../workspace/work-page.ts';
import { productionTools, toolActions } from './production-tools.ts';

interface Look {
  /** The production can only be read. */
  isArchive: boolean;
  /**
   * Whether the fold with the tools starts open. It has no effect for an archive, which is drawn
   * without that fold.
   */
  opensTools: boolean;
}

const onRecord = ({ tasks }: ProductionView): Markup =>
  panel(
    'Assignments on record',
    recordList(
      tasks.map(({ id, title }) => recordRow({ title, href: path`#/assignment/${id}` })),
      { empty: 'No assignments on record.' },
    ),
  );

/**
 * The same list object goes to the drawing and to the mounting of the task list, so both work with
 * one scope and one set of rights. The caller either places body in its own drawing and calls
 * mount, or calls append on a finished page, which does both.
 */
export const productionFoot = (view: ProductionView, context: WorkContext, { isArchive, opensTools }: Look) => {
  const { event, tasks, rights } = view;
  const list = { member: context.userId(), scope: event.id, title: 'Assignments', canAssign: rights.assign };
  const tools = () =>
    fold('Production tools, assignments + access', productionTools(view), {
      open: opensTools,
      attributes: html`data-work-access`,
    });
  // The tools are built by a function, so an archive never creates their markup.
  const body = isArchive ? onRecord(view) : html`${taskDatabase(tasks, list)}${tools()}`;

  const mount = (page: HTMLElement, signal: AbortSignal): void => {
    serveWorkPage(page, toolActions(view, context), context, signal);
    mountTaskList(page, tasks, list, signal);
    mountPriority(page, view, context, signal);
  };

  return {
    body,
    mount,
    /** Adds this part to a page that was drawn without it. */
    append(page: HTMLElement, signal: AbortSignal): void {
      // The elements have to be on the page first, because the steps after this receive the page
      // and work on what it contains.
      page.append(built(body));
      // The page was drawn before these fields existed, so their mounts are run here for the whole
      // page.
      for (const mountFields of fieldMounts) mountFields(page);
      mount(page, signal);
    },
  };
};
