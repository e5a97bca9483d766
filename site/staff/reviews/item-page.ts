/** One request, with everything that a reviewer decides it by. */

import { path } from '../../kit/answers.ts';
import { reasonField, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, nothing } from '../../kit/markup.ts';
import {
  button,
  cluster,
  dotted,
  fieldset,
  fold,
  hint,
  linkButton,
  note,
  panel,
  recordList,
  recordRow,
  section,
  split,
  stack,
  submitButton,
} from '../../kit/parts.ts';
import { pageBackLink, pathOf, queryOf, withReturn } from '../../kit/return-links.ts';
import { liveLine } from '../../kit/sync/live-page.ts';
import { actionLabels, labelIn, pageActions } from '../../pages/shared/page-vocabulary.ts';
import type {
  ReviewHistoryEntry,
  ReviewItem,
  ReviewQueue,
  ReviewQueueName,
  ReviewRequest,
} from '../../records/review-records.ts';
import { optionalText, requiredText } from '../shared/desk-fields.ts';
import { pacificTime } from '../shared/staff-words.ts';
import {
  ageOf,
  applicant,
  decisionField,
  evidence,
  isOpen,
  mayApprove,
  reviewForm,
  statusStamp,
  words,
} from './review-parts.ts';
import { reviewQueues } from './review-queues.ts';

/** The list that a request was opened from, as it is now. The request is read without it, too. */
export const queueBehind = async (
  { queue }: ReviewItem,
  from: string,
  read: (queue: ReviewQueueName, filters: URLSearchParams) => Promise<ReviewQueue>,
): Promise<ReviewQueue | undefined> => {
  const filters = pathOf(from) === reviewQueues[queue].href ? queryOf(from) : new URLSearchParams();
  return read(queue, filters).catch(() => undefined);
};

/**
 * What a reviewer who works off a queue goes on with: the request after this one, or else the queue's first. Those that
 * still lack something, such as a confirmed email, or that a colleague reviews wait until no other is left.
 */
const requestAfter = (
  { key, received }: ReviewItem,
  { items, sort }: ReviewQueue,
  userId: string,
): ReviewRequest | undefined => {
  const all = items.filter((request) => request.key !== key);
  const ready = all.filter((request) => mayApprove(request, userId));
  const others = ready.length ? ready : all;
  const isLater = (request: ReviewRequest) =>
    sort === 'newest' ? request.received < received : request.received > received;
  return others.find(isLater) ?? others[0];
};

