/** The consequences of a change in a team: its history, the notifications, and the end of access. */
import { path } from '../../../site/kit/answers.ts';
import { choose, navigationOf } from '../../account/identity.ts';
import { type Account, cardOf } from '../../account/people.ts';
import { endAccess, type Notice, tell } from '../../posts/notices.ts';
import { keyOf, refuse, text, texts } from '../../server/http.ts';
import { pageRights } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { pageCard, teamOf, teamRecordOf } from '../teams.ts';
import { nameOf } from './pages.ts';

export const teamHref = (page: string): string => {
  const [kind = '', id = ''] = page.split(':');
  return path`#/team/${kind}/${id}`;
};

/** A line under "Team updates". */
export const tellUpdate = (
  town: Town,
  account: string,
  actor: Account,
  text: string,
  href = '#/my-bands',
): Notice | undefined => tell(town, { account, actor: actor.id, kind: 'page', category: 'support', text, href });

export const tellManagers = (town: Town, page: string, actor: Account, text: string): void => {
  for (const { account } of teamOf(town, page))
    if (pageRights(town, town.accounts.get(account), page).manage)
      tellUpdate(town, account, actor, text, teamHref(page));
};

/** Adds a change to the team's history. Its new revision makes forms that were opened earlier out of date. */
export const recordChange = (town: Town, page: string, actor: Account, action: string, reason: string): void => {
  const held = teamRecordOf(town, page);
  const actorName = cardOf(town, actor).display_name;
  const change = { actorName, action: `page-team.${action}`, created: town.clock.stamp(), reason };
  town.teamRecords.set(page, { ...held, revision: held.revision + 1, history: [change, ...held.history] });
  for (const id of town.identityChoices.keys()) {
    const account = town.accounts.get(id);
    if (account && navigationOf(town, account).actingAs === page && !pageRights(town, account, page).publish)
      choose(town, account, 'actingAs', 'person');
  }
  // Cancels offers of an archived page, and offers of ownership whose sender is not an owner any more.
  for (const offer of town.pageInvitations.values()) {
    if (offer.page !== page || !['pending', 'review_pending'].includes(offer.state)) continue;
    const hasLostIt = offer.fromOwner && !pageRights(town, town.accounts.get(offer.fromOwner), page).owner;
    if (held.archived || hasLostIt) Object.assign(offer, { state: 'cancelled', revision: offer.revision + 1 });
  }
};

/** The addresses that an account could open only as one of a page's team. */
const teamOnly = (town: Town, page: string, account: string): string[] => [
  teamHref(page),
  `${pageCard(town, page)?.href}/manage`,
  ...(page.startsWith('artist:') ? [page.replace('artist:', '#/band-workspace/')] : []),
  ...[...town.workInquiries.values()].flatMap((inquiry) =>
    inquiry.listing === page && inquiry.account !== account ? path`#/inquiries/${inquiry.id}` : [],
  ),
];

/** Somebody leaves, is removed or has their access revoked; what was offered to them there goes too. */
export const endMembership = (town: Town, page: string, account: string, actor: Account, reason: string): void => {
  const name = nameOf(town, page);
  const leaves = account === actor.id;
  town.memberships.delete(keyOf(account, page));
  for (const offer of town.pageInvitations.values())
    if (offer.page === page && offer.account === account && offer.state === 'pending')
      Object.assign(offer, { state: 'cancelled', revision: offer.revision + 1 });
  const who = `@${town.accounts.get(account)?.username}`;
  recordChange(town, page, actor, leaves ? 'leave' : 'remove', leaves ? reason : `${who}: ${reason}`);
  for (const href of teamOnly(town, page, account))
    endAccess(town, account, href, `U are no longer on the team of ${name}.`, page);
  tellUpdate(town, account, actor, `Your membership of ${name} has ended: ${reason}`);
  if (leaves) tellManagers(town, page, actor, `${who} left ${name}: ${reason}`);
};

export const setArchived = (town: Town, page: string, archived: boolean, actor: Account, reason: string): void => {
  town.teamRecords.set(page, { ...teamRecordOf(town, page), archived });
  recordChange(town, page, actor, archived ? 'archive' : 'restore', reason);
  const news = `${nameOf(town, page)} was ${archived ? 'archived' : 'restored'}: ${reason}`;
  for (const { account } of teamOf(town, page)) tellUpdate(town, account, actor, news, teamHref(page));
};

export const positionsFrom = (sent: unknown): string[] => {
  const positions = [...new Set(texts(sent).map((position) => text(position, 60)))];
  return positions.length > 12 ? refuse(400, 'List up to twelve positions.') : positions;
};

export const reasonFrom = (sent: unknown): string =>
  text(sent, 1000) || refuse(400, 'Give a reason and the next step.');
