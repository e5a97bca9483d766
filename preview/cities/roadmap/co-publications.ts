/** Co-publication: a post also appears on a band's or venue's page, if its author asks for it and the page accepts. */
import { Hono } from 'hono';
import { path } from '../../../site/kit/answers.ts';
import { plainText } from '../../../site/kit/widgets/rich-text.ts';
import type {
  CoPublication,
  CoPublicationList,
  PagesOfPost,
  PostsOfPage,
} from '../../../site/records/roadmap-records.ts';
import type { Account } from '../../account/people.ts';
import { isArchived, pageCard, teamOf } from '../../pages/teams.ts';
import { tell } from '../../posts/notices.ts';
import { editsPost, excerptOf, isLive, readsPost, type StoredPost } from '../../posts/posts.ts';
import type { Sent } from '../../server/desk-records.ts';
import { type Call, checkRevision, type Env, keyOf, member, oneOf, refuse, text } from '../../server/http.ts';
import { pageRights, seesSection } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { writing } from '../../specialist/media-fields.ts';
import { readerOf } from '../scene/readers.ts';

/**
 * One row stands for one post on one page. Withdrawing keeps the row with a new state, so its
 * revision goes on counting if the page is invited again.
 */
interface Placement extends Pick<CoPublication, 'postId' | 'target' | 'revision'> {
  state: 'invited' | 'accepted' | 'withdrawn';
  /** The revision of the post that the page accepted. After an edit, the page must accept it again. */
  accepted?: number;
}

/** By post and page. */
export const stores = () => ({ coPublications: new Map<string, Placement>() });

/** Whether every member may read the post. Others cannot be placed, so a placement never widens an audience. */
const isForEverybody = (town: Town, post: StoredPost): boolean => {
  // Drafts and other posts that are not live stop here, whoever published them.
  if (!isLive(town, post)) return false;
  // A post published by a page needs no further check. The privacy tests below concern a person's
  // own profile.
  if (post.publisher !== 'person') return true;
  const author = town.accounts.get(post.account) as Account;
  // No reader is passed to seesSection, so the author's activity must be open even to somebody
  // without an account. The post's own audience is a separate condition, and both must hold.
  const isPublic =
    town.profiles.get(author.id)?.privacy === 'public' && seesSection(town, undefined, author, 'activity');
  return isPublic && post.audience === 'everyone';
};

/**
 * The state is worked out on each read, and nothing is stored when a post is hidden or edited. The
 * order counts: a withdrawn row stays withdrawn even if the post is hidden. If the page accepted
 * revision 3 and the post is now at 4, the answer is 'changed'; a plain invitation stays 'invited'
 * after an edit.
 */
const stateOf = (town: Town, { state, accepted, target }: Placement, post: StoredPost): string => {
  if (state === 'withdrawn') return state;
  if (!isForEverybody(town, post) || !pageCard(town, target) || isArchived(town, target)) return 'unavailable';
  return state === 'accepted' && accepted !== post.revision ? 'changed' : state;
};

/** Newest first, without those whose post was deleted. */
const placements = (town: Town): [Placement, StoredPost][] =>
  [...town.coPublications.values()].reverse().flatMap((placement): [Placement, StoredPost][] => {
    const post = town.posts.get(placement.postId);
    return post ? [[placement, post]] : [];
  });

/**
 * Gives account ids of team members with the right to publish for the page. An empty result means
 * that nobody can answer, so optionsFor leaves the page out and notices reach no one.
 */
const publishersOf = (town: Town, page: string): string[] =>
  teamOf(town, page).flatMap(({ account }) =>
    pageRights(town, town.accounts.get(account), page).publish ? account : [],
  );

const creditOf = ({ credit }: StoredPost) => credit && { credit };

/**
 * Builds what one reader may know and do. A reader who takes part but cannot read the post still
 * gets the row, with an empty preview and no right to respond; withdrawing stays possible.
 */