/** It leads on strongly once there is nothing left to decide. */
const wayOnward = (item: ReviewItem, from: string, userId: string, queue: ReviewQueue | undefined): Markup => {
  const next = queue && requestAfter(item, queue, userId);
  if (!next) return nothing;
  const isDecided = item.status !== 'pending';
  return html`<div data-next-review>${linkButton(
    withReturn(path`#/admin/reviews/item/${next.key}`, from),
    isDecided ? `Next request: ${next.pageName || next.person.name || 'Account'}` : 'Next request',
    isDecided ? { kind: 'primary' } : { kind: 'text', small: true },
  )}</div>`;
};

/** `queue` is the list that the request was opened from. */
export const itemPage = (item: ReviewItem, from: string, userId: string, queue?: ReviewQueue): Markup => {
  const { title, href } = reviewQueues[item.queue];
  const { issues } = item.ready;
  const told = [submitted(item), decision(item, userId), appeal(item), history(item.history)];
  const back = html`<div data-way-out>${pageBackLink(from || href, `Back to ${title}`)}</div>`;
  return html`${cluster([back, wayOnward(item, from, userId, queue)], { apart: true, className: 'review-ways' })}
    ${liveLine()}
    ${identity(item)}
    ${issues.length > 0 && note('warning', html`<ul>${issues.map((issue) => html`<li>${issue}</li>`)}</ul>`)}
    ${canBeDecided(item) ? split(told, [assignment(item, userId), access(item)]) : stack([told, access(item)])}`;
};

/** What was approved for a member of a page can be revoked, which takes a reviewer too. */
const canBeDecided = (item: ReviewItem): boolean => item.member || isOpen(item, item.appeal?.state);

const identity = (item: ReviewItem): Markup => {
  const { label, person, pageName, status, verification, received, notice, appeal } = item;
  return html`<header class="review-identity">
    <p class="eyebrow">${label}</p>
    ${pageName && html`<p>${applicant(person)}</p>`}
    ${cluster([html`<h2 tabindex="-1" data-staff-heading>${pageName || applicant(person)}</h2>`, statusStamp(status)], { className: 'record-head' })}
    <p class="head-line">${dotted(verification, pacificTime(received), ageOf(item, appeal?.state), `Profile privacy: ${person.privacy}`)}</p>
    ${hint(notice)}
  </header>`;
};

const submitted = ({ evidence: given }: ReviewItem): Markup => {
  const pictures = (given.assets ?? []).map(
    ({ src }) =>
      html`<a href="${src}" target="_blank" rel="noopener noreferrer"><img src="${src}" alt="Submitted profile evidence preview" loading="lazy"></a>`,
  );
  return section(
    'Submitted information & private evidence',
    [evidence(given), pictures.length > 0 && html`<div class="review-pictures">${pictures}</div>`],
    { level: 3 },
  );
};

const assignment = ({ reviewer, canAssignOther, reviewers }: ReviewItem, userId: string): Markup => {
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

const access = ({ member, currentActions, claimHref }: ReviewItem): Markup => {
  const standing = member ? 'Current page member' : 'No current page membership';
  const rights = actionLabels(currentActions) || 'No scoped page actions';
  // Whoever asks for no page has none to speak of.
  if (!member && !claimHref) return hint(dotted(standing, rights));
  return panel(
    'Current page access',
    html`<div><p>${standing}</p>${hint(rights)}</div>
    ${claimHref && html`<p><a href="${claimHref}">Open original shared-page request</a></p>`}`,
    { level: 3 },
  );
};

/** A decision that stands is not made again here; this says how it can still be changed. */
const wayBack = ({ status, appeal, person, queue, key }: ReviewItem): Markup => {
  if (status === 'approved' && queue === 'accounts')
    return note('info', 'Their member record is where community access can be restricted.', {
      title: 'Decided by mistake?',
      actions: linkButton(path`#/admin/members/${key.replace('account:', '')}`, 'Open member record', { small: true }),
    });
  if (appeal || !['denied', 'revoked'].includes(status)) return nothing;
  return note(
    'info',
    `${person.name || 'The applicant'} reads the reason at sign-in and can ask there for an independent review. Another admin can then return this request to the queue.`,
    { title: 'Decided by mistake?' },
  );
};

const decision = (item: ReviewItem, userId: string): Markup => {
  const { status, member, queue, editableActions, requestedActions, reviewer } = item;
  if (status !== 'pending' && !member) return wayBack(item);
  const boxes = editableActions.map(
    (action) =>
      html`<label class="checkbox-line"><input type="checkbox" name="approvedActions" value="${action}"><span>${labelIn(pageActions, action)}${requestedActions.includes(action) && html` <small class="muted">· asked for</small>`}</span></label>`,
  );
  // Said before anything is written, as only the reviewer who has the request can decide it.
  const isTaken = reviewer && reviewer.id !== userId;
  const fields = [
    isTaken && note('warning', `${reviewer.name} is reviewing this. Take it over first.`),
    decisionField(member && queue === 'access'),
    boxes.length > 0 &&
      fieldset('Page actions to approve — none selected', [
        hint('Membership alone does not grant editing. Only approve actions u intend to grant.'),
        boxes,
        requestedActions.length > 0 &&
          note('warning', 'Nothing is ticked. Approving now gives membership only, and none of what was asked for.', {
            className: 'review-unticked',
          }),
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

const appeal = ({ appeal: made, canResolveAppeal }: ReviewItem): Markup => {
  if (!made) return nothing;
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
  const kept = (title: string, text?: string) => text && fold(title, html`<p class="review-text">${text}</p>`);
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

const history = (entries: readonly ReviewHistoryEntry[]): Markup =>
  section(
    'Decision & assignment history',
    recordList(entries.map(entryRow), {
      empty: 'No decision has been recorded. An empty history does not mean approval.',
    }),
    { level: 3, className: 'review-history' },
  );
