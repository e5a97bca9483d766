/** Shutting an account, opening it again, and removing it for good. */
import type { MemberRecord } from '../../../site/records/member-desk-records.ts';
import { isOpenCase } from '../../../site/staff/shared/case-vocabulary.ts';
import { banEmail } from '../../account/accounts.ts';
import type { Account } from '../../account/people.ts';
import { recordsOfAccount, removeAccount } from '../../account/preferences.ts';
import { ownedBy, refuse } from '../../server/http.ts';
import { isAdministrator } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { checkRestriction, mayRestrict, restrictionNoticeFrom, setRestriction, stateBefore } from '../restrictions.ts';
import { pagesOwnedAlone } from './associations.ts';
import { type ChangePlan, type Changing, type Planner, tellMember } from './plans.ts';
import { stateAt, stateOf } from './standing.ts';

/** Disabled by its owner, and not restricted by the staff as well. */
const isOnlyDisabled = ({ disabled, entry }: Account): boolean => Boolean(disabled) && entry !== 'restricted';

/**
 * The owner's own disabling is looked at first. An account that is both disabled and restricted
 * fails that test and shows the staff's restriction. Disabling leaves `entry` as it was, so the
 * earlier status can be read from it directly; a restriction overwrites `entry`, which is why that
 * case asks `stateBefore`.
 */
const restrictionOf = (account: Account): NonNullable<MemberRecord['restriction']> | null => {
  if (isOnlyDisabled(account))
    return { previousStatus: stateAt(account, account.entry), reason: 'Disabled by its owner, not by the staff.' };
  if (account.entry !== 'restricted') return null;
  return {
    previousStatus: stateAt(account, stateBefore(account)),
    reason: account.restriction?.reason ?? 'No reason was recorded.',
  };
};

export const accountStateOf = (town: Town, viewer: Account, account: Account): Partial<MemberRecord> => {
  // Follows the rule in `reopening`: an account that only its owner disabled is opened by
  // administrators, however far the viewer's right to restrict goes.
  const canRestrict = isOnlyDisabled(account) ? isAdministrator(viewer) : mayRestrict(viewer, account);
  // Takes the last open request in the order of the store. Requests that are already closed do not
  // count, so an old one does not reappear as a pending removal.
  const request = ownedBy(town.cases, account.id).findLast(
    (held) => held.category === 'account_deletion' && isOpenCase(held),
  );
  // A viewer who is not an administrator gets null for the removal even if the member asked for
  // one. The `delete` change needs the same right.
  return {
    canRestrict,
    // All staff may know that the owner disabled the account; otherwise it would look like a restriction by the staff.
    restriction: canRestrict || isOnlyDisabled(account) ? restrictionOf(account) : null,
    removal:
      request && isAdministrator(viewer)
        ? { id: request.id, status: request.state, body: request.messages[0]?.body ?? request.subject }
        : null,
  };
};

const reopening = (changing: Changing, message: string): ChangePlan => {
  const { actor, account } = changing;
  // The `restore` change itself asks only for the moderation right, so the stricter rule for
  // disabled accounts has to be enforced here.
  if (!isAdministrator(actor)) refuse(403, 'A disabled account is opened by a full administrator.');
  return {
    effect: 'The member can sign in again, and finds the notice in their inbox.',
    changes: [{ field: 'Account state', before: 'disabled', after: stateAt(account, account.entry) }],
    did: 'opened the disabled account of',
    apply() {
      // Only the flag is cleared. `entry` was never changed by the disabling, so the account comes
      // back in the state that the preview named.
      account.disabled = false;
      tellMember(changing, `Your account is open again. ${message}`, '#/settings');
    },
  };
};

/**
 * Called once with true and once with false to make the planners for `restrict` and `restore`.
 */
