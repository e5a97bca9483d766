/**
 * A member's own requests: the decisions, sending a request again, and appeals. Contains nothing private to the staff.
 */
import { Hono } from 'hono';
import type { OwnReview, OwnReviewList, ReviewStatus } from '../../../site/records/review-records.ts';
import { tell } from '../../posts/notices.ts';
import { body, type Call, checkRevision, type Env, once, refuse, signedIn, text } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { evidenceLinksFrom } from '../cases.ts';
import { oldestFirst, pageFrom } from '../paging.ts';
import { itemHref } from './decisions.ts';
import {
  changedSince,
  everyRequest,
  fileOf,
  hearsAppeal,
  historyOf,
  lastDecision,
  ownVersion,
  receivedOf,
  verificationOf,
} from './queues.ts';
import type { Request } from './request.ts';
import { openFile, receiveRequest } from './review-files.ts';

/** A place on a team is listed only if somebody has decided about it. */
const ownRequests = (call: Call): Request[] => {
  const { town } = call.var;
  const { id } = signedIn(call);
  // Starts from `everyRequest`, because `requestsFor` drops exactly the reader's own requests,
  // which are the ones wanted here.
  return everyRequest(town).filter(
    (request) => request.account.id === id && (!request.key.startsWith('team:') || lastDecision(town, request)),
  );
};

/**
 * Looks only among the member's own requests, so somebody else's key gets the same 404 as a key
 * that does not exist.
 */
const opened = (call: Call): Request =>
  ownRequests(call).find(({ key }) => key === call.req.param('key')) ?? refuse(404, 'This request is not available.');

const nextSteps: Record<ReviewStatus, string> = {
  pending: 'K.X will review it. U don’t need to do anything in the meantime.',
  waiting_member: 'Add what was asked for and send it again.',
  approved: 'Nothing more is needed here.',
  denied: 'If u think this is wrong, u can ask for one independent review.',
  revoked: 'If u think this is wrong, u can ask for one independent review.',
  withdrawn: 'This request was withdrawn.',
};

const afterAppeal = {
  pending: 'An independent admin will read your appeal. Access stays unchanged until then.',
  upheld: 'An independent admin has upheld this decision.',
  returned_to_review: 'Your appeal put this before the reviewers again. This is not an approval yet.',
};

/**
 * The order matters. An appeal comes before the status, so a request returned to review gets the
 * text about the appeal and not the one for "pending". An unconfirmed email comes next, since the
 * member has to act before any review.
 */
const nextStep = (town: Town, request: Request): string => {
  const { appeal } = fileOf(town, request);
  const { status, queue, account, page = '' } = request;
  if (appeal) return afterAppeal[appeal.state];
  if (status === 'pending' && !account.verified) return 'Confirm your email first. Then K.X will review it.';
  // Approved access can still wait for the member: while an invitation to the same page is
  // pending, the advice is to accept it instead of "Nothing more is needed here."
  const isOffered = [...town.pageInvitations.values()].some(
    (offer) => offer.account === account.id && offer.page === page && offer.state === 'pending',
  );
  return queue === 'access' && status === 'approved' && isOffered
    ? 'Accept the invitation among your pages to make it active.'
    : nextSteps[status];
};

/**
 * Picks its fields one by one, so reasons, internal notes and the names of reviewers stay behind.
 * The history is turned newest first, and entries without a decision, such as "assigned" and
 * "appealed", are dropped.
 */
const ownReview = (town: Town, request: Request): OwnReview => {
  const { label, status, pageName } = request;
  const { appeal, followupKey } = fileOf(town, request);
  // A pending request shows no message, as an old one would no longer apply. Otherwise the
  // request's own message comes first and the last filed decision fills in, for example for an
  // accepted account, whose stored message was deleted.
  const memberMessage = status !== 'pending' && (request.memberMessage ?? lastDecision(town, request)?.memberMessage);
  return {
    label,
    status,
    ...(pageName && { pageName }),
    ...(memberMessage && { memberMessage }),
    ...(followupKey && { followupKey }),
    ...(appeal && { appeal }),
    next: nextStep(town, request),
    verification: verificationOf(request.account),
    version: ownVersion(town, request),
    canResubmit: status === 'waiting_member',
    canAppeal: (status === 'denied' || status === 'revoked') && !appeal,
    history: historyOf(town, request)
      .reverse()
      .flatMap(({ at, decision, memberMessage = '' }) => (decision ? { at, decision, memberMessage } : [])),
  };
};

/**
 * Does not check whether an appeal is allowed and replaces one that is already there. The caller
 * must check first, as `write` does with `canAppeal`.
 */
export const appealAgainst = (town: Town, request: Request, reason: string): void => {
  const file = openFile(town, request.key, request.account.id);
  file.appeal = { state: 'pending', reason };
  file.history.push({ action: 'appealed', at: town.clock.stamp(), actor: request.account.id });
  const news = {
    kind: 'notification',
    category: 'support',
    text: 'An appeal waits for an independent admin.',
  } as const;
  // Tells just those who could hear it, so the administrator who made the last decision gets no
  // notice. The entry added above does not disturb this, because `lastDecision` looks for
  // "decided" only.
  for (const admin of town.accounts.values())
    if (hearsAppeal(town, admin, request)) tell(town, { account: admin.id, href: itemHref(request), ...news });
};

/**
 * Works out the member's view again from the current state, so `canAppeal` and `canResubmit` are
 * the actual permission here and not merely hints for the page.
 */
const write = (town: Town, request: Request, sent: Record<string, unknown>): object => {
  const { version, canAppeal, canResubmit } = ownReview(town, request);
  // Compares with `ownVersion`, so an assignment made in the meantime does not turn the member
  // away.
  checkRevision(sent.version, version, changedSince);
  if (sent.action === 'appeal' && canAppeal)
    appealAgainst(town, request, text(sent.reason, 2000) || refuse(400, 'Say what should be reconsidered.'));
  else if (sent.action === 'resubmit' && canResubmit) {
    const statement = text(sent.statement, 4000) || refuse(400, 'Say what u changed.');
    const update = { statement, evidenceLinks: evidenceLinksFrom(sent.evidenceLinks) };
    request.resubmit(update);
    // The update goes into the file as well, because accounts and profiles ignore the one passed
    // to `resubmit`. There it becomes part of both versions.
    receiveRequest(town, request.key, request.account.id).update = update;
  } else refuse(400, 'This is not possible for this request now.');
  return {};
};

export const routes = new Hono<Env>()
  .get('/entry/reviews', (call) => {
    const rows = ownRequests(call).map((request) => {
      const { key, label, pageName, status } = request;
      return { key, label, status, received: receivedOf(call.var.town, request), ...(pageName && { pageName }) };
    });
    // `oldestFirst` followed by `reverse` puts the newest request on top. Both work on the fresh
    // array from `map`, so no stored list is reordered.
    return call.json({
      notice: 'What u asked K.X to review, and what was decided. Only u and the reviewers see this.',
      ...pageFrom(call, rows.sort(oldestFirst).reverse(), 10),
    } satisfies OwnReviewList);
  })
  .get('/entry/reviews/:key', (call) => call.json(ownReview(call.var.town, opened(call))))
  .post('/entry/reviews/:key', async (call) => {
    const { town } = call.var;
    const sent = await body(call);
    // `opened` runs inside the callback, after the body has arrived, so the request is built from
    // the records as they are at the time of writing.
    return call.json(await once(town, signedIn(call), sent.requestId, () => write(town, opened(call), sent)));
  });
