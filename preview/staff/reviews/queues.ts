/** The three review queues: who works in them, which requests they contain, and how a request is displayed. */
import type { ReviewHistoryEntry, ReviewQueueName, ReviewRequest } from '../../../site/records/review-records.ts';
import { type Account, isHere } from '../../account/people.ts';
import { checkRevision, digest, keyOf } from '../../server/http.ts';
import { holds, isAdministrator } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { ageOf, namedPerson } from '../paging.ts';
import { accessRequests, membershipOf } from './access-requests.ts';
import { accountRequests, profileRequests } from './member-requests.ts';
import type { Request } from './request.ts';
import type { ReviewFile } from './review-files.ts';

/**
 * `satisfies` demands an entry for every queue name and still keeps the exact types of the values,
 * such as each `capability`. The order of the entries is also the order of `queueNames` and
 * `everyRequest`.
 */
export const queues = {
  accounts: {
    capability: 'admin',
    count: 'accounts',
    title: 'Account approvals',
    href: '#/admin/account-approvals',
    notice: 'Approval opens the community and nothing more.',
    requests: (town: Town) => accountRequests(town),
  },
  profiles: {
    capability: 'profile_approval',
    count: 'profiles',
    title: 'Profile approvals',
    href: '#/admin/profile-approvals',
    notice: 'Approval shows this page to others, as far as its privacy allows.',
    requests: (town: Town) => profileRequests(town),
  },
  access: {
    capability: 'page_approval',
    count: 'bands',
    title: 'Band + venue access',
    href: '#/admin/band-access',
    notice: 'Joining a team and editing its page are approved separately.',
    requests: (town: Town) => accessRequests(town),
  },
} satisfies Record<ReviewQueueName, unknown>;

export const queueNames = Object.keys(queues) as ReviewQueueName[];

export const queuesOf = (account: Account): ReviewQueueName[] =>
  queueNames.filter((name) => holds(account, queues[name].capability));

/**
 * Builds all requests anew on each call. They are snapshots, so one that was kept across a change
 * still has its old status and issues.
 */
export const everyRequest = (town: Town): Request[] => queueNames.flatMap((name) => queues[name].requests(town));

/** Without the reader's own requests, which other reviewers decide. */
export const requestsFor = (town: Town, name: ReviewQueueName, reader: Account): Request[] =>
  queues[name].requests(town).filter(({ account }) => account.id !== reader.id);

/** What the badge of a queue counts. */
export const waitingIn = (town: Town, name: ReviewQueueName, reader: Account): Request[] =>
  requestsFor(town, name, reader).filter(({ status }) => status === 'pending');

export const fileOf = (town: Town, { key, account }: Request): Readonly<ReviewFile> =>
  town.reviewFiles.get(key) ?? { account: account.id, history: [] };

/**
 * The request's own date wins over the one in the file. Without either the result is empty, and
 * `rowOf` then leaves out both the date and the age.
 */
export const receivedOf = (town: Town, request: Request): string =>
  request.received ?? fileOf(town, request).received ?? '';

/** Oldest first. Decisions that are in both records come from the staff's file, which has the private reasons. */
export const historyOf = (town: Town, request: Request): ReviewHistoryEntry[] => {
  const { history } = fileOf(town, request);
  // Compares decision and message but not the time, which may differ between the records. If both
  // hold an "approve" with the message "Welcome", only the file's entry remains.
  const isFiled = (entry: ReviewHistoryEntry) =>
    history.some(({ decision, memberMessage }) => decision === entry.decision && memberMessage === entry.memberMessage);
  // Spreading into a new array keeps the sort away from the stored history. It also lets
  // `ownReview` reverse the result without harm.
  return [...(request.history ?? []).filter((entry) => !isFiled(entry)), ...history].sort((a, b) =>
    a.at.localeCompare(b.at),
  );
};

