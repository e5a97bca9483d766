/** What a production's page holds where no phase is worked on: its assignments on record, or its tools when it has no guide. */
import { path } from '../../kit/answers.ts';
import type { Markup } from '../../kit/markup.ts';
import { linkButton, panel, recordList, recordRow } from '../../kit/parts.ts';
import type { ProductionView } from '../../records/production-records.ts';
import { mountPriority } from '../shared/show-priority.ts';
import { taskChip } from '../shared/task-words.ts';
import { whenAndWhere } from '../shared/when-and-where.ts';
import type { WorkContext, WorkPage } from '../workspace/work-page.ts';
import { productionTools, toolActions } from './production-tools.ts';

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

export const withoutGuide = (view: ProductionView, context: WorkContext): WorkPage => ({
  body: [
    whenAndWhere(view),
    linkButton(path`#/work/show/${view.event.id}/tasks`, 'Assignments', { small: true }),
    productionTools(view),
  ],
  ...toolActions(view, context),
  mount: (section, signal) => mountPriority(section, view, context, signal),
});
