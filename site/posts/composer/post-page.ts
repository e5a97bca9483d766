/** A post on a page of its own, and its removal. */

import { path, statusOf } from '../../kit/answers.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { fromHere } from '../../kit/page/from-here.ts';
import { pathOf } from '../../kit/return-links.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import { empty } from '../../kit/small-markup.ts';
import type { CommunityPost } from '../../records/post-records.ts';
import { postCard } from '../shared/community-posts-ui.ts';
import { goneWords } from '../shared/gone.ts';
import './post-page.css';

/**
 * Turns a 404 into undefined and throws any other failure again, so callers handle only the
 * missing post.
 */
const unlessGone = (failure: unknown): undefined => {
  if (statusOf(failure) !== 404) throw failure;
};

/**
 * A missing post gives a page with a way back to the search instead of an error. The card is
 * marked as the owner's only if the author is the acting identity.
 */
export const postPage = async ({ api }: ScreenHelpers, { params, actor }: Visit<{ post: string }>): Promise<Markup> => {
  const post = await api<CommunityPost>(path`/posts/${params.post}`).catch(unlessGone);
  return post
    ? html`<div class="post-page"><h1 class="sr-only">Post by ${post.author.display_name}</h1>${postCard(post, { owner: post.author.id === actor })}</div>`
    : html`<h1 class="sr-only">Post</h1>${empty(
        ...goneWords,
        html`<a class="pill" href="#/search/content">Back to Search</a>`,
      )}`;
};

/**
 * The button carries the id, which `removePost` reads back from its `data-id`.
 */
export const confirmRemoval = (id: string): Markup =>
  html`<h2><span>remove this post?</span></h2>
    <p class="lead">It will disappear from your profile and the feeds.</p>
    <button type="button" class="pill danger" data-action="confirm-delete-post" data-id="${id}"><span>remove post</span></button>`;

/** The post is removed, so report that even if the page cannot be loaded again. */
export const removePost = async (shell: ScreenHelpers, button: HTMLButtonElement): Promise<void> => {
  const { id = '' } = button.dataset;
  // A post that is already gone counts as removed; other failures stop here, before the success
  // message.
  await whileDisabled([button], () => shell.api(path`/posts/${id}`, 'DELETE', {}).catch(unlessGone));
  // If the button has left the document, the dialog may show something else and stays open.
  if (button.isConnected) shell.dialog.close();
  shell.toast('Post removed.');
  const isHere = fromHere();
  await shell.refresh().catch(() => {});
  if (!isHere()) return;
  // The post's own page has nothing left to show, so the member goes to `#/me`. Elsewhere the page
  // is rendered again, and if that returns false, the card is taken out by hand.
  if (pathOf(location.hash) === path`#/post/${id}`) shell.go('#/me');
  else if ((await shell.render({ again: 'saved' })) === false)
    document.querySelector(`[data-post-id="${CSS.escape(id)}"]`)?.remove();
};