/**
 * Depends on the order from `historyOf`: the last match is the latest decision, whichever record
 * it came from. `hearsAppeal` uses its actor to keep that person from judging their own decision.
 */
export const lastDecision = (town: Town, request: Request): ReviewHistoryEntry | undefined =>
  historyOf(town, request).findLast(({ action }) => action === 'decided');

/** Covers only what the applicant can see. The staff's version also changes with the assignment. */
export const ownVersion = (town: Town, request: Request): string => {
  const { update, appeal } = fileOf(town, request);
  // Counts entries instead of including them, so a new decision or appeal changes the version
  // without the digest covering private reasons. Assignments are left out because the applicant
  // never learns of them.
  const decisions = historyOf(town, request).filter(({ action }) => action !== 'assigned').length;
  const { status, issues, requestedActions } = request;
  return digest([
    status,
    issues,
    requestedActions,
    request.evidence(),
    membershipOf(town, request),
    update,
    appeal,
    decisions,
  ]).slice(0, 16);
};

/**
 * Adds the length of the staff's history to the applicant's version. With three entries it ends in
 * ".3"; an assignment turns that into ".4" and leaves the first part as it was.
 */
export const versionOf = (town: Town, request: Request): string =>
  `${ownVersion(town, request)}.${fileOf(town, request).history.length}`;

export const changedSince = 'This request changed since it was loaded.';

export const checkVersion = (town: Town, request: Request, sent: unknown): void =>
  checkRevision(sent, versionOf(town, request), changedSince);

/**
 * The basic rule for reviewing, used for decisions, assignments and appeals: not one's own
 * request, an active account, and the capability of the queue that the request is in.
 */
export const reviewsRequest = (account: Account, { queue, account: applicant }: Request): boolean =>
  account.id !== applicant.id && isHere(account) && holds(account, queues[queue].capability);

/** The assigned reviewer, if they may still review the request. */
export const reviewerOf = (town: Town, request: Request) => {
  // Checks the assignment again at each reading. If the reviewer lost the capability or is no
  // longer active, the request appears as unassigned, and `planDecision` lets somebody else decide
  // it.
  const account = town.accounts.get(fileOf(town, request).reviewer ?? '');
  return account && reviewsRequest(account, request) ? namedPerson(town, account.id) : undefined;
};

/** An appeal is heard by an administrator who had no part in the matter. */
export const hearsAppeal = (town: Town, account: Account, request: Request): boolean =>
  isAdministrator(account) &&
  reviewsRequest(account, request) &&
  account.id !== lastDecision(town, request)?.actor &&
  !town.memberships.has(keyOf(account.id, request.page ?? ''));

export const verificationOf = ({ verified }: Account): string => (verified ? 'Email confirmed' : 'Email not confirmed');

export const applicantOf = (town: Town, { account }: Request) => ({
  name: town.profiles.get(account.id)?.display_name ?? '',
  username: account.username,
});

/**
 * Optional fields are left out rather than sent empty. A caution is listed among the issues but
 * does not prevent approval: a pending request with no issues and one caution has `approve` true
 * and one line in `issues`. Requests that are not pending list none.
 */
export const rowOf = (town: Town, request: Request): ReviewRequest => {
  const { key, queue, label, pageName, status, issues, caution, requestedActions } = request;
  const { appeal } = fileOf(town, request);
  const received = receivedOf(town, request);
  const reviewer = reviewerOf(town, request);
  return {
    key,
    queue,
    label,
    status,
    version: versionOf(town, request),
    person: applicantOf(town, request),
    ...(pageName && { pageName }),
    ...(received && { received, ageSeconds: ageOf(town, received) }),
    ...(requestedActions && { requestedActions }),
    ...(appeal && { appeal: appeal.state }),
    ready: {
      approve: status === 'pending' && !issues.length,
      issues: status === 'pending' ? [...issues, ...(caution ? [caution] : [])] : [],
    },
    verification: verificationOf(request.account),
    ...(reviewer && { reviewer }),
  };
};