const itemOf = (town: Town, reader: Account, placement: Placement, post: StoredPost) => {
  const { postId, target } = placement;
  const state = stateOf(town, placement, post);
  const card = pageCard(town, target);
  const reads = readsPost(town, reader, post);
  const answers = pageRights(town, reader, target).publish;
  const takesPart = answers || editsPost(town, reader, post);
  const item: CoPublication = {
    postId,
    target,
    state,
    ...(card && { page: { name: card.name, href: card.href } }),
    preview: reads ? { body: plainText(post.body), ...creditOf(post) } : { body: '' },
    canRespond: answers && reads && (state === 'invited' || state === 'changed'),
    canWithdraw: takesPart && state !== 'withdrawn',
    // Includes the post's revision, so that nobody accepts a text that has changed meanwhile.
    revision: placement.revision + post.revision,
  };
  return { item, takesPart };
};

/**
 * Editing rights alone are not enough: the post must also be open to every member at this moment.
 */
const mayInvite = (town: Town, account: Account, post: StoredPost): boolean =>
  editsPost(town, account, post) && isForEverybody(town, post);

/** The pages that have somebody to answer, and that do not carry the post already. */
const optionsFor = (town: Town, { id, publisher }: StoredPost): NonNullable<CoPublicationList['options']> =>
  [...new Set([...town.memberships.values()].map(({ page }) => page))]
    .filter((page) => /^(artist|venue):/.test(page) && page !== publisher && publishersOf(town, page).length)
    .filter((page) => (town.coPublications.get(keyOf(id, page))?.state ?? 'withdrawn') === 'withdrawn')
    .flatMap((page) => {
      // A page without a card has no name to show, so it is dropped here.
      const name = pageCard(town, page)?.name;
      return name ? { id: page, name } : [];
    })
    .sort((one, other) => one.name.localeCompare(other.name));

/**
 * Missing and unreadable posts get the same answer. The return type never lets callers write "??
 * gone()" and go on with a post that is certainly there.
 */
const gone = (): never => refuse(404, 'This post is no longer available.');

const listOf = (town: Town, reader: Account, id?: string): CoPublicationList => {
  const post = id === undefined ? undefined : (town.posts.get(id) ?? gone());
  // Without an id this stays undefined, so the general list holds just the placements in which the
  // reader takes part.
  const reads = post && readsPost(town, reader, post);
  const items = placements(town).flatMap(([placement, placed]) => {
    if (post && placed !== post) return [];
    const { item, takesPart } = itemOf(town, reader, placement, placed);
    // Other readers of the post see where it is carried, but not pending, withdrawn or outdated
    // invitations.
    return takesPart || (reads && item.state === 'accepted') ? item : [];
  });
  // A page's publisher may lose sight of the post when its audience narrows, yet still has a
  // placement to withdraw. The 404 therefore waits until the items are known to be empty.
  if (post && !reads && !items.length) gone();
  if (!post || !mayInvite(town, reader, post)) return { items, canInvite: false };
  return { items, canInvite: true, options: optionsFor(town, post) };
};

/**
 * Runs the checks for one action, replaces the row and then tells the other side. Nothing is
 * written before the last check has passed.
 */
