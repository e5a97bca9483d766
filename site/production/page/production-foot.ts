/** What stands below the guide of a production. The first drawing of a visit does not wait for it. */
import { assignTaskButton } from '../../crew/shared/assign-task-button.ts';
import { path } from '../../kit/answers.ts';
import { fieldMounts } from '../../kit/forms/field-mounts.ts';
import { built, html, type Markup } from '../../kit/markup.ts';
import { actions, facts, fold, foldList, panel, recordList, recordRow } from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { ProductionView } from '../../records/production-records.ts';
import { taskChip } from '../shared/task-words.ts';
import { mountTaskList, taskDatabase } from '../task-list/task-list.ts';
import { serveWorkPage } from '../workspace/work-forms.ts';
import type { WorkContext } from '../workspace/work-page.ts';
import { mountPriority, productionTools, toolActions } from './production-tools.ts';

const dateCaptions: Record<string, string> = { approved: 'Approved date', draft: 'Preferred date' };

const venueOf = ({ event, record, guide }: ProductionView): string => {
  const chosen = guide?.venues.filter(({ id }) => guide.request.venueIds.includes(id)) ?? [];
  const requested = chosen.map(({ name }) => name).join(' · ') || record.requestedVenue;
  return event.venue || (requested ? `${requested} (requested)` : 'Awaiting decision');
};

const whenAndWhere = (view: ProductionView): Markup => {
  const { event, record } = view;
  const caption = event.published ? 'Published date' : (dateCaptions[record.dateStatus] ?? 'Requested date');
  return fold(
    'Show date, venue & time',
    facts([
      [caption, dayLabel(event.date, { empty: 'Not set' })],
      ['Venue', venueOf(view)],
      ['Show start', clockText(event.time) || 'Awaiting confirmation'],
    ]),
  );
};

export const onRecord = ({ tasks }: ProductionView): Markup =>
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
  const list = { member: context.userId(), scope: event.id, title: '' };
  // The tab of tasks shows them at once.
  const assignments = [rights.assign && actions(assignTaskButton(event.id)), taskDatabase(tasks, list)];
  const access = { attributes: html`data-work-access` };
  const body = isArchive
    ? html`${whenAndWhere(view)}${onRecord(view)}`
    : foldList([
        whenAndWhere(view),
        fold('Assignments', assignments, {
          due: String(tasks.length),
          attributes: html`data-key="assignments" data-view-anchor="assignments"`,
        }),
        fold('Production tools, assignments + access', productionTools(view), access),
      ]);

  const mount = (section: HTMLElement, signal: AbortSignal): void => {
    serveWorkPage(section, toolActions(view, context), context, signal);
    mountTaskList(section, tasks, list, signal);
    mountPriority(section, view, context, signal);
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
