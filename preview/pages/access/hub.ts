/** A member's shared pages in one answer: news of their teams, invitations, pages and requests. */
import { Hono } from 'hono';
import type { InvitationAnswer, PageHub } from '../../../site/records/page-team-records.ts';
import { countsOf } from '../../community/standing.ts';
import { unseen } from '../../posts/notices.ts';
import { whyEnded } from '../../posts/notifications/reach.ts';
import { body, checkRevision, type Env, member, oneOf, ownedBy, refuse, texts } from '../../server/http.ts';
import { pageRights } from '../../server/rights.ts';
import { isArchived } from '../teams.ts';
import { claimSummary } from './claim-routes.ts';
import { claimPageName, reviewsClaims } from './claims.ts';
import {
  acceptInvitation,
  answerInvitation,
  invitationsFor,
  isOpen,
  mayCancel,
  moveInvitation,
} from './invitations.ts';
import { byName, matcher, paged } from './listing.ts';
import { recordChange, teamHref, tellManagers, tellUpdate } from './membership.ts';
import { identityOf, nameOf } from './pages.ts';

/**
 * Both POST routes answer with fresh counts for the viewer instead of a new hub.
 */
export const routes = new Hono<Env>()
  .get('/page-hub', (call) => {
    const { town } = call.var;
    const viewer = member(call);
    const { q, status, review, page } = call.req.query();
    const canReview = reviewsClaims(viewer);
    // Any non-empty `review` value asks for the queue, even `0` or `false`, because the query
    // arrives as text.
    if (review && !canReview) refuse(403, 'Shared-page requests are reviewed by K.X administrators.');
    const matches = matcher(q);
    // Gives 1 only to pending requests in the review queue, so there a pending request from May
    // sorts before a denied one from June (0 - 1 = -1). Elsewhere both sides give 0 and the newest
    // comes first.
    const waits = (held: { status: string }) => Number(Boolean(review) && held.status === 'pending');
    const claims = (review ? [...town.claims.values()] : ownedBy(town.claims, viewer.id))
      .filter((claim) => !status || claim.status === status)
      .filter((claim) => matches(claimPageName(town, claim), town.accounts.get(claim.account)?.username))
      .sort((one, other) => waits(other) - waits(one) || other.created.localeCompare(one.created));
    // In the review queue, the page number is that of the requests; elsewhere it is that of the updates.
    const requests = review ? paged(claims, page, 20) : paged(claims, '', Math.max(1, claims.length));
    const news = ownedBy(town.notices, viewer.id).filter(({ kind }) => kind === 'page');
    // The sort is stable, so reversing first decides ties: of two updates with the same `at`, the
    // one later in the filtered list is shown first.
    const notices = paged(
      news.reverse().sort((one, other) => other.at - one.at),
      page,
      10,
    );
    // Outside the review queue the requests form a single page, so the outer `hasMore` is false
    // there; the updates carry their own inside `notices`.
    return call.json({
      canReview,
      notices: {
        unread: unseen(town, viewer.id, 'page'),
        hasMore: notices.hasMore,
        items: notices.items.map((notice) => {
          const { id, href, text, seen = false } = notice;
          // An update with an ended reason keeps its text, gains the reason, and links to the
          // general page instead of its old target.
          const ended = whyEnded(town, notice);
          return ended ? { id, seen, href: '#/my-bands', body: `${text} ${ended}` } : { id, seen, href, body: text };
        }),
      },
      page: review ? requests.page : notices.page,
      hasMore: requests.hasMore,
      invitations: invitationsFor(town, viewer, ({ account }) => account === viewer.id),
      pages: ownedBy(town.memberships, viewer.id)
        .map(({ page }) => ({
          ...identityOf(town, page),
          teamHref: teamHref(page),
          canEdit: pageRights(town, viewer, page).edit,
        }))
        .sort(byName),
      requests: requests.items.map((claim) => claimSummary(town, claim)),
    } satisfies PageHub);
  })
  .post('/page-notices/seen', async (call) => {
    const ids = texts((await body(call)).ids);
    const viewer = member(call);
    // Walks the viewer's own page notices rather than the sent ids, so unknown ids and those of
    // other accounts change nothing.
    for (const notice of ownedBy(call.var.town.notices, viewer.id))
      if (notice.kind === 'page' && ids.includes(notice.id)) notice.seen = true;
    return call.json(countsOf(call.var.town, viewer));
  })
  .post('/page-invitations/:id', async (call) => {
    const { town } = call.var;
    const viewer = member(call);
    const sent = await body<InvitationAnswer>(call);
    const action = oneOf(['accept', 'decline', 'cancel'], sent.action, 'Accept, decline or cancel the invitation.');
    const invitation = town.pageInvitations.get(call.req.param('id'));
    // Accepting and declining belong to the recipient alone, while `mayCancel` turns the recipient
    // away.
    const isOwn =
      action === 'cancel' ? invitation && mayCancel(town, viewer, invitation) : invitation?.account === viewer.id;
    // An unknown id and somebody else's invitation get the same answer, so the reply doesn't
    // reveal which ids exist.
    if (!invitation || !isOwn) return refuse(404, 'This invitation is not available.');
    checkRevision(sent.revision, invitation.revision, 'This invitation changed since you opened it.');
    // An offer in `review_pending` can be cancelled, but its recipient can't answer it until a
    // decision moves it to `pending`.
    if (action === 'cancel' ? !isOpen(invitation) : invitation.state !== 'pending')
      refuse(409, 'This invitation is not open.');
    const { page, account } = invitation;
    // Only accepting is blocked; an offer of an archived page can still be declined or cancelled.
    if (action === 'accept' && isArchived(town, page)) refuse(400, 'This page is archived. Only K.X can restore it.');
    // Anything but a literal `true` leaves the new membership hidden.
    if (action === 'accept') acceptInvitation(town, invitation, viewer, sent.publicAssociation === true);
    else if (action === 'decline') {
      answerInvitation(town, invitation, 'declined');
      recordChange(town, page, viewer, 'declined', invitation.reason);
      tellManagers(town, page, viewer, `@${viewer.username} declined the offer from ${nameOf(town, page)}.`);
    } else {
      // Must come before `recordChange`, which cancels offers of an archived page that are still
      // open. In the other order, revision 3 would become 5 instead of 4.
      moveInvitation(invitation, 'cancelled');
      recordChange(town, page, viewer, 'cancelled', `The offer to @${town.accounts.get(account)?.username}.`);
      tellUpdate(town, account, viewer, `The offer from ${nameOf(town, page)} was cancelled.`);
    }
    return call.json(countsOf(town, viewer));
  });
