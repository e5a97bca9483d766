/** A member's capabilities, and grants that hold for a scope and a time. */
import type { ChangeEffect, MemberRecord, PermissionChange } from '../../../site/records/member-desk-records.ts';
import { capabilityName, capabilityNames, showCapabilities } from '../../../site/staff/shared/capabilities.ts';
import { checkedAccess, end, give, givenBy, grantOf, scopeLabel } from '../../account/access.ts';
import type { Account } from '../../account/people.ts';
import { positionsOf } from '../../money/position-slots.ts';
import { ownedBy, refuse } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { type Changing, itemsFrom, mustBeLetIn, type Planner, takeOffLooks, tellMember } from './plans.ts';

/**
 * Reads and changes the capability rows on an account, and plans timed grants given to a member or
 * ended early. Functions identify a right by capability and scope together, with `*` as the scope
 * for all shows. Edits from the permission editor go through permissionsFrom, which checks them
 * against the rows held now, and then setPermissions, which writes them and tells the member. The
 * two planners only check and describe; the writing waits in the `apply` they return.
 */
type Pair = Pick<PermissionChange, 'capability' | 'eventId'>;

/**
 * Compares capability and scope exactly and ignores which grant a row came from. A row for `*`
 * therefore does not match a question about one show.
 */
const isRowOf = (pair: Pair) => (row: Account['permissions'][number]) =>
  row.capability === pair.capability && row.event_id === pair.eventId;

/** Whether this very row is held; what full admin implies does not count. */
export const hasRow = ({ permissions }: Account, pair: Pair): boolean => permissions.some(isRowOf(pair));

/**
 * The same right can stand in several rows, for instance one with a grant and one without, so
 * findIndex keeps just the first of each. Grants that have not begun are left out, and the rest
 * are listed in reverse of the order in which ownedBy gives them.
 */
export const accessOf = (town: Town, viewer: Account, account: Account): Partial<MemberRecord> => ({
  permissions: account.permissions
    .filter(({ capability, event_id }, at, all) => all.findIndex(isRowOf({ capability, eventId: event_id })) === at)
    .map(({ capability, event_id }) => ({
      capability,
      event_id,
      ...(event_id !== '*' && { scopeLabel: scopeLabel(town, event_id) }),
    })),
  capabilities: Object.keys(capabilityNames),
  self: viewer === account,
  grants: ownedBy(town.access, account.id)
    .filter(({ began }) => began)
    .map((access) => grantOf(town, viewer, access))
    .reverse(),
  actions: givenBy(viewer),
  positions: positionsOf(town, account).map(({ show: { id, title }, label }) => ({ id, title, label })),
});

/** Taking a right away also ends every grant that gives it. */
export const setPermission = (town: Town, account: Account, change: Pair & { granted: boolean }): void => {
  const { capability, eventId, granted } = change;
  if (granted) return void (hasRow(account, change) || account.permissions.push({ capability, event_id: eventId }));
  // The filter makes a new array, so the loop is not disturbed if `end` changes the account's own
  // list meanwhile.
  for (const { grant = '' } of account.permissions.filter(isRowOf(change))) {
    const access = town.access.get(grant);
    if (access) end(town, access, 'revoked');
  }
  // Read again after the grants have ended, and needed for rows that came from no grant, which the
  // loop does not remove.
  account.permissions = account.permissions.filter((row) => !isRowOf(change)(row));
  // Full admin unlocks all looks, so losing it can lock some that are in use.
  if (capability === 'admin') takeOffLooks(town, account);
};

/**
 * The earlier state is inferred from `granted`, not looked up. That holds for items from
 * permissionsFrom, which refuses a change that would leave things as they are.
 */
export const permissionEffect = (town: Town, { capability, eventId, granted }: PermissionChange): ChangeEffect => ({
  field: capabilityName(capability),
  before: granted ? 'Not granted' : 'Granted',
  after: granted ? 'Granted' : 'Not granted',
  scope: scopeLabel(town, eventId),
});

