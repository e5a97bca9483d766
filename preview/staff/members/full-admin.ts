/** Full admin is given and taken by two: one administrator proposes, and another, who is not its subject, decides. */
import type { FullAdminRequest, MemberDirectory, PermissionChange } from '../../../site/records/member-desk-records.ts';
import { type Account, isHere } from '../../account/people.ts';
import { tell } from '../../posts/notices.ts';
import { checkRevision, oneOf, ownedBy, refuse } from '../../server/http.ts';
import { isAdministrator } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { hasRow, permissionEffect, permissionsFrom, setPermissions } from './permissions.ts';
import type { ChangePlan, Changing, Planner } from './plans.ts';
import { memberHref, nameOf } from './standing.ts';

/**
 * `entry` is the change to full admin itself, and `entries` holds everything proposed along with
 * it, `entry` included. The two ids are kept for checks and are left out of what a viewer gets.
 */
interface StoredRequest
  extends Pick<FullAdminRequest, 'id' | 'revision' | 'entry' | 'state' | 'proposedBy' | 'reason'> {
  account: string;
  proposer: string;
  entries: PermissionChange[];
}

/**
 * Keyed by request id. A decided or replaced request stays here with its new state.
 */
export const stores = () => ({ adminRequests: new Map<string, StoredRequest>() });

export const adminPolicy =
  'Granting or removing full admin takes two administrators: one proposes it, another approves it. Nobody decides their own proposal or their own access.';

/**
 * Takes only the two ids, so `proposal` can ask who could decide before the request exists.
 */
const mayDecide = (viewer: Account, { account, proposer }: Pick<StoredRequest, 'account' | 'proposer'>): boolean =>
  isHere(viewer) && isAdministrator(viewer) && viewer.id !== proposer && viewer.id !== account;

/** The member's rights have changed since the proposal, or its proposer is not an administrator any more. */
const isStale = (town: Town, { account, proposer, entries }: StoredRequest): boolean => {
  const subject = town.accounts.get(account);
  // An entry is out of date when the member's row differs from what the proposer saw. A proposal
  // to grant with `expectedGranted` false goes stale once the member has that row by another way.
  // A grant is also stale while its subject is not here, but a removal is not.
  return (
    !subject ||
    !isAdministrator(town.accounts.get(proposer)) ||
    entries.some((entry) => hasRow(subject, entry) !== entry.expectedGranted || (entry.granted && !isHere(subject)))
  );
};

export const adminRequestsOf = (town: Town, viewer: Account, { id }: Account): FullAdminRequest[] =>
  ownedBy(town.adminRequests, id)
    .map((request) => {
      // Takes the account ids and the raw entries out, so that `shown` can be passed on whole.
      const { account, proposer, entries, ...shown } = request;
      const canReject = request.state === 'pending' && mayDecide(viewer, request);
      // `entries` is added only when there is more than `entry` to show. A stale request has
      // `canReject` true and `canReview` false: it can still be cleared away, but not approved.
      return {
        ...shown,
        ...(entries.length > 1 && { entries }),
        canReject,
        canReview: canReject && !isStale(town, request),
      };
    })
    .reverse();

/**
 * Requests whose member has no account any more are passed over, as there is no name to show and
 * no record to open.
 */
export const waitingAdminReviews = (town: Town): NonNullable<MemberDirectory['adminReviews']> =>
  [...town.adminRequests.values()].flatMap(({ account, state }) => {
    const subject = town.accounts.get(account);
    return subject && state === 'pending' ? [{ name: nameOf(town, subject), userId: account }] : [];
  });

/**
 * The revision goes up with the state, from 1 to 2 for a new request, so a decision prepared on
 * the old number does not match any more.
 */
const close = (request: StoredRequest, state: StoredRequest['state']): void =>
  void Object.assign(request, { state, revision: request.revision + 1 });

const tellAdministrator = ({ town, account }: Changing, administrator: string, text: string): void =>
  void tell(town, {
    account: administrator,
    kind: 'notification',
    category: 'support',
    text,
    href: memberHref(account, 'access'),
  });

/**
 * Gives only the parts of a plan that differ for full admin. `planPermission` lays them over its
 * own plan, so `apply` here takes the place of the one that changes rights at once.
 */
