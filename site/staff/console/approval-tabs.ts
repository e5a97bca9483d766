/** The console's tabs for new accounts and for submitted profiles. */

import { preselected } from '../../kit/forms/decisions.ts';
import { reasonField, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { asTyped, emptyLine, facts, fold, hint, recordList, recordRow } from '../../kit/parts.ts';
import { empty } from '../../kit/small-markup.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { counted } from '../../kit/words.ts';
import type { AccountRequest, ProfileSubmission } from '../../records/console-records.ts';
import type { AdminOverview } from '../../records/staff-records.ts';
import { optionalText } from '../shared/desk-fields.ts';
import { readersTime } from '../shared/staff-words.ts';
import {
  approvalQueue,
  batchPanel,
  decisionForm,
  multiChoice,
  recordSection,
  statusDecision,
} from './console-parts.ts';

/**
 * Builds two approval screens from the admin overview, one for account requests and one for
 * submitted profiles. Each screen is a list made of a hint, a batch form if there are records for
 * it, and a queue with one section per record. The batch forms' ids, picker names and ticked
 * values are read again in bulk-payload.ts, so both sides must change together. The accounts
 * screen queues pending requests and folds denied ones away, while the profiles screen queues
 * submissions of any status and uses the status to choose between a decision form and the stored
 * note. Nothing is kept between calls.
 */
const isPending = ({ status }: { status: string }): boolean => status === 'pending';

/* ---- Accounts ---- */

const accountFields = (decisions: Record<string, string>): Value => [
  statusDecision(decisions),
  reasonField('Private review note', 1000),
  optionalText('memberMessage', 'Message to member / required when requesting changes', 1000),
];

/**
 * `verified` also limits the decisions. Spreading `false` into an object adds no key, so an
 * unconfirmed request offers just "request changes" and "deny account".
 */
const accountSection = (request: AccountRequest): Markup => {
  const { id, display_name, username, email, verified, reviewState, introduction, created } = request;
  // This wording gives way to "waiting for member changes" when changes were requested. A verified
  // account in that state still gets the status "ready", because the status looks at `verified`
  // alone.
  const statusText = verified ? 'ready for review' : 'waiting for email confirmation';
  return recordSection(
    {
      key: id,
      title: display_name,
      line: [`@${username}`, reviewState === 'changes_requested' ? 'waiting for member changes' : statusText],
      status: verified ? 'ready' : 'unconfirmed',
    },
    [
      html`<p>${email}</p>`,
      asTyped(introduction && `Private introduction: ${introduction}`),
      hint(`Requested ${readersTime(created, 'on a day that was not recorded')}`),
      decisionForm(
        id,
        html`data-account-review="${id}"`,
        accountFields({
          ...(verified && { approved: 'accept account' }),
          changes_requested: 'request changes',
          denied: 'deny account',
        }),
        'save account decision',
      ),
    ],
  );
};

/**
 * The default covers an overview without the list, which then gives the hint and the empty queue.
 */
export const accountApprovalsMarkup = ({ accountRequests = [] }: AdminOverview): Value => {
  // Unconfirmed requests stay in here: they have a section in the queue, although the batch picker
  // leaves them out.
  const pending = accountRequests.filter(isPending);
  // The batch form offers one "accept accounts" decision for the whole selection, so it may list
  // verified requests only. The value is the bare id, which the batch code reads as the user id.
  const confirmed = pending
    .filter(({ verified }) => verified)
    .map(({ id, display_name, username, email }) => ({
      value: id,
      label: `${display_name} / @${username} / ${email}`,
    }));
  // Denied requests are shown by name only, without a decision form.
  const denied = accountRequests
    .filter(({ status }) => status === 'denied')
    .map(({ display_name, username }) => recordRow({ title: `${display_name} / @${username}` }));
  return [
    hint(
      'New members must confirm their email and be accepted here before opening the community. Acceptance grants ordinary membership only.',
    ),
    confirmed.length > 0 &&
      batchPanel({
        id: 'bulk-account-review-form',
        title: `review multiple confirmed accounts / ${confirmed.length}`,
        picker: multiChoice('accountId', 'Confirmed accounts awaiting acceptance', confirmed),
        fields: accountFields({ approved: 'accept accounts', denied: 'deny accounts' }),
        button: 'review selected accounts',
      }),
    approvalQueue(pending.map(accountSection), emptyLine('No accounts waiting for acceptance.')),
    denied.length > 0 && fold('denied requests', recordList(denied), { boxed: true }),
  ];
};

/* ---- Profiles ---- */

const shownElsewhere = ['username', 'display_name', 'type', 'bio', 'photo', 'banner'];

/**
 * Works by exclusion: a snapshot field that is not in `shownElsewhere` appears here under its own
 * name, so a new field shows up without a change to this code. Lists become one line. Two links
 * with the labels A and B, for example, give "A | first url • B | second url", while plain strings
 * are joined as they are.
 */
const snapshotFacts = (snapshot: ProfileSubmission['snapshot']): Markup =>
  facts(
    Object.entries(snapshot)
      .filter(([name]) => !shownElsewhere.includes(name))
      .map(([name, value]) => [
        spaced(name),
        Array.isArray(value)
          ? value.map((item) => (typeof item === 'string' ? item : `${item.label} | ${item.url}`)).join(' • ')
          : value,
      ]),
  );

/**
 * Gives `false` instead of an empty fold when there are no photos. Missing caption parts are
 * dropped before joining, so a photo with a band and a credit but no venue reads "band • credit"
 * without a double separator.
 */
const portfolioFold = (photos: ProfileSubmission['profile']['portfolio'] = []): Value =>
  photos.length > 0 &&
  fold(
    `portfolio / ${counted(photos.length, 'photo')}`,
    html`<div class="console-photos">${photos.map(
      ({ url, band, venue, credit }) =>
        html`<figure><img class="wide" src="${url}" alt="" loading="lazy"><figcaption class="hint">${[band, venue, credit].filter(Boolean).join(' • ')}</figcaption></figure>`,
    )}</div>`,
  );

/**
 * Shared by the single form and the batch form, so both offer the same refusals and differ only in
 * the label for approval. It is spread after `approved`, which keeps approval first in the list.
 */
const otherwise = { rejected: 'request changes', denied: 'deny profile' };

const profileSection = (submission: ProfileSubmission): Markup => {
  const { user_id, type, status, display_name, username, submitted, snapshot, profile, fingerprint } = submission;
  // The member id alone is not enough, as the type is part of what identifies a submission. The
  // batch picker builds its values in the same way.
  const key = `${user_id}|${type}`;
  // The section key also contains the fingerprint, so a submission with another fingerprint gets
  // another key. The decision form keeps the shorter key and carries the fingerprint as a data
  // attribute.
  return recordSection(
    { key: `${key}:${fingerprint}`, title: display_name, line: [`@${username}`, `${type} / ${status}`], status },
    [
      hint(`Submitted ${dayLabel(submitted)}`),
      asTyped(snapshot.bio),
      profile.photoUrl &&
        html`<img class="console-portrait" src="${profile.photoUrl}" alt="Profile photo" loading="lazy">`,
      snapshotFacts(snapshot),
      portfolioFold(profile.portfolio),
      isPending(submission)
        ? decisionForm(
            key,
            html`data-profile-review="${user_id}" data-type="${type}" data-fingerprint="${fingerprint}"`,
            [
              selectField('status', 'Decision', Object.entries({ approved: 'approve profile', ...otherwise }), '', {
                attributes: preselected,
              }),
              reasonField('Review note / visible to member', 1000),
            ],
            'save review',
          )
        : asTyped(submission.note),
    ],
  );
};

export const profileApprovalsMarkup = ({ profileReviews = [] }: AdminOverview): Value => {
  // A value such as "u7|artist" is split at the bar by the batch code, so neither part may contain
  // one. The fingerprint is not in the value; it is looked up when the batch is built.
  const pending = profileReviews
    .filter(isPending)
    .map(({ user_id, type, display_name }) => ({ value: `${user_id}|${type}`, label: `${display_name} / ${type}` }));
  // The batch form depends on pending submissions, but the queue gets the full list. The empty
  // message therefore appears only when there are no submissions of any status.
  return [
    hint(
      'Review the submitted identity and links before a band / artist, venue or photographer page becomes public. Approval never grants staff permissions.',
    ),
    pending.length > 0 &&
      batchPanel({
        id: 'bulk-profile-review-form',
        title: 'review multiple pending profiles',
        picker: multiChoice('review', 'Pending submissions', pending),
        fields: [
          statusDecision({ approved: 'approve selected profiles', ...otherwise }),
          reasonField('Review note / visible to each selected member', 1000),
        ],
        button: 'review selected changes',
      }),
    approvalQueue(
      profileReviews.map(profileSection),
      empty('No Pending Profile Reviews', 'Submitted artist, venue and photographer pages appear here.'),
    ),
  ];
};
