/** Giving rights to members, at once or by an invitation, and taking them back. */
import { Hono } from 'hono';
import { accessOfferDays } from '../../site/account/shared/access-rules.ts';
import { path } from '../../site/kit/answers.ts';
import { dayLabel } from '../../site/kit/time/labels.ts';
import type { AccessChange, AccessGrant, AccessInvitation, AccessView } from '../../site/records/access-records.ts';
import { showCapabilities as byShow, capabilityNames as capabilities } from '../../site/staff/shared/capabilities.ts';
import { positionsOf } from '../money/position-slots.ts';
import { tell } from '../posts/notices.ts';
import { hour } from '../server/clock.ts';
import { body, checkRevision, type Env, member, once, refuse, text } from '../server/http.ts';
import { holds, isAdministrator } from '../server/rights.ts';
import type { Town } from '../server/town.ts';
import { comingShows } from '../shows/listings.ts';
import { type Account, isHere } from './people.ts';

/**
 * Keeps one record for each right that is given or offered, and a matching entry in the receiver's
 * permissions while it is active. A direct grant is checked, stored and begun in one go; an
 * invitation is stored as pending and begins only when its receiver accepts. The record and the
 * permission are tied by the record's id, so both have to change together when access begins or
 * ends. The page is built from the same records, and its flags for cancelling and revoking also
 * decide whether a posted change is allowed.
 */
export interface StoredAccess {
  id: string;
  /** Who receives it. */
  account: string;
  /**
   * Looked up again for as long as an invitation is pending, because it is cancelled once this
   * account can no longer give the capability.
   */
  grantor: string;
  capability: string;
  /** A show, or "*" for all. */
  show: string;
  /**
   * Revoking appends its own reason here, so the record tells both why the access was given and
   * why it ended.
   */
  reason: string;
  /**
   * In milliseconds, like the other times here, since `dateTime` hands them straight to `Date`.
   */
  created: number;
  /** When the access itself ends; 0 for never. */
  until: number;
  /** Whether it has ever been active. */
  began?: boolean;
  /** The time until which an invitation can be answered. */
  answerBy?: number;
  /**
   * Starts at 1 and rises when an invitation is answered or cancelled. An answer has to name the
   * current number. Expiry and revoking leave it as it is.
   */
  revision: number;
  state: AccessInvitation['state'] | 'active' | 'revoked';
}

export const stores = () => ({ access: new Map<string, StoredAccess>() });

/** The capabilities that operations leads can give. */
const byLeads = [...byShow, 'street_team'];

/** Administrators give everything but full admin, which takes two of them at the Member Desk. */
export const givenBy = (account: Account): Record<string, string> => {
  const all = Object.entries(capabilities);
  if (isAdministrator(account)) return Object.fromEntries(all.filter(([key]) => key !== 'admin'));
  // Everybody else gets an empty object, which hides the form in `viewFor` and makes
  // `checkedAccess` refuse each capability.
  return holds(account, 'operations_lead') ? Object.fromEntries(all.filter(([key]) => byLeads.includes(key))) : {};
};

const nameOf = (town: Town, id: string): string => town.profiles.get(id)?.display_name ?? 'A former member';

export const scopeLabel = (town: Town, show: string): string =>
  show === '*' ? 'All shows' : (town.shows.get(show)?.title ?? 'A show that is no longer listed');

/* ---- Rights in force ---- */

/** Lets a grant take effect. */
export const begin = (town: Town, access: StoredAccess): void => {
  access.state = 'active';
  access.began = true;
  const { capability, show, id } = access;
  // The record's id goes along as `grant`. Without it `end` could not find this entry again, and
  // the page would list it under `legacy`.
  town.accounts.get(access.account)?.permissions.push({ capability, event_id: show, grant: id });
};

/**
 * Removes only the permission that came from this record. If the same capability was given twice,
 * the other grant stays in force.
 */
export const end = (town: Town, access: StoredAccess, state: 'revoked' | 'expired'): void => {
  access.state = state;
  const account = town.accounts.get(access.account);
  if (account) account.permissions = account.permissions.filter(({ grant }) => grant !== access.id);
};

const cancel = (access: StoredAccess): void =>
  void Object.assign(access, { state: 'cancelled', revision: access.revision + 1 });

/** Ends every right on one show, and every invitation to one. */
export const endAccessTo = (town: Town, show: string): void => {
  for (const access of [...town.access.values()].filter((one) => one.show === show))
    if (access.state === 'active') access.state = 'revoked';
    else if (access.state === 'pending') cancel(access);
  // Goes by the show and not by the grant, so permissions that have no record are removed too.
  // Rights for all shows stay, because their `event_id` is "*".
  for (const account of town.accounts.values())
    account.permissions = account.permissions.filter(({ event_id }) => event_id !== show);
};

