/** Finding a page, requesting access to it, and reviewing such requests. */

import { Hono } from 'hono';
import {
  asksForActions,
  claimTypes,
  keysOf,
  newPartnerTypes,
  pageActions,
  relationships,
} from '../../../site/pages/shared/page-vocabulary.ts';
import type {
  ClaimChange,
  ClaimRequest,
  ClaimSummary,
  PageClaim,
  PageIdentity,
  PageKind,
  PageMatches,
  ProposedPage,
} from '../../../site/records/page-team-records.ts';
import type { Made } from '../../../site/records/plain-answers.ts';
import type { Account } from '../../account/people.ts';
import { sceneChoices } from '../../cities/scenes.ts';
import {
  body,
  type Call,
  checkRevision,
  type Env,
  member,
  once,
  oneOf,
  ownedBy,
  refuse,
  text,
  texts,
} from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { audit } from '../../staff/audit.ts';
import { evidenceLinksFrom } from '../../staff/cases.ts';
import { isArchived } from '../teams.ts';
import {
  type Claim,
  claimHref,
  claimPageName,
  decideClaim,
  invitationOf,
  isUndecided,
  moveClaim,
  openClaim,
  resubmitClaim,
  reviewsClaims,
} from './claims.ts';
import { moveInvitation } from './invitations.ts';
import { byName, matcher, paged } from './listing.ts';
import { positionsFrom, reasonFrom } from './membership.ts';
import { activePages, identityOf, identityRevision, kindFrom, pageFrom, publicLinksFrom } from './pages.ts';

/* ---- Messages to the requester ---- */

const afterApproval = (town: Town, claim: Claim): string => {
  // Corrections and deletions are finished by the approval itself and bring no invitation, so they
  // are answered before one is looked up.
  if (claim.requestType === 'correction') return 'K.X accepted the correction. No page access was granted.';
  if (claim.requestType === 'deletion') return 'The page was archived. Its history is kept.';
  const state = invitationOf(town, claim)?.state;
  if (state === 'pending') return 'Accept the invitation under Your Shared Pages. No access is active until then.';
  // Whatever is neither pending nor accepted counts as ended, and so does a missing invitation.
  return state === 'accepted'
    ? 'The invitation was accepted.'
    : 'The invitation has ended. Send a new request to join.';
};

const archivedPage = 'This page is archived. Only K.X can restore it.';

/**
 * An undecided request on an archived page is on hold, whatever its own status says.
 */
const isShelved = (town: Town, claim: Claim): boolean => isUndecided(claim) && isArchived(town, claim.page ?? '');

const nextStepOf = (town: Town, claim: Claim): string => {
  // Tested before the status table, since 'an administrator will review it' would mislead while
  // the page is archived.
  if (isShelved(town, claim)) return `${archivedPage} The request cannot be approved until then.`;
  return {
    requested: 'This draft has not been sent. Submit it for review when it is ready.',
    pending: claim.invitedBy
      ? 'A manager of the page sent this invitation. A K.X administrator reviews it first.'
      : 'A K.X administrator will review it. No page access is active yet.',
    changes_requested: 'Read the reviewer’s reason, update the request and submit it again.',
    approved: afterApproval(town, claim),
    denied: 'No access was granted. A new request can bring new evidence.',
    withdrawn: 'It was withdrawn. Nothing has changed.',
  }[claim.status];
};

export const claimSummary = (town: Town, claim: Claim): ClaimSummary => {
  const { id, kind, page, proposed, requestType, status, account, created } = claim;
  // A request can outlive its account, and then the requester is shown as 'deleted'.
  const requester = { username: town.accounts.get(account)?.username ?? 'deleted' };
  // A request names an existing page or a proposed one. With neither, the spread below adds
  // nothing.
  const about = page ? { page: identityOf(town, page) } : proposed && { proposedPage: proposed };
  return { id, kind, ...about, requestType, status, nextStep: nextStepOf(town, claim), requester, created };
};

const claimView = (town: Town, claim: Claim): PageClaim => {
  // These fields are taken out because they must not leave as they are stored. The summary, spread
  // last, supplies the page and the requester in a presentable form, and the history entries go
  // out without their actor.
  const { account, page, proposed, publicAssociation, invitedBy, history, ...told } = claim;
  return { ...told, ...claimSummary(town, claim), history: history.map(({ actor, ...entry }) => entry) };
};

/* ---- Reading what was sent ---- */

const statementFrom = (sent: unknown): string =>
  text(sent, 2000) || refuse(400, 'Explain your connection, the change or your reason.');

/**
 * Checks each field of a proposed page and refuses at the first bad one, so nothing half-read is
 * stored.
 */
