/** Access to shared pages: the claims that members make, and the places on teams that can be revoked. */
import { asksForActions, claimTypes, pageKinds, relationships } from '../../../site/pages/shared/page-vocabulary.ts';
import type { ClaimStatus, PageKind } from '../../../site/records/page-team-records.ts';
import type { ReviewStatus } from '../../../site/records/review-records.ts';
import type { Account } from '../../account/people.ts';
import {
  type Claim,
  claimEffect,
  claimHref,
  claimIssues,
  claimPageName,
  decideClaim,
  openClaim,
  reopenClaim,
  resubmitClaim,
} from '../../pages/access/claims.ts';
import { isOpen } from '../../pages/access/invitations.ts';
import { endMembership } from '../../pages/access/membership.ts';
import { nameOf } from '../../pages/access/pages.ts';
import { type Membership, ownersOf } from '../../pages/teams.ts';
import { keyOf, refuse } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { tellApplicant } from './member-requests.ts';
import type { Deciding, Request } from './request.ts';
import { openFile } from './review-files.ts';

const claimKey = ({ id }: Claim): string => `claim:${id}`;
/**
 * Review files are kept under claim keys and team keys alike, and the prefix tells them apart. One
 * account has one team key for a page, whatever its role there.
 */
const teamKey = ({ account, page }: Membership): string => `team:${account}:${page}`;
/**
 * Takes what stands before the first colon: `venue` for `venue:greenhouse-3`. The cast checks
 * nothing, so the page must carry a known kind.
 */
const kindOf = (page: string) => page.split(':')[0] as PageKind;

export const membershipOf = (
  town: Town,
  { account, page }: Pick<Request, 'account' | 'page'>,
): Membership | undefined => town.memberships.get(keyOf(account.id, page ?? ''));

/**
 * Plans the end of a membership for claims and team links alike. Everything for the preview is
 * gathered here, and nothing changes until `apply` runs.
 */
const revoking = (town: Town, request: Request, { reviewer, memberMessage }: Deciding): ReturnType<Request['plan']> => {
  const membership = membershipOf(town, request) ?? refuse(400, 'There is no current page access to revoke.');
  const { account, page, actions } = membership;
  const otherOwners = ownersOf(town, page).filter((owner) => owner !== account).length;
  // Open invitations to this page that involve the account on either side: sent to it, or sent by
  // it as an owner.
  const offers = [...town.pageInvitations.values()].filter(
    (offer) => offer.page === page && isOpen(offer) && [offer.account, offer.fromOwner].includes(account),
  );
  return {
    preview: {
      effect: 'Membership and every page action end at once. What they published for the page stays.',
      lostActions: actions,
      otherOwners,
      pendingWorkNotice: otherOwners
        ? 'The page’s owners take over what is unfinished.'
        : 'The page has no other owner. Admins look after it until somebody claims it.',
      pendingWork: { offers_that_are_cancelled: offers.map(({ purpose, reason }) => `${purpose}: ${reason}`) },
    },
    apply() {
      // Keeps the membership in the review file, since an appeal needs it after the access has
      // ended: `claimAgain` takes the positions and actions from it, and `accessRequests` lists a
      // revoked team link from it.
      openFile(town, request.key, account).revoked = membership;
      endMembership(town, page, account, reviewer, memberMessage);
      tellApplicant(town, request, `Your access to ${request.pageName} was revoked.`);
    },
  };
};

/** An appeal does not restore revoked access: it opens a new claim for it. */
const claimAgain = (town: Town, { account, page, actions, positions }: Membership): string =>
  claimKey(
    openClaim(town, {
      account,
      page,
      positions,
      kind: kindOf(page),
      requestedActions: actions,
      statement: 'Returned to review by an appeal against the revocation of this access.',
    }),
  );

/**
 * Has no entry for `requested`, because `accessRequests` filters such claims out first. The cast
 * in `claimRequest` relies on that.
 */
const claimStatus: Record<Exclude<ClaimStatus, 'requested'>, ReviewStatus> = {
  pending: 'pending',
  changes_requested: 'waiting_member',
  approved: 'approved',
  denied: 'denied',
  withdrawn: 'withdrawn',
};

/**
 * A status without an entry, such as `pending`, is no decision and leaves no line in the history
 * of the request.
 */
const decisionsByStatus: Partial<Record<ClaimStatus, string>> = {
  approved: 'approve',
  changes_requested: 'changes',
  denied: 'deny',
  withdrawn: 'withdrawn',
};

const purposes = {
  member: 'access',
  represent: 'access',
  correction: 'correction',
  recovery: 'ownership',
  deletion: 'archival',
};

/** Why a claim cannot be approved in a batch, which only grants membership: the kind of request, for the message. */
const moreThanMembership = ({ page, requestType, requestedActions }: Claim): string | false => {
  // The type is checked before the actions, so a recovery that also asks for actions is reported
  // as an ownership request.
  if (requestType === 'correction') return 'Corrections';
  if (requestType === 'deletion') return 'Archival requests';
  if (requestType === 'recovery') return 'Ownership requests';
  if (requestedActions.length) return 'Requests for more than membership';
  // With a page this is false, which means that the claim may be approved in a batch. Without one,
  // approval would create a page with no actions for anybody.
  return !page && 'New pages that nobody could edit';
};

