/** The lists of the older console, worked out from the same requests as the review queues. */

import { sceneDayOf } from '../../../site/kit/time/scene-clock.ts';
import { asksForActions } from '../../../site/pages/shared/page-vocabulary.ts';
import type { AccessKind, ConsoleLists, ListedShow } from '../../../site/records/console-records.ts';
import { isOpenCase } from '../../../site/staff/shared/case-vocabulary.ts';
import { type Account, cardOf } from '../../account/people.ts';
import { portfolioOf } from '../../account/portfolio.ts';
import { openStates } from '../../book/benefits/reservations.ts';
import { integrationHealthOf, integrationStatesOf, syncStatusOf } from '../../cities/integrations/health.ts';
import type { Claim } from '../../pages/access/claims.ts';
import { holds, isAdministrator } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { isOpen } from '../../shows/listings.ts';
import { doorShows } from '../../specialist/door/doors.ts';
import { isInScope } from '../members/standing.ts';
import { membershipOf } from '../reviews/access-requests.ts';
import { receivedOf, requestsFor, versionOf } from '../reviews/queues.ts';
import type { Request } from '../reviews/request.ts';

/**
 * Cuts the card down to two fields, because callers spread the result into their rows and any
 * further field of the card would go out with it.
 */
const named = (town: Town, account: Account) => {
  const { display_name, username } = cardOf(town, account);
  return { display_name, username };
};

/** Pending requests first, the oldest at the top. */
const inTurn = (town: Town, requests: Request[]): Request[] =>
  requests.sort(
    (a, b) =>
      Number(a.status !== 'pending') - Number(b.status !== 'pending') ||
      receivedOf(town, a).localeCompare(receivedOf(town, b)),
  );

/** Whether a request is undecided. The console shows both states as pending. */
export const isWaiting = (status: Request['status']): boolean => status === 'pending' || status === 'waiting_member';

/**
 * Turns account requests into rows in the order of inTurn. A request in waiting_member is shown as
 * pending but still sorts among the decided ones, because inTurn puts only the status pending
 * first.
 */
const accountLists = (town: Town, reader: Account): ConsoleLists => ({
  accountRequests: inTurn(town, requestsFor(town, 'accounts', reader)).map((request) => {
    const { account, status } = request;
    // Both undecided states become pending here. A message to the member then adds reviewState,
    // which tells a request sent back with a question from an untouched one. Decided requests keep
    // their status and get no reviewState, even if a message is still stored.
    return {
      ...named(town, account),
      id: account.id,
      email: account.email,
      verified: account.verified,
      introduction: account.preparation.bio,
      status: isWaiting(status) ? 'pending' : status,
      ...(isWaiting(status) && account.memberMessage && { reviewState: 'changes_requested' }),
      created: receivedOf(town, request),
    };
  }),
});

/**
 * Unlike the account list, a profile request in waiting_member is shown as rejected, and its
 * message goes into the note. The fingerprint is the version of the request as it was listed.
 */
const profileLists = (town: Town, reader: Account): ConsoleLists => ({
  profileReviews: inTurn(town, requestsFor(town, 'profiles', reader)).map((request) => {
    const { account, key, status, memberMessage = '' } = request;
    const { bio = '', portfolio_links = [], links = [] } = town.profiles.get(account.id) ?? {};
    const { photoUrl } = cardOf(town, account);
    const portfolio = portfolioOf(town, account.id).map(({ url = '', band = '', venue = '', credit = '' }) => ({
      url,
      band,
      venue,
      credit,
    }));
    // The type is what follows the last colon of the key: "a:b:c" gives "c", and a key without a
    // colon is taken whole, since -1 + 1 is 0.
    return {
      ...named(town, account),
      user_id: account.id,
      type: key.slice(key.lastIndexOf(':') + 1),
      status: status === 'waiting_member' ? 'rejected' : status,
      submitted: sceneDayOf(receivedOf(town, request)) || 'on a day that was not recorded',
      snapshot: { bio, portfolio_links, links },
      profile: { ...(photoUrl && { photoUrl }), portfolio },
      fingerprint: versionOf(town, request),
      note: memberMessage,
    };
  }),
});

/**
 * Gives undefined if no claim is stored under the rest of the key, so callers have to allow for a
 * missing claim.
 */
export const claimOf = (town: Town, { key }: Request): Claim | undefined => town.claims.get(key.replace('claim:', ''));

/**
 * Whether a claim is about a place on a team. Others are decided only in the review queue, which shows their effects:
 * corrections, archivals and ownership. So are band representatives, as the console only knows members and managers.
 */
export const isAboutAccess = (town: Town, request: Request): boolean => {
  // Without a claim the request type falls back to member and the other two stay undefined, so the
  // answer then depends on asksForActions alone.
  const { requestType = 'member', kind, relationship } = claimOf(town, request) ?? {};
  const isOtherPlace = requestType === 'recovery' || (kind === 'artist' && relationship === 'representative');
  // Recoveries and band representatives pass once they are approved, so that the memberships
  // behind them can still appear among the links in accessLists. Undecided or refused ones are
  // left out.
  return asksForActions(requestType) && (!isOtherPlace || request.status === 'approved');
};

/**
 * Cuts at the first colon: "artist:marrow" gives "marrow", a text without a colon comes back
 * whole, and a missing page gives an empty id.
 */
