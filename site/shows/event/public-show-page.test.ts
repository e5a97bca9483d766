/*
 * Draws the visitors' pages into one shared `main` element and checks the text, links and buttons
 * that a reader would meet. Most tests call the page functions directly with small records; the
 * last one goes through `createGuestPages` to see what a failed request leaves on the page. Time
 * and address matter to the results, so tests pass a fixed time, set the observed server time or
 * replace the browser's address before they draw. Each fill replaces the previous page, which lets
 * one test draw several variants in turn.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { madeUpShell } from '../../../testing/made-up-shell.ts';
import { fill } from '../../kit/markup.ts';
import { observeServerTime } from '../../kit/time/scene-clock.ts';
import type { Session } from '../../records/session-records.ts';
import type { GuestShowView, ScenePack } from '../../records/show-answers.ts';
import type { PublicShow } from '../../records/show-records.ts';
import { rememberLandingShow } from '../shared/landing-return.ts';
import { createGuestPages } from './guest-pages.ts';
import { guestScenePage, publicShowPage, scenePackPage } from './public-show-page.ts';

const main = document.createElement('main');
/**
 * Gives undefined for a missing element, so a wrong selector fails a comparison with text instead
 * of throwing.
 */
const text = (selector: string) => main.querySelector(selector)?.textContent?.trim();
const href = (selector: string) => main.querySelector(selector)?.getAttribute('href');
const show: PublicShow = { id: 's1', title: 'Rust Carnival', date: '2027-01-02' };
/**
 * Three days before the made-up show, so it is still to come whenever the tests are run.
 */
const time = Date.parse('2026-12-30T20:00:00Z');
/**
 * `event` is laid over the basic show, while `view` is spread last and can replace any of the
 * empty defaults, such as `arrivalContact`.
 */
const draw = (event: Partial<PublicShow>, view: Partial<GuestShowView> = {}, canSignIn = true) =>
  fill(
    main,
    publicShowPage(
      { event: { ...show, ...event }, lineup: [], arrival: [], venueId: '', arrivalContact: '', ...view },
      { canSignIn, time },
    ),
  );
const facts = () => [...main.querySelectorAll('.ev-visit dt')].map(({ textContent }) => textContent);

// Appending an element that is already in the body only moves it, so repeated setup does not leave
// copies.
beforeEach(() => document.body.append(main));
afterEach(() => sessionStorage.clear());

// The venue is passed in on purpose: the teaser branch returns before the venue, the admission and
// the actions are drawn.
test('a teaser tells nothing but its name and day', () => {
  draw({ teaser: true, venue: 'The Tin' });
  expect(main.querySelector('a, button, section, dl')).toBeNull();
  expect(text('[data-show-status]')).toBe('Sneak Peek');
});

// The first draw has no `Venue` or `Local time` row because `facts` drops rows without a value.
// `Doors` stays, as it falls back to `Unconfirmed`. With only `time` given, the label changes from
// `Music starts` to `Listed time`.
test('each show lists the times that are known of it', () => {
  draw({ showTime: '20:00' });
  expect(facts()).toEqual(['Date', 'Doors', 'Music starts', 'Ages', 'Listed price']);
  draw({ time: '8 PM' });
  expect(facts()).toContain('Listed time');
  draw({ occurrence: { state: 'postponed' }, showTime: '20:00' });
  expect(facts().slice(0, 2)).toEqual(['Original date', 'New date']);
});

test('a private venue is not printed, and outside addresses are drawn only when they are safe', () => {
  draw(
    { venue: 'Bramble House', addressPrivate: true, flyerCredit: { name: 'Ruth', url: 'http://ruth.example/' } },
    { arrivalContact: 'javascript:alert(1)' },
  );
  expect(main.textContent).not.toContain('Bramble House');
  expect(text('.ev-when')).toContain('Private location');
  expect(main.textContent).not.toContain('Ticket and arrival questions');
});

// The accepted media name has exactly 40 hexadecimal digits, so 39 fail. The second case shows
// that capitals pass, in the name and in the ending.
test.each([
  [`/event-media/${'a'.repeat(40)}.webp`, true],
  ['/assets/flyer-Rust-1.JPG', true],
  [`/event-media/${'a'.repeat(39)}.webp`, false],
  ['https://elsewhere.example/flyer.png', false],
])('a flyer at %s is shown: %s', (src, shown) => {
  draw({ flyer: { src, alt: '', width: 2, height: 3 } });
  expect(Boolean(main.querySelector('img'))).toBe(shown);
});

