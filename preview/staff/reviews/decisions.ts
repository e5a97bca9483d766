/** What reviewers do with a request: assign it, decide it alone or in a batch, and hear its appeal. */
import { HTTPException } from 'hono/http-exception';
import { path } from '../../../site/kit/answers.ts';
import type { BatchEffect, DecisionEffect, ReviewDecision } from '../../../site/records/review-records.ts';
import type { Account } from '../../account/people.ts';
import { tell } from '../../posts/notices.ts';
import { oneOf, refuse, text, texts } from '../../server/http.ts';
import { isAdministrator } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import type { Plan } from '../../server/two-steps.ts';
import { audit } from '../audit.ts';
import { tellApplicant } from './member-requests.ts';
import {
  applicantOf,
  changedSince,
  checkVersion,
  fileOf,
  hearsAppeal,
  reviewerOf,
  reviewsRequest,
  versionOf,
} from './queues.ts';
import type { Deciding, Request } from './request.ts';
import { openFile } from './review-files.ts';

type Sent = Record<string, unknown>;

export const itemHref = ({ key }: Pick<Request, 'key'>): string => path`#/admin/reviews/item/${key}`;

const writeDown = (town: Town, actor: Account, request: Request, action: string, did: string, reason: string): void => {
  const { key: id, label, pageName, account } = request;
  const name = [`@${account.username}`, pageName].filter(Boolean).join(', ');
  const object = { id, name, href: itemHref(request) };
  audit(town, { actor, action: `review.${action}`, did: `${did} a request (${label}: ${name})`, object, reason });
};

/**
 * An empty text counts as missing, so both the private reason and the message to the member are
 * required. `longest` stretches only the private reason: an appeal passes 2000 for it, while the
 * member's message stays at 1500.
 */
const reasonsIn = (sent: Sent, longest = 1500) => ({
  reason: text(sent.reason, longest) || refuse(400, 'Give the private basis.'),
  memberMessage: text(sent.memberMessage, 1500) || refuse(400, 'Write what the member will read.'),
});

const about = (town: Town, request: Request) => ({
  person: applicantOf(town, request),
  ...(request.pageName && { pageName: request.pageName }),
});

/**
 * Every refusal comes before `openFile`, so a refused assignment leaves no trace in the file, the
 * audit or the notices. An empty `owner` takes the assignment away.
 */
export const assign = (town: Town, actor: Account, request: Request, sent: Sent): void => {
  checkVersion(town, request, sent.version);
  const reason = text(sent.reason, 1500) || refuse(400, 'Give a reason for the assignment.');
  const owner = text(sent.owner);
  // An empty owner differs from the actor's id as well, so only administrators can unassign a
  // request. Other reviewers can do no more than take it themselves.
  if (owner !== actor.id && !isAdministrator(actor)) refuse(403, 'Only admins assign a request to somebody else.');
  const reviewer = town.accounts.get(owner);
  // `reviewsRequest` is false for the applicant, so nobody, not even an administrator, can hand a
  // request to the person who made it.
  if (owner && !(reviewer && reviewsRequest(reviewer, request)))
    refuse(400, 'Choose somebody who may review this request.');
  const file = openFile(town, request.key, request.account.id);
  file.reviewer = owner;
  // The longer history changes `versionOf`, so staff who loaded the request before this must load
  // it again. `ownVersion` leaves out "assigned" entries, so the applicant's page stays current.
  file.history.push({ action: 'assigned', at: town.clock.stamp(), actor: actor.id, reviewer: owner, reason });
  writeDown(town, actor, request, 'assign', owner ? 'assigned' : 'unassigned', reason);
  const news = { text: 'A request was assigned to u for review.', href: itemHref(request) };
  if (owner) tell(town, { account: owner, actor: actor.id, kind: 'notification', category: 'support', ...news });
};

const deeds: Record<ReviewDecision, string> = {
  approve: 'approved',
  changes: 'asked for changes to',
  deny: 'denied',
  revoke: 'revoked the access of',
};

/**
 * Does all the checking while planning and leaves the file, audit and notices alone until `apply`
 * is called. `planBatch` relies on this, because it plans every chosen request before it applies
 * the first one.
 */
export const planDecision = (
  town: Town,
  reviewer: Account,
  request: Request,
  sent: Sent,
  terms?: Deciding['terms'],
): Plan<DecisionEffect, object> => {
  checkVersion(town, request, sent.version);
  const decision = oneOf(Object.keys(deeds) as ReviewDecision[], sent.decision, 'Choose a decision.');
  const { reason, memberMessage } = reasonsIn(sent);
  const internalNote = text(sent.internalNote, 4000);
  if (!reviewsRequest(reviewer, request)) refuse(403, 'Another reviewer must decide your own request.');
  // Revoking concerns access that was already given, so the request need not be pending and no
  // assigned reviewer stands in the way. Whether there is anything to revoke is left to
  // `request.plan`; accounts and profiles refuse it there.
  if (decision !== 'revoke') {
    if (request.status !== 'pending') refuse(400, 'This request is not awaiting a decision.');
    // `reviewerOf` gives nobody when the assigned reviewer may no longer review the request, so an
    // outdated assignment does not block the others.
    const owner = reviewerOf(town, request);
    if (owner && owner.id !== reviewer.id) refuse(400, `${owner.name} is reviewing this. Take it over first.`);
  }
  // Issues prevent approval only. A request whose email is unconfirmed can still be denied or sent
  // back for changes.
  if (decision === 'approve' && request.issues.length) refuse(400, request.issues.join(' '));
  const { preview, apply } = request.plan({
    reviewer,
    decision,
    memberMessage,
    approvedActions: texts(sent.approvedActions),
    terms,
  });
  return {
    revision: preview,
    preview: { ...about(town, request), ...preview, decision, memberMessage },
    apply() {
      // The request's own records change first. If that throws, no decision is filed and nothing
      // is written to the audit.
      apply();
      const file = openFile(town, request.key, request.account.id);
      const entry = { action: 'decided', decision, at: town.clock.stamp(), actor: reviewer.id, reason, memberMessage };
      // The reason and the internal note stay in the staff's file: `ownReview` copies only the
      // time, the decision and the message from each entry.
      file.history.push({ ...entry, effect: preview.effect, ...(internalNote && { internalNote }) });
      // Every decision can be appealed once.
      delete file.appeal;
      writeDown(town, reviewer, request, decision, deeds[decision], reason);
      return {};
    },
  };
};