export const actOnPlacement = (town: Town, account: Account, sent: Sent, postId: string): void => {
  const action = oneOf(['invite', 'accept', 'withdraw'], sent.action, 'Choose an action.');
  const post = town.posts.get(postId) ?? gone();
  const target = text(sent.target);
  const held = town.coPublications.get(keyOf(postId, target));
  if (action === 'invite') {
    if (!mayInvite(town, account, post))
      refuse(403, 'Only its author can offer a post, and only one that every member can read.');
    // A withdrawn placement may be offered again, and then needs a new acceptance.
    if (held && held.state !== 'withdrawn') refuse(409, 'This page was invited already.');
    // The target comes from the request, so it is compared with the pages that the form would
    // offer. That also excludes the page that published the post.
    if (!optionsFor(town, post).some(({ id }) => id === target)) refuse(400, 'Choose a band or venue.');
  } else {
    const found = held && itemOf(town, account, held, post);
    // Somebody who takes no part gets the same 404 as for an invitation that does not exist.
    const item = found?.takesPart ? found.item : refuse(404, 'This invitation is not available.');
    // The sum covers both records. With a placement at 2 and a post at 3 the form sends 5; an edit
    // of the post makes it 6, and the old form is refused.
    checkRevision(sent.revision, item.revision, 'This post or its placement changed since u opened it.');
    if (!item[action === 'accept' ? 'canRespond' : 'canWithdraw']) refuse(403, `U cannot ${action} this placement.`);
  }
  const state = ({ invite: 'invited', accept: 'accepted', withdraw: 'withdrawn' } as const)[action];
  const revision = (held?.revision ?? 0) + 1;
  // Each action records the post's revision, but stateOf compares it for accepted rows alone.
  // Setting an existing key keeps its place in the Map, so a repeated invitation does not move the
  // row in the lists.
  town.coPublications.set(keyOf(postId, target), { postId, target, state, revision, accepted: post.revision });
  const authors = post.publisher === 'person' ? [post.account] : publishersOf(town, post.publisher);
  const name = pageCard(town, target)?.name ?? 'a former page';
  const words =
    action === 'invite' ? `Invitation to co-publish a post on ${name}` : `Co-publication with ${name} ${state}`;
  // Whoever can edit the post counts as the author's side, so the page's publishers are told.
  // Otherwise the actor answers for the page, and the authors are told.
  for (const one of editsPost(town, account, post) ? publishersOf(town, target) : authors)
    tell(town, {
      account: one,
      actor: account.id,
      kind: 'notification',
      text: words,
      href: path`#/co-publication/${postId}`,
    });
};

/** After an edit, asks the pages that showed the post to accept it again. Until then it is hidden there. */
export const askAgain = (town: Town, { id, revision }: StoredPost, editor: Account): void => {
  // Expects the post's revision to have gone up by one already. If revision 3 was accepted and 4
  // is saved, the page is told; at 5 the accepted 3 no longer equals 4, so a second edit does not
  // repeat the notice. The stored state stays 'accepted', and stateOf does the hiding.
  for (const { postId, target, state, accepted } of town.coPublications.values())
    if (postId === id && state === 'accepted' && accepted === revision - 1)
      for (const account of publishersOf(town, target))
        tell(town, {
          account,
          actor: editor.id,
          kind: 'notification',
          href: path`#/co-publication/${id}`,
          text: `A post on ${pageCard(town, target)?.name ?? 'a former page'} was edited, and waits to be accepted again`,
        });
};

/** The accepted placements that the reader may see. Visitors get none, as posts are for members. */
const placedFor = (call: Call): [Placement, StoredPost][] =>
  placements(call.var.town).filter(
    ([placement, post]) =>
      stateOf(call.var.town, placement, post) === 'accepted' && readsPost(call.var.town, readerOf(call), post),
  );

export const routes = new Hono<Env>()
  .get('/co-publications', (call) => call.json(listOf(call.var.town, member(call))))
  .get('/co-publications/:id', (call) => call.json(listOf(call.var.town, member(call), call.req.param('id'))))
  .put('/co-publications/:id', writing(actOnPlacement))
  .get('/entry/co-publications/post/:id', (call) => {
    // The filter on the post id yields false for other posts, and the flatMap then drops them
    // together with pages that have no card.
    const items = placedFor(call).flatMap(([{ postId, target }]) => {
      const card = postId === call.req.param('id') && pageCard(call.var.town, target);
      return card ? { page: { name: card.name, href: card.href } } : [];
    });
    return call.json({ items } satisfies PagesOfPost);
  })
  .get('/entry/co-publications/page/:id', (call) => {
    const items = placedFor(call)
      .filter(([{ target }]) => target === call.req.param('id'))
      .map(([{ postId }, post]) => ({ postId, excerpt: excerptOf(post), ...creditOf(post) }));
    return call.json({ items } satisfies PostsOfPage);
  });
