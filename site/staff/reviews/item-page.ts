/** One request, with everything that a reviewer needs for the decision. */

import { reasonField, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, nothing } from '../../kit/markup.ts';
import {
  button,
  cluster,
  dotted,
  fieldset,
  fold,
  hint,
  note,
  panel,
  recordList,
  recordRow,
  section,
  split,
  submitButton,
} from '../../kit/parts.ts';
import { pageBackLink } from '../../kit/return-links.ts';
import { liveLine } from '../../kit/sync/live-page.ts';
import { actionLabels, labelIn, pageActions } from '../../pages/shared/page-vocabulary.ts';
import type { ReviewHistoryEntry, ReviewItem } from '../../records/review-records.ts';
import { optionalText, requiredText } from '../shared/desk-fields.ts';
import { pacificTime, staffAge } from '../shared/staff-words.ts';
import { applicant, evidence, requestDecision, reviewForm, statusStamp, words } from './review-parts.ts';
import { reviewQueues } from './review-queues.ts';

/**
 * Puts the page together from the functions below, which each pick what they need from the item
 * and may return nothing. `from` is the address to go back to; when it is empty, the link leads to
 * the item's own queue. `userId` matters just to the assignment, where a reviewer may take the
 * request over.
 */
export const itemPage = (item: ReviewItem, from: string, userId: string): Markup => {
  const { title, href } = reviewQueues[item.queue];
  const { issues } = item.ready;
  return html`<div data-way-out>${pageBackLink(from || href, `Back to ${title}`)}</div>
    ${liveLine()}
    ${identity(item)}
    ${issues.length > 0 && note('warning', html`<ul>${issues.map((issue) => html`<li>${issue}</li>`)}</ul>`)}
    ${split(submitted(item), [assignment(item, userId), access(item)])}
    ${decision(item)}
    ${item.claimHref && html`<p><a href="${item.claimHref}">Open original shared-page request</a></p>`}
    ${appeal(item)}
    ${history(item.history)}`;
};

const identity = (item: ReviewItem): Markup => {
  const { label, person, pageName, status, verification, received, ageSeconds, notice } = item;
  // The heading takes tabindex -1 so that a script can move focus to it without adding a stop to
  // the tab order.
  return html`<header class="review-identity">
    <p class="eyebrow">${label}</p>
    ${cluster([html`<h2 tabindex="-1" data-staff-heading>${applicant(person)}</h2>`, statusStamp(status)], { className: 'record-head' })}
    ${pageName && html`<p><strong>${pageName}</strong></p>`}
    <p class="head-line">${dotted(verification, pacificTime(received), staffAge(ageSeconds), `Profile privacy: ${person.privacy}`)}</p>
    ${hint(notice)}
  </header>`;
};

/**
 * The pictures are drawn here because `evidence` skips the key `assets`; without this step they
 * would be missing from the page. When nothing was submitted, `evidence` says so and the list of
 * pictures is empty.
 */
const submitted = ({ evidence: given }: ReviewItem): Markup => {
  // The picture opens in a new tab, and `rel` keeps that tab from reaching back to this page or
  // learning its address.
  const pictures = (given?.assets ?? []).map(
    ({ src }) =>
      html`<a href="${src}" target="_blank" rel="noopener noreferrer"><img class="wide" src="${src}" alt="Submitted profile evidence preview" loading="lazy"></a>`,
  );
  return section(
    'Submitted information & private evidence',
    [evidence(given), pictures.length > 0 && html`<div class="review-pictures">${pictures}</div>`],
    { level: 3 },
  );
};

const assignment = ({ reviewer, canAssignOther, reviewers = [] }: ReviewItem, userId: string): Markup => {
  // Whoever may assign others gets the list of reviewers plus an empty value that stands for
  // nobody. Everyone else gets a single choice, their own id, so the same form then serves to take
  // a request over.
  const owners: [string, string][] = canAssignOther
    ? [['', 'Not assigned'], ...reviewers.map(({ id, name }): [string, string] => [id, name])]
    : [[userId, 'Assign to me']];
  return panel(
    'Reviewer',
    reviewForm(
      'assign',
      [
        selectField('owner', 'Assign reviewer', owners, reviewer?.id),
        reasonField('Private assignment / takeover reason / required', 1500),
      ],
      button('Save reviewer assignment', { submit: true }),
    ),
    { level: 3, line: `Currently ${reviewer?.name ?? 'not assigned'}. Taking over a request requires a reason.` },
  );
};

/**
 * Both halves have words for the empty case, so a member without page actions reads as "Current
 * page member" with "No scoped page actions" rather than as a blank.
 */
const access = ({ member, currentActions }: ReviewItem): Markup =>
  panel(
    'Current page access',
    html`<div><p>${member ? 'Current page member' : 'No current page membership'}</p>${hint(actionLabels(currentActions) || 'No scoped page actions')}</div>`,
    { level: 3 },
  );

