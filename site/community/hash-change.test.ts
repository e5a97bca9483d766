/*
 * Moves through the real history of the browser and checks where the reader ends up: which address
 * and page, which scroll position, which focus. Navigation and hash change are the real ones,
 * while a small router draws a heading with the address and a list of cards. The tests steer it
 * through shared variables for its speed, the card height, the room steps and the member, which
 * are read at the time of each call. Every test starts on `#/shows`, and waits for a move to
 * settle before it looks at the result.
 */
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { fill, html } from '../kit/markup.ts';
import { cardOrigin } from '../kit/page/card-origin.ts';
import type { Arrival, Step } from '../kit/room.ts';
import { createCommunityNavigation } from './community-navigation.ts';
import { createHashChange } from './hash-change.ts';
import { watchMoves } from './refused-move.ts';

const main = document.createElement('main');
const tabs = document.createElement('nav');
const navigation = createCommunityNavigation(main, tabs);
/**
 * Thirty cards of 200px make a page of at least 6000px. Card 12 has 2400px of cards above it, so
 * centring it scrolls well past the 1000px that the first test asks for.
 */
const shows = Array.from({ length: 30 }, (_, index) => `show-${index}`);
let committed = '';
let steps: Step[] = [];
let member = 'ines';

/** A router whose speed the test decides, with one address that redirects. */
let slow = 0;
let height = 200;
/**
 * The timer runs even when `slow` is 0, so a page is never drawn within the same task as the move.
 */
const render = vi.fn(async () => {
  const hash = location.hash;
  await new Promise((resolve) => setTimeout(resolve, slow));
  // A slower, older call draws nothing once the address has moved on, and leaves `committed` as it
  // was.
  if (hash !== location.hash) return;
  if (hash === '#/old') history.replaceState(null, '', '#/new');
  fill(
    main,
    html`<h1>${hash}</h1>${shows.map((show) => html`<article class="event-card" style="${`height:${height}px`}"><a href="#/event/${show}">${show}</a></article>`)}`,
  );
  // Read again, as the redirect may have changed it. After `#/old`, the heading still says
  // `#/old`, but the committed address is `#/new`.
  committed = location.hash;
});
const moves = createHashChange({
  main,
  navigation,
  registry: { steps: (at) => steps.filter((step) => step.at === at) as never },
  router: { arrive: render, committedRoute: () => committed, followMoves: () => {} },
  member: () => member,
});

const title = (hash: string) =>
  vi.waitFor(() => expect([location.hash, main.querySelector('h1')?.textContent]).toEqual([hash, hash]));