const idOf = (page = ''): string => page.slice(page.indexOf(':') + 1);

/**
 * One sorted set of requests feeds two views: pending claims that need a decision, and existing
 * memberships that can be looked through.
 */
const accessLists = (town: Town, reader: Account): ConsoleLists => {
  const requests = inTurn(town, requestsFor(town, 'access', reader)).filter((one) => isAboutAccess(town, one));
  const waiting = requests.flatMap((request) => {
    const claim = claimOf(town, request);
    // An empty array makes flatMap drop the request. The checks also narrow the kind to artist or
    // venue, which the rows below rely on.
    if (claim?.status !== 'pending' || (claim.kind !== 'artist' && claim.kind !== 'venue')) return [];
    const shown = { ...named(town, request.account), statement: claim.statement, created: versionOf(town, request) };
    return { claim, shown, kind: claim.kind, name: request.pageName ?? '' };
  });
  // An artist claim that names a page is a request to join that band. The others, venue claims and
  // artist claims without a page, go to the shared page requests.
  const isBandLink = ({ claim }: { claim: Claim }) => claim.kind === 'artist' && claim.page;
  // The Map is keyed by the membership object, so several requests that lead to the same one give
  // a single link, with the page name of the last. Requests without a membership share one key and
  // are dropped by the check of the page below.
  const links = (kind: AccessKind) =>
    [...new Map(requests.map((request) => [membershipOf(town, request), request]))].flatMap(
      ([membership, { account, pageName = '' }]) => {
        if (!membership?.page.startsWith(`${kind}:`)) return [];
        const { display_name } = named(town, account);
        const link = { user_id: account.id, target: idOf(membership.page), role: membership.role.toLowerCase() };
        return { link: { ...link, display_name }, pageName };
      },
    );
  return {
    bandRequests: waiting.filter(isBandLink).map(({ claim, shown, name }) => ({
      ...shown,
      user_id: claim.account,
      artist_id: idOf(claim.page),
      bandName: name,
      positions: claim.positions,
      role: claim.relationship === 'manager' ? 'manager' : 'member',
    })),
    sharedPageRequests: waiting
      .filter((one) => !isBandLink(one))
      .map(({ claim: { id, page, proposed }, shown, kind, name }) => ({
        ...shown,
        id,
        kind,
        name,
        target_id: idOf(page),
        ...(!page && proposed && { proposed }),
      })),
    bandMembers: links('artist').map(({ link, pageName }) => ({ ...link, bandName: pageName })),
    venueMembers: links('venue').map(({ link, pageName }) => ({ ...link, venueName: pageName })),
  };
};

const listed = ({ id, title, date }: ListedShow): ListedShow => ({ id, title, date });

/**
 * Shows of today count as past here, since the comparison includes the current day. Teasers and
 * shows that are not open are left out.
 */
const pastShows = (town: Town): ListedShow[] => {
  const today = town.clock.day();
  return [...town.shows.values()].filter((show) => isOpen(show) && !show.teaser && show.date <= today).map(listed);
};

const siteLists = (town: Town): ConsoleLists => {
  const reservations = [...town.reservations.values()];
  return {
    integrations: integrationStatesOf(town),
    integrationHealth: { rows: integrationHealthOf(town) },
    catalogSync: syncStatusOf(town),
    reports: {
      members: [...town.accounts.values()].filter(({ entry }) => entry === 'accepted').length,
      checkins: town.attendance.size,
      stickers: town.awards.size,
      reserved: reservations.filter(({ state }) => openStates.includes(state)).length,
      fulfilled: reservations.filter(({ state }) => state === 'redeemed').length,
      openSubmissions: [...town.cases.values()].filter(isOpenCase).length,
    },
  };
};

/**
 * Adds each group of lists only if the reader holds the right for it. A missing right leaves the
 * key out instead of sending an empty list, as spreading false adds nothing.
 */
export const consoleLists = (town: Town, reader: Account): ConsoleLists => {
  const correctsAttendance = holds(reader, 'attendance_review');
  const atTheDoor = doorShows(town, reader).filter(({ open }) => open);
  // The order matters for events: a reader who both works at an open door and reviews attendance
  // gets the past shows, because the later spread replaces the earlier one.
  const lists = {
    ...(isAdministrator(reader) && { ...accountLists(town, reader), ...siteLists(town) }),
    ...(holds(reader, 'profile_approval') && profileLists(town, reader)),
    ...(holds(reader, 'page_approval') && accessLists(town, reader)),
    ...(atTheDoor.length > 0 && { events: atTheDoor.map(listed) }),
    ...(correctsAttendance && { events: pastShows(town) }),
  };
  // Reviewers get the names only of members who are in their lists.
  const { profileReviews = [], bandRequests = [], bandMembers = [], venueMembers = [] } = lists;
  // Collects the ids from the rows that have a user_id. Account requests and shared page requests
  // have none and add nobody to the members; their rows carry the names themselves.
  const met = new Set([profileReviews, bandRequests, bandMembers, venueMembers].flat().map(({ user_id }) => user_id));
  return {
    ...lists,
    members: [...town.accounts.values()]
      .filter((account) => met.has(account.id) || (correctsAttendance && isInScope(reader, account)))
      .map((account) => ({ id: account.id, ...named(town, account) }))
      .sort((a, b) => a.display_name.localeCompare(b.display_name)),
  };
};
