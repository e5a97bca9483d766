/** A member's state and version, as every part of the Member Desk reads them. */
import { path } from '../../../site/kit/answers.ts';
import type { AccountState, ListedMember } from '../../../site/records/member-desk-records.ts';
import { type Account, cardOf } from '../../account/people.ts';
import { type Call, digest, ownedBy, refuse } from '../../server/http.ts';
import { isAdministrator, staff } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';

export const deskWorker = (call: Call): Account => staff(call, 'attendance_review', 'content', 'moderation');

/** Only administrators see accounts that were never accepted. */
export const isInScope = (viewer: Account, { entry }: Account): boolean =>
  isAdministrator(viewer) || entry === 'accepted' || entry === 'restricted';

export const memberInScope = (town: Town, viewer: Account, id: unknown): Account => {
  const account = town.accounts.get(String(id));
  return account && isInScope(viewer, account) ? account : refuse(404, 'This member is not available.');
};

const states: Record<Account['entry'], AccountState> = {
  accepted: 'active',
  waiting_review: 'pending',
  changes_requested: 'pending',
  email_needed: 'unverified',
  email_sent: 'unverified',
  denied: 'denied',
  restricted: 'restricted',
};

export const stateAt = ({ testAccount }: Account, entry: Account['entry']): AccountState =>
  testAccount && entry === 'accepted' ? 'test' : states[entry];

/** An account that its owner disabled is shut like a restricted one, and is opened again the same way. */
export const stateOf = (account: Account): AccountState =>
  account.disabled ? 'restricted' : stateAt(account, account.entry);

export const nameOf = (town: Town, account: Account): string => cardOf(town, account).display_name;

export const listedMember = (town: Town, account: Account): ListedMember => ({
  id: account.id,
  name: nameOf(town, account),
  username: account.username,
  status: stateOf(account),
  verified: account.verified,
  testAccount: Boolean(account.testAccount),
});

export const memberHref = ({ id }: Account, tab = 'overview'): string => path`#/admin/members/${id}/${tab}`;

/** A hash of the value as a whole number, for versions. */
export const numberFor = (value: unknown): number => Number.parseInt(digest(value).slice(0, 12), 16);

/** Changes with everything that the desk can change about a member, whichever page changes it. */
export const versionOf = (town: Town, account: Account): number => {
  const { id, restriction, permissions } = account;
  const page = town.profiles.get(id);
  return numberFor([
    listedMember(town, account),
    [restriction, permissions, page?.roles, page?.cosmeticAccess],
    ownedBy(town.participation, id).map((record) => [record.id, record.revision]),
    ownedBy(town.awards, id).map(({ sticker, reversed }) => [sticker, reversed]),
    ownedBy(town.memberships, id).map(({ page, actions }) => [page, actions]),
    ownedBy(town.contributions, id),
    ownedBy(town.showAssociations, id),
    ownedBy(town.adminRequests, id),
    town.managedBands.get(id),
    town.cosmeticGrants.get(id),
  ]);
};
