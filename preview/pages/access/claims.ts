/** Requests for access to a shared page. Several screens can decide them, always through `decideClaim`. */
import { path } from '../../../site/kit/answers.ts';
import { actionLabels, asksForActions } from '../../../site/pages/shared/page-vocabulary.ts';
import type { ClaimStatus, PageAction, PageClaim, ProposedPage } from '../../../site/records/page-team-records.ts';
import { type Account, isHere } from '../../account/people.ts';
import { ownedBy, refuse } from '../../server/http.ts';
import { holds } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { isArchived } from '../teams.ts';
import { type Invitation, invite, isOpen, moveInvitation, offerLife } from './invitations.ts';
import { setArchived, tellUpdate } from './membership.ts';
import { createPage, nameOf } from './pages.ts';

export interface Claim extends Omit<PageClaim, 'page' | 'proposedPage' | 'nextStep' | 'requester' | 'history'> {
  /** The member who asks for access. */
  account: string;
  /** As in `artist:<id>`; a proposed page has none until it is approved. */
  page?: string;
  proposed?: ProposedPage;
  publicAssociation: boolean;
  /** The manager whose invitation needs this review. */
  invitedBy?: string;
  history: (PageClaim['history'][number] & { actor: string })[];
}

export const stores = () => ({ claims: new Map<string, Claim>() });

export const reviewsClaims = (account: Account): boolean => holds(account, 'page_approval');

export const claimHref = ({ id }: Claim): string => path`#/claims/${id}`;

export const claimPageName = (town: Town, { page, proposed }: Claim): string =>
  page ? nameOf(town, page) : (proposed?.name ?? 'Shared page');

export const isUndecided = ({ status }: Claim): boolean =>
  status === 'requested' || status === 'pending' || status === 'changes_requested';

/** The member's own request to join a page, while it is not decided. */
export const openClaimOf = (town: Town, account: string, page: string): Claim | undefined =>
  ownedBy(town.claims, account).find(
    (claim) => claim.page === page && isUndecided(claim) && asksForActions(claim.requestType),
  );

export const moveClaim = (town: Town, claim: Claim, to: ClaimStatus, actor: string, reason: string): void => {
  claim.status = to;
  claim.revision++;
  claim.history.push({ created: town.clock.stamp(), to, reason, actor });
};

type Opening = Pick<Claim, 'account' | 'kind' | 'statement'> & Partial<Claim>;

export const openClaim = (town: Town, opening: Opening): Claim => {
  const { account, invitedBy = account, status = 'pending', created = town.clock.stamp() } = opening;
  const reason = status === 'pending' ? 'Submitted for review.' : 'Saved as a draft.';
  const claim: Claim = {
    id: crypto.randomUUID(),
    revision: 1,
    requestType: 'member',
    relationship: 'member',
    reason: '',
    requestedActions: [],
    approvedActions: [],
    evidenceLinks: [],
    positions: [],
    publicAssociation: false,
    status,
    created,
    history: [{ created, to: status, reason, actor: invitedBy }],
    ...opening,
  };
  town.claims.set(claim.id, claim);
  return claim;
};

/** Sends the request to the reviewers again, with the additions that they asked for. */
export const resubmitClaim = (town: Town, claim: Claim, said: Pick<Claim, 'statement' | 'evidenceLinks'>): void => {
  Object.assign(claim, said);
  moveClaim(town, claim, 'pending', claim.account, 'Submitted for review.');
};

/** Returns a request to the reviewers after an appeal. This grants nothing. */
export const reopenClaim = (town: Town, claim: Claim, reviewer: Account, reason: string): void => {
  const invitation = invitationOf(town, claim);
  if (invitation?.state === 'denied') {
    moveInvitation(invitation, 'review_pending');
    invitation.expires = town.clock.now() + offerLife;
  }
  claim.reason = reason;
  moveClaim(town, claim, 'pending', reviewer.id, reason);
};

export const invitationOf = (town: Town, claim: Claim): Invitation | undefined =>
  town.pageInvitations.get(claim.invitationId ?? '');

/** Withdraws requests whose invitation has ended. */
export const due = (town: Town): void => {
  for (const claim of town.claims.values()) {
    const invitation = claim.invitedBy && isUndecided(claim) && invitationOf(town, claim);
    if (invitation && !isOpen(invitation))
      moveClaim(town, claim, 'withdrawn', invitation.sender, `The invitation is ${invitation.state}.`);
  }
};

/* ---- Deciding ---- */

/** Terms that the reviewer can change before approving. */
export interface ClaimTerms {
  /** The requester's role in a band. Both roles may edit its page. */
  bandRole?: 'member' | 'manager';
  /** The key of an existing page, if the proposed one turned out to exist already. */
  existingPage?: string;
}

export interface ClaimDecision extends ClaimTerms {
  decision: 'approve' | 'changes' | 'deny';
  /** Shown to the requester. */
  reason: string;
  approvedActions?: readonly string[];
}

/** The reasons why a request cannot be approved. */
export const claimIssues = (town: Town, { account, page }: Claim): string[] => {
  const requester = town.accounts.get(account);
  return [
    ...(requester && isHere(requester) ? [] : ['The account is not active in the community.']),
    ...(page && isArchived(town, page) ? ['The page is archived.'] : []),
  ];
};

