/** Restricting an account and lifting that again: one state and one list of notices, whichever desk decides. */
import type { Decision } from '../account/entry.ts';
import type { Account } from '../account/people.ts';
import { refuse, text } from '../server/http.ts';
import { holds, isAdministrator } from '../server/rights.ts';
import type { Town } from '../server/town.ts';
import { openReview, recordDecision, tellOfDecision } from './moderation/reviews.ts';

/** The part of a restriction that the member reads. */
export interface RestrictionNotice {
  policy: string;
  message: string;
  /** When the restriction is reviewed, or empty. It never ends by itself. */
  reviewAt: string;
}

export interface Restricting extends RestrictionNotice {
  account: Account;
  actor: Account;
  /** For the staff alone. */
  reason: string;
  /** The decision that gets the notice. By default a restriction starts a new one, and lifting it adds to that. */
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

/** The notice that a form contains, or a refusal. */
export const restrictionNoticeFrom = (
  town: Town,
  sent: { policy?: unknown; memberMessage?: unknown; reviewAt?: unknown },
): RestrictionNotice => {
  const policy = text(sent.policy, 1000) || refuse(400, 'Name the policy that this rests on.');
  const message = text(sent.memberMessage, 1000) || refuse(400, 'Write the notice for this member.');
  return { policy, message, reviewAt: reviewDateFrom(town, sent.reviewAt) };
};

/** The review date that a form contains, or empty for none. Refuses invalid dates. */
export const reviewDateFrom = (town: Town, sent: unknown): string => {
  if (!text(sent)) return '';
  const at = Date.parse(text(sent));
  return at > town.clock.now()
    ? new Date(at).toISOString()
    : refuse(400, 'Choose a review date that is still to come.');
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
  // Whichever desk decides, there is a review in which the member can appeal.
  const review = town.moderation.get(id) ?? openReview(town, { id, type: 'account', target: account.id, created: at });
  if (restricted) {
    account.restriction = { previous: account.entry, reason, decision: id, by: actor.id };
    account.entry = 'restricted';
  } else {
    account.entry = stateBefore(account);
    delete account.restriction;
  }
  const decision = {
    action: restricted ? 'restrict' : 'restore_account',
    at,
    policy,
    message,
    reason,
    actor: actor.id,
  } as const;
  // The review that restricted the account also records the end of the restriction.
  if (began && began !== id) recordDecision(town, town.moderation.get(began) ?? review, decision, reviewAt);
  recordDecision(town, review, decision, reviewAt);
  tellOfDecision(
    town,
    review,
    restricted ? 'Your community access is restricted.' : 'The restriction of your account is lifted.',
  );
  return town.decisions.get(id) as Decision;
};