const proposalFrom = (town: Town, kind: PageKind, sent: Partial<ProposedPage> = {}): ProposedPage => {
  // Capitals are made before the pattern is tested, so 'mv' passes as 'MV'. An empty home is
  // allowed, while 'M1' is refused; whether two letters name a real state is not checked.
  const hometown = text(sent.hometown, 2).toUpperCase();
  // The scene is optional: it is compared with the list only if one was sent, and otherwise left
  // out altogether.
  const sceneId = text(sent.sceneId);
  return {
    name: text(sent.name, 140) || refuse(400, 'Enter the exact name of the page.'),
    bio: text(sent.bio, 1200),
    hometown: /^([A-Z]{2})?$/.test(hometown)
      ? hometown
      : refuse(400, 'Give the home location as MV or as a state’s two letters.'),
    genres: texts(sent.genres).map((genre) => text(genre, 60)),
    links: publicLinksFrom(sent.links),
    ...(sceneId && {
      sceneId: oneOf(
        sceneChoices(town).map(({ id }) => id),
        sceneId,
        'Choose a scene from the list.',
      ),
    }),
    ...(kind === 'partner' && {
      partnerType: oneOf(keysOf(newPartnerTypes), sent.partnerType, 'Choose a partner type.'),
    }),
  };
};

/**
 * Refuses if the page's name or links changed after the requester looked at it, so a request
 * cannot land on a page that has become something else.
 */
const existingPage = (town: Town, kind: PageKind, sent: Partial<ClaimRequest>): string => {
  const page = pageFrom(town, { kind, id: text(sent.pageId) });
  const changed = 'The page’s name or links have changed. Check that it is still the page u mean.';
  checkRevision(sent.identityRevision, identityRevision(identityOf(town, page)), changed);
  return page;
};

const requestFrom = (town: Town, account: Account, sent: Partial<ClaimRequest>): Claim => {
  const kind = kindFrom(sent.kind);
  // A page id decides the case: with one, the request is about that page and any proposal sent
  // along is ignored.
  const about: Partial<Claim> = sent.pageId
    ? { page: existingPage(town, kind, sent) }
    : { proposed: proposalFrom(town, kind, sent.proposed) };
  // A proposed page allows only the first two claim types, so their order in the shared vocabulary
  // matters. For an existing page the end is undefined and the slice keeps them all.
  const types = keysOf(claimTypes).slice(0, about.page ? undefined : 2);
  const requestType = oneOf(types, sent.requestType, 'Choose what u are requesting.');
  // Types that do not ask for actions get an empty list, even if some were sent.
  const asked = asksForActions(requestType) ? texts(sent.requestedActions) : [];
  // The actions are picked from the vocabulary and not copied from the form, which drops unknown
  // names and duplicates and gives a fixed order. The comparison for repeats below relies on that
  // order.
  const request = {
    account: account.id,
    kind,
    ...about,
    requestType,
    relationship: oneOf(keysOf(relationships), sent.relationship, 'Choose your relationship to the page.'),
    statement: statementFrom(sent.statement),
    evidenceLinks: evidenceLinksFrom(sent.evidenceLinks),
    positions: kind === 'artist' ? positionsFrom(sent.positions) : [],
    requestedActions: keysOf(pageActions).filter((action) => asked.includes(action)),
    publicAssociation: sent.publicAssociation === true,
    status: sent.submit === true ? ('pending' as const) : ('requested' as const),
  };
  // Representing a page and being its member count as the same wish here, so one cannot be opened
  // beside the other.
  const joins = (type: string) => (type === 'represent' ? 'member' : type);
  // Looks for an open request by this account for the same page, or for a proposal with exactly
  // the same name. Decided requests do not stand in the way of a new one.
  const earlier = ownedBy(town.claims, account.id).find(
    (held) =>
      isUndecided(held) &&
      held.kind === kind &&
      (about.page ? held.page === about.page : held.proposed?.name === about.proposed?.name) &&
      joins(held.requestType) === joins(requestType),
  );
  if (!earlier) return openClaim(town, request);
  // The same request was sent again because its first response never arrived.
  const isRepeat = JSON.stringify({ ...earlier, ...request }) === JSON.stringify(earlier);
  // The new values were laid over the earlier request, which keeps its key order, so the two texts
  // differ only if some value does. The same statement returns the earlier request, while 'Drums.'
  // in place of 'Bass.' is refused. Submitting a saved draft through this route is refused too, as
  // its status differs.
  return isRepeat
    ? earlier
    : refuse(400, 'U have an open request like this one. Find it under Your pages & invitations.');
};

/** A request, for its requester and the reviewers. Refuses everybody else. */
const claimIn = (call: Call): Claim => {
  // A missing request and one that belongs to somebody else get the same 404, so the answer does
  // not reveal that it exists.
  const viewer = member(call);
  const claim = call.var.town.claims.get(call.req.param('id') ?? '');
  return claim && (claim.account === viewer.id || reviewsClaims(viewer))
    ? claim
    : refuse(404, 'This request is not available.');
};