export const planRestriction =
  (restricted: boolean): Planner<'restrict' | 'restore'> =>
  (changing, sent) => {
    const { town, actor, account, reason } = changing;
    // Read before the branch below, so reopening a disabled account needs a valid notice for the
    // member too.
    const notice = restrictionNoticeFrom(town, sent);
    // Here there is no restriction to lift, so this has to branch off before the restriction rules
    // are applied. A disabled account that is also restricted goes on past this line, and lifting
    // the restriction leaves it disabled.
    if (!restricted && isOnlyDisabled(account)) return reopening(changing, notice.message);
    checkRestriction(actor, account, restricted);
    return {
      effect: restricted
        ? 'The member is shut out of the community until this is lifted. They read the notice and the policy, never the reason, and can appeal.'
        : 'The account returns to the state it had. The member reads the notice and the policy, never the reason.',
      changes: [
        {
          field: 'Account state',
          before: stateOf(account),
          after: restricted ? 'restricted' : stateAt(account, stateBefore(account)),
        },
        { field: 'Notice for the member', before: '', after: notice.message, effect: `Policy: ${notice.policy}` },
      ],
      did: restricted ? 'restricted' : 'lifted the restriction of',
      takesAway: restricted,
      apply: () => void setRestriction(town, restricted, { account, actor, reason, ...notice }),
    };
  };

/** The stores that a removal counts by name. All others are counted together as `other_records`. */
const counted: Partial<Record<keyof Town, string>> = {
  profiles: 'profile',
  posts: 'posts',
  media: 'uploads',
  follows: 'follows',
  saves: 'saved_shows',
  attendance: 'attendance_entries',
  awards: 'stickers',
  memories: 'journal_entries',
  memberships: 'page_memberships',
  cases: 'private_cases',
};

const removedCounts = (town: Town, { id }: Account): Record<string, number> => {
  // Starts all the named counts at 0, so the reviewer also sees what the member has none of.
  // `other_records` is not among them and appears only when something falls under it. A member
  // with two posts and one record in an unnamed store gets `posts: 2`, `other_records: 1` and 0
  // for the rest.
  const counts = Object.fromEntries(Object.values(counted).map((name) => [name, 0]));
  for (const { store } of recordsOfAccount(town, id)) {
    const name = counted[store as keyof Town] ?? 'other_records';
    counts[name] = (counts[name] ?? 0) + 1;
  }
  return counts;
};

export const planRemoval: Planner<'delete'> = ({ town, actor, account }, sent) => {
  if (actor === account) refuse(403, 'Remove your own account in your settings.');
  if (isAdministrator(account))
    refuse(400, 'Remove this member’s full admin first; that takes a second administrator.');
  // Only a literal true asks for the ban, and a test account is never banned by it. The preview
  // and `apply` both use this one value, so the line about signup appears exactly when the address
  // will be blocked.
  const bans = sent.banEmail === true && !account.testAccount;
  // Worked out while the memberships still exist, since the removal takes them away.
  const owned = pagesOwnedAlone(town, account);
  return {
    effect: 'This cannot be undone.',
    changes: [
      { field: 'Account', before: stateOf(account), after: 'Permanently removed' },
      ...(bans ? [{ field: 'Signup with this email', before: 'Allowed', after: 'Blocked' }] : []),
    ],
    deletion: {
      counts: removedCounts(town, account),
      removed: 'Removed: the sign-in, every session and all the records counted above.',
      retained:
        'Retained: the audit history, shared pages, shows, what other people wrote and, without a name, the count of benefits used and of entries at the door.',
      ownership: owned.length
        ? `Left without an owner until somebody claims them: ${owned.join(', ')}.`
        : 'No shared page loses its only owner.',
    },
    reauthRequired: true,
    takesAway: true,
    did: 'permanently removed the account of',
    answer: { deleted: true },
    apply({ confirmation }) {
      // The typed username comes with the confirmation and is not known at the preview. It is
      // compared before the first write, so a wrong name neither blocks the email nor removes
      // anything.
      if (confirmation !== account.username) refuse(400, 'Type the current username exactly.');
      if (bans) banEmail(town, account.email);
      removeAccount(town, account.id);
    },
  };
};
