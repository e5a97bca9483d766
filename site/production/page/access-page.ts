/** The settings of one production on a page of their own: its brief, its notes and lead, and what was changed. */
import { html } from '../../kit/markup.ts';
import { deskHead, dotted } from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { ProductionView } from '../../records/production-records.ts';
import { phaseHistoryLocked } from '../shared/phase-rules.ts';
import { mountPriority } from '../shared/show-priority.ts';
import type { DrawPage } from '../workspace/work-page.ts';
import { onRecord } from './production-foot.ts';
import { productionTools, toolActions } from './production-tools.ts';

export const accessPage: DrawPage<ProductionView> = (view, context) => {
  const { event, guide } = view;
  return {
    body: [
      deskHead({ title: event.title, show: dotted(dayLabel(event.date), event.venue) }),
      guide && phaseHistoryLocked(guide) ? onRecord(view) : productionTools(view),
    ],
    attributes: html`data-work-access`,
    ...toolActions(view, context),
    mount: (section, signal) => mountPriority(section, view, context, signal),
  };
};
