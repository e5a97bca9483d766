/** Posts as cards: one by itself, or a page's list of them. */
import { path } from '../../kit/answers.ts';
import { html, isEmpty, type Markup, nothing } from '../../kit/markup.ts';
import { avatar, chips, dateTime, reaction } from '../../kit/small-markup.ts';
import { recognizedName } from '../../kit/widgets/community-identity.ts';
import { photoCreditsMarkup } from '../../kit/widgets/photo-credits.ts';
import { richText } from '../../kit/widgets/rich-text.ts';
import type { CommunityPost, PostAudience, PostAuthor } from '../../records/post-records.ts';
import './community-posts-ui.css';

/** The parts around a card in the feed. Its foot has the report button instead of the card. */
export interface CardFrame {
  /**
   * Written to `data-motion-card` on the article, as in "post:p".
   */
  key: string;
  /**
   * Stands before the author.
   */
  head: Markup;
  /**
   * Stands at the very end, after the actions.
   */
  foot: Markup;
}

interface CardOptions {
  /**
   * True treats the viewer as the owner even when the post itself lacks `canEdit`.
   */
  owner?: boolean;
  frame?: CardFrame;
}

/**
 * Draws the card from top to bottom, with helpers that return `nothing` for parts that do not
 * apply. Credits and buttons are built first, because their wrappers are left out when they are
 * empty.
 */
export const postCard = (post: CommunityPost, { owner = false, frame }: CardOptions = {}): Markup => {
  // A missing date becomes an empty string, which `Date.parse` cannot read, so the card says that
  // the date is not recorded.
  const { id, created = '', image, genres = [] } = post;
  const isOwner = owner || Boolean(post.canEdit);
  const credits = photoCreditsMarkup(post);
  // In a frame the card offers no report, because the frame's foot already does.
  const buttons = actions(post, isOwner, !frame);
  // Reactions need a published post that is neither hidden nor held back. Only an explicit false
  // holds it back; an undefined `publicVisible` counts as visible.
  return html`<article class="community-post" data-post-id="${id}"${frame && html` data-motion-card="${frame.key}"`}>
    ${frame?.head}
    ${authorBlock(post.author)}
    <p class="post-date">${Number.isNaN(Date.parse(created)) ? 'Publication date not recorded' : dateTime(created)}</p>
    <p class="post-audience-label">${post.contentType || 'community'} · ${audienceLabels[post.audience ?? 'everyone']}</p>
    ${notice(post, isOwner)}
    ${postBody(post.body)}
    ${image && html`<a class="post-photo" href="${path`#/post/${id}`}"><img src="${image}" alt="Community post photo" loading="lazy"></a>`}
    ${!isEmpty(credits) && html`<p class="post-credit">${credits}</p>`}
    ${genres.length > 0 && chips(genres)}
    ${post.published && !post.hidden && post.publicVisible !== false && reaction('post', id)}
    ${changeHistory(post)}
    ${!isEmpty(buttons) && html`<div class="post-actions">${buttons}</div>`}
    ${frame?.foot}
  </article>`;
};

export const postSection = (posts: readonly CommunityPost[], { owner = false, canPost = false } = {}): Markup => {
  // Visitors see no empty section, but someone who may post still gets the heading, the button and
  // a hint.
  if (!posts.length && !canPost) return nothing;
  return html`<section class="profile-posts">
    <header><h2>posts</h2>${canPost && html`<button type="button" class="pill primary" data-action="new-post"><span>post an update</span></button>`}</header>
    ${posts.length ? posts.map((post) => postCard(post, { owner })) : html`<p>Your community posts will appear here.</p>`}
  </section>`;
};

/** A short text is large, like a note on a wall. */
export const postBody = (body = ''): Markup =>
  body
    ? html`<div class="post-body formatted-copy"${body.length <= 110 && html` data-brief`}>${richText(body)}</div>`
    : nothing;

/**
 * A post without an audience is labelled as `everyone`.
 */
const audienceLabels: Record<PostAudience, string> = {
  everyone: 'Profile / page audience',
  followers: 'Approved followers',
  only_you: 'Only me',
};

const authorBlock = (author: PostAuthor): Markup => {
  // The address is built from the username only if the author brings none. The default of `href`
  // uses `username`, so it must come after it.
  const { username = '', href = path`#/profile/${username}` } = author;
  // A ghost's block has no `href` and so cannot be followed, even if the record contains an
  // address.
  return html`<a class="post-author" ${author.privacy === 'ghost' ? html`aria-disabled="true"` : html`href="${href}"`}>${
    author.photoUrl && avatar(author)
  }<span><b>${recognizedName(author)}</b> <small>${username ? `@${username}` : author.kind || 'shared page'}</small></span></a>`;
};

const notice = ({ hidden, publicVisible }: CommunityPost, isOwner: boolean): Markup => {
  // This comes first and applies to each viewer, so a post that is both hidden and held back shows
  // only the staff notice.
  if (hidden) return html`<p class="notice">Staff have hidden this post.</p>`;
  // Other readers are not told that a post is held back.
  return isOwner && publicVisible === false
    ? html`<p class="notice" data-waiting>This post is waiting on your profile’s visibility, approval or posting access.</p>`
    : nothing;
};

/**
 * Several fields share a label on purpose: `band`, `bandId` and `noBand` are one change to the
 * reader. `Partial` makes the lookup possibly undefined, so the caller must supply a fallback.
 */
const fieldLabels: Partial<Record<string, string>> = {
  body: 'text',
  mediaId: 'photo',
  contentType: 'type',
  sceneId: 'scene',
  audience: 'audience',
  publisher: 'author',
  genres: 'genres',
  band: 'band credit',
  bandId: 'band credit',
  noBand: 'band credit',
  venue: 'venue credit',
  venueId: 'venue credit',
  credit: 'photographer credit',
  photographerId: 'photographer credit',
};

/**
 * The set removes repeated labels. A change to `band`, `bandId` and an unknown field reads "band
 * credit, content".
 */
const changeHistory = ({ changeLog = [] }: CommunityPost): Markup =>
  changeLog.length
    ? html`<details class="post-history"><summary>Edited · change history</summary><ul>${changeLog.map(
        ({ at, fields }) =>
          html`<li>${dateTime(at)} · ${[...new Set(fields.map((field) => fieldLabels[field] ?? 'content'))].join(', ')}</li>`,
      )}</ul></details>`
    : nothing;

/**
 * Owners get edit and remove, a moderator gets only remove, and other readers may report. Someone
 * who can remove a post is not offered the report.
 */
const actions = ({ id, canRemove }: CommunityPost, isOwner: boolean, offersReport: boolean): Markup => {
  // `more` adds further attributes and must begin with a space, because it follows the quoted
  // `data-action` directly.
  const button = (label: string, verb: string, more = nothing) =>
    html`<button type="button" class="text-button" data-action="${verb}"${more} data-id="${id}"><span>${label}</span></button>`;
  if (isOwner || canRemove) return html`${isOwner && button('edit', 'edit-post')}${button('remove', 'delete-post')}`;
  return offersReport ? button('report post', 'feedback', html` data-kind="report"`) : nothing;
};
