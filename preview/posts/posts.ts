/** What members publish, in their own name or in that of a shared page, and who may read it. */
import { Hono } from 'hono';
import { plainText } from '../../site/kit/widgets/rich-text.ts';
import type { PhotoCredit } from '../../site/records/media-records.ts';
import type {
  CommunityPost,
  ContentType,
  PostAudience,
  PostAuthor,
  PostList,
} from '../../site/records/post-records.ts';
import { type Account, cardOf, isHere, withUsername } from '../account/people.ts';
import { pageCard } from '../pages/teams.ts';
import { type Env, member, refuse } from '../server/http.ts';
import { holds, isAmong, mayPost, opensPage, pageRights, seesSection } from '../server/rights.ts';
import type { ShowsMedia, Town } from '../server/town.ts';
import { mediaUrl, noCredits } from './media.ts';
import { takesCredit } from './photo-view.ts';

/** What the author of a post decides. */
export interface PostContent extends PhotoCredit {
  /** `person`, or the page in whose name it is published. */
  publisher: string;
  contentType: ContentType;
  sceneId: string;
  audience: PostAudience;
  body: string;
  /** Empty without a photo. */
  mediaId: string;
}

export interface StoredPost extends PostContent {
  id: string;
  /** The member who wrote it, also for a page. */
  account: string;
  at: number;
  revision: number;
  mediaRevision: number;
  changeLog: NonNullable<CommunityPost['changeLog']>;
  /** Hidden by staff. */
  hidden?: boolean;
}

export const stores = () => ({ posts: new Map<string, StoredPost>() });

export const addPost = (town: Town, given: Pick<StoredPost, 'account' | 'body'> & Partial<StoredPost>): StoredPost => {
  const post: StoredPost = {
    id: crypto.randomUUID(),
    at: town.clock.now(),
    revision: 1,
    publisher: 'person',
    contentType: 'community',
    sceneId: '',
    audience: 'everyone',
    mediaId: '',
    mediaRevision: 0,
    changeLog: [],
    ...noCredits,
    ...given,
  };
  town.posts.set(post.id, post);
  return post;
};

/* ---- Who may do what with a post ---- */

/** The member or page that a post comes from, by the key under which it is followed. */
export const sourceOf = ({ publisher, account }: StoredPost): string =>
  publisher === 'person' ? `profile:${account}` : publisher;

export const editsPost = (town: Town, viewer: Account | undefined, post: StoredPost): boolean =>
  post.publisher === 'person' ? viewer?.id === post.account : pageRights(town, viewer, post.publisher).publish;

const removesPost = (town: Town, viewer: Account, post: StoredPost): boolean =>
  editsPost(town, viewer, post) || pageRights(town, viewer, post.publisher).manage;

/** Whether a post is held back because its author may not post, or shares their activity with nobody. */
const isHeldBack = (town: Town, { publisher, account, audience }: StoredPost): boolean => {
  if (publisher !== 'person') return false;
  const author = town.accounts.get(account);
  const showsNothing = town.profiles.get(account)?.sharing.activity === 'only_you' && audience !== 'only_you';
  return !author || !mayPost(author) || showsNothing;
};

/** Out in the community: neither hidden nor held back. */
export const isLive = (town: Town, post: StoredPost): boolean => !post.hidden && !isHeldBack(town, post);

/** A post's first words. */
export const excerptOf = ({ body }: StoredPost): string => {
  const words = [...plainText(body)];
  return words.length > 160 ? `${words.slice(0, 159).join('')}…` : words.join('') || 'A photo';
};

export const readsPost = (town: Town, viewer: Account | undefined, post: StoredPost): boolean => {
  if (!viewer || !isHere(viewer)) return false;
  if (editsPost(town, viewer, post) || (post.hidden && holds(viewer, 'moderation'))) return true;
  if (!isLive(town, post)) return false;
  if (post.publisher !== 'person') return Boolean(pageCard(town, post.publisher));
  const author = town.accounts.get(post.account) as Account;
  return (
    opensPage(town, viewer, author) &&
    seesSection(town, viewer, author, 'activity') &&
    isAmong(town, viewer, author.id, post.audience)
  );
};