const decision = ({ status, member, queue, editableActions, requestedActions }: ReviewItem): Markup => {
  // A request that is no longer pending keeps its decision panel as long as the person is a
  // member. In the access queue this is what leaves room to revoke access after an approval.
  if (status !== 'pending' && !member) return nothing;
  // The boxes start unticked even for actions that were asked for; those merely get a small mark.
  // Ticking stays a deliberate act, and each ticked box adds one more `approvedActions` value to
  // the form.
  const boxes = (editableActions ?? []).map(
    (action) =>
      html`<label class="checkbox-line"><input type="checkbox" name="approvedActions" value="${action}"><span>${labelIn(pageActions, action)}${requestedActions?.includes(action) && html` <small class="muted">· asked for</small>`}</span></label>`,
  );
  // Revoking is offered just for a current member in the access queue. Without editable actions
  // the whole fieldset is left out, so the form then sends no `approvedActions` at all.
  const fields = [
    requestDecision(member && queue === 'access'),
    boxes.length > 0 &&
      fieldset('Page actions to approve — none selected', [
        hint('Membership alone does not grant editing. Only approve actions u intend to grant.'),
        boxes,
      ]),
    requiredText('reason', 'Private decision basis', 1500),
    requiredText('memberMessage', 'Explanation and next step visible to the member', 1500),
    optionalText('internalNote', 'Additional private reviewer notes (optional)', 4000),
  ];
  return panel('Make a decision', reviewForm('decision', fields, submitButton('Preview exact decision')), {
    level: 3,
    className: 'review-decision',
  });
};

/**
 * The empty first choice together with `required` means that no outcome is preselected: a reviewer
 * has to pick one. Neither of the two outcomes grants access by itself, which the second label
 * spells out.
 */
const appealForm = (): Markup =>
  reviewForm(
    'appeal-resolution',
    [
      selectField(
        'outcome',
        'Appeal outcome / required',
        [
          ['', 'Choose an outcome'],
          ['uphold', 'Uphold decision'],
          ['return_to_review', 'Return to review — no approval or grant'],
        ],
        '',
        { attributes: html`required` },
      ),
      reasonField('Private independent review basis / required', 2000),
      requiredText('memberMessage', 'Explanation visible to the appellant', 1500),
    ],
    submitButton('Preview appeal outcome'),
  );

/**
 * There are three cases. Without an appeal nothing is drawn; a pending one shows the form or a
 * waiting note, depending on `canResolveAppeal`; any other state shows the message to the member,
 * or "Recorded outcome" when none was written.
 */
const appeal = ({ appeal: made, canResolveAppeal }: ReviewItem): Markup => {
  if (!made) return nothing;
  // This is worked out for settled appeals too, but it is placed on the page just while the state
  // is pending.
  const waiting = canResolveAppeal
    ? appealForm()
    : note('info', 'Waiting for an eligible independent admin. No one’s access changes while this waits.');
  return panel(
    `Independent appeal · ${words(made.state)}`,
    html`<blockquote class="review-said">${made.reason}</blockquote>
    ${hint('A different K.X admin reviews this, excluding the applicant, original reviewer and this page’s team.')}
    ${made.state === 'pending' ? waiting : html`<p class="review-text">${made.memberMessage || 'Recorded outcome'}</p>`}`,
    { level: 3, className: made.state === 'pending' ? 'review-decision' : undefined },
  );
};

/**
 * Draws one step of the history. An entry without an action takes its decision as the title; one
 * with both also names the decision in the line below.
 */
const entryRow = ({
  action,
  decision,
  at,
  actor,
  reviewer,
  reason,
  internalNote,
  memberMessage,
  effect,
}: ReviewHistoryEntry): Markup => {
  // An empty text gives no fold, so an entry with a reason but no internal note shows one fold
  // instead of an empty second one.
  const kept = (title: string, text?: string) => text && fold(title, html`<p class="review-text">${text}</p>`);
  // The row's key joins time and action, so two steps recorded at the same moment stay distinct as
  // long as their actions differ.
  return recordRow({
    title: words(action || decision),
    due: pacificTime(at),
    line: [
      `Actor: ${actor || 'Not recorded'}`,
      reviewer && `assigned to ${reviewer}`,
      decision && `Decision: ${words(decision)}`,
    ],
    body: [
      memberMessage && html`<p class="review-text"><strong>Member message:</strong> ${memberMessage}</p>`,
      effect && hint(effect),
      (reason || internalNote) &&
        html`<div>${kept('Private decision basis', reason)}${kept('Private notes', internalNote)}</div>`,
    ],
    attributes: html`data-key="${at} ${action}"`,
  });
};

/**
 * Entries keep the order in which they arrive. The text for an empty list says outright that
 * silence is not approval, because a reviewer could read it that way.
 */
const history = (entries: readonly ReviewHistoryEntry[]): Markup =>
  section(
    'Decision & assignment history',
    recordList(entries.map(entryRow), {
      empty: 'No decision has been recorded. An empty history does not mean approval.',
    }),
    { level: 3, className: 'review-history' },
  );