export const setPermissions = (changing: Changing, items: readonly PermissionChange[]): void => {
  for (const item of items) setPermission(changing.town, changing.account, item);
  const said = items.map(
    ({ capability, granted }) => `${capabilityName(capability)} ${granted ? 'granted' : 'removed'}`,
  );
  // One message covers the whole batch, so two changes do not send two notices.
  tellMember(changing, `Your staff access changed: ${said.join(', ')}.`, '#/access');
};

/** The changes of the permission editor, or a refusal. */
export const permissionsFrom = (
  { town, account }: Changing,
  sent: PermissionChange[] | undefined,
): PermissionChange[] =>
  itemsFrom(sent, (item) => `${item.capability}|${item.eventId}`, 'Change at least one permission.').map((item) => {
    const { capability, eventId, expectedGranted } = item;
    // Anything but a literal `true` counts as a removal, so a malformed value can never grant.
    const granted = item.granted === true;
    if (!Object.hasOwn(capabilityNames, capability)) refuse(400, 'There is no such permission.');
    const name = capabilityName(capability);
    // The scope is checked for granting only. A removal still works for a show that has gone from
    // town.shows.
    if (granted && eventId !== '*' && !(showCapabilities.includes(capability) && town.shows.has(eventId)))
      refuse(400, `${name} cannot be granted for this show.`);
    const isHeld = hasRow(account, item);
    // Two cases end here: the editor showed an old state, or the change would do nothing. With the
    // right not held, expectedGranted false and granted true pass; expectedGranted true is refused
    // with 409.
    if (isHeld !== expectedGranted || isHeld === granted) refuse(409, `${name} was changed in the meantime.`);
    if (granted) mustBeLetIn(account);
    return { capability, eventId, granted, expectedGranted };
  });

export const planGrant: Planner<'grant'> = ({ town, actor, account, reason }, sent) => {
  const { grantAction: action = '', scopeType = '', scopeId = '', expires = '' } = sent;
  if (scopeType !== 'global' && scopeType !== 'show') refuse(400, 'Choose where this grant applies.');
  mustBeLetIn(account);
  const wish = { operation: 'grant' as const, userId: account.id, action, scopeType, scopeId, expires, reason };
  const proposed = checkedAccess(town, actor, wish);
  const { label, scopeLabel: scope, expires: expiry } = grantOf(town, actor, proposed);
  // Uses the scope of the checked proposal, since rows are stored by that value and not by
  // scopeType and scopeId.
  const isHeld = hasRow(account, { capability: action, eventId: proposed.show });
  return {
    effect: 'The grant takes effect at once. The member is told, and reads its reason under Access & Invitations.',
    changes: [
      {
        field: label,
        before: isHeld ? 'Granted' : 'Not granted',
        after: 'Granted',
        scope,
        expiry,
        ...(isHeld && { effect: 'The member holds this already; that stays when this grant ends.' }),
      },
    ],
    did: `granted ${label} to`,
    // Hands over the wish, not the proposal made for the preview, so the grant is made from the
    // wish when the plan is applied.
    apply: () => void give(town, actor, wish),
  };
};

export const planRevoke: Planner<'revoke'> = (changing, { grantId = '' }) => {
  const { town, actor, account } = changing;
  const access = town.access.get(grantId);
  // An unknown id and a grant of another member get the same answer, so the reply does not tell
  // them apart.
  if (access?.account !== account.id || !access.began) return refuse(400, 'This member has no such grant.');
  const { label, scopeLabel: scope, expires: expiry, state } = grantOf(town, actor, access);
  if (state !== 'active') refuse(409, `This grant is ${state} already.`);
  // Looks for another row with the same capability and scope. If one row came from this grant and
  // a second from elsewhere, `stays` is true and the preview says that the right remains.
  const stays = account.permissions.some(
    (row) => row.grant !== grantId && isRowOf({ capability: access.capability, eventId: access.show })(row),
  );
  return {
    effect: stays
      ? 'This grant ends at once. The member keeps the same right through another permission or grant.'
      : 'This grant ends at once. Completed work stays.',
    changes: [{ field: label, before: 'Active', after: 'Revoked', scope, expiry }],
    did: `revoked ${label} from`,
    takesAway: true,
    apply() {
      end(town, access, 'revoked');
      tellMember(changing, `Your grant has ended: ${label}.`, '#/access');
    },
  };
};
