/** The changes of a review, each as a plan: what its preview says, and what its confirmation does. */
import { path } from '../../../site/kit/answers.ts';
import type { ModerationAction, ModerationPreview } from '../../../site/records/moderation-records.ts';
import type { Account } from '../../account/people.ts';
import { tell } from '../../posts/notices.ts';
import { checkRevision, oneOf, refuse, text } from '../../server/http.ts';
import { isAdministrator } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { workOf } from '../active-work.ts';
import { audit } from '../audit.ts';
import { changeCase, type StoredCase } from '../cases.ts';
import { namedPerson } from '../paging.ts';
import { checkRestriction, restrictionNoticeFrom, reviewDateFrom, setRestriction } from '../restrictions.ts';
import {
  conflictsOf,
  holdsBlock,
  mayDecide,
  openReview,
  type Review,
  recordDecision,
  reviewersOf,
  reviewHref,
  reviewVersion,
  tellOfDecision,
} from './reviews.ts';
import { targetOf } from './targets.ts';

/**
 * What each planner works from. `sent` is the raw request, so a planner has to check each field
 * that it reads.
 */
interface Changing {
  town: Town;
  review: Review;
  actor: Account;
  sent: Record<string, unknown>;
  /** For the staff alone. */
  reason: string;
}

/**
 * A planner makes its checks and builds this without changing anything; the writes wait in
 * `apply`. A preview can therefore be made and dropped freely.
 */
interface Change {
  preview: Omit<ModerationPreview, 'signature'>;
  /** For the audit history: the key after `moderation.`, and the text after the actor's name. */
  deed: [action: string, did: string];
  apply(): void;
}

/**
 * Serves two intents: a plain transfer, and a declared conflict when `recuses` is set. An empty
 * owner puts the review back among those that wait for a reviewer.
 */
const handoff = ({ town, review, actor, sent }: Changing, recuses: boolean): Change => {
  const owner = text(sent.owner);
  const next = reviewersOf(town).find(({ id }) => id === owner);
  if (owner && !next) refuse(400, 'Choose one of the reviewers.');
  // The actor joins `recused` only in `apply`, so `conflictsOf` does not know of the new conflict
  // yet. The comparison with the actor keeps them from declaring a conflict and keeping the
  // review.
  if (next && (conflictsOf(town, review, next).length || (recuses && next === actor)))
    refuse(400, 'This reviewer is not independent here. Choose another one.');
  // A conflict may leave the owner as it is: somebody can recuse themselves from a review that
  // nobody holds, and it goes on waiting.
  if (!recuses && owner === review.owner) refuse(400, 'The review is assigned like this already.');
  const goes = next ? `goes to ${namedPerson(town, owner)?.name}` : 'waits for an independent reviewer';
  const effect = `${recuses ? 'Your conflict is recorded and you can no longer decide this review. It' : 'The review'} ${goes}. Nothing changes for the member.`;
  return {
    preview: { effect, action: recuses ? 'conflict' : 'transfer' },
    deed: recuses ? ['conflict', 'declared a conflict in a review'] : ['transfer', 'handed a review on'],
    // The version rises even if the owner stays the same, because the recorded conflict is a
    // change too.
    apply() {
      if (recuses) review.recused.push(actor.id);
      Object.assign(review, { owner, version: review.version + 1 });
      const news = { text: 'A moderation review was handed to you.', href: reviewHref(review), actor: actor.id };
      if (next) tell(town, { account: owner, kind: 'work', ...news });
    },
  };
};

/**
 * Saves an assessment and never touches the block or the member's notices. Severity and priority
 * must be sent each time, while the date and the dispute keep their saved values when left out.
 */
const triage = ({ town, review, actor, sent }: Changing): Change => {
  const severity = oneOf(['unassessed', 'low', 'moderate', 'high', 'critical'], sent.severity, 'Choose a severity.');
  const urgency = oneOf(['routine', 'high', 'urgent'], sent.urgency, 'Choose a priority.');
  // The form shows neither the saved date nor a recorded dispute, so an empty date or checkbox does not clear them.
  const nextReview = reviewDateFrom(town, sent.reviewAt) || review.nextReview;
  // True only when the dispute is new. If it is recorded already and the box is sent again, this
  // is false, so a moderator can still save an assessment without meeting the refusal below.
  const disputes = sent.operatorDispute === true && !review.operatorDispute;
  if (disputes && !isAdministrator(actor)) refuse(403, 'Only a full admin records an operator dispute.');
  const dispute = disputes ? ' From now on only a full admin can decide it.' : '';
  return {
    preview: {
      effect: `Severity becomes ${severity} and priority ${urgency}.${dispute} Nothing changes for the member.`,
      action: 'triage',
    },
    deed: ['triage', 'assessed a review'],
    apply() {
      Object.assign(review, { severity, urgency, nextReview, version: review.version + 1 });
      // Can set the dispute but not clear it: a saved `true` stays, whatever was sent.
      review.operatorDispute ||= disputes;
    },
  };
};