/** Plans one decision for many requests. Those that it would refuse are left out, with the reason. */
export const planBatch = (
  town: Town,
  reviewer: Account,
  requests: Request[],
  sent: Sent,
): Plan<BatchEffect, object> => {
  const decision = oneOf(['approve', 'changes', 'deny'], sent.decision, 'Choose a decision.');
  const reasons = reasonsIn(sent);
  const items = Array.isArray(sent.items) ? (sent.items as (Sent | null)[]) : [];
  // The map merges items with the same key, and the last version sent for that key counts. The
  // limit applies to distinct keys, so 51 items of which two share a key make 50 and pass.
  const chosen = new Map(items.map((item) => [text(item?.key), item?.version]));
  if (!chosen.size || chosen.size > 50) refuse(400, 'Select between 1 and 50 requests.');
  const plans: Plan<DecisionEffect, object>[] = [];
  const excluded: BatchEffect['excluded'] = [];
  for (const [key, version] of chosen) {
    const request = requests.find((one) => one.key === key);
    try {
      // The `throw` also tells the compiler that `request` is defined from here on.
      if (!request) throw refuse(404, 'It is no longer in this queue.');
      if (version !== versionOf(town, request)) refuse(409, changedSince);
      if (decision === 'approve' && request.alone) refuse(400, request.alone);
      plans.push(planDecision(town, reviewer, request, { decision, version, ...reasons }));
    } catch (failure) {
      // Only refusals become exclusions. Any other error is a real failure and ends the whole
      // batch instead of appearing as a reason beside a request.
      if (!(failure instanceof HTTPException)) throw failure;
      excluded.push({ key, reason: failure.message, ...(request && { person: applicantOf(town, request) }) });
    }
  }
  const included = plans.map(({ preview }) => preview);
  // Holds both lists, so it also changes when a request moves from one to the other.
  return {
    revision: [included, excluded],
    preview: { decision, memberMessage: reasons.memberMessage, selected: chosen.size, included, excluded },
    apply() {
      // A batch without any usable request can still be previewed, which shows why each one was
      // left out. It is refused only when it is carried out.
      if (!plans.length) refuse(400, 'None of the selected requests can be decided.');
      for (const { apply } of plans) apply({});
      return {};
    },
  };
};

const outcomes = {
  uphold: { state: 'upheld', did: 'upheld the decision on', effect: 'The decision stands. No access changes.' },
  return_to_review: {
    state: 'returned_to_review',
    did: 'returned to review',
    effect: 'The request awaits a new decision. Nothing is approved or granted by this.',
  },
} as const;

export const planAppeal = (town: Town, admin: Account, request: Request, sent: Sent): Plan<DecisionEffect, object> => {
  checkVersion(town, request, sent.version);
  const { appeal } = fileOf(town, request);
  if (appeal?.state !== 'pending') return refuse(400, 'No appeal is waiting.');
  // Turns away the person who made the last decision, as well as members of the page concerned.
  if (!hearsAppeal(town, admin, request)) refuse(403, 'An independent admin must hear this appeal.');
  const outcome = oneOf(['uphold', 'return_to_review'], sent.outcome, 'Choose an outcome.');
  const { reason, memberMessage } = reasonsIn(sent, 2000);
  const { state, did, effect } = outcomes[outcome];
  return {
    preview: { ...about(town, request), outcome, effect, memberMessage },
    apply() {
      // One stamp serves both the history entry and the new `received` date, so the two agree.
      const at = town.clock.stamp();
      const file = openFile(town, request.key, request.account.id);
      // The spread keeps the member's own reason beside the outcome. The appeal stays in the file
      // after it is decided, so `ownReview` offers no second one until a new decision removes it.
      file.appeal = { ...appeal, state, memberMessage };
      // The action is not "decided", so `lastDecision` still finds the decision that was appealed.
      // As `decision` is set, the outcome does appear in the member's history.
      file.history.push({
        action: 'appeal_decided',
        decision: outcome,
        at,
        actor: admin.id,
        reason,
        memberMessage,
        effect,
      });
      if (outcome === 'return_to_review') {
        const followupKey = request.reopen(admin, memberMessage);
        // With a follow-up key, the review goes on under the new request and this file just points
        // to it. Otherwise the same request starts over: it counts as received now, and its
        // reviewer is cleared so that anyone entitled can decide it.
        Object.assign(file, followupKey ? { followupKey } : { received: at, reviewer: '' });
      }
      tellApplicant(town, request, 'Your appeal was decided.');
      writeDown(town, admin, request, `appeal_${outcome}`, did, reason);
      return {};
    },
  };
};
