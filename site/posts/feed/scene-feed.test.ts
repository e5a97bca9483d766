/*
 * Runs the real feed in a made-up shell whose answers are set by route, and checks both what is
 * sent and what the page then shows. `openFeed` draws and mounts a feed with one show by default.
 * A test can replace an entry of `answers` afterwards to make the next call fail or differ, then
 * press a button and compare the writes and the text.
 */
import { expect, test } from 'vitest';
import { madeUpShell, refusal } from '../../../testing/made-up-shell.ts';
import { unreachable } from '../../kit/answers.ts';
import type { FeedMode } from '../../records/feed-records.ts';
import type { Session } from '../../records/session-records.ts';
import { createSceneFeed } from './scene-feed.ts';

const view = { period: 'week', type: 'all', sort: 'recent', location: 'local' };
const facts = { authorIdentity: { name: 'A' }, sources: [{ key: 'artist:b', kind: 'artist', id: 'b', name: 'B' }] };
const show = (id: string) => ({ ...facts, type: 'event', id, title: id, savedUpdate: true });

/**
 * The stored settings answer both the read and the write, so a successful save changes neither the
 * mode nor the lists. The page says that more follows from offset 1.
 */
const openFeed = async (mode: FeedMode = 'scene', items: object[] = [show('one')]) => {
  const views = { scene: view, following: view };
  const preferences = { revision: 3, mode, views, hiddenTypes: [], muted: [], hiddenItems: [], notifications: {} };
  const scope = mode === 'following' ? 'private' : 'public';
  // The whole address is the key of the answer, so the order of the parameters must match the one
  // in `read`: the view's fields, then mode, scope and offset.
  const route = `/feed?${new URLSearchParams({ ...view, mode, scope })}&offset=`;
  const page = { mode, items, nextOffset: 1, until: 'u', seenThrough: 's', starter: [], upcoming: [] };
  const made = madeUpShell(
    {
      '/feed/preferences': preferences,
      'PUT /feed/preferences': preferences,
      [`${route}0`]: page,
      'POST /feed/seen': {},
      '/reaction-counts': {},
    },
    { user: { id: 'u' } } as Session,
  );
  made.shell.state.saved.add('one');
  const feed = createSceneFeed(made.shell);
  // `fresh` passes the work straight through, and the actor is the shell's own user, so later
  // saves pass the check on the member.
  await made.page(() => feed.feed({ actor: made.shell.userId(), fresh: async (work) => work }));
  feed.mount(made.main);
  const find = <Found = HTMLButtonElement>(hook: string) => made.main.querySelector(hook) as Found;
  return { ...made, feed, find, page, route, press: (hook: string) => feed.press(find(hook)) };
};

test('one change runs at a time; its undo outlasts other changes and sends the reverse', async () => {
  const { find, press, writes } = await openFeed();
  // Both presses start before the first has finished. The second finds one running and is dropped,
  // so no mute appears among the writes.
  await Promise.all([press('[data-feed-choice="hide"]'), press('[data-feed-choice="mute"]')]);
  expect(document.activeElement?.textContent).toBe('Undo hide');
  // Changing the mode is not the reverse of the hide, so the offer has to survive the redraw it
  // causes.
  await press('[data-scene-mode="scene"]');
  await press('[data-feed-undo]');
  expect(writes()).toEqual([
    { revision: 3, action: 'hide', item: 'event:one', enabled: false },
    { revision: 3, action: 'view', mode: 'scene' },
    { revision: 3, action: 'unhide', item: 'event:one' },
  ]);
  expect(find('[data-feed-undo]')).toBeNull();
});

