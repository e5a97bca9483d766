/** Private drafts of posts. Publishing one makes a post, or changes the post that it names. */

import { Hono } from 'hono';
import { sameValue } from '../../site/kit/sync/merge.ts';
import { plainText } from '../../site/kit/widgets/rich-text.ts';
import { contentTypeLabels, postAudiences } from '../../site/posts/shared/post-vocabulary.ts';
import type { Revised } from '../../site/records/plain-answers.ts';
import type {
  ContentType,
  DraftFields,
  DraftList,
  PostDraft,
  PublishedDraft,
} from '../../site/records/post-records.ts';
import { followersOf } from '../account/follow-graph.ts';
import type { Account } from '../account/people.ts';
import { askAgain } from '../cities/roadmap/co-publications.ts';
import { homeScene } from '../sample/places.ts';
import { body, type Call, checkRevision, type Env, member, oneOf, ownedBy, refuse, text } from '../server/http.ts';
import { mayPost, pageRights } from '../server/rights.ts';
import type { Town } from '../server/town.ts';
import { isWanted } from './feed/preferences.ts';
import { changeMedia, creditsFrom } from './media.ts';
import { tell } from './notices.ts';
import { addPost, editsPost, type PostContent, postFor, readsPost, type StoredPost, sourceOf } from './posts.ts';

/**
 * Each save replaces the whole record with `revision` one higher, starting at 1. Publishing
 * instead changes the stored object, setting only `post`. From then on the draft is left out of
 * the list, refuses further saves and answers a repeated publish with the same post.
 */
export interface StoredDraft {
  id: string;
  account: string;
  revision: number;
  updated: string;
  fields: DraftFields;
  /** The post that was published from it. */
  post?: string;
}

export const stores = () => ({ postDrafts: new Map<string, StoredDraft>() });

const contentTypes = Object.keys(contentTypeLabels) as ContentType[];

/** A draft may be unfinished, and may name a page that its writer has lost: publishing checks that. */
export const draftFields = (town: Town, sent: Partial<DraftFields>): DraftFields => {
  // An empty publisher means `person`, the member posting as themselves. Any other value names a
  // page, and then the audience becomes `everyone`, whatever the form sent.
  const publisher = text(sent.publisher, 200) || 'person';
  return {
    publisher,
    contentType: oneOf(contentTypes, sent.contentType ?? 'community', 'Choose a content type.'),
    sceneId: text(sent.sceneId, 100),
    audience:
      publisher === 'person' ? oneOf(postAudiences, sent.audience ?? 'everyone', 'Choose an audience.') : 'everyone',
    // Forms send each line break as two characters; people count it as one.
    body: text(text(sent.body, 6000).replaceAll('\r\n', '\n'), 3000),
    mediaId: text(sent.mediaId, 200),
    mediaRevision: Number(sent.mediaRevision) || 0,
    ...creditsFrom(town, sent),
    editId: text(sent.editId, 200),
    postRevision: Number(sent.postRevision) || 0,
  };
};

/** The beginning of a text, cut between two words. */
export const openingWords = (body: string, longest: number): string => {
  // Line breaks and runs of spaces become one space first, so they do not use up the length. With
  // a limit of 12, "Doors open at nine" is sliced to "Doors open a" and shortened to "Doors
  // open…". A single word longer than the limit has no space to cut at, so it is cut inside.
  const words = plainText(body).replace(/\s+/g, ' ').trim();
  return words.length > longest ? `${words.slice(0, longest).replace(/\s\S*$/, '')}…` : words;
};

/**
 * The body's opening words come first, then the photo, then the plain fallback. An edit with a
 * photo and no text is listed as "Edit: Photo post".
 */
const titleOf = ({ body, mediaId, editId }: DraftFields): string =>
  `${editId ? 'Edit: ' : ''}${openingWords(body, 70) || (mediaId ? 'Photo post' : 'Untitled draft')}`;

const gone = 'This draft is no longer available.';

/**
 * A draft of another member gets the same 404 as one that does not exist, so the answer does not
 * tell that the id is in use.
 */
const ownDraft = (call: Call): StoredDraft => {
  const { id } = member(call);
  const draft = call.var.town.postDrafts.get(call.req.param('id') ?? '');
  return draft?.account === id ? draft : refuse(404, gone);
};

/* ---- Publishing ---- */

