/** The contents of the fold with a guide's tools. */
import { contentStageLabel, contentStages } from '../../crew/shared/workspace-calendar.ts';
import { path } from '../../kit/answers.ts';
import { selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { actions, button, fold, formGrid, hint, linkButton, note } from '../../kit/parts.ts';
import type { GuidedView, GuidePhase } from '../../records/production-records.ts';
import { phaseArchiveView } from '../shared/phase-rules.ts';
import { prioritySelect } from '../shared/show-priority.ts';
import { readyLine } from './guidance.ts';
import { actionButton, guideForm, liveHeader } from './guide-parts.ts';
import { adminSetup } from './staff-decisions.ts';

/**
 * For history the warning is a folded fact, since the deadlines can no longer be acted on.
 * Otherwise it is an open notice asking for new dates.
 */
const scheduleWarning = (isHistory: boolean): Markup =>
  isHistory
    ? fold('Recorded scheduling warning', html`<p>Some phase deadlines were recorded after the show date.</p>`)
    : note(
        'warning',
        'Some phase deadlines fall after the show. An administrator should set realistic dates in K.X decisions + deadlines before work is scheduled.',
        { title: 'Short-notice schedule needs a K.X decision.', className: 'guide-feedback' },
      );

/**
 * Each setting depends on its own right, so somebody may see one, both or neither.
 */
const calendarSettings = (view: GuidedView): Markup => {
  const { event, project, rights } = view;
  // Cancelling is not offered as a calendar status here; the other stages become pairs of value
  // and label.
  const stages = contentStages.filter(({ id }) => id !== 'cancelled').map(({ id, label }) => [id, label] as const);
  // The empty value stands for no manual choice. Its label names the stage in the view, so the
  // effect of leaving it automatic is visible.
  const automatic = ['', `Automatic · ${contentStageLabel(view.contentStage)}`] as const;
  return formGrid(
    [
      rights.canSetPriority &&
        prioritySelect('Calendar priority', event.id, project.revision, project.data.priorityOverride),
      rights.editProduction &&
        guideForm(
          'content-stage',
          selectField('stage', 'Calendar content status', [automatic, ...stages], project.data.contentStage),
          button('Save status', { submit: true }),
        ),
    ],
    { className: 'guide-settings' },
  );
};

/**
 * The contents of the tools fold for the chosen phase. The summary line and the links appear for
 * records too, while whatever changes the show is left out for them.
 */
export const toolsMarkup = (view: GuidedView, phase: GuidePhase): Markup => {
  const { event, guide, project, rights } = view;
  const isRecord = phaseArchiveView(guide, phase.id);
  // The `data-a45-total` span is refreshed by `paintGuidance` with the same `readyLine`, so its
  // hook and its text have to match there.
  return html`${[
    html`<p><span data-a45-total>${readyLine(guide.progress)}</span> · ${project.data.lead?.name || 'No show lead assigned'}</p>`,
    actions([
      rights.canSetPriority && linkButton(path`#/staff-show/${event.id}/manage`, 'Manage show'),
      actionButton('day-sheet', 'Download show-day sheet'),
      guide.publicEventId
        ? linkButton(path`#/event/${guide.publicEventId}`, 'Public show page')
        : hint('Only your assigned team + authorized staff'),
    ]),
    guide.scheduleWarnings.length > 0 && scheduleWarning(isRecord || guide.showState === 'past'),
    !isRecord && [liveHeader, adminSetup(view, phase.id), calendarSettings(view)],
  ]}`;
};
