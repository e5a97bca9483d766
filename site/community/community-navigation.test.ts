/*
 * Runs the real navigation memory against the browser's own history, with a main element and a tab
 * bar that stay outside the document. The helpers keep the order that the navigation needs:
 * `record` on the page being left, then the change of address, then `route` with both addresses.
 * `start` replaces the shared `navigation`, so each test begins with empty maps, while the
 * browser's history carries on from test to test.
 */
import { beforeEach, expect, test } from 'vitest';
import { built, fill, html } from '../kit/markup.ts';
import type { CardOrigin } from '../kit/page/card-origin.ts';
import { withReturn } from '../kit/return-links.ts';
import { type CommunityNavigation, createCommunityNavigation } from './community-navigation.ts';

const main = document.createElement('main');
const tabs = document.createElement('nav');
let navigation: CommunityNavigation;

/**
 * Goes to an address like a link does. Tests never go back in the browser's history, as that could leave the test's own
 * page.
 */
const open = (hash: string): boolean => {
  const previous = location.hash;
  navigation.record(previous);
  // A pushed entry with a null state holds no remembered page, so `route` has to work out the
  // parent itself.
  history.pushState(null, '', hash);
  return navigation.route(hash, previous);
};
/** Follows a tab or a link back, which sets the address itself. */
const follow = (move: () => void): boolean => {
  const previous = location.hash;
  navigation.record(previous);
  move();
  return navigation.route(location.hash, previous);
};
const start = (hash: string) => {
  history.pushState(null, '', hash);
  navigation = createCommunityNavigation(main, tabs);
  navigation.setActor('ines');
  navigation.route(hash, '');
};
const wayBack = () => {
  const link = built(navigation.breadcrumb()).querySelector('a');
  return link && [link.textContent, link.getAttribute('href'), link.hasAttribute('data-community-back')];
};

beforeEach(() => {
  // `record` keeps an address for a tab just when that tab is marked current. With `search`
  // marked, `#/search?q=tide` is kept and `#/shows?q=tide` is not.
  fill(tabs, html`<a href="#/search" data-community-tab="search" aria-current="page">Scene</a>`);
});

// The last row asks for a page whose name plain objects inherit, so a careless lookup would find
// something there. No link may appear.
test.each([
  ['#/shows?when=weekend', '#/event/tide', ['Shows', '#/shows?when=weekend', true]],
  ['#/search?q=tide', '#/band/marrow', ['results', '#/search?q=tide', true]],
  ['#/band/marrow', '#/band/kite', ['band', '#/band/marrow', true]],
  ['#/work/today', '#/band/kite', ['previous page', '#/work/today', true]],
  ['#/work', '#/archive/tide?return=%23%2Fwork', ['Calendar', '#/work', true]],
  ['#/shows', '#/saved', null],
  ['#/shows', '#/constructor', null],
])('from %s to %s', (list, page, expected) => {
  start(list);
  open(page);
  expect(wayBack()).toEqual(expected);
});

test('the way back from a show never leads into its editor', () => {
  start('#/shows?q=tide');
  open(withReturn('#/event/tide', '#/shows?q=tide'));
  open('#/event-edit/tide');
  open('#/event/tide');
  expect(wayBack()).toEqual(['Shows', '#/shows?q=tide', true]);
  open('#/event-edit/tide');
  open('#/band/marrow');
  // `route` takes no parent from an address with `-edit/`, so the band page falls back to its
  // section.
  expect(wayBack()).toEqual(['Scene', '#/search', false]);
  start('#/event-edit/kite');
  open('#/event/kite');
  expect(wayBack()).toEqual(['All shows', '#/shows', false]);
});

test('a page whose address was typed leads to its section', () => {
  start('#/event/tide');
  expect(wayBack()).toEqual(['All shows', '#/shows', false]);
  start('#/profile/ines');
  expect(wayBack()).toEqual(['Scene', '#/search', false]);
});

test('a tab opens where it was left; pressed there, it leads to its home', () => {
  start('#/search?q=tide');
  open('#/profile/ines');
  expect(navigation.currentTab()).toBe('search');
  expect(follow(() => navigation.tab('search'))).toBe(true);
  expect(location.hash).toBe('#/search?q=tide');
  follow(() => navigation.tab('search'));
  expect(location.hash).toBe('#/search');
});

test('the way back finds the card that the page was opened from', () => {
  const origin: CardOrigin = { top: 0, resolve: () => undefined };
  const list = '#/shows?when=weekend';
  start(list);
  navigation.capture(list, '#/event/tide', origin);
  open('#/event/tide');
  expect(follow(() => navigation.back(list))).toBe(true);
  expect(navigation.returnOrigin('#/event/tide', list)).toBe(origin);
  // Through another page of the same show, whose address contains that of the list.
  const sheet = withReturn('#/work/show/tide', list);
  // The sheet's address names the list as its way back, so `route` also files the card under the
  // list alone. The tasks page, which was never opened from the card, finds it there.
  navigation.capture(list, sheet, origin);
  open(sheet);
  open(withReturn('#/work/show/tide/tasks', list));
  expect(navigation.returnOrigin(location.hash, list)).toBe(origin);
  // The browser's Forward opens the page without a press on its card: the reader may have scrolled on.
  open(list);
  open('#/event/tide');
  // Without `capture`, `route` overwrites the card kept for this pair of pages with `undefined`.
  expect(navigation.returnOrigin('#/event/tide', list)).toBeUndefined();
});

test('a filter gives its page another address, and ways back lead there', () => {
  start('#/shows');
  navigation.readdress('#/shows?when=weekend');
  open('#/event/tide');
  expect(navigation.hasParent('#/shows?when=weekend')).toBe(true);
});

test('what the history entry remembers outlives a reload, but not another member', () => {
  start('#/shows?when=weekend');
  open('#/event/tide');
  const reload = (actor: string) => {
    navigation = createCommunityNavigation(main, tabs);
    navigation.setActor(actor);
    navigation.route(location.hash, '');
  };
  // The new object has empty maps and takes its entry from `history.state`. A change of member
  // clears that state too.
  reload('ines');
  expect(wayBack()?.[0]).toBe('Shows');
  navigation.setActor('mara');
  navigation.route(location.hash, '');
  expect(wayBack()?.[0]).toBe('All shows');
  expect(navigation.position('#/shows?when=weekend')).toBeUndefined();
});
