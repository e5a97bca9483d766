/**
 * Requests by a venue's team to change how people arrive at one show. A reviewer decides; the venue acknowledges it.
 */
import { Hono } from 'hono';
import { path } from '../../../site/kit/answers.ts';
import { arrivalFacts, unknownFact, venueFactLabels } from '../../../site/pages/shared/venue-facts.ts';
import type { Made } from '../../../site/records/plain-answers.ts';
import type { ArrivalRequest, ShowPolicyView } from '../../../site/records/venue-records.ts';
import { isNightOver } from '../../../site/shows/shared/show-hours.ts';
import { type Account, cardOf, isHere } from '../../account/people.ts';
import { tell } from '../../posts/notices.ts';
import { body, checkRevision, type Env, member, once, oneOf, ownedBy, refuse, text } from '../../server/http.ts';
import { canEditShow, isAdministrator, pageRights, runsShow } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { memberShow } from '../../shows/show-page.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { checkPolicies } from './show-facts.ts';
import { effectiveFact, factFrom, sameFact } from './venues.ts';

/**
 * Carries a venue's proposed arrival change from request to decision to acknowledgement.
 * `requestArrival` stores a pending request for a reviewer picked by `reviewerFor`;
 * `answerArrival` then applies or declines it, or records that the venue has seen the outcome.
 * Rights and status are worked out anew at each read in `requestFor`, so both the view and the
 * decision follow changes of staff or venue. Requests are changed in place in the shared
 * `arrivalRequests` map, and their revision goes up with each answer or replacement.
 */
interface StoredRequest extends Omit<ArrivalRequest, 'sender' | 'canReview' | 'canAcknowledge'> {
  /** The member who asked. */
  account: string;
  reviewerId: string;
  show: string;
  /**
   * The venue at the time of asking. It stays when the show moves, which is how `statusOf` notices
   * the move.
   */
  venue: string;
}

export const stores = () => ({ arrivalRequests: new Map<string, StoredRequest>() });

/**
 * Needs membership and the right to edit together, so somebody who can edit without belonging to
 * the venue's team does not count as the venue.
 */
const isVenueSide = (town: Town, account: Account, venue = ''): boolean => {
  const { member, edit } = pageRights(town, account, `venue:${venue}`);
  return member && edit;
};

/** The reviewer: the show's lead, else somebody who runs the show, else an administrator. Never the sender. */
const reviewerFor = (town: Town, sender: Account, show: ShowRecord) => {
  // Leaves out the sender by object identity, so `sender` has to be the object held in
  // `town.accounts`.
  const able = [...town.accounts.values()].filter(
    (one) => one !== sender && isHere(one) && runsShow(town, one, show.id),
  );
  const lead = town.productions.get(show.id)?.lead;
  // The lead counts only if they are in `able`: a lead who sent the request, or who no longer runs
  // the show, is passed over for the next choice.
  const chosen = able.find(({ id }) => id === lead) ?? able.find((one) => !isAdministrator(one)) ?? able[0];
  if (!chosen) return undefined;
  const reviewerRole = isAdministrator(chosen) ? 'Administrator' : 'Show lead';
  return { reviewerId: chosen.id, reviewer: cardOf(town, chosen).display_name, reviewerRole };
};

/** A request that still waits is void once the show has gone to another venue. */
const statusOf = ({ status, venue }: StoredRequest, show: ShowRecord): ArrivalRequest['status'] =>
  status === 'pending' && venue !== show.venueId ? 'withdrawn' : status;

const requestFor = (town: Town, viewer: Account, show: ShowRecord, request: StoredRequest): ArrivalRequest => {
  // Takes the internal ids out of what is sent to the viewer; the sender appears by display name
  // instead.
  const { account, reviewerId, show: _, venue, ...told } = request;
  const status = statusOf(request, show);
  // A named reviewer who has lost the right to edit the show can no longer decide, while any
  // administrator can step in. The sender is shut out below even as an administrator.
  const isReviewer = isAdministrator(viewer) || (viewer.id === reviewerId && canEditShow(town, viewer, show.id));
  return {
    ...told,
    status,
    sender: town.profiles.get(account)?.display_name ?? 'A former member',
    canReview: status === 'pending' && isReviewer && viewer.id !== account,
    canAcknowledge:
      ['applied', 'declined'].includes(status) && !request.acknowledgedAt && isVenueSide(town, viewer, venue),
  };
};

/** The arrival requests of a show. Undefined for everybody but the editors of the venue and of the show. */
export const arrivalOf = (town: Town, viewer: Account, show: ShowRecord): ShowPolicyView['arrival'] => {
  const isVenue = isVenueSide(town, viewer, show.venueId);
  const isShow = canEditShow(town, viewer, show.id);
  if (!isVenue && !isShow) return undefined;
  // Without an eligible reviewer both names stay empty, which also turns `canRequest` off.
  const { reviewer = '', reviewerRole = '' } = reviewerFor(town, viewer, show) ?? {};
  const isAhead = show.status !== 'cancelled' && !isNightOver(show, town.clock.now());
  // Editors of the show see requests from earlier venues too; a venue's team sees just those made
  // for the show's present venue.
  const requests = [...town.arrivalRequests.values()]
    .filter((request) => request.show === show.id && (isShow || request.venue === show.venueId))
    .map((request) => requestFor(town, viewer, show, request));
  // The map keeps the order of insertion, so reversing puts the newest first.
  return { canRequest: isVenue && isAhead && reviewer !== '', reviewer, reviewerRole, requests: requests.reverse() };
};

/**
 * Also serves as the key by which `replace` finds notices, so both must build the link in the same
 * way.
 */
