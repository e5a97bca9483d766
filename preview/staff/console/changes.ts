/** The writes of the older console. Each finds its record and hands it to the desk that decides such things. */
import type { BulkAction } from '../../../site/records/console-records.ts';
import type { ReviewDecision, ReviewQueueName } from '../../../site/records/review-records.ts';
import type { Account } from '../../account/people.ts';
import { attendanceVersion } from '../../book/participation/ledger.ts';
import { sharedPage } from '../../pages/teams.ts';
import type { Sent } from '../../server/desk-records.ts';
import { keyOf, oneOf, refuse, text, yesOrNo } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { carryOut, planOf, reasonFrom } from '../members/changes.ts';
import { memberInScope } from '../members/standing.ts';
import { membershipOf } from '../reviews/access-requests.ts';
import { planDecision } from '../reviews/decisions.ts';
import { queues, versionOf } from '../reviews/queues.ts';
import type { Deciding, Request } from '../reviews/request.ts';
import { accountKey, profileKey } from '../reviews/review-files.ts';
import { claimOf, isAboutAccess, isWaiting } from './lists.ts';

interface Working {
  town: Town;
  actor: Account;
}

/**
 * Success returns nothing; a change that cannot be made ends in a refusal.
 */
type Change = (working: Working, sent: Sent) => void;

/**
 * `rejected` asks for changes, just as `changes_requested` does; only `denied` is a denial. The
 * literal keys are kept, so `decisionFrom` can offer no status that is missing here.
 */
const decisions = {
  approved: 'approve',
  changes_requested: 'changes',
  rejected: 'changes',
  denied: 'deny',
  revoked: 'revoke',
} as const satisfies Record<string, ReviewDecision>;

/**
 * Each write names the statuses it takes, so `revoked` is refused for an account although the
 * table knows it.
 */
const decisionFrom = (sent: Sent, ...offered: (keyof typeof decisions)[]): ReviewDecision =>
  decisions[oneOf(offered, sent.status, 'Choose a decision.')];

/**
 * Searches the queue as it is now, not as the console loaded it. A request that was decided or
 * changed its kind in the meantime is not found, which gives a conflict.
 */
const requestIn = (town: Town, queue: ReviewQueueName, fits: (request: Request) => unknown): Request =>
  queues[queue].requests(town).find(fits) ?? refuse(409, 'This request is no longer in the list.');

interface Decision extends Pick<Deciding, 'decision' | 'terms'> {
  version: unknown;
  /** The message to the member, where it is not the reason itself. */
  memberMessage?: string;
}

/**
 * The reason doubles as the message to the member unless `said` brings its own, which works
 * because `said` is spread last. A caller must leave `memberMessage` out rather than pass
 * undefined, which would replace the reason.
 */
const decide = ({ town, actor }: Working, request: Request, sent: Sent, { terms, ...said }: Decision) => {
  const reason = reasonFrom(sent.reason);
  planDecision(town, actor, request, { reason, memberMessage: reason, ...said }, terms).apply({});
};

/** Default messages to the member. The reason is a private note here, so it is never sent instead. */
const usualWords: Partial<Record<ReviewDecision, string>> = {
  approve: 'K.X accepted your account.',
  deny: 'K.X did not accept this account.',
};

const accountReview: Change = (working, sent) => {
  const decision = decisionFrom(sent, 'approved', 'changes_requested', 'denied');
  const wanted = accountKey(text(sent.userId));
  const found = requestIn(working.town, 'accounts', ({ key, status }) => key === wanted && isWaiting(status));
  // The console may decide an account while its member still has changes to make.
  const request: Request = found.status === 'waiting_member' ? { ...found, status: 'pending' } : found;
  // There are no usual words for `changes`, so an empty message is refused there, while an
  // approval or denial falls back on its default.
  const memberMessage =
    text(sent.memberMessage, 1000) || usualWords[decision] || refuse(400, 'Tell the member what to change.');
  // The version is taken from the request just found. An outdated list shows itself earlier: an
  // account that was decided is no longer waiting, so `requestIn` refuses it.
  decide(working, request, sent, { decision, memberMessage, version: versionOf(working.town, request) });
};

/**
 * No separate message is passed on, so the member gets the reason itself. The fingerprint ties the
 * decision to the profile as it was listed.
 */