const granted = (claim: Claim, { approvedActions = [], bandRole }: ClaimDecision): PageAction[] => [
  ...new Set([
    ...claim.requestedActions.filter((action) => approvedActions.includes(action)),
    ...(bandRole ? (['organization.edit'] as const) : []),
    ...(claim.requestType === 'recovery' ? (['organization.owner'] as const) : []),
  ]),
];

/** Describes the effect of a decision without making it. Refuses the same things as `decideClaim`. */
export const claimEffect = (town: Town, reviewer: Account, claim: Claim, deciding: ClaimDecision): string => {
  const { decision, approvedActions = [] } = deciding;
  if (!reviewsClaims(reviewer)) refuse(403, 'Shared-page requests are decided by K.X reviewers.');
  if ([claim.account, claim.invitedBy].includes(reviewer.id))
    refuse(403, 'Another reviewer must decide your own request.');
  if (claim.status !== 'pending') refuse(409, 'This request is not waiting for a decision.');
  if (decision === 'changes') return 'The requester is asked for changes. No access changes.';
  if (decision === 'deny') return 'The request is denied. No access changes.';
  const page = claim.page ?? deciding.existingPage;
  const [issue] = claimIssues(town, { ...claim, ...(page && { page }) });
  if (issue) refuse(409, issue);
  if (approvedActions.some((action) => !claim.requestedActions.includes(action as PageAction)))
    refuse(400, 'Approve only page actions that were asked for.');
  if (claim.requestType === 'correction') return 'The correction is accepted. No access changes.';
  if (claim.requestType === 'deletion') return 'The page is archived. Its history is kept.';
  const offer = actionLabels(granted(claim, deciding)) || 'Membership only';
  return `${page ? '' : 'The new page is published. '}The member is offered: ${offer}. Nothing is active until they accept.`;
};

const roles = { member: 'Member', manager: 'Manager', representative: 'Representative' };

/**
 * Offers the approved access. Membership and ownership are two offers that are accepted separately. The founder of a
 * new page only gets the offer of ownership, as there is no team to join.
 */
const offerAccess = (
  town: Town,
  reviewer: Account,
  claim: Claim,
  page: string,
  { bandRole, isNew }: ClaimTerms & { isNew: boolean },
): void => {
  const { account, reason, positions, approvedActions, requestType } = claim;
  const actions = approvedActions.filter((action) => action !== 'organization.owner');
  const offer = { account, page, reason, positions, role: roles[bandRole ?? claim.relationship] };
  const waiting = claim.invitedBy && invitationOf(town, claim);
  if (waiting) {
    moveInvitation(
      Object.assign(waiting, { actions, expires: town.clock.now() + offerLife }, bandRole && { role: offer.role }),
      'pending',
    );
    return;
  }
  const owns = actions.length < approvedActions.length;
  if (requestType !== 'recovery' && !(isNew && owns))
    claim.invitationId = invite(town, reviewer, { ...offer, actions }).id;
  if (owns) {
    const ownership = invite(town, reviewer, { ...offer, purpose: 'ownership' });
    claim.invitationId ??= ownership.id;
  }
};

const outcomes = {
  approve: { status: 'approved', news: 'was approved' },
  changes: { status: 'changes_requested', news: 'needs changes' },
  deny: { status: 'denied', news: 'was denied' },
} as const;

/** Decides a request and notifies its requester. Returns the effect as text; the caller writes the audit line. */
export const decideClaim = (town: Town, reviewer: Account, claim: Claim, deciding: ClaimDecision): string => {
  const effect = claimEffect(town, reviewer, claim, deciding);
  const { decision, reason } = deciding;
  const { status, news } = outcomes[decision];
  claim.reason = reason;
  moveClaim(town, claim, status, reviewer.id, reason);
  const isOffered = decision === 'approve' && asksForActions(claim.requestType);
  for (const account of [claim.account, ...(claim.invitedBy ? [claim.invitedBy] : [])]) {
    const isOwn = account === claim.account;
    const asked = isOwn ? 'request' : `invitation of @${town.accounts.get(claim.account)?.username}`;
    const next = isOffered && isOwn ? '. Accept the offer to begin' : '';
    const text = `Your ${asked} for ${claimPageName(town, claim)} ${news}${next}.`;
    tellUpdate(town, account, reviewer, text, isOwn ? claimHref(claim) : '#/my-bands');
  }
  const waiting = invitationOf(town, claim);
  if (decision === 'deny' && waiting) moveInvitation(waiting, 'denied');
  if (decision !== 'approve') return effect;

  const isNew = !claim.page && !deciding.existingPage;
  claim.page ??= deciding.existingPage ?? createPage(town, claim.kind, claim.proposed as ProposedPage);
  if (claim.requestType === 'deletion') setArchived(town, claim.page, true, reviewer, reason);
  if (asksForActions(claim.requestType)) {
    claim.approvedActions = granted(claim, deciding);
    offerAccess(town, reviewer, claim, claim.page, { ...deciding, isNew });
  }
  return effect;
};