const editedPost = (town: Town, account: Account, { editId, publisher, postRevision }: DraftFields): StoredPost => {
  const post = town.posts.get(editId) ?? refuse(404, 'The post that this draft edits was removed.');
  if (!editsPost(town, account, post)) refuse(403, 'This post is not yours to edit.');
  if (post.publisher !== publisher) refuse(400, 'The author of a published post cannot change.');
  const message = 'This post was edited elsewhere in the meantime. Preview your draft again to replace that version.';
  // `postRevision` is the revision that the draft was written against. If someone else on the
  // page's team has changed the post since, the numbers differ, and publishing must not silently
  // replace their edit.
  checkRevision(postRevision, post.revision, message);
  return post;
};

/** Checks the attached photo. Returns the revision of its details that the post is published with. */
const checkPhoto = (town: Town, account: Account, fields: DraftFields, edited: StoredPost | undefined): number => {
  if (!fields.mediaId) return 0;
  const media = town.media.get(fields.mediaId);
  // A photo that the post already has stays, even if another member of the page's team attached it.
  const isKept = edited?.mediaId === fields.mediaId;
  // Here the editor does not own the photo, or it is hidden or gone. The post keeps the revision
  // it already had, so the text can still be edited. An editor's own visible photo goes on to the
  // checks for a new one.
  if (isKept && (media?.account !== account.id || media.hidden)) return edited.mediaRevision;
  if (media?.account !== account.id || media.hidden)
    return refuse(400, 'The attached photo is no longer available. Remove or replace it.');
  // A draft without a noted photo revision holds 0, which is compared as 1, the same as a draft
  // that noted the first revision.
  checkRevision(fields.mediaRevision || 1, media.revision, 'Photo details changed since this draft was saved.');
  return media.revision;
};

const change = (town: Town, post: StoredPost, content: PostContent, mediaRevision: number): StoredPost => {
  // The changed fields must be found before the assignment below, which makes post and content
  // equal. They are compared as JSON because some hold lists or objects, which `!==` would call
  // different even with equal contents.
  const fields = (Object.keys(content) as (keyof PostContent)[]).filter(
    (field) => JSON.stringify(content[field]) !== JSON.stringify(post[field]),
  );
  if (fields.length) post.changeLog.push({ at: town.clock.stamp(), fields });
  // The stored post is changed in place, so whoever holds it sees the edit. Its revision rises
  // even when no field differs, and the log then gets no entry.
  return Object.assign(post, content, { mediaRevision, revision: post.revision + 1 });
};

/** Copies a post's credits to its photo, unless that is published elsewhere with credits of its own. */
const creditPhoto = (town: Town, account: Account, post: StoredPost): void => {
  const media = town.media.get(post.mediaId);
  const credits = creditsFrom(town, post);
  // The first test also covers a post without a photo, as `media` is then undefined. A creator
  // name that the photo already has is kept below; the credit only fills an empty one.
  if (media?.account !== account.id || media.visibility === 'public' || sameValue(credits, media.credits)) return;
  changeMedia(town, media, { credits, creatorName: media.creatorName || credits.credit });
};

const announce = (town: Town, post: StoredPost): void => {
  const source = sourceOf(post);
  for (const account of followersOf(town, source)) {
    const follower = town.accounts.get(account);
    // The writer may follow the page they publish as, and should not be told of their own post.
    if (!follower || account === post.account) continue;
    if (!readsPost(town, follower, post) || !isWanted(town, account, post)) continue;
    tell(town, {
      account,
      kind: 'notification',
      text: `${postFor(town, follower, post).author.display_name} posted an update.`,
      href: `#/post/${post.id}`,
      // A page's post does not tell which of its people wrote it.
      ...(post.publisher === 'person' && { actor: post.account }),
      source,
    });
  }
};

