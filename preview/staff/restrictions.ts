/** Restricting an account and lifting that again: one state and one list of notices, whichever desk decides. */
import { path } from '../../site/kit/answers.ts';
import type { Decision } from '../account/entry.ts';
import type { Account } from '../account/people.ts';
import { tell } from '../posts/notices.ts';
import { refuse, text } from '../server/http.ts';
import { holds, isAdministrator } from '../server/rights.ts';
import type { Town } from '../server/town.ts';

/** What the member is told. */
export interface RestrictionNotice {
  policy: string;
  message: string;
  /** When it is looked at again, or empty. Nothing ends by itself. */
  reviewAt: string;
}

export interface Restricting extends RestrictionNotice {
  account: Account;
  actor: Account;
  /** For the staff alone. */
  reason: string;
  /** The id of the decision that takes the notice. Otherwise a restriction opens one, and its lifting joins it. */
  decision?: string;
  /** For samples; otherwise it is now. */
  at?: string;
}

/** Moderators restrict members; the staff is restricted only by an administrator, and administrators by nobody. */
export const mayRestrict = (actor: Account, account: Account): boolean =>
  actor !== account &&
  holds(actor, 'moderation') &&
  (account.entry === 'restricted' || !isAdministrator(account)) &&
  (isAdministrator(actor) || account.permissions.length === 0);

/** Refuses what `setRestriction` would refuse, and changes nothing: for previews. */
export const checkRestriction = (actor: Account, account: Account, restricted: boolean): void => {
  if (!mayRestrict(actor, account)) refuse(403, 'You cannot change the restriction of this account.');
  if (restricted === (account.entry === 'restricted'))
    refuse(409, restricted ? 'This account is restricted already.' : 'This account is not restricted.');
};

/** The notice of a form, or a refusal. */
export const restrictionNoticeFrom = (
  town: Town,
  sent: { policy?: unknown; memberMessage?: unknown; reviewAt?: unknown },
): RestrictionNotice => {
  const policy = text(sent.policy, 1000) || refuse(400, 'Name the policy that this rests on.');
  const message = text(sent.memberMessage, 1000) || refuse(400, 'Write the notice for this member.');
  const review = text(sent.reviewAt) && Date.parse(text(sent.reviewAt));
  if (review !== '' && !(review > town.clock.now())) refuse(400, 'Choose a review date that is still to come.');
  return { policy, message, reviewAt: review === '' ? '' : new Date(review).toISOString() };
};

/** The state that lifting a restriction brings back. */
export const stateBefore = (account: Account): Account['entry'] => account.restriction?.previous ?? 'accepted';

/** Restricts an account or restores the state it had, and tells the member. The caller writes the audit line. */
export const setRestriction = (
  town: Town,
  restricted: boolean,
  { account, actor, reason, decision: given, at = town.clock.stamp(), policy, message, reviewAt }: Restricting,
): Decision => {
  checkRestriction(actor, account, restricted);
  const began = account.restriction?.decision;
  const id = given ?? began ?? crypto.randomUUID();
  if (restricted) {
    account.restriction = { previous: account.entry, reason, decision: id, by: actor.id };
    account.entry = 'restricted';
  } else {
    account.entry = stateBefore(account);
    delete account.restriction;
  }
  // The decision that told of the restriction tells of its end too.
  for (const each of new Set([began ?? id, id])) {
    const decision = town.decisions.get(each) ?? { id: each, account: account.id, notices: [] };
    decision.notices.push({ action: restricted ? 'restrict' : 'restore_account', at, policy, message, reviewAt });
    // The newest decision stands last.
    town.decisions.delete(each);
    town.decisions.set(each, decision);
  }
  tell(town, {
    account: account.id,
    kind: 'notification',
    category: 'support',
    text: restricted ? 'Your community access is restricted.' : 'The restriction of your account is lifted.',
    href: path`#/decisions/${id}`,
  });
  return town.decisions.get(id) as Decision;
};
