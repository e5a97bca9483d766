/** Following people and pages, answering requests, and the lists of both. */

import { Hono } from 'hono';
import { sought } from '../../site/kit/words.ts';
import type {
  Connection,
  ConnectionsView,
  ConnectionTab,
  FollowAnswer,
} from '../../site/records/connection-records.ts';
import { isArchived, pageCard } from '../pages/teams.ts';
import { tell } from '../posts/notices.ts';
import { body, type Env, keyOf, member, refuse, text, yesOrNo } from '../server/http.ts';
import { isBlocked } from '../server/rights.ts';
import type { Town } from '../server/town.ts';
import {
  followedBy,
  followersOf,
  followRecord,
  follows,
  requestsTo,
  startFollowing,
  stopFollowing,
} from './follow-graph.ts';
import { cardOf, isHere } from './people.ts';

/**
 * Caps the rows sent, not the count: with 250 matches the view has 200 items and a total of 250.
 */
const most = 200;

/** A follow target as a row of the lists. */
const connectionOf = (town: Town, viewer: string, target: string): Connection | undefined => {
  // Only the first colon separates the type, so `artist:a:b` gives the type `artist` and the id
  // `a:b`.
  const [type = '', ...rest] = target.split(':');
  const id = rest.join(':');
  // `following` and `requested` are never both true, because `follows` does not count an entry
  // that still waits for an answer.
  const state = {
    id,
    type,
    following: follows(town, viewer, target),
    requested: Boolean(town.follows.get(keyOf(viewer, target))?.requested),
  };
  // Pages carry no privacy, which is why following one never becomes a request. An archived page
  // refuses new follows, but an existing one can still be ended.
  if (type !== 'profile') {
    const page = pageCard(town, target);
    return (
      page && {
        ...state,
        display_name: page.name,
        href: page.href,
        canFollow: !isArchived(town, target),
      }
    );
  }
  const account = town.accounts.get(id);
  const page = town.profiles.get(id);
  // Without an account, a profile or a present member there is no row: the lists drop the target
  // and the follow route refuses it.
  if (!account || !page || !isHere(account)) return undefined;
  return {
    ...state,
    ...cardOf(town, account),
    privacy: page.privacy,
    canFollow: id !== viewer && page.privacy !== 'ghost' && !isBlocked(town, viewer, id),
  };
};

/**
 * `followersOf` and `requestsTo` give bare account ids, so they need the prefix before
 * `connectionOf` can read them. `followedBy` gives whole targets already.
 */
const listed: Record<ConnectionTab, (town: Town, account: string) => string[]> = {
  followers: (town, account) => followersOf(town, `profile:${account}`).map((id) => `profile:${id}`),
  following: followedBy,
  requests: (town, account) => requestsTo(town, account).map((id) => `profile:${id}`),
};

/**
 * The counts come from the follow graph and ignore the search, while the total counts the rows
 * that matched. The two can differ even with an empty search, since targets without a row are
 * dropped.
 */
const connectionsView = (town: Town, account: string, tab: ConnectionTab, q: string): ConnectionsView => {
  const followState = followRecord(town, account);
  const matching = listed[tab](town, account)
    .flatMap((target) => connectionOf(town, account, target) ?? [])
    .filter(({ display_name, username = '' }) => sought(`${display_name} ${username}`).includes(sought(q)));
  return {
    privacy: town.profiles.get(account)?.privacy ?? 'private',
    counts: followState.counts,
    items: matching.slice(0, most),
    total: matching.length,
    followState,
  };
};

export const routes = new Hono<Env>()
  .get('/connections', (call) => {
    const { tab = '', q = '' } = call.req.query();
    // Checking own keys keeps inherited names such as `toString` from passing as a tab. An unknown
    // or absent tab shows the followers.
    const known = Object.hasOwn(listed, tab) ? (tab as ConnectionTab) : 'followers';
    return call.json(connectionsView(call.var.town, member(call).id, known, q.trim().replace(/^@/, '')));
  })
  .get('/follows', (call) => call.json(followRecord(call.var.town, member(call).id)))
  .post('/follow', async (call) => {
    const { town } = call.var;
    const account = member(call);
    const { type, id, following } = await body<{ type: string; id: string; following: boolean }>(call);
    const target = `${type}:${id}`;
    // Ending a follow needs no permission check, so it works for targets that can no longer be
    // followed, and it withdraws an open request too. Following again while an entry exists
    // changes nothing and sends no second notice.
    if (!yesOrNo(following, 'Say whether to follow.')) stopFollowing(town, account.id, target);
    else if (!town.follows.has(keyOf(account.id, target))) {
      const { canFollow, privacy } = connectionOf(town, account.id, target) ?? {};
      if (!canFollow) return refuse(403, 'This cannot be followed.');
      // Only a private profile turns the follow into a request.
      startFollowing(town, account.id, target, privacy === 'private');
      if (type === 'profile' && id)
        tell(town, {
          account: id,
          kind: 'notification',
          text: `@${account.username} ${privacy === 'private' ? 'asks to follow you' : 'follows you now'}.`,
          href: `#/profile/${account.username}`,
          actor: account.id,
          source: `profile:${account.id}`,
        });
    }
    // Read again after the change, so the answer shows what is stored: asking a private member
    // gives `following: false, requested: true`. A target without a row gives false for both.
    const now = connectionOf(town, account.id, target);
    return call.json({ following: now?.following ?? false, requested: now?.requested ?? false } satisfies FollowAnswer);
  })
  .post('/follow-requests', async (call) => {
    const { town } = call.var;
    const account = member(call);
    const { requesterId = '', decision } = await body<{ requesterId: string; decision: string }>(call);
    const target = `profile:${account.id}`;
    const request = town.follows.get(keyOf(requesterId, target));
    // Only an open request can be answered. A follow that was accepted before is refused here, so
    // a late decline cannot remove it.
    if (!request?.requested) return refuse(404, 'This request is no longer open.');
    if (decision === 'approve') {
      // Writes over the same entry without the request flag, which turns the request into a
      // follow. Any decision other than `approve` deletes the entry, and the requester is not
      // told.
      startFollowing(town, requesterId, target);
      tell(town, {
        account: requesterId,
        kind: 'notification',
        text: `@${account.username} accepted your follow request.`,
        href: `#/profile/${account.username}`,
        actor: account.id,
        source: `profile:${account.id}`,
      });
    } else stopFollowing(town, requesterId, target);
    return call.json({});
  })
  .post('/remove-follower', async (call) => {
    const account = member(call);
    const userId = text((await body(call)).userId) || refuse(400, 'Choose a follower.');
    // The roles are reversed here: the chosen user is the follower and the member is the target.
    // If there is no such entry, nothing changes and the call still succeeds.
    stopFollowing(call.var.town, userId, `profile:${account.id}`);
    return call.json({});
  });
