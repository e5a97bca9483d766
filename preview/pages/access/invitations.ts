/** Invitations into a team and offers of ownership. Nothing is granted until the receiving account accepts. */
import { pageOfferDays } from '../../../site/pages/shared/page-vocabulary.ts';
import type { InvitationState, PageAction, PageInvitation } from '../../../site/records/page-team-records.ts';
import type { Account } from '../../account/people.ts';
import { hour } from '../../server/clock.ts';
import { keyOf, ownedBy } from '../../server/http.ts';
import { isAdministrator, pageRights } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { join } from '../teams.ts';
import { recordChange, tellManagers, tellUpdate } from './membership.ts';
import { nameOf } from './pages.ts';

export interface Invitation {
  id: string;
  revision: number;
  /** The recipient. */
  account: string;
  page: string;
  sender: string;
  purpose: PageInvitation['purpose'];
  state: InvitationState;
  expires: number;
  reason: string;
  actions: PageAction[];
  role: string;
  positions: string[];
  /** The owner who gives up their ownership when it is accepted. */
  fromOwner?: string;
  /** The id of the recipient's notification. */
  notice?: string | undefined;
}

export const stores = () => ({ pageInvitations: new Map<string, Invitation>() });

export const offerLife = pageOfferDays * 24 * hour;

const owning: PageAction[] = ['organization.edit', 'organization.publish', 'organization.manage', 'organization.owner'];

/** Whoever owns a band's page also answers the offers to the band. */
const ownersOf = (page: string): PageAction[] =>
  page.startsWith('artist:') ? [...owning, 'organization.booking.respond'] : owning;

export const isOpen = ({ state }: Invitation): boolean => state === 'pending' || state === 'review_pending';

export const moveInvitation = (invitation: Invitation, state: InvitationState): void => {
  invitation.state = state;
  invitation.revision++;
};

/** Saves the recipient's answer, and marks the notification about the invitation as read. */
export const answerInvitation = (town: Town, invitation: Invitation, state: 'accepted' | 'declined'): void => {
  moveInvitation(invitation, state);
  const news = town.notices.get(invitation.notice ?? '');
  if (news) news.seen = true;
};

export const due = (town: Town): void => {
  for (const invitation of town.pageInvitations.values())
    if (isOpen(invitation) && invitation.expires <= town.clock.now()) moveInvitation(invitation, 'expired');
};

type Offer = Pick<Invitation, 'account' | 'page' | 'reason'> & Partial<Invitation>;

export const invite = (town: Town, sender: Account, offer: Offer): Invitation => {
  const isOwnership = offer.purpose === 'ownership';
  const invitation: Invitation = {
    id: crypto.randomUUID(),
    revision: 1,
    sender: sender.id,
    purpose: 'membership',
    state: 'pending',
    expires: town.clock.now() + offerLife,
    actions: isOwnership ? ownersOf(offer.page) : [],
    role: 'Member',
    positions: [],
    ...offer,
  };
  town.pageInvitations.set(invitation.id, invitation);
  const name = nameOf(town, offer.page);
  const news = isOwnership ? `U are offered the ownership of ${name}.` : `U are invited to the team of ${name}.`;
  invitation.notice = tellUpdate(town, offer.account, sender, news)?.id;
  return invitation;
};

/** Adds the offered rights to those that the recipient already has. */
export const acceptInvitation = (town: Town, invitation: Invitation, recipient: Account, shown: boolean): void => {
  const { account, page, role, positions, fromOwner, purpose } = invitation;
  const held = town.memberships.get(keyOf(account, page));
  const actions = [...new Set([...(held?.actions ?? []), ...invitation.actions])];
  join(town, {
    account,
    page,
    role,
    positions,
    ...held,
    ...(positions.length && { positions }),
    actions,
    hidden: !shown,
  });
  const giver = town.memberships.get(keyOf(fromOwner, page));
  if (giver) giver.actions = giver.actions.filter((action) => action !== 'organization.owner');
  answerInvitation(town, invitation, 'accepted');
  // Ownership includes all rights that a team invitation would add, so close those invitations too.
  for (const other of ownedBy(town.pageInvitations, account))
    if (purpose === 'ownership' && other.page === page && other.state === 'pending')
      answerInvitation(town, other, 'accepted');
  recordChange(town, page, recipient, purpose === 'ownership' ? 'ownership-accepted' : 'joined', invitation.reason);
  const did = purpose === 'ownership' ? 'now owns' : 'joined';
  tellManagers(town, page, recipient, `@${recipient.username} ${did} ${nameOf(town, page)}.`);
};

/** Managers take back what was offered for their team; an ownership offer is for owners to take back. */
export const mayCancel = (town: Town, viewer: Account, { account, page, purpose }: Invitation): boolean => {
  const { owner, manage } = pageRights(town, viewer, page);
  return viewer.id !== account && (purpose === 'ownership' ? owner || isAdministrator(viewer) : manage);
};

/** Open ones first, then the newest. */
export const invitationsFor = (town: Town, viewer: Account, which: (held: Invitation) => boolean): PageInvitation[] =>
  [...town.pageInvitations.values()]
    .filter(which)
    .sort((one, other) => Number(isOpen(other)) - Number(isOpen(one)) || other.expires - one.expires)
    .map((held) => ({
      id: held.id,
      revision: held.revision,
      pageName: nameOf(town, held.page),
      purpose: held.purpose,
      recipient: { username: town.accounts.get(held.account)?.username ?? 'deleted' },
      state: held.state,
      expires: new Date(held.expires).toISOString(),
      reason: held.reason,
      actions: held.actions,
      fromOwner: Boolean(held.fromOwner),
      mine: held.account === viewer.id,
      canCancel: isOpen(held) && mayCancel(town, viewer, held),
    }));