/**
 * Asks for the sender's present rights, not those at the time of the invitation. A sender who has
 * left, is no longer here or has lost the role makes the invitation lapse.
 */
const mayStillGive = (town: Town, { grantor, capability }: StoredAccess): boolean => {
  const account = town.accounts.get(grantor);
  return account !== undefined && isHere(account) && capability in givenBy(account);
};

/** Ends what has run out, and invitations to what their sender may no longer give. */
export const lapse = (town: Town): void => {
  const now = town.clock.now();
  for (const access of town.access.values()) {
    // An `until` of 0 means no end and must be tested first, as 0 is less than any present time.
    // Access whose end is exactly now still holds until the clock moves on.
    if (access.state === 'active' && access.until && access.until < now) end(town, access, 'expired');
    if (access.state !== 'pending') continue;
    // A pending record without `answerBy` counts as 0 and so expires at once. Nothing has to be
    // taken from the permissions here, since a pending invitation has not put anything there.
    if ((access.answerBy ?? 0) < now) access.state = 'expired';
    else if (!mayStillGive(town, access)) cancel(access);
  }
};

/* ---- The page ---- */

const dateTime = (instant: number): string => (instant ? new Date(instant).toISOString() : '');

/**
 * An invitation that was accepted stays "accepted" here even after its access was revoked or has
 * expired; that later state is shown by `grantOf`. Before acceptance the record's own state is
 * used.
 */
const invitationOf = (town: Town, viewer: Account, access: StoredAccess): AccessInvitation => ({
  id: access.id,
  revision: access.revision,
  data: { action: access.capability, reason: access.reason },
  recipient: nameOf(town, access.account),
  scopeLabel: scopeLabel(town, access.show),
  state: access.began ? 'accepted' : (access.state as AccessInvitation['state']),
  grantorName: nameOf(town, access.grantor),
  expires: dateTime(access.answerBy ?? 0),
  mine: access.account === viewer.id,
  canCancel: access.state === 'pending' && (access.grantor === viewer.id || isAdministrator(viewer)),
});

/**
 * Whoever could give the capability today can revoke it, even if somebody else gave it. The sender
 * of a grant cannot revoke it after losing that right.
 */
export const grantOf = (town: Town, viewer: Account, access: StoredAccess): AccessGrant => ({
  id: access.id,
  person: nameOf(town, access.account),
  label: capabilities[access.capability] ?? access.capability,
  state: access.state as AccessGrant['state'],
  scopeLabel: scopeLabel(town, access.show),
  grantorName: nameOf(town, access.grantor),
  created: dateTime(access.created),
  expires: dateTime(access.until),
  reason: access.reason,
  canRevoke: access.state === 'active' && access.capability in givenBy(viewer),
});

const viewFor = (town: Town, viewer: Account): AccessView => {
  const admin = isAdministrator(viewer);
  const grantActions = givenBy(viewer);
  const canGrant = Object.keys(grantActions).length > 0;
  // Administrators see all records, others only those that they received or gave. The map keeps
  // the order of insertion, so reversing it puts the newest first.
  const seen = [...town.access.values()]
    .filter(({ account, grantor }) => admin || account === viewer.id || grantor === viewer.id)
    .reverse();
  // One record can be in both lists: a direct grant has only `began`, an open invitation only
  // `answerBy`, and an accepted invitation has both.
  return {
    canGrant,
    admin,
    people: canGrant
      ? [...town.accounts.values()]
          .filter((account) => isHere(account) && account !== viewer)
          .map(({ id, username }) => ({ id, name: nameOf(town, id), username }))
      : [],
    grantActions,
    actions: capabilities,
    scopes: canGrant
      ? [
          { type: 'site', id: '*', name: 'All shows' },
          ...comingShows(town).map(({ id, title, date }) => ({
            type: 'show',
            id,
            name: `${title}, ${dayLabel(date)}`,
          })),
        ]
      : [],
    invitations: seen.filter(({ answerBy }) => answerBy).map((access) => invitationOf(town, viewer, access)),
    grants: seen.filter(({ began }) => began).map((access) => grantOf(town, viewer, access)),
    assignments: positionsOf(town, viewer)
      .filter(({ show }) => !show.date || show.date >= town.clock.day(-1))
      .map(({ show, label }) => ({ href: path`#/work/show/${show.id}`, show: show.title, kind: label })),
    legacy: viewer.permissions
      .filter(({ grant }) => !grant)
      .map(({ capability, event_id }) => ({ capability, event_id })),
  };
};

type Giving = Partial<Extract<AccessChange, { operation: 'grant' | 'invite' }>>;

