/** Members can let one show's editors export their work contacts for a limited time. */
import { Hono } from 'hono';
import type { ContactShare, ContactShareChange, SharedContacts } from '../../../site/records/interop-records.ts';
import { isHere } from '../../account/people.ts';
import { ownWork } from '../../crew/own-work.ts';
import { isAdult } from '../../pages/directory/listings.ts';
import { producersOf } from '../../production/productions.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { hour } from '../../server/clock.ts';
import { rowsOn, type Sent, type ShowRow, saveRow } from '../../server/desk-records.ts';
import { type Call, checkRevision, type Env, emailFrom, member, oneOf, refuse, text } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { twoSteps } from '../../server/two-steps.ts';
import { namedPerson } from '../../staff/paging.ts';
import { isOff } from '../../staffing/shifts/shifts.ts';
import { standingShow } from '../integrations/sources.ts';

/**
 * A member has at most one row per show, found by `account` among the rows of that show. Revoking
 * overwrites `entry` and keeps the row, so its revision goes on counting and an old page cannot
 * save over a newer state.
 */
interface StoredShare extends ShowRow {
  account: string;
  entry: SharedContacts;
}

export const stores = () => ({ contactShares: new Map<string, StoredShare>() });

/**
 * Feeds the notice, the check and the refusal alike, so the promised limit and the enforced one
 * change together.
 */
const longestDays = 90;

export const contactNotice = `A share is for one show and lasts ${longestDays} days at most. It ends with your work on the show, or when you revoke it. Files that were exported before cannot be recalled.`;

/**
 * Saved in place of the old entry on revocation, so the email and phone number do not stay behind
 * in the row.
 */
const notShared: SharedContacts = {
  shared: false,
  expiresAt: '',
  workEmail: '',
  workPhone: '',
  emailAllowed: false,
  phoneAllowed: false,
  smsAllowed: false,
};

/**
 * Work with one of these statuses gives no right to share. Work without a status counts as held,
 * because the empty default is not in this list.
 */
const notHeld = ['offered', 'declined', 'expired', 'cancelled'];

/**
 * Joins the member's own work with the shows that they produce. The filter for shows that are off
 * runs last, so it applies to both sources.
 */
export const assignedShows = (town: Town, account: string): Set<string> =>
  new Set(
    [
      ...ownWork(town, account).flatMap(({ show, status = '' }) => (notHeld.includes(status) ? [] : show)),
      ...[...town.productions.keys()].filter((show) => producersOf(town, show).includes(account)),
    ].filter((show) => !isOff(town, show)),
  );

const notAdult = 'Confirm u are 18+ in Work & directory before sharing.';

/** The reason why a member cannot share contacts for a show, or empty. */
const obstacleOf = (town: Town, account: string, show: string): string => {
  // The assignment is checked first, so a member who fails both checks reads about the assignment
  // and not about their age.
  if (!assignedShows(town, account).has(show)) return 'You have no current assignment on this show.';
  return isAdult(town, account) ? '' : notAdult;
};

/** The contacts that may be exported now. Only includes the ways of contact that their owner allows. */
export const sharedOn = (town: Town, show: string) =>
  rowsOn(town.contactShares, show).flatMap(({ account, entry: { shared, ...entry } }) => {
    const owner = town.accounts.get(account);
    // The end itself is already outside the share. An empty `expiresAt` parses to NaN, for which
    // the comparison is false, so it never counts as running.
    const holds = shared && Date.parse(entry.expiresAt) > town.clock.now() && owner && isHere(owner);
    // The obstacle is worked out on every read. A member who leaves the show drops out of the next
    // export without any write to the row.
    if (!holds || obstacleOf(town, account, show)) return [];
    // A number that is allowed for SMS alone is still exported, and the flags beside it tell which
    // use is permitted. With `emailAllowed` false the address becomes an empty string, even if one
    // is stored.
    return {
      name: namedPerson(town, account)?.name ?? '',
      ...entry,
      workEmail: entry.emailAllowed ? entry.workEmail : '',
      workPhone: entry.phoneAllowed || entry.smsAllowed ? entry.workPhone : '',
    };
  });

