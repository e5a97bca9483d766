/** The team of a page: who is on it, what each may do, and every change to that. */
import { Hono } from 'hono';
import { actionLabels, keysOf, pageActions } from '../../../site/pages/shared/page-vocabulary.ts';
import type { PageAction, PageTeam, PageTeamChange, TeamMember } from '../../../site/records/page-team-records.ts';
import { type Account, cardOf, isHere, withUsername } from '../../account/people.ts';
import {
  body,
  type Call,
  checkRevision,
  type Env,
  keyOf,
  member,
  oneOf,
  refuse,
  text,
  texts,
} from '../../server/http.ts';
import { isAdministrator, isBlocked, pageRights } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { audit } from '../../staff/audit.ts';
import { isArchived, type Membership, ownersOf, teamOf, teamRecordOf } from '../teams.ts';
import { openClaim, openClaimOf } from './claims.ts';
import { invitationsFor, invite, isOpen } from './invitations.ts';
import { byName, matcher, paged } from './listing.ts';
import {
  endMembership,
  positionsFrom,
  reasonFrom,
  recordChange,
  setArchived,
  teamHref,
  tellUpdate,
} from './membership.ts';
import { identityOf, nameOf, pageFrom } from './pages.ts';

/** The rights of the viewer on a page's team. */
interface Standing extends ReturnType<typeof pageRights> {
  town: Town;
  viewer: Account;
  /**
   * The key after merges, as in `artist:<id>`, so a call with the id of a merged page works on the
   * page that was kept.
   */
  page: string;
  /**
   * Kept apart from the team rights, because an administrator gets in without being on the team.
   */
  administers: boolean;
}

/**
 * Every route here passes through this. It finds the page, or refuses with 404, and then turns
 * away anyone who is neither on the team nor an administrator. That only opens the door: each
 * change still checks its own rights.
 */
const standingIn = (call: Call, named: { kind?: string; id?: string }): Standing => {
  const { town } = call.var;
  const viewer = member(call);
  const page = pageFrom(town, named);
  const standing = { town, viewer, page, ...pageRights(town, viewer, page), administers: isAdministrator(viewer) };
  return standing.member || standing.administers ? standing : refuse(403, 'The team of a page is for its members.');
};

/** Managers can change plain members, owners also managers. */
const outranks = ({ manage, owner, administers }: Standing, { actions }: Membership): boolean =>
  manage && (owner || administers || !actions.some((action) => /\.(manage|owner)$/.test(action)));

/** An owner is never removed: ownership is handed on first. */
const mayRemove = (standing: Standing, held: Membership): boolean =>
  held.account !== standing.viewer.id && outranks(standing, held) && !held.actions.includes('organization.owner');

/**
 * Only bands have positions to edit, and only while the page is active. Plain members can edit
 * their own, managers those of everyone.
 */
const mayEditPositions = ({ town, page, viewer, manage }: Standing, { account }: Membership): boolean =>
  page.startsWith('artist:') && !isArchived(town, page) && (manage || account === viewer.id);

/**
 * Gives a list of one or none for `flatMap`, so a membership whose account no longer exists is
 * left out. The two `can` flags come from the same functions that guard the changes, so the screen
 * and the checks agree.
 */
const memberView = (standing: Standing, held: Membership): TeamMember[] => {
  const account = standing.town.accounts.get(held.account);
  if (!account) return [];
  const { role, positions, actions, hidden } = held;
  return [
    {
      id: account.id,
      name: cardOf(standing.town, account).display_name,
      username: account.username,
      role,
      positions,
      actions: keysOf(pageActions).filter((action) => actions.includes(action)),
      publicAssociation: !hidden,
      canEditPositions: mayEditPositions(standing, held),
      canRemove: mayRemove(standing, held),
    },
  ];
};

/**
 * Builds the whole screen for one viewer. The search and the paging narrow the members only;
 * owners, invitations and history do not depend on them. The client sends the revision back with
 * its next change.
 */
