/** What members publish on their pages. */
import { Hono } from 'hono';
import type { CommunityPost } from '../../site/records/post-records.ts';
import { follows } from '../account/follow-graph.ts';
import { type Account, cardOf, withUsername } from '../account/people.ts';
import { type Env, member, ownedBy } from '../server/http.ts';
import { isAmong, opensPage, seesSection } from '../server/rights.ts';
import type { ShowsMedia, Town } from '../server/town.ts';
import { mediaUrl } from './media.ts';

export interface StoredPost {
  id: string;
  account: string;
  at: number;
  body: string;
  audience: NonNullable<CommunityPost['audience']>;
  /** An uploaded picture. */
  media?: string;
  revision: number;
}

export const stores = () => ({
  posts: new Map<string, StoredPost>(),
  /** When each account last read its updates. */
  feedRead: new Map<string, number>(),
});

/** Whether a viewer may read a post. */
export const reads = (town: Town, viewer: Account | undefined, author: Account, post: StoredPost): boolean =>
  opensPage(town, viewer, author) &&
  seesSection(town, viewer, author, 'activity') &&
  isAmong(town, viewer, author.id, post.audience);

/** An author's posts that a viewer may read, newest first. */
const postsBy = (town: Town, viewer: Account, author: Account): CommunityPost[] => {
  return ownedBy(town.posts, author.id)
    .filter((post) => reads(town, viewer, author, post))
    .sort((a, b) => b.at - a.at)
    .map((post) => {
      const image = mediaUrl(town, post.media);
      return {
        id: post.id,
        author: { id: author.id, ...cardOf(town, author) },
        created: new Date(post.at).toISOString(),
        audience: post.audience,
        publisher: 'person',
        body: post.body,
        ...(image && { image }),
        published: true,
        canEdit: viewer.id === author.id,
        canRemove: viewer.id === author.id,
        revision: post.revision,
      };
    });
};

export const unreadPosts = (town: Town, account: Account): number => {
  const read = town.feedRead.get(account.id) ?? 0;
  return [...town.posts.values()].filter((post) => {
    const author = town.accounts.get(post.account);
    return (
      post.at > read &&
      author &&
      follows(town, account.id, `profile:${author.id}`) &&
      reads(town, account, author, post)
    );
  }).length;
};

export const routes = new Hono<Env>().get('/posts', (call) => {
  const { town } = call.var;
  const viewer = member(call);
  const author = call.req.query('mine') ? viewer : withUsername(town, call.req.query('author'));
  return call.json({ posts: author ? postsBy(town, viewer, author) : [] });
});

export const showsMedia: ShowsMedia = (town, viewer, media) =>
  [...town.posts.values()].some((post) => {
    const author = post.media === media && town.accounts.get(post.account);
    return viewer && author && reads(town, viewer, author, post);
  });