test('a choice refused for an old revision is not sent again by itself, and offers the saved choices', async () => {
  const { answers, feed, find, main, press, writes } = await openFeed();
  answers['PUT /feed/preferences'] = refusal(409, 'Changed.');
  // Nothing is hidden at first, so every box starts ticked and this clears them all, which makes
  // all seven kinds hidden.
  for (const box of main.querySelectorAll<HTMLInputElement>('[name="content"]')) box.click();
  await feed.filter(find('form'));
  expect(writes()[0]).toMatchObject({ view, hiddenTypes: { length: 7 } });
  expect(find('[data-feed-status]').textContent).toBe(
    'Changed. Your choices are still shown. Try again.Reload saved feed choices',
  );
  // The boxes are still clear, so the refusal did not redraw the form over the member's choices.
  expect(find('[name="content"]:checked')).toBeNull();
  // A refused hide cannot be recognised as already stored, so it fails too. Two presses make two
  // writes, which shows that neither was repeated.
  await press('[data-feed-choice="hide"]');
  expect([writes().length, Boolean(find('[data-feed-retry]'))]).toEqual([2, true]);
  answers['PUT /feed/preferences'] = refusal(503, unreachable);
  await feed.filter(find('form'));
  expect(find('[data-feed-failure]').textContent).toBe(`${unreachable} Your choices are still shown.`);
});

test('a filter that was saved without an answer counts as applied when it is sent again', async () => {
  const { answers, feed, find } = await openFeed();
  // The write is refused, but the settings read afterwards match the untouched form exactly, so
  // the refusal is taken as a lost answer.
  answers['PUT /feed/preferences'] = refusal(409, 'Changed.');
  await feed.filter(find('form'));
  expect(find('[data-feed-failure]')).toBeNull();
});

test('nothing is sent for another member', async () => {
  const { find, press, shell, writes } = await openFeed();
  // The page was drawn for the first user, and the session changes under it.
  shell.state.session = { user: { id: 'other' } } as Session;
  await press('[data-feed-choice="mute"]');
  expect([writes(), find('[data-feed-error]').textContent]).toEqual([
    [],
    'Account changed. Reload Updates before trying again.',
  ]);
});

test('later pages add what is new, and nothing of another mode', async () => {
  const { answers, find, main, page, press, route } = await openFeed();
  const last = { ...page, items: [show('one'), show('two')], nextOffset: null };
  // The answer of another mode is dropped and leaves the offset at 1, so the second press asks the
  // same address again. That answer repeats "one", so only "two" is added and the count goes from
  // 1 to 2.
  for (const [answer, cards] of [
    [{ ...last, mode: 'explore' }, 1],
    [last, 2],
  ] as const) {
    answers[`${route}1&through=u`] = answer;
    await press('[data-feed-more]');
    expect(main.querySelectorAll('article')).toHaveLength(cards);
  }
  // The last answer has no next offset, so the button goes.
  expect(find('[data-feed-more]')).toBeNull();
});

// The second row is the right mode without items and the third has items in the wrong mode, so
// both conditions are needed.
test.each<[FeedMode, object[], boolean]>([
  ['following', [show('one')], true],
  ['following', [], false],
  ['scene', [show('one')], false],
])('only what is followed counts as seen and tells of saves (%s, %#)', async (mode, items, isOwn) => {
  const { calls, main } = await openFeed(mode, items);
  expect([calls().includes('POST /feed/seen'), main.textContent?.includes('A show u saved changed')]).toEqual([
    isOwn,
    isOwn,
  ]);
});

test('a photo can be opened in the viewer, and a feed that cannot load keeps its filters', async () => {
  const { answers, find, route, shell } = await openFeed('scene', [{ ...facts, type: 'photo', id: 'p', image: '/p' }]);
  // Opening the feed is enough to fill the cache; no press comes before this.
  expect(shell.state.photoCache?.get('p')).toMatchObject({ src: '/p', preview: '/p' });
  answers[`${route}0`] = refusal(503, 'Not now.');
  await shell.render();
  expect([find('.empty p').textContent, Boolean(find('#scene-feed-filter'))]).toEqual(['Not now.', true]);
});

test('the banner waits while a dialog is open', async () => {
  const { feed, find, shell } = await openFeed('following');
  // The count is used only in the private scope, which is why this feed is opened in the following
  // mode.
  shell.state.session.unreadFollowPosts = 1;
  shell.dialog.showModal();
  feed.showFresh();
  expect(find('.kx-feed-new').hidden).toBe(true);
  shell.dialog.close();
  feed.showFresh();
  expect(find('[data-fresh-announcement]').textContent).toBe('1 new update from accounts u follow');
});
