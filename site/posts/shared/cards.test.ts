/*
 * Checks which parts of a post card and a search card appear for different readers and records.
 * Each test builds the markup and compares the texts of selected elements in document order, so a
 * missing, extra or moved part fails. The cases start from one complete base record and override
 * only the fields that matter to them. No server is involved.
 */
import { expect, test } from 'vitest';
import { built, type Markup, nothing } from '../../kit/markup.ts';
import type { State } from '../../kit/room.ts';
import type { CommunityPost } from '../../records/post-records.ts';
import type { SearchResult } from '../../records/search-records.ts';
import { postCard, postSection } from './community-posts-ui.ts';
import { searchCard } from './search-card.ts';

/**
 * Texts are trimmed because the templates contain line breaks and indentation.
 */
const said = (markup: Markup, selector: string) =>
  [...built(markup).querySelectorAll(selector)].map(({ textContent }) => textContent?.trim());

/**
 * The base is a published post seen by a reader: it has no rights set, no date and no
 * `publicVisible`.
 */
const post: CommunityPost = {
  id: 'p',
  author: { id: 'a', display_name: 'Ada', username: 'ada' },
  publisher: 'person',
  body: 'Hello',
  published: true,
  revision: 1,
};
/**
 * Must match the notice in `postCard` word for word, including the curly apostrophe.
 */
const waiting = 'This post is waiting on your profile’s visibility, approval or posting access.';

// Each row gives the reader, the changed fields and the expected texts. Only the owner is told
// that a post is held back; another reader merely loses the reactions. When staff have hidden a
// post, that notice replaces the waiting one.
test.each<[string, Partial<CommunityPost>, string[]]>([
  ['a reader', {}, ['reactions', 'report post']],
  ['a moderator', { canRemove: true }, ['reactions', 'remove']],
  ['its owner, held back', { canEdit: true, publicVisible: false }, [waiting, 'edit', 'remove']],
  ['a reader, held back', { publicVisible: false }, ['report post']],
  [
    'its owner, hidden',
    { canEdit: true, hidden: true, publicVisible: false },
    ['Staff have hidden this post.', 'edit', 'remove'],
  ],
])('a post is shown to %s', (_, more, shown) => {
  expect(said(postCard({ ...post, ...more }), '.notice, .reaction-bar, button')).toEqual(shown);
});

test('a post copes with a ghost, an unreadable date and a long history', () => {
  // The ghost has an address, yet no element with `href` may appear. "soon" cannot be parsed as a
  // date. The three band fields share one label and are listed once, and the unknown "colour"
  // becomes "content".
  const card = postCard({
    ...post,
    author: { id: 'g', display_name: 'Quill', privacy: 'ghost', href: '#/profile/quill' },
    created: 'soon',
    changeLog: [{ at: 'once', fields: ['band', 'bandId', 'noBand', 'colour'] }],
  });
  expect(said(card, '[href], .post-author small, .post-date, li')).toEqual([
    'shared page',
    'Publication date not recorded',
    'once · band credit, content',
  ]);
});

test('in a stream the card leaves the report to its frame; an empty section is drawn only for who may post', () => {
  // The post has no edit rights and the frame takes over the report, so no button is left and the
  // whole actions row is omitted.
  expect(said(postCard(post, { frame: { key: 'post:p', head: nothing, foot: nothing } }), '.post-actions')).toEqual([]);
  expect(String(postSection([]))).toBe('');
  expect(said(postSection([], { canPost: true }), 'button, p')).toEqual([
    'post an update',
    'Your community posts will appear here.',
  ]);
});

/**
 * One empty set stands for all four relations, so nobody is followed and nothing is saved at the
 * start.
 */
const none = new Set();
const state = {
  session: { user: { id: 'me' } },
  following: none,
  followers: none,
  requested: none,
  saved: none,
} as State;

// The rows differ in type, access and ownership. The third shares its id with the signed-in
// member, and that alone turns the follow button into a note.
test.each<[string, Partial<SearchResult>, string[]]>([
  ['an open profile', { profileAccessible: true, canFollow: true, reactionTotal: 1 }, ['1 reaction', 'Follow']],
  ['a private profile', { canFollow: true }, ['Follow request required.', 'Follow']],
  ['one’s own private profile', { id: 'me', canFollow: true }, ['your private profile']],
  ['a show without a flyer', { type: 'event' }, ['flyer not added', '0 reactions', 'Save show']],
  ['a post without a photo', { type: 'post' }, ['0 reactions']],
  ['a promoter', { type: 'promoter', reactionDisabled: true }, ['N']],
])('the card of %s', (_, more, shown) => {
  // The base record is a profile without `profileAccessible`, so a row has to set it to be treated
  // as open.
  const card = searchCard(state, { id: 'x', type: 'profile', href: '#/x', title: 'Name', ...more });
  expect(said(card, '.result-fallback, .result-count, button')).toEqual(shown);
});
