/*
 * Checks how an address is read as a kind of search and how the scope links are built from it. The
 * header is turned into real elements, so the assertions read finished link addresses.
 */
import { expect, test } from 'vitest';
import { built } from '../../kit/markup.ts';
import { sceneSearchHeader, sceneSearchMode } from './scene-search.ts';

test.each([
  ['#/search', 'directory'],
  ['#/search?kind=all', 'photo'],
  ['#/search/content', 'photo'],
  ['#/search/content?kind=artist', 'artist'],
])('%s looks for %s', (hash, mode) => {
  expect(sceneSearchMode(hash)).toBe(mode);
});

test('the words and the directory’s filters travel between the scopes', () => {
  const scopes = (hash: string) => [...built(sceneSearchHeader(hash)).querySelectorAll('a')];
  const addresses = (hash: string) => scopes(hash).map((link) => link.getAttribute('href'));
  const [, photos, posts] = addresses('#/search?tab=bands&q=tide');
  expect(photos).toBe('#/search?kind=photo&q=tide&sceneReturn=tab%3Dbands%26q%3Dtide');
  // Going back unpacks sceneReturn, so tab=bands returns along with q=tide.
  expect(addresses(photos as string)).toEqual(['#/search?tab=bands&q=tide', photos, posts]);
  // With no q in the address, the old one inside sceneReturn is dropped, and the emptied
  // sceneReturn is left out.
  expect(addresses('#/search?kind=post&sceneReturn=q%3Dold')).toEqual([
    '#/search',
    '#/search?kind=photo',
    '#/search?kind=post',
  ]);
  const current = (hash: string) => scopes(hash).find((link) => link.ariaCurrent)?.textContent;
  // An artist search has no link of its own, so none is marked as current.
  expect([current('#/search'), current('#/search?kind=post'), current('#/search?kind=artist')]).toEqual([
    'People & places',
    'Posts',
    undefined,
  ]);
});