/**
 * `effect` is shown in the preview, and `did` follows the actor's name in the audit history.
 */
const decisions: Record<ModerationAction, { effect: string; did: string }> = {
  no_action: {
    effect: 'Nothing changes for the account or its content.',
    did: 'recorded no further change in a review',
  },
  hide: { effect: 'The item is hidden from everybody but its owner and the reviewers.', did: 'hid an item' },
  restore: { effect: 'The moderation block is removed.', did: 'removed the block of an item' },
  restrict: {
    effect: 'The account loses its access to the community. It can still read this notice and appeal.',
    did: 'restricted an account',
  },
  restore_account: { effect: 'The account returns to its recorded admission state.', did: 'restored an account' },
};

/**
 * Refusals for an action that would leave the block as it is. There is none for `no_action`, which
 * `decide` rules out before it looks here.
 */
const needless = {
  hide: 'This item is hidden already. To uphold that, record no further change.',
  restore: 'This item has no moderation block.',
  restrict: 'This account is restricted already. To uphold that, record no further change.',
  restore_account: 'This account is not restricted.',
};

/**
 * Tells the reporter that the report was reviewed and whether the item is gone, which everybody can see; nothing else.
 */
const answerReport = (town: Town, source: StoredCase, actor: Account, isGone: boolean): void => {
  const text = `Thank you. Your report was reviewed.${isGone ? ' What u reported is no longer shown.' : ''} What was decided stays between K.X and the member it concerns.`;
  // The outcome also marks the report as answered: `decide` skips a source that has one, so a
  // later decision in the same review does not write to the reporter again.
  Object.assign(source, { state: 'resolved', outcome: { decision: 'reviewed', at: town.clock.stamp(), text } });
  changeCase(town, source, { action: 'resolve', actor: actor.id, outcome: text, news: 'Your report was reviewed.' });
};

/**
 * Plans a first or later decision, or the answer to an appeal. All refusals happen here, during
 * planning; `apply` then changes the block, records the decision and answers the report, in that
 * order.
 */
const decide = ({ town, review, actor, sent, reason }: Changing, onAppeal: boolean): Change => {
  if (!mayDecide(town, review, actor)) refuse(403, 'Only the assigned, independent reviewer can decide.');
  // The intent must fit the state. If the member appeals while a reviewer prepares a plain
  // decision, that decision is refused instead of passing as the answer to the appeal.
  if (onAppeal !== (review.state === 'appealed')) refuse(409, 'The appeal of this review has changed.');
  // The order matters: the first action sets the block and the second lifts it, and `isBlocking`
  // relies on the first place.
  const blocks: ModerationAction[] = review.type === 'account' ? ['restrict', 'restore_account'] : ['hide', 'restore'];
  const action = oneOf(['no_action', ...blocks], sent.decision, 'Choose an action.');
  // The shared notice reads the member's text from `memberMessage`, while this form sends it as
  // `message`.
  const notice = restrictionNoticeFrom(town, { ...sent, memberMessage: sent.message });
  const target = targetOf(town, review.type, review.target);
  const account = town.accounts.get(review.affected);
  const isBlocking = action === blocks[0];
  // Holds the account only if its restriction is to change. Recording no further change for an
  // account takes the other branch of `apply` and leaves the restriction alone.
  const ofAccount = review.type === 'account' && action !== 'no_action' && account;
  if (action !== 'no_action' && !target) refuse(400, 'The item no longer exists. Record no further change.');
  // Hiding a hidden item compares true with true, and restoring a visible one false with false;
  // both are refused. An upheld block goes through `no_action` instead.
  if (action !== 'no_action' && isBlocking === target?.isBlocked) refuse(400, needless[action]);
  if (ofAccount) checkRestriction(actor, account, isBlocking);

  // Looked up only for a restriction, as the other actions do not shut a member out of their work.
  const work = ofAccount && isBlocking ? workOf(town, account) : [];
  const plan = text(sent.handoffNote, 2000);
  // The box alone is not enough: with active work a written plan is required as well.
  if (work.length && (sent.handoffAcknowledged !== true || !plan))
    refuse(
      400,
      `This member has active work (${work.map(({ title }) => title).join('; ')}). Tick the box and write a handoff plan.`,
    );

  return {
    preview: {
      effect: decisions[action].effect,
      target: { label: review.snapshot.label },
      message: notice.message,
      decision: action,
      ...(action === 'restore' && { audience: target?.audience ?? '' }),
      ...(work.length > 0 && { work: { count: work.length, notice: 'Nothing is handed on by itself.', items: work } }),
    },
    deed: [action, decisions[action].did + (onAppeal ? ' on appeal' : '')],
    apply() {
      // The handoff plan goes into the reason kept with the decision. The audit line in
      // `planChange` has the reason without it.
      const why = plan ? `${reason}\nHandoff plan: ${plan}` : reason;
      // `setRestriction` gets the notice and the id of this review, so this branch neither records
      // the decision nor tells the member by itself.
      if (ofAccount) setRestriction(town, isBlocking, { ...notice, account, actor, reason: why, decision: review.id });
      else {
        if (action !== 'no_action') target?.block?.(isBlocking);
        const { policy, message, reviewAt } = notice;
        // One stamp for all reviews recorded below, so that a shared return bears the same time in
        // each.
        const at = town.clock.stamp();
        // Reviews that hid the same item record its return too, which also settles their appeals.
        const hiding = [...town.moderation.values()].filter(
          (other) => action === 'restore' && other !== review && other.target === review.target && holdsBlock(other),
        );
        for (const told of [...hiding, review])
          recordDecision(town, told, { action, at, policy, message, reason: why, actor: actor.id }, reviewAt);
        // Sent for this review alone: a member with three reviews of one item gets one message,
        // not three.
        tellOfDecision(town, review, 'There is a private decision about your account or content.');
      }
      const source = town.cases.get(review.source ?? '');
      // Read after the change, so it reflects the new block. A deleted item has no `isBlocked` and
      // counts as gone. For an account this stays false, so the reporter learns nothing of a
      // restriction.
      const isGone = review.type !== 'account' && targetOf(town, review.type, review.target)?.isBlocked !== false;
      if (source && !source.outcome) answerReport(town, source, actor, isGone);
    },
  };
};

