/**
 * One opportunity: its terms, the form to take a place, the member's own application, and the staff's review of all of
 * them.
 */
import { path } from '../../kit/answers.ts';
import { area, consent, reasonField, required } from '../../kit/forms/form-controls.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import {
  actions,
  cluster,
  dotted,
  facts,
  fold,
  foldList,
  formFrame,
  hint,
  linkButton,
  note,
  panel,
  section,
  split,
  submitButton,
} from '../../kit/parts.ts';
import { scopedReturn } from '../../kit/return-links.ts';
import type { Visit } from '../../kit/room.ts';
import { eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import type {
  CrewOpportunity,
  OpportunityAction,
  OpportunityApplication,
  OpportunityOptions,
} from '../../records/open-work-records.ts';
import { volunteerRequirementSummary } from '../shared/volunteer-brief.ts';
import { dateLabel, stateBadge } from '../shared/work-tools.ts';
import { guarded, hoursLabel, payLabel, toolPage, zonedLabel } from './frame.ts';

/**
 * With an application in one of these states, `takingForm` offers no second one. In a state that
 * is not listed, the member may try again if the opportunity allows it. A held place is listed
 * because `ownPanel` has its own form to accept it.
 */
const underWay = 'applied held offered accepted cancel_requested release_review waitlisted fulfilled reassigned'.split(
  ' ',
);

/**
 * A rule that is not listed here gets the text in `termsPanel` about a place that reopens.
 */
const releaseRules: Record<string, string> = {
  manual: 'Staff reviews released places.',
  next_waitlist: 'A freed place is held for the next eligible waitlisted person.',
};

/**
 * A false line stays false, so callers can write a condition in place and `takingPanel` can still
 * tell that nothing is to be shown.
 */
const warnings = (...lines: (string | false)[]): Value[] => lines.map((line) => line && note('warning', line));

/** The member's forms, or those with which staff decide on the application `reviewed`. */
const formsOf =
  (work: CrewOpportunity, reviewed?: OpportunityApplication) =>
  (action: OpportunityAction['action'], body: Value, label: string): Markup =>
    formFrame({
      body,
      actions: submitButton(label, {
        ...(['withdraw', 'decline'].includes(action) && { kind: 'danger' }),
        // Distinguishes the buttons. Otherwise a redraw would move the focus from "apply" to "withdraw".
        attributes: html`data-sends="${action}"`,
      }),
      attributes: html`data-crew-action="${action}" data-application="${reviewed?.id}" data-revision="${work.revision} ${(reviewed ?? work.own)?.revision}" ${guarded}`,
    });

/**
 * The fields shared by taking a free place and accepting a held one. Earlier answers are filled in
 * again. The prefix `answer:` keeps question ids apart from the other field names, and `actionOf`
 * removes it. The ticks about preparation and travel appear only if there is something to confirm;
 * a box that is absent or unticked is sent as not confirmed.
 */
const takingFields = ({ questions, own, terms, schedule }: CrewOpportunity, profile: string): Value => [
  questions.map(({ id, label, required: isRequired }) =>
    area(
      `answer:${id}`,
      isRequired ? `${label} *` : label,
      own?.answers[id],
      html`maxlength="2000" ${isRequired && required}`,
    ),
  ),
  html`<div class="work-ticks">${[
    terms.preparation &&
      consent(
        'requirementsConfirmed',
        'I reviewed the actual age, physical/accessibility requirements, training and breaks; I can contact the supervisor about arrangements. No birth date or medical details are requested.',
        { optional: true },
      ),
    consent('confirmProfile', `Use my current profile: ${profile}`, { optional: true }),
    consent('acceptTerms', 'I reviewed the compensation, hours, duties and requirements.', { optional: true }),
    schedule.warnings.length > 0 &&
      consent('scheduleAck', 'I reviewed the schedule / travel warning.', { optional: true }),
  ]}</div>`,
];

/**
 * Gives undefined if there is nothing to take, so that `takingPanel` can drop out as a whole.
 */
const takingForm = (work: CrewOpportunity, profile: string): Value => {
  const { method, own, remaining, waitlist, terms } = work;
  // Joining the waitlist also needs the qualifications and a schedule that is not blocked. This
  // matters for claims alone; for the other methods `canApply` decides.
  const mayWait = work.canJoinWaitlist && work.qualification.qualified && !work.schedule.blocked;
  const mayTake = method === 'claim' ? work.canClaim || mayWait : work.canApply;
  if (!work.open || underWay.includes(own?.state ?? '') || !mayTake) return undefined;
  const claim = terms.compensation === 'paid' ? 'Claim this paid shift' : 'Claim this volunteer role';
  const taking = method === 'claim' ? claim : 'Send application for staff review';
  // Only the label changes for the waitlist. With 0 places left and a waitlist the button says
  // "Join waitlist", but the action sent is still `claim` or `apply`. Without a waitlist the usual
  // label stays.
  const label = remaining <= 0 && waitlist ? 'Join waitlist' : taking;
  // The method `interest` has no action of its own and is sent as `apply`.
  return formsOf(work)(method === 'claim' ? 'claim' : 'apply', takingFields(work, profile), label);
};

/**
 * Sets out the terms as they are offered. The badge shows the state of the member's own
 * application if there is one, and otherwise that of the opportunity. Hours are followed by the
 * zone of the event, since the reader may be in another one.
 */
const termsPanel = (work: CrewOpportunity, { skills }: OpportunityOptions): Markup => {
  const { terms, remaining, instructions } = work;
  // A skill that has no name in the options is shown by its key. An empty list gives an empty
  // string, for which the text about no additional verification stands in.
  const needed = terms.qualifications.map((skill) => skills[skill] ?? spaced(skill)).join(', ');
  return panel(
    '',
    [
      cluster(
        [
          html`<strong>${work.event?.title ?? 'Previously shared opportunity'}</strong>`,
          stateBadge(work.own?.state ?? work.state),
        ],
        { apart: true },
      ),
      facts([
        ['Compensation', payLabel(terms)],
        [
          'Commitment',
          dotted(dateLabel(terms.date), hoursLabel(terms.call, terms.out)),
          eventLocalTimeLabel(terms.timeZone),
        ],
        ['Location', terms.location || 'Location unconfirmed'],
        [
          'Requirements',
          needed || 'No additional training verification specified',
          terms.role === 'door' && 'Show-specific Door access is also required.',
        ],
      ]),
      // If there is a brief to confirm, it must be visible, whatever the role.
      (terms.preparation || ['other', 'street_team'].includes(terms.role)) &&
        volunteerRequirementSummary(terms.preparation),
      section('Duties', html`<p class="work-text">${terms.duties}</p>`),
      section('Contact', html`<p>${work.contact?.name ?? 'Contact needs staff review'}</p>`),
      html`<p><strong>Apply by ${zonedLabel(terms.responseDeadline, terms.timeZone)}</strong></p>`,
      instructions && html`<p class="work-text">${instructions}</p>`,
      hint([
        `${remaining} ${remaining === 1 ? 'place' : 'places'} open. `,
        work.waitlist ? 'Waitlist available. ' : 'No waitlist. ',
        releaseRules[terms.releaseRule] ?? 'A freed place reopens. A waitlist entry alone does not reserve it.',
        html`<br>Waitlist response window: up to ${terms.responseHours} hours, capped at the application deadline.`,
      ]),
    ],
    { className: 'work-terms' },
  );
};

/** The reasons why the member cannot take a place, or the form to take one. */
const takingPanel = (work: CrewOpportunity, profile: string): Value => {
  // Reasons and form are independent of each other: a member may see a travel warning and still
  // get the form.
  const { qualification, schedule } = work;
  const body = [
    ...warnings(
      ...qualification.reasons,
      ...schedule.reasons,
      ...schedule.warnings,
      !work.open &&
        'This opportunity is closed or its response window ended. Existing accepted work still needs a staff-approved release.',
    ),
    work.method === 'interest' &&
      !qualification.qualified &&
      hint('U can express interest. Staff must verify requirements before allocating a place.'),
    takingForm(work, profile),
  ];
  // False if no line, hint or form remains, as an empty panel would otherwise be drawn.
  return body.some(Boolean) && panel('', body, { className: 'work-answer' });
};

/**
 * A duration of 0 is shown as unconfirmed, like a missing one.
 */
const streetPanel = ({ terms, method }: CrewOpportunity): Markup =>
  panel('Before u commit', [
    facts([
      ['Compensation', payLabel(terms)],
      ['Scheduled effort', terms.durationMinutes ? `${terms.durationMinutes} min` : 'Duration unconfirmed'],
      [
        'How to take this role',
        method === 'claim' ? 'Eligible claim, then lead confirmation' : 'Apply for staff review',
      ],
    ]),
    hint('Use the supervisor contact for training or access arrangements.'),
  ]);

/**
 * What the member sees of an application already made. The state decides which forms appear: a
 * held place can be accepted or withdrawn, while a requested cancellation shows a note and no
 * form.
 */
const ownPanel = (work: CrewOpportunity, own: OpportunityApplication, profile: string): Markup => {
  const { state, position, responseUntil, shiftId, history } = own;
  const zone = work.terms.timeZone;
  const form = formsOf(work);
  // Both forms send `withdraw`. Once a shift exists, the member is asked for a reason and the
  // label speaks of a release request; before that, no reason is asked. The form is built here for
  // each state but placed below only for the five that can be withdrawn.
  const withdrawal = shiftId
    ? form('withdraw', reasonField('Reason for release request', 2000), 'Request release / decline unused offer')
    : form('withdraw', '', 'Withdraw application');
  const steps = history.map((step) => html`<li>${spaced(step.state)} · ${zonedLabel(step.at, zone)}</li>`);
  return panel(
    'Your application',
    [
      position && html`<p><strong>Waitlist position ${position}</strong></p>`,
      responseUntil && html`<p><strong>Reply by ${zonedLabel(responseUntil, zone)}</strong></p>`,
      work.waitlistRule && hint(work.waitlistRule),
      state === 'held' && work.canClaim && form('claim', takingFields(work, profile), 'Accept held place'),
      shiftId &&
        actions(linkButton(path`#/work/shifts/${shiftId}`, 'Open actual shift offer / brief', { kind: 'primary' })),
      ['applied', 'waitlisted', 'held', 'offered', 'accepted'].includes(state) && withdrawal,
      state === 'cancel_requested' &&
        note('info', 'Your responsibility remains in place until staff approves release.'),
      fold('Application history', html`<ol class="work-history">${steps}</ol>`),
    ],
    { actions: stateBadge(state), className: 'own-application work-answer' },
  );
};

/**
 * One application as staff see it. Passing it to `formsOf` puts its id and revision on the forms,
 * which is how `actionOf` tells a staff decision from the member's own action. Waiting
 * applications can be approved or declined, and those asking for release can be released; other
 * states show no form.
 */
const applicationFold = (work: CrewOpportunity, application: OpportunityApplication): Markup => {
  const { id, owner, state, position, qualification, schedule, answers, shiftId } = application;
  const form = formsOf(work, application);
  // An answer can outlast its question. If the question was removed from the opportunity, its id
  // serves as the heading.
  const answered = Object.entries(answers).map(
    ([question, answer]) =>
      html`<p class="work-text"><strong>${work.questions.find((one) => one.id === question)?.label ?? question}</strong><br>${answer}</p>`,
  );
  // False without a warning, which leaves the approval form with just its button.
  const travel =
    Boolean(schedule?.warnings.length) && consent('scheduleAck', 'Travel warning reviewed.', { optional: true });
  // An empty list of reasons joins to an empty string and gives the sentence that the
  // verifications match. If there is no qualification at all, neither is shown.
  return fold(
    dotted(owner?.name ?? 'Former member', spaced(state), position && `waitlist ${position}`),
    [
      qualification && hint(qualification.reasons.join(' ') || 'Required verifications currently match.'),
      schedule && warnings(...schedule.reasons, ...schedule.warnings),
      answered,
      ['applied', 'waitlisted'].includes(state) && [
        form('approve', travel, 'Approve & send shift offer'),
        form('decline', reasonField('Private reason', 2000), 'Decline application'),
      ],
      ['release_review', 'cancel_requested'].includes(state) &&
        form('release', reasonField('Reviewed reason', 2000), 'Approve release & apply slot rule'),
      shiftId && work.event && linkButton(path`#/operations/${work.event.id}/crew`, 'Open show staffing'),
    ],
    { attributes: html`data-id="${id}"` },
  );
};

/**
 * Missing applications are treated like an empty list.
 */
const reviewPanel = (work: CrewOpportunity): Markup =>
  panel(
    'Staffing review',
    [
      hint(
        'Approval sends an actual offer. The worker still accepts, and the lead confirms. No training record or staff permission is granted by an application.',
      ),
      foldList(
        (work.applications ?? []).map((application) => applicationFold(work, application)),
        { empty: 'No applications yet.' },
      ),
    ],
    { actions: linkButton(path`#/work/opportunities/${work.id}/edit`, 'Edit opportunity', { small: true }) },
  );

/** `profile` is the name under which the member would apply. */
export const workDetail = (
  visit: Visit,
  work: CrewOpportunity,
  options: OpportunityOptions,
  profile: string,
): Markup => {
  // The address to return to comes from the page's query, so it is taken only through
  // `scopedReturn`, which is given the two places allowed here. If that yields nothing, the way
  // back is the list. The label below follows the result.
  const href =
    scopedReturn(visit.query.get('return'), '#/work/opportunities', '#/work/volunteer') || '#/work/opportunities';
  const back = {
    href,
    label: href.startsWith('#/work/volunteer') ? 'Back to volunteer work' : 'Back to opportunities',
  };
  // The three parts are independent: a manager who has also applied sees both the own application
  // and the review. Parts that do not apply are false or undefined.
  const aside = [
    takingPanel(work, profile),
    work.own && ownPanel(work, work.own, profile),
    work.manager && reviewPanel(work),
  ];
  return toolPage('opportunities', { title: work.title, line: 'Review the real terms before committing.', back }, [
    work.terms.role === 'street_team' && streetPanel(work),
    split(termsPanel(work, options), aside, { className: 'work-detail' }),
  ]);
};

/** The request of a form on this page. */
export const actionOf = (
  work: CrewOpportunity,
  form: HTMLFormElement,
  data: FormData,
  requestId: string,
): OpportunityAction => {
  // These two come from the attributes that `formsOf` wrote, not from fields, so the form data
  // does not contain them.
  const { crewAction, application: id } = form.dataset;
  // With an id, staff decide on that application; without one, the member acts on the own
  // application, which may not exist yet. The revision sent below is taken from whichever was
  // found.
  const application = id ? work.applications?.find((one) => one.id === id) : work.own;
  // Cuts off the seven characters of `answer:`, so `answer:q1` becomes `q1`. Other fields are
  // skipped.
  const answers = [...data].flatMap(([name, value]) => (name.startsWith('answer:') ? [[name.slice(7), value]] : []));
  // Revisions come from the opportunity as it was drawn, so they describe what the sender saw.
  // `has` is enough for the ticks, because an unticked box is absent from form data. For the
  // schedule it is not a yes or no that is sent, but the `ack` of the warning shown: the
  // application's own if it has one, otherwise the opportunity's, and an empty string if the box
  // was not ticked.
  return {
    action: crewAction as OpportunityAction['action'],
    requestId,
    revision: work.revision,
    termsRevision: work.termsRevision,
    applicationRevision: application?.revision,
    applicationId: id || undefined,
    requirementsConfirmed: data.has('requirementsConfirmed'),
    confirmProfile: data.has('confirmProfile'),
    acceptTerms: data.has('acceptTerms'),
    reason: String(data.get('reason') ?? ''),
    answers: Object.fromEntries(answers),
    scheduleAck: data.has('scheduleAck') ? application?.schedule?.ack || work.schedule.ack : '',
  };
};
