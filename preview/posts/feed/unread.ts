/** The count on the Updates tab: posts of followed members and pages that came since the member last looked. */
import { Hono } from 'hono';
import type { FeedSeen } from '../../../site/records/feed-records.ts';
import { follows } from '../../account/follow-graph.ts';
import type { Account } from '../../account/people.ts';
import { body, type Env, member, refuse, text } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { livePosts, sourceOf } from '../posts.ts';
import { isWanted } from './preferences.ts';

/**
 * Remembers up to what time each account has read and counts the posts that came later. The count
 * leaves out the member's own posts, those from sources they do not follow and those their feed
 * choices hide. A mark sent to /feed/seen moves the time, and the answer carries the new count.
 */
export const stores = () => ({
  /** How far each account has read. */
  feedRead: new Map<string, number>(),
});

export const unreadPosts = (town: Town, account: Account): number => {
  const read = town.feedRead.get(account.id) ?? 0;
  return livePosts(town, account).filter(
    (post) =>
      post.at > read &&
      post.account !== account.id &&
      follows(town, account.id, sourceOf(post)) &&
      isWanted(town, account.id, post),
  ).length;
};

export const routes = new Hono<Env>().post('/feed/seen', async (call) => {
  const { town } = call.var;
  const account = member(call);
  const through = Date.parse(text((await body(call)).through)) || refuse(400, 'This mark cannot be read.');
  // The mark moves neither back nor past the present: with 100 stored and the clock at 200,
  // sending 50 keeps 100 and sending 900 stores 200.
  town.feedRead.set(account.id, Math.max(town.feedRead.get(account.id) ?? 0, Math.min(through, town.clock.now())));
  return call.json({ unreadFollowPosts: unreadPosts(town, account) } satisfies FeedSeen);
});