const profileReview: Change = (working, sent) => {
  const decision = decisionFrom(sent, 'approved', 'rejected', 'denied');
  const wanted = profileKey(text(sent.userId), text(sent.type));
  const request = requestIn(working.town, 'profiles', ({ key }) => key === wanted);
  decide(working, request, sent, { decision, version: sent.fingerprint });
};

/**
 * The status is part of the search because one member and page may be wanted in two ways: a
 * decision needs the pending request, a revocation the approved one.
 */
const accessOf = (town: Town, sent: Sent, page: string, status: Request['status']): Request =>
  requestIn(
    town,
    'access',
    (one) => one.account.id === sent.userId && one.page === page && one.status === status && isAboutAccess(town, one),
  );

const revoke = (working: Working, sent: Sent, page: string): void => {
  const request = accessOf(working.town, sent, page, 'approved');
  // An approved request does not prove that the link still exists, so the membership itself is
  // looked up.
  if (!membershipOf(working.town, request)) refuse(409, 'This link has ended already.');
  decide(working, request, sent, { decision: 'revoke', version: versionOf(working.town, request) });
};

const bandReview: Change = (working, sent) => {
  const decision = decisionFrom(sent, 'approved', 'denied', 'revoked');
  const page = `artist:${text(sent.artistId)}`;
  // Must come before the role is read, since a revocation sends none.
  if (decision === 'revoke') return revoke(working, sent, page);
  const bandRole = oneOf(['member', 'manager'], sent.role, 'Choose the approved role.');
  const request = accessOf(working.town, sent, page, 'pending');
  decide(working, request, sent, { decision, version: sent.created, terms: { bandRole } });
};

const sharedPageReview: Change = (working, sent) => {
  const { town } = working;
  const decision = decisionFrom(sent, 'approved', 'denied');
  const request = requestIn(town, 'access', (one) => one.key === `claim:${text(sent.id)}` && isAboutAccess(town, one));
  const { kind = '', relationship } = claimOf(town, request) ?? {};
  // A request that names its page keeps it, and a sent target is ignored. Only a request without a
  // page can be joined to an existing one.
  const target = request.page ? '' : text(sent.targetId);
  if (target && !sharedPage(town, kind, target)) refuse(400, 'Choose a page from the list.');
  // For an artist, target `owl-tax` gives `artist:owl-tax`. Without a target `existingPage` is
  // left out. Any relationship other than manager becomes `member`, and other kinds get no band
  // role.
  const terms: Deciding['terms'] = {
    ...(target && { existingPage: `${kind}:${target}` }),
    ...(kind === 'artist' && { bandRole: relationship === 'manager' ? 'manager' : 'member' }),
  };
  decide(working, request, sent, { decision, version: sent.created, terms });
};

const attendance: Change = ({ town, actor }, sent) => {
  const account = memberInScope(town, actor, sent.userId);
  const eventId = text(sent.eventId);
  const active = yesOrNo(sent.active, 'Say whether the member attended.');
  // Compares what the console showed with what is stored. A missing `expectedActive` equals
  // neither true nor false, so it is refused too. This has to happen before the current version is
  // read below, since that version always fits the present state.
  if (sent.expectedActive !== town.attendance.has(keyOf(account.id, eventId)))
    refuse(409, 'This attendance changed since it was loaded.');
  const changing = { town, actor, account, reason: reasonFrom(sent.reason) };
  const items = [{ eventId, active, expectedVersion: attendanceVersion(town, account.id, eventId) }];
  carryOut(changing, 'attendance', planOf(changing, 'attendance', { items }));
};

/**
 * Pairs each action with the capability it needs. The type demands an entry for every bulk action.
 * Revoking a venue link reads no status, while a band link is revoked through `band-review`.
 */
export const changes: Record<BulkAction, [needs: string, change: Change]> = {
  'account-review': [queues.accounts.capability, accountReview],
  'profile-review': [queues.profiles.capability, profileReview],
  'band-review': [queues.access.capability, bandReview],
  'shared-page-review': [queues.access.capability, sharedPageReview],
  'venue-access-revoke': [
    queues.access.capability,
    (working, sent) => revoke(working, sent, `venue:${text(sent.venueId)}`),
  ],
  attendance: ['attendance_review', attendance],
};