/**
 * Checks everything that can be refused here before the decision is carried out. The audit entry
 * comes last, so a refused decision leaves none.
 */
const review = (town: Town, reviewer: Account, claim: Claim, sent: Partial<ClaimChange>): void => {
  const decision = oneOf(['approve', 'changes', 'deny'], sent.action, 'Choose what to do with the request.');
  if (!reviewsClaims(reviewer)) refuse(403, 'Shared-page requests are decided by K.X reviewers.');
  const name = claimPageName(town, claim);
  const approves = decision === 'approve';
  const reason = approves ? reasonFrom(sent.reason) : text(sent.reason, 1000);
  // Approving a deletion archives the page, so the reviewer has to type its name exactly. Turning
  // the request down needs no such step.
  if (approves && claim.requestType === 'deletion' && text(sent.confirmation) !== name)
    refuse(400, 'Type the exact page name to archive it.');
  // Approved actions are passed on only with an approval; those sent with a denial are dropped.
  decideClaim(town, reviewer, claim, {
    decision,
    reason,
    approvedActions: approves ? texts(sent.approvedActions) : [],
  });
  const did = { approve: 'approved', changes: 'asked for changes to', deny: 'denied' }[decision];
  const object = { id: claim.id, name, href: claimHref(claim) };
  audit(town, { actor: reviewer, action: `review.${decision}`, did: `${did} a request for ${name}`, object, reason });
};

const update = (town: Town, claim: Claim, sent: Partial<ClaimChange>): void => {
  // Comes first, so a decided request can no longer be withdrawn either.
  if (!isUndecided(claim)) refuse(409, 'This request has been decided.');
  if (sent.action === 'withdraw') {
    // Withdrawing is possible even while the request is with the reviewers. An invitation tied to
    // it is ended too, or it would outlast the request.
    const invitation = invitationOf(town, claim);
    if (invitation) moveInvitation(invitation, 'declined');
    moveClaim(town, claim, 'withdrawn', claim.account, 'Withdrawn by the requester.');
    return;
  }
  // From here on the text would change, and it must stay put while reviewers are reading it.
  if (claim.status === 'pending') refuse(409, 'This request is with the reviewers.');
  // All fields are read before the request is touched, so a missing statement or a refused link
  // leaves it unchanged.
  const said = {
    statement: statementFrom(sent.statement),
    evidenceLinks: evidenceLinksFrom(sent.evidenceLinks),
    positions: positionsFrom(sent.positions),
  };
  // Submitting sends the request back to review, while saving keeps its status and only raises the
  // revision.
  if (sent.action === 'submit') resubmitClaim(town, claim, said);
  else Object.assign(claim, said, { revision: claim.revision + 1 });
};

export const routes = new Hono<Env>()
  .get('/page-directory', (call) => {
    member(call);
    const { town } = call.var;
    const { kind = 'artist', q, page } = call.req.query();
    const matches = matcher(q);
    // Names are filtered and sorted before paging, so the total covers all matches and not just
    // the 12 on the page.
    const found = activePages(town, kindFrom(kind))
      .map((key) => identityOf(town, key))
      .filter(({ name }) => matches(name));
    return call.json({ ...paged(found.sort(byName), page, 12), scenes: sceneChoices(town) } satisfies PageMatches);
  })
  .get('/page-identity/:kind/:id', (call) => {
    member(call);
    const page = identityOf(call.var.town, pageFrom(call.var.town, call.req.param()));
    return call.json({ page: { ...page, identityRevision: identityRevision(page) } } satisfies PageIdentity);
  })
  .post('/page-claims', async (call) => {
    const { town } = call.var;
    const account = member(call);
    // `requestId` identifies the sending, not the request, so it goes to `once` and stays out of
    // what is compared and stored.
    const { requestId, ...sent } = await body<ClaimRequest & { requestId: string }>(call);
    const { id } = await once(town, account, requestId, () => requestFrom(town, account, sent));
    return call.json({ id } satisfies Made);
  })
  .get('/page-claims/:id', (call) => call.json(claimView(call.var.town, claimIn(call))))
  .post('/page-claims/:id', async (call) => {
    const { town } = call.var;
    const account = member(call);
    // The body is awaited before the request is looked up. From there to the change nothing waits,
    // so two decisions sent with the same revision cannot both pass the check.
    const sent = await body<ClaimChange>(call);
    const claim = claimIn(call);
    checkRevision(sent.revision, claim.revision, 'This request changed since you opened it.');
    // The three actions of the requester are told apart here, and anything else goes to the
    // review, which refuses unknown ones. Reviewers can open a request of somebody else but not
    // edit or withdraw it.
    if (!['save', 'submit', 'withdraw'].includes(String(sent.action))) review(town, account, claim, sent);
    else if (claim.account === account.id) update(town, claim, sent);
    else refuse(403, 'Only its requester can change a request.');
    return call.json({});
  });
