/** The body of an assignment's page. */
import { nextTask, statusGroups, taskStates } from '../../crew/shared/state-vocabulary.ts';
import { path } from '../../kit/answers.ts';
import { area } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { isGiven } from '../../kit/parts/extras.ts';
import { nextStep } from '../../kit/parts/steps.ts';
import { timeline } from '../../kit/parts/timeline.ts';
import { button, dotted, fold, foldedPanel, linkButton, moreMenu, note, panel } from '../../kit/parts.ts';
import { payoutLabel } from '../../money/shared/payout-terms.ts';
import type { WorkTask } from '../../records/task-records.ts';
import { compareShowDetails } from '../shared/review-comparisons.ts';
import { kindNames, workDate } from '../shared/task-words.ts';
import { briefChanged } from '../shared/work-task.ts';
import { showBrief } from '../workspace/show-brief.ts';
import { taskDeadline } from '../workspace/task-deadline.ts';
import { typed, verbButton, workForm } from '../workspace/work-markup.ts';
import { deliveriesPanel } from './deliveries.ts';
import { nextStepPanel } from './next-step.ts';
import { completionNote } from './task-actions.ts';
import './assignment.css';

/** The work itself is done at the flyer desk. */
const commissionPanel = (task: WorkTask): Markup => {
  const { action, owner } = nextTask(task);
  return nextStep({
    eyebrow: dotted('Versioned flyer commission', owner && `Up next: ${owner}`),
    title: action,
    body: html`<p>Review the accepted terms, exact artwork versions, feedback and separate handoff/payment states in this commission.</p>`,
    actions: linkButton(path`#/work/flyers/${task.id}`, 'Open versioned commission', { kind: 'primary' }),
    className: 'form-width',
  });
};

/** The quiet line under the title. */
export const taskLine = (task: WorkTask): Markup => {
  const { kind, event, assigneePerson, data } = task;
  return dotted(
    kindNames[kind],
    event.title,
    `Assigned to ${assigneePerson?.name ?? 'nobody yet'}`,
    data.expectedPayout != null && `Expected payout ${payoutLabel(data)}`,
  );
};

/** Beside the title: where more is known. */
export const waysOn = ({ id, event_id: show, assignee, rights, data }: WorkTask): Value => {
  if (data.commission?.schema) return false;
  const details = linkButton(path`#/work/task/${id}`, 'Assignment details');
  if (!rights.manage) return details;
  return moreMenu('More', [
    details,
    linkButton(path`#/work/show/${show}/sheet`, 'Show Sheet'),
    data.guidePhase && linkButton(path`#/production/${show}/${data.guidePhase}`, 'Open related phase'),
    assignee && verbButton('copy-assignment', 'Copy assignment link'),
  ]);
};

/** Below the title: when it is due and how it stands, each fact once. A commission's other states are at the flyer desk. */
export const taskStanding = (task: WorkTask): Markup => {
  const { data, event } = task;
  const states = taskStates(task).slice(0, data.commission?.schema ? 1 : undefined);
  const told = new Set<string>();
  const news = states.filter(({ label }) => !told.has(label) && told.add(label));
  return html`<div class="cluster assignment-standing">
    <span class="kx-status-fact" data-tone="quiet"><small class="phone-sr-only">Deadline</small> ${taskDeadline(task, data.due, event.timeZone)}</span>
    ${news.length > 0 && statusGroups(news)}
  </div>`;
};

const briefPanel = ({ event, data }: WorkTask): Markup =>
  panel('Your brief', [
    briefChanged(data.briefSnapshot, event) &&
      note('warning', compareShowDetails(data.briefSnapshot, event), {
        title: 'Show details changed since this brief was made.',
      }),
    typed(data.brief || 'No extra instructions yet.'),
    data.channel && html`<p class="muted">Channel / format: ${data.channel}</p>`,
    fold('Current show details', showBrief(event)),
  ]);

/** What the next step quotes is not said again. Until there are replies, only their form is on offer. */
const feedbackPanel = (task: WorkTask): Markup => {
  const { id, data } = task;
  const note = completionNote(task);
  const quoted = data.comments.findLastIndex(({ body }) => body === note);
  const replies = data.comments.filter((_, at) => at !== quoted);
  const form = workForm(
    'comment',
    area('note', 'Add feedback', '', html`maxlength="3000" required`),
    button('Send feedback', { submit: true }),
    { key: `${id} feedback` },
  );
  if (!replies.length) return foldedPanel('Feedback', form);
  const said = replies.map(({ name, created, body }) => ({ time: workDate(created), title: name, body: typed(body) }));
  return panel('Feedback', [timeline(said, { history: true }), form]);
};

/** `linked` is the show tool or the phase that the work is done in. */
export const assignment = (task: WorkTask, linked?: Value, edit?: Value): Markup => {
  if (task.data.commission?.schema) return commissionPanel(task);
  return html`<div class="assignment-layout">
    ${briefPanel(task)}${nextStepPanel(task)}
    ${isGiven(linked) && html`<div class="panel assignment-linked">${linked}</div>`}
    <div class="stack">${edit}${deliveriesPanel(task)}${feedbackPanel(task)}</div>
  </div>`;
};
