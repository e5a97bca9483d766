/*
 * Checks that loosely written addresses are read as a known page and written back in one settled
 * form.
 */
import { expect, test } from 'vitest';
import { bookPath, bookRoute, onBookRoute } from './book-routes.ts';

// `shows` is a section and may be a username as well. `#/book/shows` is the own section, and the
// ending `/cover` is what leads to the member.
test.each([
  ['#/wallet', '', 'rewards', '#/book/rewards'],
  ['#/book/', '', 'cover', '#/book'],
  ['#/book/shows', '', 'shows', '#/book/~/shows'],
  ['#/book/rewards/anything', '', 'rewards', '#/book/rewards'],
  ['#/book/~/check-in', '', 'check-in', '#/book/~/check-in'],
  ['#/book/~/constructor', '', 'contents', '#/book/~/contents'],
  ['#/book/~/spreads/a%20b/more', '', 'spreads', '#/book/~/spreads/a%20b'],
  ['#/book/shows/cover', 'shows', 'cover', '#/book/shows/cover'],
  ['#/book/mara/cover', 'mara', 'cover', '#/book/mara'],
  ['#/book/mara/rewards', 'mara', 'contents', '#/book/mara/contents'],
  ['#/book/mara/check-in', 'mara', 'contents', '#/book/mara/contents'],
])('%s is a page of the book of “%s”: %s', (hash, username, section, address) => {
  const route = bookRoute(hash);
  expect(route).toMatchObject({ owner: !username, username, section });
  // Built from the parsed route, so this also proves that reading and writing agree.
  expect(bookPath(route, route.section, route.spread)).toBe(address);
});

test('addresses that only begin like a book are none', () => {
  expect(['#/booking', '#/book?x=1', '#/wallet/'].filter(onBookRoute)).toEqual([]);
});
