/** What the session and the regular poll tell members about themselves. Every count is worked out from its records. */

import { Hono } from 'hono';
import type { EntryStatus } from '../../site/records/account-records.ts';
import type { Presence, Session } from '../../site/records/session-records.ts';
import { navigationOf } from '../account/identity.ts';
import type { Account } from '../account/people.ts';
import { ownProfile } from '../account/profile-view.ts';
import { isBenefitsStaff } from '../book/benefits/views.ts';
import { unreadEvidence } from '../book/participation/ledger.ts';
import { workspaceOf } from '../crew/workspace.ts';
import { unreadPosts } from '../posts/feed/unread.ts';
import { notificationCounts, unseen } from '../posts/notices.ts';
import { type Env, signedIn } from '../server/http.ts';
import { holdsLink } from '../server/mail.ts';
import { isReviewer } from '../server/rights.ts';
import { type BrowserSession, currentSession } from '../server/sessions.ts';
import type { Town } from '../server/town.ts';
import { approvalsIn } from '../staff/waiting-work.ts';

/** Seconds between two confirmation mails to one person. */
const mailPause = 60;

/**
 * Seconds until another mail may go out, rounded up so that the wait never ends early. A mail sent
 * 12.5 seconds ago leaves 47.5, so 48; after 61 seconds the result is -1, raised to 0. Somebody
 * who was never mailed waits 0.
 */
export const mailWait = (town: Town, { mailed }: Account): number =>
  mailed ? Math.max(0, Math.ceil(mailPause - (town.clock.now() - mailed.at) / 1000)) : 0;

/**
 * The optional fields appear only when they have something to say: spreading false, undefined or
 * an empty string adds no key.
 */
const entryOf = (town: Town, account: Account): EntryStatus => ({
  // A declined person's entry stays at the review. The session's `admission` says that they were declined.
  state: account.entry === 'denied' ? 'waiting_review' : account.entry,
  retryAfter: mailWait(town, account),
  ...(account.mailed?.failed && { delivery: 'failed' }),
  ...(account.memberMessage && { memberMessage: account.memberMessage }),
  preparation: account.preparation,
  onboarding: { done: account.onboarded },
  ...(account.returnTo && { returnTo: account.returnTo }),
});

/**
 * Taken from `Session`, so the badges have the same shape in the session and in the answers to the
 * poll.
 */
type Counts = Pick<
  Session,
  'notificationCounts' | 'unreadFollowPosts' | 'pageUpdates' | 'workspace' | 'pendingApprovals' | 'approvalCounts'
>;

/** The counts behind the badges. Answers of writes that change one carry them too. */
export const countsOf = (town: Town, account: Account): Counts => ({
  notificationCounts: notificationCounts(town, account.id),
  unreadFollowPosts: unreadPosts(town, account),
  pageUpdates: unseen(town, account.id, 'page'),
  workspace: workspaceOf(town, account),
  ...(isReviewer(account) && approvalsIn(town, account)),
});

/**
 * The answer comes in three sizes. A visitor gets the token and `local`. Somebody signed in also
 * gets their account, admission, entry and profile. Navigation, staff flags and counts come only
 * once they are accepted, so nothing of the inside reaches a person who still waits.
 */
export const sessionAnswer = (town: Town, { csrf }: BrowserSession, account: Account | undefined): Session => {
  if (!account) return { csrf, local: true };
  // Fields are picked by name, so whatever else the account record holds stays on the server. A
  // new field reaches the page only when it is added here.
  const { id, username, email, verified, permissions, testAccount, entry } = account;
  const accepted = entry === 'accepted';
  // `admission` folds seven entry states into three: "denied" and "accepted" have their own, and
  // the other five, "restricted" among them, are "pending". The staff flags are either true or
  // absent, never false.
  return {
    csrf,
    local: true,
    user: {
      id,
      username,
      email,
      verified,
      permissions: permissions.map(({ capability, event_id }) => ({ capability, event_id })),
      ...(testAccount && { testAccount }),
    },
    admission: { approved: accepted, status: entry === 'denied' ? 'denied' : accepted ? 'approved' : 'pending' },
    entry: entryOf(town, account),
    profile: ownProfile(town, account),
    ...(accepted && {
      navigation: navigationOf(town, account),
      participationChanges: unreadEvidence(town, id),
      ...(isBenefitsStaff(town, account) && { benefitsStaff: true }),
      ...(holdsLink(town, 'administrator', id) && { adminSetupEligible: true }),
      ...countsOf(town, account),
    }),
  };
};

/** Members whose page was in sight lately. */
const online = (town: Town): number =>
  [...town.present.values()].filter((seen) => town.clock.now() - seen < 90_000).length;

export const routes = new Hono<Env>()
  .get('/session', (call) => {
    // A visitor has a session too, as the token in the answer is taken from it.
    const session = currentSession(call);
    return call.json(sessionAnswer(call.var.town, session, call.var.account));
  })
  .get('/presence', (call) => call.json({ online: online(call.var.town) } satisfies Presence))
  .post('/presence', (call) => {
    const { town } = call.var;
    // The account may still be on its way in here, which is why `entry` is checked before the
    // counts are added below.
    const account = signedIn(call);
    // Noted before the counting, so the caller is among those online. The map keeps one instant
    // for each account, so several open windows count as one member, who drops out 90 seconds
    // after the last call.
    town.present.set(account.id, town.clock.now());
    return call.json({
      online: online(town),
      ...(account.entry === 'accepted' && countsOf(town, account)),
    } satisfies Presence);
  });