const teamView = (standing: Standing, { q, page: asked }: Record<string, string>): PageTeam => {
  const { town, viewer, page, manage, owner, administers } = standing;
  const { revision, history } = teamRecordOf(town, page);
  const matches = matcher(q);
  const everyone = teamOf(town, page).flatMap((held) => memberView(standing, held));
  const found = everyone.filter(({ name, username, role, positions, actions }) =>
    matches(name, username, role, positions, actionLabels(actions)),
  );
  // Sorting in place is harmless here, as `filter` has made a new array. Paging has to come after
  // the search and the sort, or pages would be cut from the wrong list.
  const members = paged(found.sort(byName), asked, 20);
  // Read from the full team, so a search that hides the owner does not make the page look unowned.
  const owners = ownersOf(town, page);
  return {
    page: identityOf(town, page),
    revision,
    legacyRightsNotice: 'Rights granted before page teams stay in force until a manager changes them here.',
    unowned: !owners.length,
    members: members.items,
    memberPage: members.page,
    hasMoreMembers: members.hasMore,
    invitations: invitationsFor(town, viewer, (held) => held.page === page && (manage || held.account === viewer.id)),
    owners,
    canManage: manage,
    canArchive: administers,
    canTransfer: owner || administers,
    history: manage ? history.slice(0, 100) : [],
  };
};

/* ---- Changes ---- */

type Operation = (standing: Standing, sent: Partial<PageTeamChange>, reason: string) => void;

/**
 * Takes any value and refuses if it is falsy. As `refuse` does not return, the lines after a call
 * run only when the change is allowed.
 */
const allow = (may: unknown, refusal: string): void => void (may || refuse(403, refusal));

/**
 * Gives the stored membership, not a copy: `access`, `visibility` and the positions route change
 * it in place. A missing id becomes the text `undefined`, which matches nobody and is refused.
 */
const membershipOf = ({ town, page }: Standing, account: unknown): Membership =>
  town.memberships.get(keyOf(String(account), page)) ?? refuse(400, 'This person is not on the team.');

/**
 * Guards invitations and transfers only. Rights, visibility and departures can still change on an
 * archived page.
 */
const inActiveUse = ({ town, page }: Standing): void => {
  if (isArchived(town, page)) refuse(400, 'Restore the page first.');
};

/**
 * What anyone who manages a team may give. Administrators can also give `organization.manage`, and
 * ownership is never given this way but only offered through `transfer`.
 */
const shared: PageAction[] = ['organization.edit', 'organization.publish'];

/**
 * One action outside the offered ones refuses the whole change; it is not silently dropped.
 */
const actionsFrom = (offered: PageAction[], sent: unknown): PageAction[] =>
  texts(sent).map((action) => oneOf(offered, action, 'This page action cannot be given here.'));

/**
 * An unknown username, an account that is not here and a block all get the same refusal, so the
 * sender does not learn which it was.
 */
const recipientOf = ({ town, viewer }: Standing, username: unknown): Account => {
  const account = withUsername(town, username);
  return account && isHere(account) && !isBlocked(town, viewer.id, account.id)
    ? account
    : refuse(400, 'No member with this username can be invited.');
};

/**
 * Looks at one purpose at a time, so an open membership invitation does not stand in the way of an
 * ownership offer.
 */
const hasOffer = ({ town, page }: Standing, { id }: Account, purpose: string): boolean =>
  [...town.pageInvitations.values()].some(
    (held) => held.page === page && held.account === id && held.purpose === purpose && isOpen(held),
  );

/**
 * Makes both operations from one body, as they differ only in the target state, the typed name and
 * the wording. Asking for the state that the page already has is refused, so no second entry is
 * written.
 */
