/** The review queues of the Admin Desk. */
import { Hono } from 'hono';
import type { ReviewFilters, ReviewItem, ReviewQueue } from '../../../site/records/review-records.ts';
import type { Account } from '../../account/people.ts';
import { body, type Call, type Env, member, once, oneOf, refuse } from '../../server/http.ts';
import { isAdministrator, staff } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { twoSteps } from '../../server/two-steps.ts';
import { chosen, matches, namedPerson, oldestFirst, pageFrom } from '../paging.ts';
import { membershipOf } from './access-requests.ts';
import { assign, planAppeal, planBatch, planDecision } from './decisions.ts';
import {
  applicantOf,
  everyRequest,
  fileOf,
  hearsAppeal,
  historyOf,
  lastDecision,
  queueNames,
  queues,
  receivedOf,
  requestsFor,
  reviewerOf,
  reviewsRequest,
  rowOf,
} from './queues.ts';
import type { Request } from './request.ts';

/**
 * The name is checked before it is used as an index into `queues`, and only then is the right to
 * that particular queue known and checked.
 */
const queueFor = (call: Call, name: unknown) => {
  member(call);
  const queue = oneOf(queueNames, name, 'There is no such queue.');
  return { queue, account: staff(call, queues[queue].capability) };
};

/** The reviewer and the request. Refuses reviewers' own requests, whose private notes are for the others. */
const opened = (call: Call): [Account, Request] => {
  // Rights are checked twice. The first check comes before the search, so that somebody without
  // either right does not learn which keys exist. The second is for the queue the request turns
  // out to be in, and it is why Harriet gets 403 for an account although she reviews profiles.
  const account = staff(call, 'profile_approval', 'page_approval');
  const request = everyRequest(call.var.town).find(({ key }) => key === call.req.param('key'));
  if (!request) return refuse(404, 'This request is not available.');
  queueFor(call, request.queue);
  return reviewsRequest(account, request)
    ? [account, request]
    : refuse(403, 'Another reviewer must decide your own request.');
};

const filtersOf = (call: Call): ReviewFilters => ({
  q: (call.req.query('q') ?? '').trim().slice(0, 120),
  status: chosen(call, 'status', ['pending', 'waiting_member', 'appeals', 'history', 'all']),
  owner: chosen(call, 'owner', ['all', 'mine', 'unassigned']),
  verification: chosen(call, 'verification', ['all', 'confirmed', 'unconfirmed']),
  sort: chosen(call, 'sort', ['oldest', 'newest']),
});

/**
 * Takes the filters once and returns the test for a single request, ready for `filter`.
 */
const passes = (town: Town, reader: Account, filters: ReviewFilters) => (request: Request) => {
  const { status, account, pageName, label } = request;
  // The names of all the lists a request is in. A denied one with a pending appeal gives `all`,
  // `history` and `appeals`. Without an appeal the last is false or undefined, which equals no
  // filter.
  const listed = [
    'all',
    status === 'pending' || status === 'waiting_member' ? status : 'history',
    fileOf(town, request).appeal?.state === 'pending' && 'appeals',
  ];
  // For `unassigned` the id is compared with undefined, which is what a request without a reviewer
  // gives. The check of `verification` is turned round: a verified account fails only
  // `unconfirmed`, so `all` needs no case of its own.
  return (
    listed.includes(filters.status) &&
    (filters.owner === 'all' || reviewerOf(town, request)?.id === (filters.owner === 'mine' ? reader.id : undefined)) &&
    filters.verification !== (account.verified ? 'unconfirmed' : 'confirmed') &&
    matches(filters.q, applicantOf(town, request).name, `@${account.username}`, pageName, label)
  );
};

/**
 * Parts that do not apply are spread as a false or undefined value, which adds no key, so the desk
 * can go by whether a key is there. The member's update is spread after the evidence and wins
 * where names coincide.
 */
