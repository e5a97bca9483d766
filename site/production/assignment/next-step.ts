/** The "Next step" panel of an assignment: whose turn it is, and the one thing to do. */
import { isFinishedTask } from '../../crew/shared/finished-tasks.ts';
import { preselected } from '../../kit/forms/decisions.ts';
import { area, hiddenField, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { actions, button, dotted, fieldset, fold, foldList, hint, note, submitButton } from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { payChangeLink } from '../../money/shared/payout-terms.ts';
import type { TaskVerb, WorkTask } from '../../records/task-records.ts';
import { handoffPeople } from '../shared/review-comparisons.ts';
import { workDate } from '../shared/task-words.ts';
import { assignmentPath, awaitsReview, dueDay, hasPay } from '../shared/work-task.ts';
import { longest, typedText, verbButton, workForm } from '../workspace/work-markup.ts';
import { previewSlot, uploadForm, versionName, wayTo } from './deliveries.ts';
import { flyerProofComparison } from './proof-comparison.ts';
import { nextAssignmentStep, stepOf, type TaskAction, type TaskStep } from './task-actions.ts';

/**
 * Every row is drawn even when the show has no value for it, and such a row reads "Awaiting
 * confirmation". The ticks share the name `proofChecks`, which `formsOf` in page.ts gathers into
 * one list of keys, so a key changed here changes what is sent.
 */
const proofChecklist = ({ event, data: { flyerSpec, deliveries } }: WorkTask): Markup => {
  // Each row holds the key that is sent, the label and the value shown. The date row leaves out an
  // empty half before joining: with a date but no time it shows the date alone, without the dot,
  // and with neither it becomes an empty string.
  const proofFacts = [
    ['bill', 'Bill', event.lineup],
    ['date', 'Date and time', [event.date && workDate(event.date), clockText(event.time)].filter(Boolean).join(' · ')],
    ['venue', 'Venue', event.venue],
    ['age', 'Age policy', event.age],
    ['tickets', 'Ticket link', event.ticketUrl],
    ['credit', 'Promoter credit', flyerSpec?.promoter && `Morvane Nightfold Presents: a ${flyerSpec.promoter} show`],
  ];
  return fieldset(
    'Flyer proof',
    [
      hint('Tick what u checked on the flyer. Your ticks are saved with the approval. U can approve without them.'),
      proofFacts.map(
        ([key, label, value]) =>
          html`<label class="checkbox-line"><input type="checkbox" name="proofChecks" value="${key}"><span><strong>${label}</strong> ${value || 'Awaiting confirmation'}</span></label>`,
      ),
    ],
    // The key is the version's id, so that ticks for one version are not restored for the next.
    { className: 'proof-checklist', attributes: html`data-key="${deliveries.at(-1)?.id}"` },
  );
};

/**
 * A verb without an entry here gets no note field in the leading form, so "accept" is drawn as a
 * bare button.
 */
const noteLabels: Partial<Record<TaskVerb, string>> = {
  submit: 'What did you finish? Include the link if there is one.',
  approve: 'Review note (optional)',
  complete: 'Review note (optional)',
};

/**
 * The verb travels in a hidden field, because this form offers a single action. Only "approve"
 * brings the proof checklist with it.
 */
const primaryForm = (task: WorkTask, [action, label]: TaskAction): Markup => {
  const asked = noteLabels[action];
  return workForm(
    'action',
    [
      hiddenField('action', action),
      action === 'approve' && proofChecklist(task),
      asked && area('note', asked, '', longest(3000)),
    ],
    submitButton(label),
    // The key contains the action, so that a note for one step is not restored in another.
    { key: `${task.id} next ${action}` },
  );
};

/**
 * Shares the form name `action` with the leading form, so both are sent by the same handler in
 * page.ts. Here the verb comes from the select field and the one note serves whichever action is
 * chosen.
 */
const moreActions = ({ id }: WorkTask, others: TaskAction[]): Markup =>
  fold(
    'More actions',
    workForm(
      'action',
      [
        selectField('action', 'Action', others, '', { attributes: preselected }),
        area('note', 'Note', '', longest(3000)),
      ],
      button('Update task', { submit: true }),
      { key: `${id} more` },
    ),
  );

/**
 * The order matters. A flyer whose leading verb is "submit" also has `uploads` set, so it gets the
 * first sentence; the wording for a plain submission is left for kinds that take no files. A promo
 * task in progress, for example, reaches it.
 */
const instruction = (task: WorkTask, { primary, reviews, uploads }: TaskStep): string => {
  if (uploads) return 'Add an image or link and send it for review.';
  if (reviews) return 'Review the latest submission and record your decision.';
  return primary?.[0] === 'submit'
    ? 'Record what you finished so the show lead can review it.'
    : nextAssignmentStep(task);
};

const points = (items: Value[]): Markup =>
  html`<ul class="work-points">${items.map((item) => html`<li>${item}</li>`)}</ul>`;

/**
 * Drawn only when `uploads` is set, which `stepOf` allows for flyers and coverage alone. The
 * second branch is therefore the one for flyers, and the format ends in a full stop when none is
 * specified.
 */
const uploadPoints = ({ kind, data: { flyerSpec } }: WorkTask): Markup =>
  points(
    kind === 'coverage'
      ? ['Add a gallery link or an original image.', 'Check that the credits and intended use are clear.']
      : [
          `Check the format${flyerSpec?.format ? ` · ${flyerSpec.format}` : '.'}`,
          'Choose Draft or Final before sending.',
        ],
  );

/**
 * A blocker without an id has no assignment to link to, so its label stays plain text. While this
 * warning stands, `stepOf` holds back "submit", "deliver", "approve" and "complete"; the other
 * actions stay available.
 */
const prerequisites = ({ blockers }: WorkTask): Markup =>
  note(
    'warning',
    points(blockers.map(({ id, label }) => (id ? html`<a href="${assignmentPath(id)}">${label}</a>` : label))),
    {
      title: 'Finish these before submitting or approving',
    },
  );

/**
 * Puts the parts in reading order: the instruction, what stands in the way, the work so far, then
 * the controls. With `uploads` the upload form takes the place of the leading form, which moves
 * into a fold and appears there only once a version has been saved.
 */
export const progressControls = (task: WorkTask): Markup => {
  const { status, assignee, rights, blockers, data } = task;
  const step = stepOf(task);
  const { primary, others, reviews, uploads } = step;
  // Is false when the step neither reviews nor uploads, and undefined when nothing was delivered
  // yet. In both cases the parts that depend on it drop out.
  const latest = (reviews || uploads) && data.deliveries.at(-1);
  // A declined assignment needs a new owner even if the previous one is still recorded. Otherwise
  // the button appears only for unfinished work with no assignee. It triggers the `assign-owner`
  // verb in page.ts.
  const needsOwner = rights.assign && (status === 'declined' || (!assignee && !isFinishedTask(task)));
  return html`<p>${instruction(task, step)}</p>${[
    blockers.length > 0 && prerequisites(task),
    latest &&
      html`<div class="stack tight"><div class="cluster apart"><strong>${versionName(latest)}</strong> ${wayTo(latest, task, 'View', 'Open delivery')}</div>${latest.note && typedText(latest.note)}</div>`,
    flyerProofComparison(task),
    reviews &&
      data.lastDecision?.note &&
      note('info', typedText(data.lastDecision.note), { title: 'Completion notes' }),
    previewSlot,
    needsOwner && actions(verbButton('assign-owner', 'Choose an owner')),
    uploads ? [uploadPoints(task), uploadForm(task)] : primary && primaryForm(task, primary),
    foldList([
      uploads && latest && primary && fold('Submit the saved version', primaryForm(task, primary)),
      others.length > 0 && moreActions(task, others),
    ]),
  ]}`;
};

/**
 * "to" is the reviewer, "from" the assignee, and an empty string means nobody. Accepted coverage
 * counts as the reviewer's turn because it must be confirmed first; once confirmed, the turn goes
 * back to the assignee.
 */
const whoseTurn = (task: WorkTask): string => {
  if (awaitsReview(task) || (task.kind === 'coverage' && task.status === 'accepted')) return 'to';
  return isFinishedTask(task) ? '' : 'from';
};

/** `linked` is the markup of the show tool or phase in which the work is done. */
export const nextStepPanel = (task: WorkTask, linked: Value): Markup => {
  const { id, kind, status, rights, assigneePerson, reviewerName, data } = task;
  const { lastDecision: decision } = data;
  // The owner can reach this link only while the offer is open. As soon as the status is no longer
  // "offered" it disappears.
  const payChange = rights.own && status === 'offered' && hasPay(kind) && payChangeLink('task', id, true);
  // `focusNextStep` in page.ts finds the panel by `data-next-task` and moves the focus to its
  // heading, which takes focus from a script only because of its `tabindex`. The fade after an
  // action looks for the same attribute.
  return html`<section class="panel stack next-step" data-next-task>
    <header><h2 tabindex="-1">Next step</h2></header>
    ${handoffPeople({ from: assigneePerson?.name, to: reviewerName || 'K.X reviewer', next: whoseTurn(task), due: dueDay(task), formatDate: workDate })}
    ${linked}${progressControls(task)}${payChange && actions(payChange)}
    ${decision && html`<p class="small">Latest decision: ${dotted(spaced(decision.action), workDate(decision.created))}</p>`}
  </section>`;
};
