/** What the planner of a member change receives and returns: the effects to preview, and how to apply them. */

import type {
  ChangeEffect,
  MemberChanged,
  MemberChangePreview,
  MemberIntent,
  MemberIntents,
} from '../../../site/records/member-desk-records.ts';
import type { Account } from '../../account/people.ts';
import { takeOffLockedLooks } from '../../account/profiles.ts';
import { takeOffLockedBookLooks } from '../../book/book-design.ts';
import { tell } from '../../posts/notices.ts';
import { refuse } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';

export interface Changing {
  town: Town;
  actor: Account;
  account: Account;
  reason: string;
  /** For samples; otherwise it is now. */
  at?: string;
}

export interface ChangePlan extends Pick<MemberChangePreview, 'effect' | 'deletion' | 'reauthRequired' | 'highRisk'> {
  changes: ChangeEffect[];
  /** For the audit history; the member's name follows it. */
  did: string;
  /** Set if the change takes something away, so that the member's current work is looked at first. */
  takesAway?: boolean;
  answer?: MemberChanged;
  apply(late: Record<string, unknown>): void;
}

/** Checks what was sent and changes nothing. */
export type Planner<Intent extends MemberIntent> = (
  changing: Changing,
  sent: Partial<MemberIntents[Intent]>,
) => ChangePlan;

/** The rows of a change: one at least, and each thing once. */
export const itemsFrom = <Item>(sent: Item[] | undefined, keyOf: (item: Item) => unknown, none: string): Item[] => {
  const items = Array.isArray(sent) ? sent.filter((item) => item && typeof item === 'object') : [];
  if (!items.length) refuse(400, none);
  return new Set(items.map(keyOf)).size === items.length ? items : refuse(400, 'Name each change once.');
};

export const tellMember = ({ town, actor, account }: Changing, text: string, href: string): void =>
  void tell(town, { account: account.id, actor: actor.id, kind: 'notification', category: 'support', text, href });

/** Removes looks that the member may no longer use from their page and their Sticker Book. */
export const takeOffLooks = (town: Town, account: Account): void => {
  const page = town.profiles.get(account.id);
  if (page) takeOffLockedLooks(account, page);
  takeOffLockedBookLooks(town, account);
};

export const mustBeLetIn = ({ entry }: Account): void => {
  if (entry !== 'accepted') refuse(400, 'This account has no community access now, so nothing can be given to it.');
};