// The first draw checks the default before anything is remembered; the second expects the
// remembered hash with a slash in front, which leads to the home page.
test('the way back leads to the list that the show was opened from', () => {
  draw({});
  expect(href('.guest-back')).toBe('/#shows');
  rememberLandingShow('s1', '#shows?when=weekend', 300);
  draw({});
  expect(href('.guest-back')).toBe('/#shows?when=weekend');
});

test('somebody who waits to be let in is not asked to sign in', () => {
  draw({}, {}, false);
  expect(main.querySelector('[data-action="signin"]')).toBeNull();
  expect(href('a[href="#/me"]')).toBe('#/me');
});

// Only the bare address of a show earns the words `Back to show`. The second case is a show
// address with a query of its own, and falls back to the public list.
test.each([
  ['#/event/s1', '← Back to show', '#/event/s1'],
  ['#/event/s1?return=x', '← All public shows', '/#shows'],
  ['#/shows', '← All public shows', '/#shows'],
])('a band opened from %s leads back: %s', (from, words, to) => {
  // The one music link has an address that `publicLink` refuses, so its label must be missing as
  // well.
  const band = { name: 'Marrow', kind: 'artist' as const, shows: [], music: [{ url: 'javascript:1', label: 'Songs' }] };
  fill(main, guestScenePage(band, `#/band/marrow?return=${encodeURIComponent(from)}`));
  expect([text('.guest-back'), href('.guest-back')]).toEqual([words, to]);
  expect(main.textContent).not.toContain('Songs');
});

test('a venue lists its shows, and leads to them on the home page', () => {
  // `guestScenePage` takes no time, so the clock is set here, before the day of the listed show.
  // The expected line has no status text after the venue.
  observeServerTime('2026-12-30T20:00:00Z');
  fill(main, guestScenePage({ name: 'Tin & Sons', kind: 'venue', shows: [{ ...show, venue: 'Tin' }], music: [] }, ''));
  expect(text('li')).toBe('Jan 2, 2027 Rust Carnival Tin');
  expect(href('li a')).toBe('/community/show/s1');
  expect(href('.ev-section > a')).toBe('/#shows?q=Tin%20%26%20Sons');
});

// The venue is listed first in the pack, yet `Bands` comes first on the page: the order is that of
// `entryGroups`. There is no promoter, so that heading is left out.
test('members follow the pages of a scene pack, visitors are asked to sign in', () => {
  const pack: ScenePack = {
    title: 'Loud',
    current: false,
    body: '',
    entries: [
      { kind: 'venue', id: 'tin', name: 'The Tin' },
      { kind: 'artist', id: 'marrow', name: 'Marrow' },
    ],
    events: [],
  };
  // Returns a whole show page because its `.ev-page` class is easy to count: none for a visitor,
  // then one for each of the two entries for a member.
  const follow = () => publicShowPage({ event: show, lineup: [], arrival: [], venueId: '', arrivalContact: '' });
  fill(main, scenePackPage(pack, { follow, actor: false }));
  expect([...main.querySelectorAll('h3')].map(({ textContent }) => textContent)).toEqual(['Bands', 'Venues']);
  expect(text('[data-action="signin"]')).toBe('Sign in to follow individual pages');
  expect(main.querySelector('.ev-page')).toBeNull();
  fill(main, scenePackPage(pack, { follow, actor: true }));
  expect(main.querySelectorAll('.pack-entries .ev-page')).toHaveLength(2);
  expect(text('strong')).toBe('Archived selection');
});

test('a list of scene packs that did not come is asked for again, not linked to itself', async () => {
  const { shell } = madeUpShell({}, { user: { id: 'juno' } } as Session);
  const retry = async (id?: string) => {
    fill(main, await createGuestPages(shell).packs(id));
    return main.querySelector('a')?.dataset.action;
  };
  // The address has to be set before `packs` runs, since `wayOn` compares its link with
  // `location.hash` while drawing. At `#/scene-packs` they are equal and the link becomes a retry;
  // at `#/scene-packs/loud` they differ and it stays an ordinary link.
  history.replaceState(null, '', '#/scene-packs');
  expect(await retry()).toBe('page-retry');
  history.replaceState(null, '', '#/scene-packs/loud');
  expect(await retry('loud')).toBeUndefined();
});