const hrefOf = ({ id, show }: StoredRequest): string => path`#/event/${show}?arrivalRequest=${id}`;

const tellOf = (town: Town, request: StoredRequest, account: string, text: string, actor: Account): void =>
  void tell(town, { account, kind: 'work', text, href: hrefOf(request), actor: actor.id, show: request.show });

/** Replaces an open request. Notifications about the old one now lead to the new one. */
const replace = (town: Town, older: StoredRequest, newer: StoredRequest): void => {
  // The higher revision makes an answer based on the old request fail its check.
  Object.assign(older, { status: 'withdrawn', revision: older.revision + 1 });
  for (const notice of ownedBy(town.notices, older.reviewerId))
    if (notice.href === hrefOf(older)) notice.href = hrefOf(newer);
};

/** A newer request for the same fact takes the place of one that still waits. */
export const requestArrival = (town: Town, sender: Account, show: ShowRecord, sent: Record<string, unknown>) => {
  // `canRequest` already covers the venue's rights, the show's state and the existence of a
  // reviewer, so the one refusal below serves them all.
  const reviewer = arrivalOf(town, sender, show)?.canRequest && reviewerFor(town, sender, show);
  if (!reviewer) return refuse(403, 'Only the venue’s editors can propose a change, and only before the show.');
  const key = oneOf(arrivalFacts, sent.key, 'Choose one of the arrival facts.');
  // A fact nobody has stated counts as unknown, so `before` always holds something to compare with
  // when the request is applied.
  const before = effectiveFact(town, show, key) ?? unknownFact;
  const after = factFrom(town, key, sent.fact);
  if (sameFact(before, after)) refuse(400, 'This is what the show’s guide already says.');
  const reason = text(sent.reason, 1000) || refuse(400, 'Write a change note for the reviewer.');
  const request: StoredRequest = {
    id: crypto.randomUUID(),
    key,
    before,
    after,
    reason,
    ...reviewer,
    account: sender.id,
    show: show.id,
    venue: show.venueId ?? '',
    status: 'pending',
    revision: 1,
  };
  // Must run before the new request is stored: it has the same show, fact and status, so the loop
  // would otherwise withdraw it as well.
  for (const older of town.arrivalRequests.values())
    if (older.show === show.id && older.key === key && older.status === 'pending') replace(town, older, request);
  town.arrivalRequests.set(request.id, request);
  tellOf(town, request, reviewer.reviewerId, `${show.venue} proposes an arrival change for ${show.title}.`, sender);
  return request;
};

export const answerArrival = (town: Town, actor: Account, request: StoredRequest, sent: Record<string, unknown>) => {
  const show = town.shows.get(request.show) as ShowRecord;
  // Rights come from the computed status, so a request whose show has moved to another venue can
  // be neither applied nor declined, though it is stored as pending.
  const { canReview, canAcknowledge, key } = requestFor(town, actor, show, request);
  const action = oneOf(['apply', 'decline', 'acknowledge'], sent.action, 'Choose a decision.');
  if (action === 'acknowledge') {
    if (!canAcknowledge) refuse(403, 'The venue’s editors acknowledge a decision.');
    request.acknowledgedAt = town.clock.stamp();
  } else {
    if (!canReview) refuse(403, 'This request is for its named reviewer to decide.');
    const resolution = text(sent.resolution, 1000) || refuse(400, 'Write a decision note.');
    if (action === 'apply') {
      if (sent.confirmPublic !== true)
        refuse(400, 'Confirm that the proposed fields hold public visitor information only.');
      // Guards against overwriting a later edit. If the request was made when the fact read A and
      // it now reads C, applying B would silently discard C.
      if (!sameFact(effectiveFact(town, show, key), request.before))
        refuse(400, 'This fact was changed after the request was made. Decline it and ask for a new one.');
      // Puts a new show object into the map, so the local `show` still has the old policies
      // afterwards. The other policies are carried over.
      town.shows.set(show.id, { ...show, policies: { ...show.policies, [key]: request.after } });
    }
    Object.assign(request, { status: action === 'apply' ? 'applied' : 'declined', resolution });
    const news = `Your change to “${venueFactLabels[key]}” for ${show.title} was ${request.status}.`;
    tellOf(town, request, request.account, news, actor);
  }
  // Reached by every answer that was not refused, acknowledgement included, so a second answer
  // from the same open page is turned away.
  request.revision++;
};

export const routes = new Hono<Env>()
  .post('/venue-guides/show/:id/arrival-requests', async (call) => {
    const { town } = call.var;
    const account = member(call);
    const sent = await body(call);
    // These checks run inside the function given to `once`, together with the creation that they
    // protect.
    const ask = (): Made => {
      const show = memberShow(town, account, call.req.param('id'));
      checkPolicies(town, show, sent.revision);
      return { id: requestArrival(town, account, show, sent).id };
    };
    return call.json(await once(town, account, sent.requestId, ask));
  })
  .post('/venue-guides/show/:id/arrival-requests/:request', async (call) => {
    const { town } = call.var;
    const account = member(call);
    const sent = await body(call);
    const show = memberShow(town, account, call.req.param('id'));
    const id = call.req.param('request');
    // Looks through the list that this viewer may see first, so a request hidden from them gives
    // the same answer as one that does not exist.
    const request =
      arrivalOf(town, account, show)?.requests.some((one) => one.id === id) && town.arrivalRequests.get(id);
    if (!request) return refuse(404, 'This request is not available.');
    checkRevision(sent.revision, request.revision, 'This request changed since you opened it.');
    answerArrival(town, account, request, sent);
    return call.json({ id } satisfies Made);
  });