const publish = (town: Town, account: Account, fields: DraftFields): StoredPost => {
  // These three steer the publishing and are kept out of `content`, so they are neither written to
  // the post nor logged as changed fields. The photo's revision is added again once it has been
  // checked.
  const { editId, postRevision, mediaRevision, ...content } = fields;
  if (!account.verified) refuse(403, 'Confirm your email address before publishing. Your draft is kept.');
  if (content.publisher === 'person' && !mayPost(account))
    refuse(403, 'Your profile does not have community posting access.');
  if (content.publisher !== 'person' && !pageRights(town, account, content.publisher).publish)
    refuse(403, 'You can no longer publish as this page. Your draft is kept.');
  // This comes before the scene check, which also accepts the scene that the edited post already
  // has. A post from another scene can so be edited without moving it.
  const edited = editId ? editedPost(town, account, fields) : undefined;
  // The test runs on the plain text, so a body of nothing but markup counts as empty. A photo
  // alone is enough.
  if (!plainText(content.body).trim() && !content.mediaId) refuse(400, 'Write an update or add a photo.');
  if (!['', homeScene, edited?.sceneId].includes(content.sceneId)) refuse(400, 'Choose a scene from the list.');
  const photoRevision = checkPhoto(town, account, fields, edited);
  const post = edited
    ? change(town, edited, content, photoRevision)
    : addPost(town, { ...content, account: account.id, mediaRevision: photoRevision });
  creditPhoto(town, account, post);
  // Followers are told once, when the post is new. An edit goes to `askAgain` instead, so
  // correcting a post sends them no second notice.
  if (edited) askAgain(town, post, account);
  else announce(town, post);
  return post;
};

export const routes = new Hono<Env>()
  .get('/post-drafts', (call) => {
    const drafts = ownedBy(call.var.town.postDrafts, member(call).id)
      .filter(({ post }) => !post)
      .sort((one, other) => other.updated.localeCompare(one.updated))
      .map(({ id, fields, updated, revision }) => ({ id, title: titleOf(fields), updated, revision }));
    return call.json({ drafts } satisfies DraftList);
  })
  .get('/post-drafts/:id', (call) => {
    const { id, revision, post, fields } = ownDraft(call);
    const state = post ? 'published' : 'draft';
    return call.json({ id, revision, state, fields } satisfies PostDraft);
  })
  .put('/post-drafts/:id', async (call) => {
    const { town } = call.var;
    const { id: account } = member(call);
    const sent = await body<Pick<PostDraft, 'revision' | 'fields'>>(call);
    const id = text(call.req.param('id'), 100);
    // The client chooses the id, so an unknown one starts a new draft. One held by another member
    // ends in a 404 here, before anything could be overwritten.
    const held = town.postDrafts.has(id) ? ownDraft(call) : undefined;
    // The held fields went through the same cleaning, so the repeat check below must compare the
    // cleaned values, not the raw ones.
    const fields = draftFields(town, sent.fields ?? {});
    if (held?.post) refuse(409, 'This draft is already published.');
    // This is a repeat: the answer to the first save was lost.
    if (held && JSON.stringify(held.fields) === JSON.stringify(fields) && sent.revision === held.revision - 1)
      return call.json({ revision: held.revision } satisfies Revised);
    const conflict = held
      ? 'Another version of this draft was saved in the meantime. Save again to replace it with this one.'
      : 'This draft was deleted in the meantime. Save again to keep it.';
    // A first save is compared with 0 and stored as 1. With revision 3 held, a save that sends 3
    // is stored as 4; sending 3 again with the same fields was already answered with 4 above.
    checkRevision(sent.revision, held?.revision ?? 0, conflict);
    const revision = (held?.revision ?? 0) + 1;
    town.postDrafts.set(id, { id, account, revision, updated: town.clock.stamp(), fields });
    return call.json({ revision } satisfies Revised);
  })
  .delete('/post-drafts/:id', async (call) => {
    const { revision } = await body(call);
    const draft = ownDraft(call);
    checkRevision(revision, draft.revision, 'This draft changed since you opened it. Look at it before deleting it.');
    call.var.town.postDrafts.delete(draft.id);
    return call.json({});
  })
  .post('/post-drafts/:id/publish', async (call) => {
    const { revision } = await body(call);
    // The body is awaited before the draft is read. From here until `post` is set nothing waits,
    // so two publish requests cannot both find the draft unpublished and make two posts.
    const draft = ownDraft(call);
    // A repeat gets the first post's id, whatever revision it sends.
    if (draft.post) return call.json({ id: draft.post, alreadyPublished: true } satisfies PublishedDraft);
    checkRevision(
      revision,
      draft.revision,
      'Another version of this draft was saved in the meantime. Preview it again.',
    );
    // If `publish` refuses, this assignment is not reached and the draft stays open for another
    // try.
    draft.post = publish(call.var.town, member(call), draft.fields).id;
    return call.json({ id: draft.post, alreadyPublished: false } satisfies PublishedDraft);
  });