const proposal = (changing: Changing, entry: PermissionChange, entries: PermissionChange[]): Partial<ChangePlan> => {
  const { town, actor, account, reason } = changing;
  if (actor === account) refuse(403, 'Nobody changes their own full admin.');
  const parties = { account: account.id, proposer: actor.id };
  // Found once, while planning: the same list decides the warning in `effect` and who is told in
  // `apply`. An empty list does not stop the proposal.
  const deciders = [...town.accounts.values()].filter((other) => mayDecide(other, parties));
  const earlier = ownedBy(town.adminRequests, account.id).filter(({ state }) => state === 'pending');
  const proposedBy = nameOf(town, actor);
  return {
    effect: [
      'Nothing changes until another current admin approves all of this.',
      earlier.length > 0 && 'It replaces the request that is waiting now.',
      !deciders.length && 'There is no such admin at present, so it will wait until there is one.',
    ]
      .filter(Boolean)
      .join(' '),
    highRisk: true,
    reauthRequired: true,
    did: entry.granted ? 'proposed full admin for' : 'proposed to remove full admin from',
    answer: { pending: true },
    // No right changes here. The earlier requests were collected before the new one is stored, so
    // closing them cannot touch it, and the member is left with one pending request.
    apply() {
      for (const request of earlier) close(request, 'superseded');
      const id = crypto.randomUUID();
      town.adminRequests.set(id, { id, ...parties, revision: 1, state: 'pending', proposedBy, entry, entries, reason });
      for (const decider of deciders)
        tellAdministrator(
          changing,
          decider.id,
          `${proposedBy} asks you to review a full-admin change for ${nameOf(town, account)}.`,
        );
    },
  };
};

/**
 * One item for `admin` turns the whole batch into a proposal. If `admin` and `content` are sent
 * together, `content` waits for the second administrator too. `changes` and `takesAway` still
 * describe every item, because `proposal` does not replace them.
 */
export const planPermission: Planner<'permission'> = (changing, sent) => {
  const items = permissionsFrom(changing, sent.items);
  const admin = items.find(({ capability }) => capability === 'admin');
  return {
    effect: 'These rights change at once, and the member is told. Removing one also ends the grants that give it.',
    changes: items.map((item) => permissionEffect(changing.town, item)),
    did: 'changed the permissions of',
    takesAway: items.some(({ granted }) => !granted),
    apply: () => setPermissions(changing, items),
    ...(admin && proposal(changing, admin, items)),
  };
};

export const planAdminDecision: Planner<'admin_decide'> = (changing, { reviewId = '', reviewVersion, decision }) => {
  const { town, actor, account } = changing;
  const approves = oneOf(['approve', 'reject'], decision, 'Approve or reject this request.') === 'approve';
  const request = town.adminRequests.get(reviewId);
  // This also catches an unknown id, since a missing request gives undefined, which equals no
  // account id.
  if (request?.account !== account.id) return refuse(400, 'This member has no such request.');
  // Checked when the decision is planned, whatever the buttons showed, because `canReject` is only
  // a hint for the page.
  if (!mayDecide(actor, request)) refuse(403, 'Another administrator has to decide this request.');
  if (request.state !== 'pending') refuse(409, `This request is ${request.state} already.`);
  checkRevision(reviewVersion, request.revision, 'This request changed since you opened it.');
  // Only approval is stopped. Rejecting a stale request stays possible and is how it gets out of
  // the way.
  if (approves && isStale(town, request)) refuse(409, 'This source is stale; reject it and start a fresh proposal.');
  const state = approves ? 'approved' : 'rejected';
  // Approval is treated as high risk and asks for the password again; a rejection changes no
  // access and does neither.
  return {
    effect: approves ? 'These rights change at once, and the member is told.' : 'No access changes.',
    changes: [
      { field: 'Full-admin request', before: 'Pending', after: approves ? 'Approved' : 'Rejected' },
      ...(approves ? request.entries.map((entry) => permissionEffect(town, entry)) : []),
    ],
    highRisk: approves,
    reauthRequired: approves,
    takesAway: approves && request.entries.some(({ granted }) => !granted),
    did: `${state} a full-admin change for`,
    // The rights come from the entries stored with the proposal, not from anything sent with the
    // decision, so what is approved is what was proposed.
    apply() {
      close(request, state);
      if (approves) setPermissions(changing, request.entries);
      // The proposer's account may be gone by now. A rejection still goes through then, with
      // nobody to tell.
      if (town.accounts.has(request.proposer))
        tellAdministrator(
          changing,
          request.proposer,
          `Your full-admin request for ${nameOf(town, account)} was ${state}.`,
        );
    },
  };
};
