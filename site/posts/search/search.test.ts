/*
 * Checks the search from its markup to its stored history. The page, the shortcuts and the
 * suggestions are pure markup, so those tests build it and compare the links or texts found in it.
 * The history test instead runs against a made-up shell whose answers change with each write, and
 * it holds one write back to prove the order. The helper and the two fixtures at the top are
 * shared by several tests.
 */
import { expect, test } from 'vitest';
import { madeUpShell } from '../../../testing/made-up-shell.ts';
import { built, fill, type Markup } from '../../kit/markup.ts';
import type { SearchResult } from '../../records/search-records.ts';
import type { Session } from '../../records/session-records.ts';
import { sceneSearchShortcuts } from '../shared/search-shortcuts.ts';
import { createSearchHistory, recentSearches } from './search-history.ts';
import { searchPage } from './search-page.ts';
import { suggestionList } from './search-suggestions.ts';

/**
 * Gives the address of each match, or its text if it has none, so headings and links can be
 * compared in one list.
 */
const links = (markup: Markup, selector = 'a') =>
  [...built(markup).querySelectorAll(selector)].map((link) => link.getAttribute('href') ?? link.textContent);

const member = { user: { id: 'u', permissions: [] }, workspace: { available: true } } as unknown as Session;
/**
 * An answer without results, so whatever the page draws comes from the address and the session.
 */
const none = { items: [], total: 0, nextOffset: null, scopeLabel: '', genres: [] };

test('each chip clears its own filter, starts at the first page and keeps the way back', () => {
  const { state } = madeUpShell({}, member).shell;
  const page = searchPage(state, '#/search?kind=artist&q=a&sort=new&offset=24&sceneReturn=tab%3Dx', none);
  // The scope is the default and there is no genre, so three chips appear: search, type and order.
  // The fourth address is the reset link in the empty notice. `offset=24` is gone from all four.
  expect(links(page, '.search-chips a, .empty a')).toEqual(
    [
      'kind=artist&sort=new&scope=local&',
      'q=a&kind=all&sort=relevance&scope=local&',
      'q=a&kind=artist&sort=soon&scope=local&',
      '',
    ].map((query) => `#/search?${query}sceneReturn=tab%3Dx`),
  );
  // "my shifts" matches a shortcut, so its heading appears and the "Nothing found" notice does
  // not.
  expect(links(searchPage(state, '#/search?kind=post&q=my+shifts', none), '.empty, h2')).toEqual(['Go directly to']);
});

// Case, hyphens, extra spaces and a question mark do not prevent a match, but a longer word that
// merely resembles a tool's name finds nothing.
test.each([
  ['sound-check', ['#/work/shifts']],
  ['next  Soundchecks?', ['#/work/shifts']],
  ['unavailability', []],
  ['staffing', []],
  ['rehearsal', ['#/band-workspace/a%20b/rehearsals']],
])('the words "%s" lead to a tool', (query, found) => {
  // The id contains a space to show that it is encoded in the address, as `a%20b`.
  const navigation = { rehearsalBands: [{ id: 'a b', name: 'A' }] };
  expect(links(sceneSearchShortcuts(query, { ...member, navigation } as Session))).toEqual(found);
});

test('suggestions are three of each known type, in the order in which the types come', () => {
  // "artist 5" is the fourth band and is cut, "story" has no heading, and "venue " splits into an
  // empty address, so its section is missing too.
  const hits = ['artist 1', 'event 2', 'artist 3', 'artist 4', 'artist 5', 'story 6', 'venue '].map((hit) => {
    const [type, href] = hit.split(' ');
    return { type, href } as SearchResult;
  });
  expect(links(suggestionList(hits), 'h2, a')).toEqual(['Bands', '1', '3', '4', 'Shows', '2']);
});

test('removing a recent search waits for one that is still being remembered', async () => {
  let held = ['old'];
  // Holds the "remember" request open until the removal has been queued behind it.
  const slow = Promise.withResolvers<void>();
  const { shell, main } = madeUpShell(
    {
      '/search-history': () => ({ items: held.map((q) => ({ q })) }),
      async 'POST /search-history'({ action, q }: { action: string; q: string }) {
        if (action === 'remember') await slow.promise;
        held = action === 'remember' ? [q, ...held] : held.filter((other) => other !== q);
        return {};
      },
    },
    member,
  );
  fill(main, recentSearches(''));
  const history = createSearchHistory(shell);
  // The first load draws the remove button of "old", which the test clicks later.
  await history.load(main.querySelector('details') as HTMLElement);
  history.remember('new');
  const removed = history.change(main.querySelector('[data-remove-search]') as HTMLButtonElement);
  // Released from a timer, so both changes are queued first. In the right order the list goes from
  // "old" to "new, old" and then to "new". Had the removal not waited, the list would have been
  // read before "new" was stored.
  setTimeout(slow.resolve);
  await removed;
  expect([...main.querySelectorAll('a')].map(({ text }) => text)).toEqual(['new']);
});