const claimRequest = (town: Town, account: Account, claim: Claim): Request => {
  const key = claimKey(claim);
  const { page, proposed, requestType, requestedActions, history } = claim;
  const file = town.reviewFiles.get(key);
  const more = moreThanMembership(claim);
  // Holds the revoked membership itself, not just true, because `reopen` needs it. A claim counts
  // as revoked only if it was approved, the access is gone now and the file records a revocation;
  // if the member has access again, it shows as approved.
  const revoked = claim.status === 'approved' && !membershipOf(town, { account, page }) && file?.revoked;
  // Named before it is returned, because `plan` passes the request on to `revoking`. The date
  // received is that of the latest return to `pending`, so a claim that was sent in again counts
  // from then.
  const request: Request = {
    key,
    account,
    page,
    requestedActions,
    queue: 'access',
    label: `${pageKinds[claim.kind]} · ${page ? purposes[requestType] : 'new page'}`,
    pageName: claimPageName(town, claim),
    status: revoked ? 'revoked' : claimStatus[claim.status as keyof typeof claimStatus],
    received: history.findLast(({ to }) => to === 'pending')?.created ?? claim.created,
    issues: claimIssues(town, claim),
    caution: !page && !requestedActions.length && 'Nobody could edit the new page.',
    claimHref: claimHref(claim),
    alone: more && `${more} are approved one at a time.`,
    history: history.flatMap(({ to, created: at, actor, reason }) => {
      const decision = decisionsByStatus[to];
      return decision ? { action: 'decided', decision, at, actor, memberMessage: reason } : [];
    }),
    evidence: () => ({
      request: claimTypes[requestType],
      relationship: relationships[claim.relationship],
      statement: claim.statement,
      evidence_links: claim.evidenceLinks,
      ...(claim.positions.length > 0 && { positions: claim.positions }),
      ...(claim.invitedBy && { invited_by: `@${town.accounts.get(claim.invitedBy)?.username ?? 'deleted'}` }),
      ...(proposed && {
        proposed_page: {
          name: proposed.name,
          bio: proposed.bio,
          hometown: proposed.hometown,
          genres: proposed.genres,
          links: proposed.links,
        },
      }),
    }),
    plan(deciding) {
      const { reviewer, decision, memberMessage: reason } = deciding;
      // Revoking acts on the membership and not on the claim, so it leaves before the claim is
      // decided.
      if (decision === 'revoke') return revoking(town, request, deciding);
      // Actions chosen in the form count only with an approval; any other decision carries an
      // empty list.
      const approvedActions = decision === 'approve' ? deciding.approvedActions : [];
      // Preview and `apply` share this object, so what the reviewer sees is what gets decided.
      // `terms` comes last and wins over a field of the same name.
      const decided = { decision, reason, approvedActions, ...deciding.terms };
      return {
        preview: { effect: claimEffect(town, reviewer, claim, decided), approvedActions },
        apply: () => void decideClaim(town, reviewer, claim, decided),
      };
    },
    resubmit: (update) => resubmitClaim(town, claim, update),
    // After a revocation this opens a new claim and returns its key. Otherwise the same claim is
    // reopened and nothing is returned, so the request keeps its key.
    reopen: (admin, message) => (revoked ? claimAgain(town, revoked) : void reopenClaim(town, claim, admin, message)),
  };
  return request;
};

/** A place on a team without an approved request behind it: held from the start, or by invitation. */
const teamRequest = (town: Town, account: Account, membership: Membership): Request => {
  const { page, role, positions, actions } = membership;
  const request: Request = {
    key: teamKey(membership),
    account,
    page,
    queue: 'access',
    label: `${pageKinds[kindOf(page)]} · team link`,
    pageName: nameOf(town, page),
    status: membershipOf(town, { account, page }) ? 'approved' : 'revoked',
    requestedActions: actions,
    issues: [],
    evidence: () => ({ role, positions }),
    plan: (deciding) => revoking(town, request, deciding),
    // A team link has no claim behind it that the member could complete, so there is nothing to
    // send in again.
    resubmit() {},
    reopen: () => claimAgain(town, membership),
  };
  return request;
};

export const accessRequests = (town: Town): Request[] => {
  const claims = [...town.claims.values()].filter(({ status }) => status !== 'requested');
  // Memberships that an approved claim for page actions accounts for already. They are left out of
  // the team links below, or the same access would be listed twice.
  const claimed = new Set(
    claims.flatMap(({ account, page = '', status, requestType }) =>
      status === 'approved' && asksForActions(requestType) ? keyOf(account, page) : [],
    ),
  );
  const links = new Map<string, Membership>();
  // Only files under a team key count here. A revocation filed under a claim key already shows
  // through its claim.
  for (const [key, { revoked }] of town.reviewFiles) if (revoked && key === teamKey(revoked)) links.set(key, revoked);
  // Runs after the revoked links, because both use the same key: where a member has the place
  // again, the current membership replaces the revoked one.
  for (const [key, membership] of town.memberships) if (!claimed.has(key)) links.set(teamKey(membership), membership);
  const made = <Kept extends { account: string }>(
    all: Kept[],
    make: (town: Town, account: Account, kept: Kept) => Request,
  ) =>
    all.flatMap((kept) => {
      // Claims and links of accounts that no longer exist are dropped, since a request cannot be
      // made without its account.
      const account = town.accounts.get(kept.account);
      return account ? make(town, account, kept) : [];
    });
  return [...made(claims, claimRequest), ...made([...links.values()], teamRequest)];
};