/**
 * The heading is there before the reader has been placed. These 60ms leave time for scrolling and
 * focus, and are longer than the slowest drawing used here, which takes 30ms.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve, 60));
const go = async (hash: string) => {
  location.hash = hash;
  await title(hash);
  await settled();
};

beforeAll(() => {
  document.body.append(main);
  watchMoves();
  moves.listen();
});
beforeEach(async () => {
  steps = [];
  slow = 0;
  height = 200;
  // `pushState` fires no `hashchange`, so the page is drawn by hand. Without an address that was
  // left, it counts as a first page. The calls to `render` are then cleared, so that a test counts
  // its own.
  history.pushState(null, '', '#/shows');
  await moves.arrive();
  render.mockClear();
});
afterEach(() => sessionStorage.clear());

test('Back brings the reader to the card they left; a new page begins at its top', async () => {
  const link = main.querySelectorAll('a')[12] as HTMLElement;
  link.scrollIntoView({ block: 'center' });
  const top = scrollY;
  expect(top).toBeGreaterThan(1000);
  // The address is set directly, without a click on the card, so the card has to be captured here.
  navigation.capture('#/shows', '#/event/show-12', cardOrigin(link, main));
  await go('#/event/show-12');
  expect(scrollY).toBe(0);
  history.back();
  await title('#/shows');
  await vi.waitFor(() => expect(document.activeElement?.textContent).toBe('show-12'));
  expect(scrollY).toBe(top);
  // With another filter, the reader stays where they are on the page.
  await go('#/shows?when=weekend');
  // No tab has the focus, so the distance to hold is `NaN`, and both addresses belong to the same
  // page view. Nothing scrolls then.
  expect(scrollY).toBe(top);
});

test('the card stands where it stood, whatever height those above it have now', async () => {
  const link = main.querySelectorAll('a')[12] as HTMLElement;
  link.scrollIntoView({ block: 'center' });
  const { top } = link.getBoundingClientRect();
  navigation.capture('#/shows', '#/event/show-12', cardOrigin(link, main));
  await go('#/event/show-12');
  // Each card grows by 120px, so the twelve above push card 12 down by 1440px compared with when
  // it was left.
  height = 320;
  history.back();
  await title('#/shows');
  await vi.waitFor(() => expect(document.activeElement?.textContent).toBe('show-12'));
  expect(document.activeElement?.getBoundingClientRect().top).toBeCloseTo(top, 0);
});

test('a screen or a room can keep the page, and the history stays whole', async () => {
  await go('#/journal');
  render.mockClear();
  const keep = vi.fn((event: Event) => event.preventDefault());
  document.addEventListener('kx-before-hash-route', keep);
  history.back();
  await vi.waitFor(() => expect(keep).toHaveBeenCalled());
  await title('#/journal');
  await settled();
  // The second half is to be refused by the room's step alone.
  document.removeEventListener('kx-before-hash-route', keep);
  const departing = vi.fn(() => false);
  steps = [{ at: 'departing', place: 1, name: 'journal', run: departing }];
  location.hash = '#/me';
  await vi.waitFor(() => expect(departing).toHaveBeenCalled());
  await title('#/journal');
  await settled();
  // Putting the old address back must not ask the rooms a second time.
  expect(departing).toHaveBeenCalledExactlyOnceWith({ from: '#/journal', to: '#/me' });
  expect(render).not.toHaveBeenCalled();
  steps = [];
  // One step back has to reach `#/shows`, which shows that neither refused move shifted the
  // reader's place in the history.
  history.back();
  await title('#/shows');
});

test('of two quick moves only the second places the reader', async () => {
  const placing = vi.fn((_: Arrival) => true);
  steps = [{ at: 'placing', place: 1, name: 'book', run: placing }];
  slow = 30;
  location.hash = '#/feed';
  await new Promise((resolve) => setTimeout(resolve, 10));
  // Comes after 10ms, while the first page still needs about 20ms. By the time that one is done,
  // it is no longer the newest move and stops before the `placing` steps.
  location.hash = '#/me';
  await title('#/me');
  await settled();
  expect(placing.mock.calls.map(([{ to }]) => to)).toEqual(['#/me']);
});

test('a page that sends the reader on is remembered under its new address', async () => {
  scrollTo(0, 900);
  location.hash = '#/old';
  // `title` would never succeed here, as the heading keeps the address before the redirect.
  await vi.waitFor(() => expect(location.hash).toBe('#/new'));
  await settled();
  expect(scrollY).toBe(0);
  await go('#/event/show-1');
  expect(navigation.hasParent('#/new')).toBe(true);
});

test('Back leads to a show’s shareable address as well', async () => {
  const here = location.pathname + location.search;
  history.pushState(null, '', `/community/show/tide${location.search}#/event/tide`);
  await go('#/feed');
  // The entry of the show keeps its own path, while this one gets the usual path back. The step
  // back therefore changes both path and hash. The state is passed on, as `replaceState` would
  // otherwise overwrite it.
  history.replaceState(history.state, '', `${here}#/feed`);
  history.back();
  await title('#/event/tide');
});

test('Crew HQ leads back to the member page it was entered from, and leads nobody else there', async () => {
  await go('#/feed');
  await go('#/work');
  await go('#/admin');
  // The move from `#/work` to `#/admin` stays within Crew HQ and must not replace the remembered
  // `#/feed`.
  expect(moves.communityReturn()).toBe('#/feed');
  member = 'mara';
  expect(moves.communityReturn()).toBe('#/me');
});