const itemOf = (town: Town, reader: Account, request: Request): ReviewItem => {
  // The row's `appeal` is taken out, so that the only one sent is that of the file.
  const { appeal: _, person, ...row } = rowOf(town, request);
  const { appeal, update } = fileOf(town, request);
  const { queue, account, status, claimHref, requestedActions } = request;
  const canAssignOther = isAdministrator(reader);
  const membership = membershipOf(town, request);
  // An empty message on the request still counts for `??`: it keeps the last decision's message
  // from being used, and the field is then left out.
  const memberMessage = request.memberMessage ?? lastDecision(town, request)?.memberMessage;
  // The history holds ids of accounts. Where nobody is found the name is empty.
  const nameOf = (id?: string) => namedPerson(town, id)?.name ?? '';
  return {
    ...row,
    notice: queues[queue].notice,
    person: { ...person, privacy: town.profiles.get(account.id)?.privacy ?? 'private' },
    evidence: {
      ...request.evidence(),
      ...(update && queue !== 'access' && { their_update: update.statement, evidence_links: update.evidenceLinks }),
    },
    canAssignOther,
    ...(canAssignOther && {
      reviewers: [...town.accounts.values()].flatMap(
        (one) => (reviewsRequest(one, request) && namedPerson(town, one.id)) || [],
      ),
    }),
    member: Boolean(membership),
    ...(membership && { currentActions: membership.actions }),
    ...(status === 'pending' && requestedActions && { editableActions: requestedActions }),
    ...(claimHref && { claimHref }),
    ...(memberMessage && { memberMessage }),
    ...(appeal && { appeal }),
    canResolveAppeal: appeal?.state === 'pending' && hearsAppeal(town, reader, request),
    history: historyOf(town, request)
      .reverse()
      .map((entry) => ({ ...entry, actor: nameOf(entry.actor), reviewer: nameOf(entry.reviewer) })),
  };
};

export const routes = new Hono<Env>()
  .get('/admin/reviews', (call) => {
    const { town } = call.var;
    const { queue, account } = queueFor(call, call.req.query('queue'));
    const filters = filtersOf(call);
    // Requests without a date come last in both directions, because only the comparison of dates
    // is multiplied by -1. If `a` has no date and `b` has one, the first difference is 1 and the
    // rest is not reached.
    const found = requestsFor(town, queue, account)
      .filter(passes(town, account, filters))
      .map((request) => ({ request, received: receivedOf(town, request) }))
      .sort(
        (a, b) => Number(!a.received) - Number(!b.received) || oldestFirst(a, b) * (filters.sort === 'newest' ? -1 : 1),
      );
    // Rows are built only for the requests on the page, while `total` counts everything that
    // passed the filters.
    const { items, ...paging } = pageFrom(call, found, 20);
    return call.json({
      queue,
      ...filters,
      ...paging,
      notice: queues[queue].notice,
      total: found.length,
      items: items.map(({ request }) => rowOf(town, request)),
    } satisfies ReviewQueue);
  })
  .post('/admin/reviews/bulk', async (call) => {
    const { town } = call.var;
    const { queue, account } = queueFor(call, (await body(call)).queue);
    // The requests are fetched inside the function, so each time the plan is made it sees their
    // present state. A change after the preview can therefore be noticed.
    return call.json(await twoSteps(call, (sent) => planBatch(town, account, queues[queue].requests(town), sent)));
  })
  .get('/admin/reviews/item/:key', (call) => call.json(itemOf(call.var.town, ...opened(call))))
  .post('/admin/reviews/item/:key', async (call) => {
    const { town } = call.var;
    const sent = await body(call);
    // Looked up after the body has been awaited, so that nothing can change the request between
    // the two.
    const [account, request] = opened(call);
    if (sent.action === 'assign') {
      // An assignment needs no preview. It goes through `once` with the sender's `requestId`.
      await once(town, account, sent.requestId, () => assign(town, account, request, sent));
      return call.json({});
    }
    // Opens the request again instead of using the one above, so every plan checks the rights anew
    // and sees the current state. The kind of plan goes by the signed action, because a
    // confirmation says `decide` for decisions and appeals alike.
    const plan = (signed: Record<string, unknown>) =>
      (signed.action === 'appeal_preview' ? planAppeal : planDecision)(town, ...opened(call), signed);
    return call.json(await twoSteps(call, plan));
  });
