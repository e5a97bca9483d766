/** Who follows whom, and who has asked to. */
import type { FollowCounts, FollowRecord } from '../../site/records/catalog-records.ts';
import { keyOf } from '../server/http.ts';
import type { Town } from '../server/town.ts';

/**
 * One entry per follower and target, which is either a request or a follow, never both.
 */
export interface Follow {
  account: string;
  /** What is followed: `profile:<id>`, `artist:<id>` and so on. */
  target: string;
  /** Asked for; the other member has not answered yet. */
  requested?: boolean;
}

export const stores = () => ({
  /** By follower and target. */
  follows: new Map<string, Follow>(),
});

const own = (account: string): string => `profile:${account}`;

/**
 * An open request does not count as following. Unlike the lists below, this does not look at
 * whether an account is disabled.
 */
export const follows = (town: Town, account: string | undefined, target: string): boolean => {
  const follow = town.follows.get(keyOf(account, target));
  return follow !== undefined && !follow.requested;
};

/**
 * Replaces an existing entry for the pair. Calling it without `requested` is how a request gets
 * approved; the entry keeps its place in the map and so in the lists.
 */
export const startFollowing = (town: Town, account: string, target: string, requested = false): void =>
  void town.follows.set(keyOf(account, target), { account, target, ...(requested && { requested }) });

/**
 * Ends a follow or withdraws a request alike, and does nothing if there is neither.
 */
export const stopFollowing = (town: Town, account: string, target: string): void =>
  void town.follows.delete(keyOf(account, target));

export const dropRequestsTo = (town: Town, account: string): void => {
  // A map allows entries to be deleted while it is being walked. Accepted follows stay.
  for (const [key, { target, requested }] of town.follows)
    if (requested && target === own(account)) town.follows.delete(key);
};

/** Whether a follow is suspended because one of the two accounts is disabled. */
const rests = (town: Town, { account, target }: Follow): boolean =>
  [account, target.replace('profile:', '')].some((id) => town.accounts.get(id)?.disabled);

/**
 * The lists and counts below all go through here. Follows of a disabled account are hidden but
 * stay stored, so they show again once the account is enabled.
 */
const select = (town: Town, wanted: (follow: Follow) => boolean): Follow[] =>
  [...town.follows.values()].filter((follow) => wanted(follow) && !rests(town, follow));

/**
 * Gives bare account ids, whereas `followedBy` gives targets with their type.
 */
export const followersOf = (town: Town, target: string): string[] =>
  select(town, (follow) => follow.target === target && !follow.requested).map(({ account }) => account);

export const followedBy = (town: Town, account: string): string[] =>
  select(town, (follow) => follow.account === account && !follow.requested).map(({ target }) => target);

export const requestsTo = (town: Town, account: string): string[] =>
  select(town, (follow) => follow.target === own(account) && Boolean(follow.requested)).map((follow) => follow.account);

/**
 * Joins the rest again, so an id may itself contain colons.
 */
const parted = (target: string): { type: string; id: string } => {
  const [type = '', ...id] = target.split(':');
  return { type, id: id.join(':') };
};

/**
 * Measures the same lists that the record contains, so numbers and lists agree. Each list walks
 * the whole map.
 */
const countsOf = (town: Town, account: string): Required<FollowCounts> => ({
  followers: followersOf(town, own(account)).length,
  following: followedBy(town, account).length,
  requests: requestsTo(town, account).length,
});

/**
 * `follows` keeps the type of each target; `requested` holds ids alone.
 */
export const followRecord = (town: Town, account: string): Required<FollowRecord> => ({
  follows: followedBy(town, account).map(parted),
  followers: followersOf(town, own(account)),
  requested: select(town, (follow) => follow.account === account && Boolean(follow.requested)).map(
    ({ target }) => parted(target).id,
  ),
  counts: countsOf(town, account),
});