/**
 * The keys are the intents that a request may name; `planChange` checks against them, so a new
 * entry here is accepted at once.
 */
const changes = {
  transfer: (changing) => handoff(changing, false),
  conflict: (changing) => handoff(changing, true),
  triage,
  decision: (changing) => decide(changing, false),
  appeal_decision: (changing) => decide(changing, true),
} satisfies Record<string, (changing: Changing) => Change>;

/** The reviewed item for the audit history, which must not contain its text. */
const subjectOf = (town: Town, { type, affected }: Review): string =>
  `${type === 'media' ? 'image' : type} of ${namedPerson(town, affected)?.name ?? 'a former member'}`;

/**
 * Only an account gets a link; for other items the label from the snapshot has to do, which
 * remains when the item is deleted.
 */
const objectOf = ({ type, target: id, snapshot }: Review) => ({
  id,
  name: snapshot.label,
  ...(type === 'account' && { href: path`#/admin/members/${id}` }),
});

/** The inbox shows a report with the reviewer and the priority of its review. */
const bringReportAlong = (town: Town, { source = '', owner, urgency }: Review): void =>
  void Object.assign(town.cases.get(source) ?? {}, { owner, priority: urgency });

/**
 * Turns a request into a plan with its revision, preview, effect and audit line. A stale version
 * is refused first, then an unknown intent, then whatever the planner objects to, and a missing
 * reason last.
 */
export const planChange = (town: Town, review: Review, actor: Account, sent: Record<string, unknown>) => {
  checkRevision(sent.version, reviewVersion(town, review), 'This case changed since you opened it.');
  const intent = oneOf(Object.keys(changes) as (keyof typeof changes)[], sent.intent, 'Choose what to change.');
  const reason = text(sent.reason, 2000);
  const { preview, deed, apply } = changes[intent]({ town, review, actor, sent, reason });
  if (!reason) refuse(400, 'Give a private reason.');
  // The target's block is included because another desk or review can change it without raising
  // this review's version.
  return {
    revision: [review.version, targetOf(town, review.type, review.target)?.isBlocked],
    preview,
    // The call inside reaches the planner's `apply` from above, since a method's short form does
    // not bind its own name. The report is updated afterwards, so it gets the new owner and
    // priority.
    apply() {
      apply();
      bringReportAlong(town, review);
      return {};
    },
    audit: {
      action: `moderation.${deed[0]}`,
      did: `${deed[1]} (${subjectOf(town, review)})`,
      object: objectOf(review),
      reason,
      caseHref: reviewHref(review),
    },
  };
};

/** Opens a review, which takes over the report it comes from. */
export const beginReview = (
  town: Town,
  actor: Account,
  given: Parameters<typeof openReview>[1],
  reason: string,
  source?: StoredCase,
): Review => {
  // The source is spread last, so the report's priority wins over an urgency in `given`.
  const review = openReview(town, { ...given, ...(source && { source: source.id, urgency: source.priority }) });
  const caseHref = reviewHref(review);
  if (source) {
    // Links the report to its review and adds the affected member to those it is about, keeping
    // the earlier ones.
    Object.assign(source, { moderationHref: caseHref, about: [...(source.about ?? []), review.affected] });
    bringReportAlong(town, review);
    changeCase(town, source, { action: 'moderation', actor: actor.id, reason, staffOnly: true });
  }
  // Opening writes its audit line here, whereas `planChange` only hands the parts of one to its
  // caller.
  audit(town, {
    actor,
    action: 'moderation.open',
    did: `opened a review (${subjectOf(town, review)})`,
    object: objectOf(review),
    reason,
    caseHref,
  });
  return review;
};
