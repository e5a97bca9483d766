/** One volunteer task: preparing, checking in, reporting the result, and the lead's review. */

import { path } from '../../kit/answers.ts';
import { preselected } from '../../kit/forms/decisions.ts';
import { consent, hiddenField, input, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { judgedStamp } from '../../kit/parts/meanings.ts';
import {
  actions,
  asTyped,
  button,
  deskHead,
  facts,
  fileLine,
  fold,
  hint,
  linkButton,
  note,
  panel,
  section,
  split,
  stamp,
  statusLine,
} from '../../kit/parts.ts';
import { pictures } from '../../kit/small-markup.ts';
import { liveLine } from '../../kit/sync/live-page.ts';
import { eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import type { VolunteerTask } from '../../records/volunteer-records.ts';
import { personLabel } from '../../specialist/shared/desk-words.ts';
import { volunteerRequirementSummary } from '../shared/volunteer-brief.ts';
import { streetRouteMarkup } from './street-route.ts';
import { actionForm, text } from './task-forms.ts';
import { tag, taskFacts, volunteerSpace, whenLabel } from './volunteer-frame.ts';

const isIn = ({ status }: VolunteerTask, ...states: string[]): boolean => states.includes(status);

/**
 * Each step has its own evidence, so a later one can be ticked while an earlier one is open. The
 * first two accept every later status as well: a task that is `confirmed`, with an arrival time
 * and no submission, shows three ticks and two open steps.
 */
const progress = (task: VolunteerTask): Markup => {
  const steps = {
    Accepted: isIn(task, 'accepted', 'confirmed', 'attended', 'completed'),
    'Lead confirmed': isIn(task, 'confirmed', 'attended', 'completed'),
    'Checked in': Boolean(task.arrivedAt),
    Submitted: Boolean(task.submission?.submittedAt),
    Verified: task.credit?.status === 'accepted',
  };
  return html`<ol class="volunteer-steps" aria-label="Progress">${Object.entries(steps).map(
    ([name, done]) => html`<li data-done="${String(done)}">${done ? '✓' : '○'} ${name}</li>`,
  )}</ol>`;
};

const checkIn = (task: VolunteerTask): Markup => {
  // The form is tested first, so while the task is still `confirmed` and can start, its worker
  // sees the check-in form. In other cases a recorded time is shown, and failing that the
  // explanation. Someone who is not the worker gets no form.
  if (task.own && task.canStart && isIn(task, 'confirmed'))
    return actionForm(
      'arrival',
      consent('confirm', 'I am at the agreed task check-in point.'),
      'Check in for this task',
    );
  return task.arrivedAt
    ? html`<p><strong>Task check-in: ${whenLabel(task.arrivedAt, task.terms)}</strong></p>`
    : html`<p>Check-in opens when this confirmed task starts. Contact the supervisor for changes.</p>`;
};

const preparing = (task: VolunteerTask): Markup => {
  const { briefing, preparation: brief, role } = task.terms;
  // The text of a route is not enough: without `routeApproved` the worker reads the warning, even
  // if a route was typed in. An approval without a route gives the same warning.
  const route =
    (brief?.routeApproved && brief.route) || 'Not approved / supplied. Ask the supervisor before distribution.';
  // The distribution facts depend on the role in the terms, while the detailed route with its
  // stops depends on `streetRoute`. Either may appear without the other. The help link is for the
  // worker, between confirmation and completion.
  return panel('Prepare', [
    asTyped(briefing || 'Duties not supplied. Contact the supervisor.'),
    volunteerRequirementSummary(brief),
    role === 'street_team' &&
      facts([
        ['Approved route / meeting point', asTyped(route), `Source: ${brief?.routeSource || 'Not supplied'}`],
        ['Distribution target', brief?.target || 'Not supplied'],
      ]),
    task.streetRoute && streetRouteMarkup(task.streetRoute),
    task.own &&
      isIn(task, 'confirmed', 'attended') &&
      linkButton(path`#/work/safety/show/${task.event.id}`, 'Get help / private handoff'),
    hint(
      'Manual task check-in only. No continuous location tracking, public route or photos of customers/strangers are required.',
    ),
    checkIn(task),
  ]);
};

const benefitPanel = ({ terms, benefit, benefitOptions, manage }: VolunteerTask): Markup => {
  // The state stands beside the name, so the lead can see which reservation is actually confirmed
  // before linking it.
  const choices = benefitOptions.map(({ id, name, state }) => [id, `${name} · ${state}`] as const);
  // The linked reservation is preselected. Without one, the value is undefined and the empty first
  // entry asks for a choice.
  const choice = selectField(
    'reservationId',
    'Worker’s actual funded reservation',
    [['', 'Choose confirmed reservation'], ...choices],
    benefit?.id,
  );
  // The terms and the linked reservation are shown to everyone who sees this panel, and the form
  // for linking one to managers alone. Until a reservation is linked, the hint makes clear that
  // the work by itself grants no admission.
  return panel('Your exact benefit', [
    asTyped(terms.benefits || 'Terms need clarification'),
    benefit
      ? [html`<p>${benefit.name} · ${stamp(benefit.state)}</p>`, linkButton(benefit.href, 'Your benefit reservation')]
      : hint(
          'No confirmed benefit reservation linked yet. Claiming work is not admission or an entitlement. The lead must confirm your actual reservation before confirming coverage.',
        ),
    manage && actionForm('benefit', choice, 'Link confirmed reservation'),
    linkButton('#/book/rewards', 'View existing funded benefits', { kind: 'text' }),
  ]);
};

/**
 * One form has two submit buttons. The draft button skips the browser's checks with
 * `formnovalidate`, so unfinished work can be saved although the notes are required. Its name,
 * `draft`, is what `bodyOf` looks for to send `submit: false`. Both fields start from the saved
 * submission, so a draft can be continued.
 */
const reportForm = ({ submission }: VolunteerTask): Markup =>
  actionForm(
    'submission',
    [
      text('notes', 'What u completed / route notes · required to submit', submission?.notes, 2500, true),
      input('count', 'Flyers distributed · optional count', submission?.count, 'number', html`min="0" max="1000000"`),
    ],
    'Submit completion for verification',
    {
      before: button('Save private draft', {
        submit: true,
        name: 'draft',
        value: '1',
        attributes: html`formnovalidate`,
      }),
    },
  );

/**
 * Depends on nothing in the task, so it is built once when the module loads. It is a form apart
 * from the report, because its action has a body of its own: `proofBody` reads `photo`,
 * `permittedPhoto` and `noBystanders` by these names, and a renamed field would be missed there.
 */
const proofFold = fold(
  'Optional approved photo · notes are enough',
  [
    actionForm(
      'proof',
      [
        fileLine('photo', 'JPEG, PNG or WebP · up to 4 MB', {
          accept: pictures,
          attributes: html`required data-carried`,
        }),
        consent('permittedPhoto', 'I have permission to use this photo as private task proof.'),
        consent('noBystanders', 'This avoids customers, strangers and identifying personal details.'),
      ],
      'Add optional private photo',
      { quiet: true },
    ),
    hint('Only a resized, metadata-stripped copy is stored. No original is retained.'),
  ],
  { attributes: html`data-vol-details="proof"` },
);

/**
 * The decision starts empty, so that no verdict is suggested to the lead. A written response is
 * required for an approval as well as for a correction. Like the proof form, it is the same for
 * each task and is built once.
 */
const reviewForm = actionForm(
  'review',
  [
    selectField(
      'decision',
      'Review decision',
      Object.entries({ changes_requested: 'Ask for an update', approve: 'Verify actual completed work' }),
      '',
      { attributes: preselected },
    ),
    text('response', 'Verification / requested correction · required', '', 2000, true),
    consent('confirm', 'I checked the actual work; this does not verify admission or mark payment.'),
  ],
  'Save verification / review',
);

/**
 * Without a credit there is nothing to show, and the falsy value is dropped from the panel. The
 * sticker is offered to the worker alone, not to a lead who looks at the same page, and stops
 * being offered once it is owned.
 */
const creditPart = ({ credit, terms, own, sticker }: VolunteerTask): Value =>
  credit &&
  section('', [
    html`<p>Private contribution: ${judgedStamp(credit.status)} · ${credit.type}</p>`,
    hint(`Verified by ${personLabel(credit.verifiedBy)} · ${whenLabel(credit.verifiedAt, terms)}`),
    actions([
      credit.correctionHref && linkButton(credit.correctionHref, 'Request a credit correction'),
      linkButton('#/book', 'Sticker book · optional'),
    ]),
    own &&
      sticker.canCollect &&
      !sticker.owned &&
      actionForm(
        'sticker',
        [
          html`<p>Collect the Verified Volunteer sticker for your sticker book.</p>`,
          consent('confirm', 'Collect this verified-contribution sticker for my book.'),
        ],
        'Collect sticker',
      ),
  ]);

const completion = (task: VolunteerTask): Markup => {
  const { submission, own, canStart, manage } = task;
  // A report that waits for review or is approved is closed to its author. Any other submission
  // status, such as one that follows a request for changes, leaves it open.
  const isHandedIn = submission?.status === 'submitted' || submission?.status === 'approved';
  // The one condition behind the report form, the removal buttons and the photo form, so they open
  // and close together. An `attended` task of the worker's own that can start is editable without
  // a submission, and closes as soon as the submission is `submitted`.
  const isEditable = own && canStart && isIn(task, 'confirmed', 'attended') && !isHandedIn;
  // Stands in for the notes while there is no submission at all.
  const instead = isIn(task, 'completed')
    ? 'Actual task completion is recorded.'
    : 'Completion opens for the confirmed task when it starts.';
  // The files can be opened by whoever sees the panel, but removed only while the report is
  // editable. The click on a proof goes to `openFile` through `data-vol-file`. Several removal
  // forms may be on the page, and `about` keeps them apart by file id.
  const proofs = submission?.files.map(({ id, name, href }) => [
    button(`Private proof · ${name}`, { attributes: html`data-vol-file="${href}"` }),
    isEditable &&
      actionForm(
        'remove_proof',
        [hiddenField('fileId', id), consent('confirm', 'Remove this unnecessary photo from my private draft.')],
        'Remove proof',
        {
          about: id,
          quiet: true,
        },
      ),
  ]);
  // When not editable, the notes are printed, or the sentence in `instead` if nothing was
  // submitted; a submission without notes prints neither. The review needs a manager who is not
  // the worker, so nobody gets the form for their own work, and a submission that waits for an
  // answer.
  return panel(
    'Completion & useful notes',
    [
      submission && html`<p>${tag(submission.status)}${submission.response && ` · ${submission.response}`}</p>`,
      isEditable ? reportForm(task) : (submission?.notes || !submission) && asTyped(submission?.notes || instead),
      !isEditable && facts([['Flyers distributed', submission?.count]]),
      proofs,
      isEditable && proofFold,
      manage && !own && submission?.status === 'submitted' && reviewForm,
      creditPart(task),
    ],
    { line: task.visibility },
  );
};

/**
 * Has three outcomes: a request that is already made, nothing, or the fold for making one. The
 * request is tested first, so it stays visible whatever the task's status is and also to a lead
 * who must decide on it.
 */
const release = (task: VolunteerTask): Value => {
  const { cancelRequestedAt, cancelReason, terms, manage, own, supervisor } = task;
  // The worker cannot ask twice, since this branch returns before the request form. The panel
  // repeats that the responsibility stays, and a manager gets the form that ends it, with a
  // required reason.
  if (cancelRequestedAt)
    return panel('Release requested', [
      hint(
        `Your responsibility stays in place until staff approves the release. Lead alerted ${whenLabel(cancelRequestedAt, terms)}. No health details are required.`,
      ),
      cancelReason && asTyped(cancelReason),
      manage &&
        actionForm(
          'release',
          text('reason', 'Release decision / coverage handoff · required', '', 1000, true),
          'Approve release & update coverage',
        ),
    ]);
  // Release can be asked for before the work begins. From `attended` on, or for someone else's
  // task, the part is left out.
  if (!own || !isIn(task, 'accepted', 'confirmed')) return undefined;
  const asking = [
    text('reason', 'Reason · optional; no diagnosis or personal details needed', '', 1000),
    consent('confirm', 'Ask staffing to release me. My current responsibility remains until they approve.'),
  ];
  // The reason is optional here, in contrast to the lead's decision above. Naming the supervisor
  // comes first because a request alerts staffing but does not free the worker at once.
  return fold(
    'Can’t make it? Contact / request release',
    [
      hint(
        `Supervisor: ${personLabel(supervisor)}. Use the contact method in your agreed brief for time-sensitive changes. A request alerts staffing; it is not immediate release.`,
      ),
      actionForm('cancel', asking, 'Request release', { quiet: true }),
    ],
    { boxed: true, attributes: html`data-vol-details="release"` },
  );
};

/** `success` is the message after the last action. */
export const taskPage = (task: VolunteerTask, success: string): Markup => {
  const { id, title, event, terms, credit } = task;
  // The side panel with the agreed facts. Its refresh button has no form; the click is picked up
  // by its `data-vol-refresh` attribute in `room.ts`, which reads the page again.
  const about = panel('', [
    taskFacts(terms, task.supervisor),
    actions([
      linkButton(path`#/work/shifts/${id}`, 'Agreement / lead confirmation', { small: true }),
      credit?.correctionHref &&
        linkButton(credit.correctionHref, 'Review credit / request correction', { small: true }),
      button('Review latest updates · keep notes', {
        small: true,
        attributes: html`data-vol-refresh`,
      }),
    ]),
  ]);
  // Two lines here are hooks for the task screen: `mount` starts the live updates when it finds
  // `data-vol-live`, and a new action clears the text in `data-vol-success`. Removing either
  // breaks that link without an error. The event's id goes to the frame for managers, and an empty
  // string for others.
  return volunteerSpace(
    [
      deskHead({
        eyebrow: `Private task · ${eventLocalTimeLabel(terms.timeZone)}`,
        title,
        line: event.title,
        actions: tag(task.status),
      }),
      progress(task),
      liveLine(html`data-vol-live`),
      statusLine(success, { attributes: html`data-vol-success` }),
      task.cancelled &&
        note('warning', 'Show cancelled. Contact the supervisor about any remaining commitment. History is retained.'),
      task.pendingTerms &&
        note('warning', 'New terms proposed. Review your agreement before starting or submitting work.'),
      split(
        about,
        html`<div class="stack loose">${[
          preparing(task),
          terms.compensation === 'benefit' && benefitPanel(task),
          completion(task),
          release(task),
        ]}</div>`,
        { className: 'volunteer-task' },
      ),
    ],
    { sheetOf: task.manage ? event.id : '' },
  );
};