const entryFrom = (town: Town, sent: Sent<SharedContacts>): SharedContacts => {
  // An empty email skips `emailFrom`, since a share by phone alone is valid.
  const workEmail = text(sent.workEmail) && emailFrom(sent.workEmail);
  const workPhone = text(sent.workPhone, 40);
  if (workPhone && !/^\+?[\d\s().-]{7,}$/.test(workPhone)) refuse(400, 'Enter a phone number in digits.');
  // Only a literal `true` is a permission. A missing flag, 1 or the string 'true' counts as no.
  const allowed = {
    emailAllowed: sent.emailAllowed === true,
    phoneAllowed: sent.phoneAllowed === true,
    smsAllowed: sent.smsAllowed === true,
  };
  if (!Object.values(allowed).includes(true)) refuse(400, 'Allow at least one way to reach you.');
  if (allowed.emailAllowed && !workEmail) refuse(400, 'Enter the work email that may be used.');
  if ((allowed.phoneAllowed || allowed.smsAllowed) && !workPhone) refuse(400, 'Enter the work phone that may be used.');
  const until = Date.parse(text(sent.expiresAt));
  // The condition is written positively and then negated, so the NaN of a missing or unreadable
  // date is refused too. An end exactly 90 days (2160 hours) ahead passes, while an end at this
  // very moment does not.
  if (!(until > town.clock.now() && until <= town.clock.now() + longestDays * 24 * hour))
    refuse(400, `Choose when the share ends, within the next ${longestDays} days.`);
  // `toISOString` throws on an invalid date, so this has to come after the range check.
  return { shared: true, expiresAt: new Date(until).toISOString(), workEmail, workPhone, ...allowed };
};

const shareAt = (call: Call) => {
  const { town } = call.var;
  const { id: account } = member(call);
  const show = standingShow(town, call.req.param('id') ?? '') ?? refuse(404, 'This show is no longer available.');
  const share = rowsOn(town.contactShares, show.id).find((row) => row.account === account);
  // A member with a stored row gets through without an assignment, so they can still see and
  // revoke it after leaving the show.
  if (!share && !assignedShows(town, account).has(show.id)) refuse(403, 'You have no current assignment on this show.');
  return { town, account, show, share, version: share?.revision ?? 0, obstacle: obstacleOf(town, account, show.id) };
};

export const routes = new Hono<Env>()
  .get('/integration-tools/contact/:id', (call) => {
    const { show, share, version, obstacle } = shareAt(call);
    return call.json({
      show: { title: show.title },
      canShare: !obstacle,
      version,
      ...(share && { entry: share.entry }),
      notice:
        obstacle || 'Only this show’s current production editors can export what you share, and only to coordinate it.',
    } satisfies ContactShare);
  })
  .post('/integration-tools/contact/:id', async (call) => {
    const { town, account, show, share, version, obstacle } = shareAt(call);
    const answer = await twoSteps(call, (sent: Sent<ContactShareChange>) => {
      checkRevision(sent.version, version, 'This share changed since you opened it.');
      const shares = oneOf(['share', 'revoke'], sent.intent, 'Choose whether to share or revoke.') === 'share';
      // An obstacle blocks only sharing. Revoking stays possible for a member who has one.
      if (shares && obstacle) refuse(403, obstacle);
      if (shares && sent.consent !== true) refuse(400, 'Tick the box that allows this show’s editors to export.');
      // A second revocation stops here, because the first one stored `shared: false`. A share that
      // merely ran out still has `shared: true` and can be revoked.
      if (!shares && !share?.entry.shared) refuse(400, 'Nothing is shared for this show.');
      // `Object` turns a missing entry into an empty object, so the member gets the messages of
      // `entryFrom` instead of a failed property read.
      const entry = shares ? entryFrom(town, Object(sent.entry)) : notShared;
      const consent = shares
        ? `The editors of “${show.title}” may export these work contacts until the share ends. No marketing rights.`
        : `Your contacts are removed from “${show.title}” and from every later export.`;
      return {
        revision: version,
        preview: { consent, entry },
        apply: () => ({ version: saveRow(town.contactShares, show.id, share, { account, entry }).revision }),
      };
    });
    return call.json(answer);
  });

/**
 * Goes through `entryFrom`, so the sample must obey the same rules as a sent share. The phone
 * number is stored but not allowed, so an export shows only the email.
 */
export const seed = (town: Town): void => {
  const sent = { workEmail: 'rafa@saturday-committee.example', emailAllowed: true, workPhone: '555 0142 118' };
  const entry = entryFrom(town, { ...sent, expiresAt: town.clock.stamp(20 * 24 * hour) });
  saveRow(town.contactShares, 'rust-carnival', undefined, { account: sampleId('rafa.d'), entry });
};