const archiving =
  (archived: boolean): Operation =>
  ({ town, page, viewer, administers }, sent, reason) => {
    const { name, href } = identityOf(town, page);
    allow(administers, 'Only K.X administrators archive and restore pages.');
    if (isArchived(town, page) === archived) refuse(400, `The page is ${archived ? 'archived' : 'active'} already.`);
    if (archived && text(sent.confirmation) !== name) refuse(400, 'Type the exact page name to archive it.');
    setArchived(town, page, archived, viewer, reason);
    // The audit text adds a “d” to this word, giving “archived” or “restored”; another verb may
    // not fit that pattern.
    const action = archived ? 'archive' : 'restore';
    audit(town, {
      actor: viewer,
      action: `page.${action}`,
      did: `${action}d ${name}`,
      object: { id: page, name, href },
      reason,
    });
  };

/**
 * The names here are the actions that the route accepts, so a new entry can be called at once. It
 * must check its own rights, and be listed in `confirmed` if it needs a confirmation. `visibility`
 * and `leave` need no more than a membership, since they touch only the viewer's own.
 */
const operations = {
  access(standing, sent, reason) {
    const { town, page, viewer, administers } = standing;
    const held = membershipOf(standing, sent.userId);
    allow(outranks(standing, held), 'An owner or a K.X administrator must change these page actions.');
    // Take a member with edit, publish and manage, and a form that sends only edit. From an owner,
    // manage is not on offer and stays, leaving edit and manage. From an administrator it is on
    // offer and was not chosen, leaving edit alone.
    const offered: PageAction[] = administers ? [...shared, 'organization.manage'] : shared;
    // Rights that the form does not offer stay unchanged.
    held.actions = [
      ...actionsFrom(offered, sent.actions),
      ...held.actions.filter((action) => !offered.includes(action)),
    ];
    recordChange(town, page, viewer, 'access', `@${town.accounts.get(held.account)?.username}: ${reason}`);
    tellUpdate(
      town,
      held.account,
      viewer,
      `Your page actions for ${nameOf(town, page)} changed: ${reason}`,
      teamHref(page),
    );
  },
  remove(standing, sent, reason) {
    const held = membershipOf(standing, sent.userId);
    // This also refuses the viewer's own membership, which ends through `leave`, where the rule
    // about the last owner applies.
    allow(mayRemove(standing, held), 'U cannot remove this member.');
    endMembership(standing.town, standing.page, held.account, standing.viewer, reason);
  },
  visibility(standing, sent, reason) {
    // Anything but a plain true hides the membership, a missing value included.
    membershipOf(standing, standing.viewer.id).hidden = sent.visible !== true;
    recordChange(standing.town, standing.page, standing.viewer, 'visibility', reason);
  },
  leave(standing, _, reason) {
    const { town, page, viewer, owner } = standing;
    // Called only for its refusal: an administrator who is not on the team has nothing to leave.
    membershipOf(standing, viewer.id);
    // One of two owners can go, the only one cannot. An archived page is exempt and may end up
    // without an owner.
    if (owner && ownersOf(town, page).length === 1 && !isArchived(town, page))
      refuse(400, 'U are the last owner. Complete an ownership transfer before leaving.');
    endMembership(town, page, viewer.id, viewer, reason);
  },
  // Stores two linked records, an invitation awaiting review and a claim in the recipient's name
  // that carries its id. All refusals come before the first of them, so a refused call leaves
  // nothing half done.
  invite(standing, sent, reason) {
    const { town, page, viewer, manage } = standing;
    allow(manage, 'Only those who manage team access can invite.');
    inActiveUse(standing);
    const actions = actionsFrom(shared, sent.actions);
    const recipient = recipientOf(standing, sent.username);
    const { id: account, username } = recipient;
    if (pageRights(town, recipient, page).member) refuse(400, `@${username} is on the team already.`);
    if (hasOffer(standing, recipient, 'membership') || openClaimOf(town, account, page)?.status === 'pending')
      refuse(400, `An invitation or request for @${username} is open already.`);
    const { id: invitationId } = invite(town, viewer, { account, page, reason, actions, state: 'review_pending' });
    const { kind } = identityOf(town, page);
    openClaim(town, {
      account,
      kind,
      page,
      statement: reason,
      requestedActions: actions,
      invitedBy: viewer.id,
      invitationId,
    });
    recordChange(town, page, viewer, 'invite', `@${username}: ${reason}`);
  },
  transfer(standing, sent, reason) {
    const { town, page, viewer, owner, administers } = standing;
    allow(owner || administers, 'Only an owner can offer ownership.');
    inActiveUse(standing);
    // An owner can only offer their own ownership, whatever the form sends. An administrator has
    // to name whose it is, even when also an owner.
    const fromOwner = administers ? oneOf(ownersOf(town, page), sent.fromOwner, 'Choose a current owner.') : viewer.id;
    const recipient = recipientOf(standing, sent.username);
    const { id: account, username } = recipient;
    // Inside this operation `member` is the recipient's right and hides the imported function of
    // that name; `owns` keeps the recipient apart from the viewer's `owner`.
    const { member, owner: owns } = pageRights(town, recipient, page);
    if (!member) refuse(400, 'Ownership can only be offered to an approved member of the team.');
    if (owns) refuse(400, `@${username} is an owner already.`);
    if (hasOffer(standing, recipient, 'ownership')) refuse(400, `An ownership offer to @${username} is open already.`);
    // Only makes the offer. Nobody's actions change in this operation, so the current owner keeps
    // the page in the meantime.
    invite(town, viewer, { account, page, reason, purpose: 'ownership', fromOwner });
    recordChange(town, page, viewer, 'transfer', `@${username}: ${reason}`);
  },
  archive: archiving(true),
  restore: archiving(false),
} satisfies Record<string, Operation>;

