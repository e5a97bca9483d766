/** The contents of an assignment's page. */
import { statusGroups, taskStates } from '../../crew/shared/state-vocabulary.ts';
import { path } from '../../kit/answers.ts';
import { area } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { timeline } from '../../kit/parts/timeline.ts';
import { actions, button, cluster, fold, linkButton, note, panel } from '../../kit/parts.ts';
import { payoutLabel } from '../../money/shared/payout-terms.ts';
import type { WorkTask } from '../../records/task-records.ts';
import { compareShowDetails } from '../shared/review-comparisons.ts';
import { workDate } from '../shared/task-words.ts';
import { briefChanged } from '../shared/work-task.ts';
import { showBrief } from '../workspace/show-brief.ts';
import { taskDeadline } from '../workspace/task-deadline.ts';
import { typedText, verbButton, workForm } from '../workspace/work-markup.ts';
import { deliveriesPanel } from './deliveries.ts';
import { nextStepPanel } from './next-step.ts';
import './assignment.css';

/**
 * Stands in for the whole assignment page when the task has a commission, so its one action leads
 * to the flyer desk.
 */
const commissionPanel = ({ id }: WorkTask): Markup =>
  panel('Versioned flyer commission', [
    html`<p>Review the accepted terms, exact artwork versions, feedback and separate handoff/payment states in this commission.</p>`,
    actions(linkButton(path`#/work/flyers/${id}`, 'Open versioned commission', { kind: 'primary' })),
  ]);

/**
 * Gathers the standing and the links of the task. The payout is compared with null, so an amount
 * of 0 is still shown. The Show Sheet, phase and copy actions need the manage right; the phase
 * link also needs a guidePhase, and the copy button an assignee.
 */
const topRow = (task: WorkTask): Markup => {
  const { id, event_id: show, event, assignee, assigneePerson, rights, data } = task;
  const link = (href: string, label: string) => linkButton(href, label, { small: true });
  return cluster(
    [
      statusGroups(taskStates(task)),
      html`<span>Assigned to ${assigneePerson?.name ?? 'nobody yet'}</span>`,
      taskDeadline(task, data.due, event.timeZone),
      data.expectedPayout != null && html`<span>Expected payout ${payoutLabel(data)}</span>`,
      actions([
        link(path`#/work/task/${id}`, 'Assignment details'),
        rights.manage && [
          link(path`#/work/show/${show}/sheet`, 'Show Sheet'),
          data.guidePhase && link(path`#/production/${show}/${data.guidePhase}`, 'Open related phase'),
          assignee && verbButton('copy-assignment', 'Copy assignment link', { small: true }),
        ],
      ]),
    ],
    { className: 'assignment-standing' },
  );
};

/**
 * An empty brief is replaced by a sentence. The fold shows the event as it is now, not the
 * snapshot taken with the brief, so the two can differ.
 */
const briefPanel = ({ event, data }: WorkTask): Markup =>
  panel('Your brief', [
    typedText(data.brief || 'No extra instructions yet.'),
    data.channel && html`<p class="muted">Channel / format: ${data.channel}</p>`,
    fold('Current show details', showBrief(event)),
  ]);

/**
 * Each comment's text goes through typedText before it enters the timeline. The form key joins the
 * task id with the word "feedback", which keeps it distinct from the keys of the other forms for
 * the same task.
 */
const feedbackPanel = ({ id, data }: WorkTask): Markup =>
  panel('Feedback', [
    timeline(
      data.comments.map(({ name, created, body }) => ({ time: workDate(created), title: name, body: typedText(body) })),
      { history: true, empty: 'No feedback yet.' },
    ),
    workForm(
      'comment',
      area('note', 'Add feedback', '', html`maxlength="3000" required`),
      button('Send feedback', { submit: true }),
      { key: `${id} feedback` },
    ),
  ]);

/**
 * The caller may pass two finished pieces of markup: linked goes into the next step panel, and
 * edit is placed above the deliveries. Either can be left out.
 */
export const assignment = (task: WorkTask, linked?: Value, edit?: Value): Markup => {
  const { data, event } = task;
  // This comes first because a commission replaces every panel below. A commission without a
  // schema still gets the ordinary page.
  if (data.commission?.schema) return commissionPanel(task);
  // The warning compares the snapshot in the task with the current event and appears only when
  // briefChanged finds a difference. It stands above the layout, before the brief it concerns.
  return html`${topRow(task)}
    ${
      briefChanged(data.briefSnapshot, event) &&
      note('warning', compareShowDetails(data.briefSnapshot, event), {
        title: 'Show details changed since this brief was made.',
      })
    }
    <div class="assignment-layout">
      ${briefPanel(task)}${nextStepPanel(task, linked)}
      <div class="stack">${edit}${deliveriesPanel(task)}${feedbackPanel(task)}</div>
    </div>`;
};
