/** The "Next step" panel of an assignment: whose turn it is, and the one thing to do. */
import { isFinishedTask } from '../../crew/shared/finished-tasks.ts';
import { isPicture } from '../../crew/shared/workspace-flyers.ts';
import { area, hiddenField, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { isWide } from '../../kit/page/wide-folds.ts';
import { actions, button, dotted, fold, foldList, hint, note, submitButton } from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { payChangeLink } from '../../money/shared/payout-terms.ts';
import type { TaskDelivery, TaskFile, TaskVerb, WorkTask } from '../../records/task-records.ts';
import { handoffPeople } from '../shared/review-comparisons.ts';
import { workDate } from '../shared/task-words.ts';
import { assignmentPath, awaitsReview, hasPay } from '../shared/work-task.ts';
import { longest, typed, verbButton, workForm } from '../workspace/work-markup.ts';
import { previewSlot, uploadForm, versionName, wayTo } from './deliveries.ts';
import { flyerProofComparison, latestProof } from './proof-comparison.ts';
import {
  completionNote,
  latestDelivery,
  nextAssignmentStep,
  stepOf,
  type TaskAction,
  type TaskStep,
} from './task-actions.ts';

const proofChecklist = ({ event, data: { flyerSpec, deliveries } }: WorkTask): Markup => {
  const proofFacts = [
    ['bill', 'Bill', event.lineup],
    ['date', 'Date and time', [event.date && workDate(event.date), clockText(event.time)].filter(Boolean).join(' · ')],
    ['venue', 'Venue', event.venue],
    ['age', 'Age policy', event.age],
    ['tickets', 'Ticket link', event.ticketUrl],
    ['credit', 'Promoter credit', flyerSpec?.promoter && `Morvane Nightfold Presents: a ${flyerSpec.promoter} show`],
  ];
  // What was ticked for one version is not carried to the next.
  const facts = html`<fieldset class="proof-checklist" data-key="${deliveries.at(-1)?.id}">
    <legend class="sr-only">Flyer proof</legend>
    ${hint('Tick what u checked on the flyer. It is kept with the approval, which also works without.')}
    ${proofFacts.map(
      ([key, label, value]) =>
        html`<label class="checkbox-line"><input type="checkbox" name="proofChecks" value="${key}"><span><strong>${label}</strong> ${value || 'Awaiting confirmation'}</span></label>`,
    )}
  </fieldset>`;
  return fold('Flyer proof', facts, { open: isWide(), attributes: html`data-open-when-wide` });
};

const noteLabels: Partial<Record<TaskVerb, string>> = {
  submit: 'What did you finish? Include the link if there is one.',
  approve: 'Review note (optional)',
  complete: 'Review note (optional)',
};

const primaryForm = (task: WorkTask, [action, label]: TaskAction): Markup => {
  const asked = noteLabels[action];
  const field = asked && area('note', asked, '', longest(3000));
  const isAsked = action === 'submit';
  return workForm('action', [hiddenField('action', action), isAsked && field], submitButton(label), {
    // What was noted for one step is not said in another that has taken its place.
    key: `${task.id} next ${action}`,
    // What can go with a decision stands below it.
    below: !isAsked && field && foldList([action === 'approve' && proofChecklist(task), fold('Add a note', field)]),
  });
};

/** Whoever turns an offer down can say why. */
const declineFold = ({ id }: WorkTask, [action, label]: TaskAction): Markup =>
  fold(
    label,
    workForm(
      'action',
      [hiddenField('action', action), area('note', 'Note', '', longest(3000))],
      button(label, { submit: true }),
      { key: `${id} decline` },
    ),
  );

const moreActions = ({ id }: WorkTask, others: TaskAction[]): Markup =>
  fold(
    'More actions',
    workForm(
      'action',
      [selectField('action', 'Action', others), area('note', 'Note', '', longest(3000))],
      button('Update task', { submit: true }),
      { key: `${id} more` },
    ),
  );

const instruction = (task: WorkTask, { primary, reviews, uploads }: TaskStep): string => {
  if (uploads) return 'Add an image or link and send it for review.';
  if (reviews) return 'Review the latest submission and record your decision.';
  return primary?.[0] === 'submit'
    ? 'Record what you finished so the show lead can review it.'
    : nextAssignmentStep(task);
};

const points = (items: Value[]): Markup =>
  html`<ul class="work-points">${items.map((item) => html`<li>${item}</li>`)}</ul>`;

const uploadPoints = ({ kind, data: { flyerSpec } }: WorkTask): Markup =>
  points(
    kind === 'coverage'
      ? ['Add a gallery link or an original image.', 'Check that the credits and intended use are clear.']
      : [
          `Check the format${flyerSpec?.format ? ` · ${flyerSpec.format}` : '.'}`,
          'Choose Draft or Final before sending.',
        ],
  );

const prerequisites = ({ blockers }: WorkTask): Markup =>
  note(
    'warning',
    points(blockers.map(({ id, label }) => (id ? html`<a href="${assignmentPath(id)}">${label}</a>` : label))),
    {
      title: 'Finish these before submitting or approving',
    },
  );

/** The version that is waiting for a decision, when it can be seen here. */
const picturedProof = (task: WorkTask): TaskFile | undefined => {
  const fileId = stepOf(task).reviews && latestDelivery(task)?.fileId;
  return task.files.find(({ id, mime }) => id === fileId && isPicture(mime));
};

/** A proof that is seen bears its version itself. */
const latestVersion = (task: WorkTask, latest: TaskDelivery): Value => {
  const said = latest.note && typed(latest.note);
  if (picturedProof(task)) return said;
  return html`<div class="stack tight"><div class="cluster apart"><strong>${versionName(latest)}</strong> ${wayTo(latest, task, 'View', 'Open delivery')}</div>${said}</div>`;
};

export const progressControls = (task: WorkTask): Markup => {
  const { status, assignee, rights, blockers } = task;
  const step = stepOf(task);
  const { primary, uploads } = step;
  const decline = step.others.find(([action]) => action === 'decline');
  const others = step.others.filter((action) => action !== decline);
  const latest = latestDelivery(task);
  const completed = completionNote(task);
  const needsOwner = rights.assign && (status === 'declined' || (!assignee && !isFinishedTask(task)));
  const proof = picturedProof(task);
  const work = [
    html`<p class="${proof && 'phone-sr-only'}">${instruction(task, step)}</p>`,
    blockers.length > 0 && prerequisites(task),
    latest && latestVersion(task, latest),
    completed && note('info', typed(completed), { title: 'Completion notes' }),
    !proof && previewSlot,
    needsOwner && actions(verbButton('assign-owner', 'Choose an owner')),
    uploads ? [uploadPoints(task), uploadForm(task)] : primary && primaryForm(task, primary),
    foldList([
      flyerProofComparison(task),
      decline && declineFold(task, decline),
      uploads && latest && primary && fold('Submit the saved version', primaryForm(task, primary)),
      others.length > 0 && moreActions(task, others),
    ]),
  ];
  if (!latest || !proof) return html`${work}`;
  return html`<div class="proof-review">${latestProof(proof, versionName(latest))}<div class="stack">${work}</div></div>${previewSlot}`;
};

const whoseTurn = (task: WorkTask): string => {
  if (awaitsReview(task) || (task.kind === 'coverage' && task.status === 'accepted')) return 'to';
  return isFinishedTask(task) ? '' : 'from';
};

export const nextStepPanel = (task: WorkTask): Markup => {
  const { id, kind, status, rights, assigneePerson, reviewerName, data } = task;
  const { lastDecision: decision, due } = data;
  const people = handoffPeople({
    from: assigneePerson?.name,
    to: reviewerName || 'K.X reviewer',
    next: whoseTurn(task),
    due,
    formatDate: workDate,
  });
  // Whoever decides on a picture sees that first.
  const isSeen = picturedProof(task);
  const payChange = rights.own && status === 'offered' && hasPay(kind) && payChangeLink('task', id, true);
  return html`<section class="panel stack next-step" data-next-task>
    <header><h2 tabindex="-1">Next step</h2></header>
    ${isSeen ? [progressControls(task), people] : [people, progressControls(task)]}${payChange && actions(payChange)}
    ${decision && html`<p class="small">Latest decision: ${dotted(spaced(decision.action), workDate(decision.created))}</p>`}
  </section>`;
};