/**
 * These must match names in `operations`; a misspelt one would let that change through without a
 * confirmation.
 */
const confirmed = ['remove', 'leave', 'transfer', 'archive', 'restore'];

export const routes = new Hono<Env>()
  .get('/page-teams/:kind/:id', (call) => call.json(teamView(standingIn(call, call.req.param()), call.req.query())))
  .post('/page-teams/:kind/:id', async (call) => {
    // The only wait in this route. From here to the answer everything runs in one go, so no other
    // request can change the team between the revision check and the change.
    const sent = await body<PageTeamChange>(call);
    const standing = standingIn(call, call.req.param());
    const action = oneOf(keysOf(operations), sent.action, 'There is no such change to a team.');
    checkRevision(
      sent.revision,
      teamRecordOf(standing.town, standing.page).revision,
      'The team changed since you opened it.',
    );
    if (confirmed.includes(action) && sent.confirm !== 'yes')
      refuse(400, 'Review and check the confirmation before continuing.');
    // The reason is read before the operation starts, so a refused reason leaves the team
    // untouched.
    operations[action](standing, sent, reasonFrom(sent.reason));
    return call.json({});
  })
  .post('/bands/:id/positions', async (call) => {
    const sent = await body(call);
    // The kind is fixed, so the band's id is all that the address needs; merged bands are still
    // followed to the kept one.
    const standing = standingIn(call, { kind: 'artist', id: call.req.param('id') });
    const { town, page, viewer } = standing;
    const held = membershipOf(standing, sent.userId);
    allow(mayEditPositions(standing, held), 'U can only change your own positions.');
    // Replaces the whole list, so the form has to send the positions that stay as well.
    held.positions = positionsFrom(sent.positions);
    const news = `@${town.accounts.get(held.account)?.username} in ${nameOf(town, page)}: ${held.positions.join(' / ') || 'no positions listed'}`;
    recordChange(town, page, viewer, 'positions', news);
    for (const { account } of teamOf(town, page))
      tellUpdate(town, account, viewer, `Positions of ${news}.`, teamHref(page));
    return call.json({});
  });