/** The access that would be given, or a refusal; nothing is kept yet. */
export const checkedAccess = (town: Town, grantor: Account, sent: Giving): StoredAccess => {
  const { userId = '', action = '', scopeType, scopeId = '', expires, operation } = sent;
  const recipient = town.accounts.get(userId) ?? refuse(404, 'Choose a person.');
  if (!isHere(recipient)) refuse(400, 'This account is closed now, so nothing can be given to it.');
  // Looks at own keys only, because `action` comes from the browser and a name such as "toString"
  // would pass an `in` test.
  if (!Object.hasOwn(givenBy(grantor), action)) refuse(403, 'You cannot give this permission.');
  // Any scope type other than "show" means all shows, and a `scopeId` sent with it is ignored.
  const show = scopeType === 'show' ? scopeId : '*';
  if (show !== '*' && !byShow.includes(action))
    refuse(400, `${capabilities[action]} can only be given for all shows. Choose “All shows”.`);
  if (show !== '*' && !town.shows.has(show)) refuse(400, 'Choose a show that is listed.');
  const created = town.clock.now();
  const until = expires ? Date.parse(expires) : 0;
  // `Date.parse` gives NaN for text that is not a date. NaN is falsy and would slip through the
  // second test, so it is checked by itself. No date at all gives 0, which passes as "never".
  if (Number.isNaN(until) || (until && until < created)) refuse(400, 'Choose an end that is still to come.');
  // Each record starts as pending, even for a direct grant; `give` then makes that one active at
  // once.
  return {
    id: crypto.randomUUID(),
    account: recipient.id,
    grantor: grantor.id,
    capability: action,
    show,
    reason: text(sent.reason, 1000) || refuse(400, 'Say why this access is needed.'),
    created,
    until,
    ...(operation === 'invite' && { answerBy: created + accessOfferDays * 24 * hour }),
    revision: 1,
    state: 'pending',
  };
};

export const give = (town: Town, grantor: Account, sent: Giving): StoredAccess => {
  // All refusals happen in this call, before the record is stored or the receiver is told.
  const access = checkedAccess(town, grantor, sent);
  const { operation } = sent;
  town.access.set(access.id, access);
  // Only "invite" waits for an answer. With any other operation the permission is in force before
  // the notice goes out.
  if (operation !== 'invite') begin(town, access);
  tell(town, {
    account: access.account,
    kind: 'notification',
    text: `${nameOf(town, grantor.id)} ${operation === 'invite' ? 'offers' : 'gave'} you access: ${capabilities[access.capability]}.`,
    href: '#/access',
    category: 'support',
    actor: grantor.id,
  });
  return access;
};

const change = (town: Town, account: Account, sent: Partial<AccessChange>): void => {
  if (sent.operation === 'grant' || sent.operation === 'invite') {
    give(town, account, sent);
    return;
  }
  const held = town.access.get((sent as { id?: string }).id ?? '') ?? refuse(404, 'This record no longer exists.');
  if (sent.operation === 'revoke') {
    // False as well when the access is no longer active, so a second removal is refused.
    if (!grantOf(town, account, held).canRevoke) refuse(403, 'You cannot remove this access.');
    // A missing reason is refused before anything changes. With one, "Door team" becomes "Door
    // team · Removed: Shift is over".
    held.reason = `${held.reason} · Removed: ${text(sent.reason, 1000) || refuse(400, 'Say why this access ends.')}`;
    end(town, held, 'revoked');
    return;
  }
  // Uses the state that the page shows. A direct grant has begun and therefore reads "accepted",
  // so it cannot be answered or cancelled as an invitation.
  const { mine, canCancel, state } = invitationOf(town, account, held);
  if (state !== 'pending') refuse(409, `This invitation is ${state} already.`);
  checkRevision(
    (sent as { revision?: number }).revision,
    held.revision,
    'This invitation changed since you opened it.',
  );
  // Cancelling is for the sender or an administrator, and answering is for the receiver alone.
  if (sent.operation === 'cancel' ? !canCancel : !mine) refuse(403, 'This invitation is not yours to answer.');
  held.revision++;
  if (sent.operation === 'accept') begin(town, held);
  else held.state = sent.operation === 'decline' ? 'declined' : 'cancelled';
};

export const routes = new Hono<Env>()
  .get('/access', (call) => call.json(viewFor(call.var.town, member(call))))
  .post('/access', async (call) => {
    const { town } = call.var;
    const account = member(call);
    const { requestId, ...sent } = await body<AccessChange & { requestId: string }>(call);
    // The request id is taken out of the change and given to `once` with the account, while
    // `change` gets the rest.
    await once(town, account, requestId, () => change(town, account, sent as Partial<AccessChange>));
    return call.json({});
  });