/** A post that was only a photo has nothing to show while that is hidden or deleted. */
const isBlank = (town: Town, { body, mediaId }: StoredPost): boolean => !body && !mediaUrl(town, mediaId);

/** The posts that are out in the community for a viewer. */
export const livePosts = (town: Town, viewer: Account): StoredPost[] =>
  [...town.posts.values()].filter(
    (post) => isLive(town, post) && !isBlank(town, post) && readsPost(town, viewer, post),
  );

export const showsMedia: ShowsMedia = (town, viewer, media) =>
  [...town.posts.values()].some((post) => post.mediaId === media && readsPost(town, viewer, post));

/* ---- What a reader is given ---- */

/** A page's post does not tell which of its people wrote it. */
const authorOf = (town: Town, { publisher, account }: StoredPost): PostAuthor => {
  const writer = town.accounts.get(account);
  if (publisher === 'person' && writer) {
    const { privacy = 'private', roles = [] } = town.profiles.get(account) ?? {};
    return { id: account, ...cardOf(town, writer), privacy, roles };
  }
  const { name = 'Shared page', ...page } = pageCard(town, publisher) ?? { id: publisher, name: undefined };
  return { ...page, display_name: name };
};

export const postFor = (town: Town, viewer: Account, post: StoredPost): CommunityPost => {
  const { account, at, photographerId, ...told } = post;
  const image = mediaUrl(town, post.mediaId);
  const created = new Date(at).toISOString();
  const photographer = town.accounts.get(photographerId);
  const isLinked = photographer && takesCredit(town, viewer, photographer);
  const canEdit = editsPost(town, viewer, post);
  return {
    ...told,
    author: authorOf(town, post),
    created,
    updatedAt: post.changeLog.at(-1)?.at ?? created,
    ...(image && { image }),
    band: town.bands.get(post.bandId)?.name ?? post.band,
    venue: town.venues.get(post.venueId)?.name ?? post.venue,
    // Editors always get the photographer's id, as an edit sends it back, even when it has no link.
    ...((isLinked || canEdit) && { photographerId }),
    ...(isLinked && { photographerUsername: photographer.username }),
    published: true,
    publicVisible: !isHeldBack(town, post),
    canEdit,
    canRemove: removesPost(town, viewer, post),
  };
};

/** The posts of a member (`profile:<id>`) or a page that a viewer may read, newest first. */
export const postsFrom = (town: Town, viewer: Account, source: string): CommunityPost[] =>
  [...town.posts.values()]
    .filter((post) => sourceOf(post) === source && readsPost(town, viewer, post))
    .filter((post) => !isBlank(town, post) || editsPost(town, viewer, post))
    .sort((one, other) => other.at - one.at)
    .map((post) => postFor(town, viewer, post));

const openPost = (town: Town, viewer: Account, id: string): StoredPost => {
  const post = town.posts.get(id);
  return post && readsPost(town, viewer, post) ? post : refuse(404, 'This post is no longer available.');
};

export const routes = new Hono<Env>()
  .get('/posts', (call) => {
    const { town } = call.var;
    const viewer = member(call);
    const author = call.req.query('mine') ? viewer : withUsername(town, call.req.query('author'));
    return call.json({ posts: author ? postsFrom(town, viewer, `profile:${author.id}`) : [] } satisfies PostList);
  })
  .get('/shared-pages/:kind/:id/posts', (call) => {
    const { kind, id } = call.req.param();
    const { town } = call.var;
    const viewer = member(call);
    const page = `${kind}:${id}`;
    if (!pageCard(town, page)) refuse(404, 'This page is no longer available.');
    return call.json({ posts: postsFrom(town, viewer, page) } satisfies PostList);
  })
  .get('/posts/:id', (call) => {
    const { town } = call.var;
    const viewer = member(call);
    return call.json(postFor(town, viewer, openPost(town, viewer, call.req.param('id'))));
  })
  .delete('/posts/:id', (call) => {
    const { town } = call.var;
    const viewer = member(call);
    const post = openPost(town, viewer, call.req.param('id'));
    if (!removesPost(town, viewer, post)) refuse(403, 'Only its author can remove this post.');
    town.posts.delete(post.id);
    return call.json({});
  });
