/*
 * Draws personal pages from small partial profiles and checks what a visitor, an owner or an
 * administrator finds on them. `draw` fills in a basic member and puts the markup into one shared
 * `main` element, which `text` and `keys` then read. Nothing is fetched as an answer here: the
 * profile, the options and the scene's catalogue decide everything. Only the last test waits,
 * because pictures fail to load at a later time.
 */
import { beforeEach, expect, test } from 'vitest';
import { fill } from '../../kit/markup.ts';
import type { State } from '../../kit/room.ts';
import type { Profile } from '../../records/profile-records.ts';
import { createProfileUI, type ProfilePageOptions } from './profile-page.ts';

const page = document.createElement('main');
/**
 * The index becomes the id, so 'b0' is Gravel Psalm and 'b2' is Marrow.
 */
const bands = ['Gravel Psalm', 'Kite Hospital', 'Marrow', 'Dial Tone', 'Velvet Hinge'].map((name, id) => ({
  id: `b${id}`,
  name,
}));
/**
 * `profileMarkup` uses none of the last three helpers, so bare functions are enough. Creating the
 * UI also registers the document's listener for broken pictures, which the last test depends on.
 */
const ui = createProfileUI({
  state: { catalogue: { artists: bands } } as unknown as State,
  api: async () => ({}) as never,
  userId: () => 'me',
  screen: () => ({}) as never,
});
/**
 * The given profile is spread last, so a test can also empty the basic names.
 */
const draw = (profile: Partial<Profile>, options?: ProfilePageOptions, preview = false) =>
  fill(page, ui.profileMarkup({ id: 'ines', username: 'ines.k', display_name: 'Ines', ...profile }, preview, options));
const text = (selector: string) => page.querySelector(selector)?.textContent?.trim();
const keys = () =>
  [...page.querySelectorAll<HTMLElement>('[data-profile-module]')].map((part) => part.dataset.profileModule);
/**
 * Dates rise with the index, so the newest show is the last one: with 7 shows it is 'Show 6' on
 * 2026-01-07. The day is built with a fixed leading zero, which works for up to 9 shows.
 */
const shows = (count: number) =>
  Array.from({ length: count }, (_, at) => ({
    event: { id: `e${at}`, title: `Show ${at}`, date: `2026-01-0${at + 1}` },
    verified: '',
  }));

// The picture listener sits on the document, so the page must be attached for a failed picture to
// reach it.
beforeEach(() => document.body.append(page));

test('somebody without a name has placeholders', () => {
  draw({ display_name: '', username: '' });
  expect(text('h1')).toBe('[display name]');
  expect(text('.profile-handle')).toBe('@[username]');
});

test('sections stand in the member’s order; hidden ones only before an administrator, with a note', () => {
  const profile = {
    bio: 'Hi',
    favorite_genres: ['punk'],
    history: shows(1),
    sections: { order: ['memories', 'about'], hidden: ['rotation'] },
  };
  draw(profile);
  expect(keys()).toEqual(['memories', 'about']);
  draw({ ...profile, adminPresentationView: true });
  // The order names only two sections. 'rotation' is not in it and is expected after them.
  expect(keys()).toEqual(['memories', 'about', 'rotation']);
  expect(text('[data-profile-module=rotation]')).toContain('Hidden on public profile · staff view');
});

test('favourites that the scene does not know leave no gap', () => {
  // 'gone' is in no catalogue. It has to vanish together with its separator, leaving the five
  // known names.
  draw({ favorite_artist_ids: ['b0', 'b1', 'gone', 'b2', 'b3', 'b4'] });
  expect(text('.profile-favorites')).toBe(bands.map(({ name }) => name).join(' • '));
  // Favourites may come as names too. 'b2' is Marrow, which is pinned and therefore missing from
  // the list below it.
  draw({
    favorite_artists: ['Marrow', 'Kite Hospital'],
    featured_artist_id: 'b2',
    featured_artist_note: 'That bridge.',
  });
  expect(text('.profile-pinned-artist strong')).toBe('Marrow');
  expect(text('.profile-favorites')).toBe('Kite Hospital');
});

test('five attended shows stand open, newest first, and the rest is folded', () => {
  // Seven shows leave 7 - 5 = 2 in the fold.
  draw({ history: shows(7) });
  expect(text('.verified-history li a')).toBe('Show 6');
  expect(text('.verified-history summary')).toBe('view 2 more shows');
});

test('links that are not https are never drawn', () => {
  draw({
    links: [
      { label: 'Old', url: 'http://old.example' },
      { label: '', url: 'https://band.example/x' },
    ],
    shop_links: ['nonsense', 'https://shop.example/a'],
    connections: { instagram: 'javascript:alert(1)', youtube: 'https://youtube.com/@x' },
    backgroundPhotoUrl: 'data:,',
    backgroundCredit: 'Mo',
    backgroundCreditUrl: 'http://mo.example',
  });
  // The link without a label is shown by its host, and so is the shop link.
  expect([...page.querySelectorAll('.profile-links a')].map(({ textContent }) => textContent)).toEqual([
    'band.example',
    'shop.example',
  ]);
  expect([...page.querySelectorAll('.profile-connections a')].map(({ ariaLabel }) => ariaLabel)).toEqual(['YouTube']);
  // The credit is only drawn with both a background photo and a name, so both are given above; its
  // http address must not become a link.
  expect(page.querySelector('.profile-art-credit a')).toBeNull();
});

test('owners do not see their plans among their sections, and their stickers lead to their own book', () => {
  const sticker = (id: string) => ({
    id,
    earned: '',
    definition: { id, name: id, artwork: '', color: '', automatic: true, published: true, criteria: { kind: 'event' } },
  });
  // The book is not public, so a visitor finds only the plans and the owner only the stickers. Six
  // stickers are featured, one of them is not in the book, and four are shown.
  const profile = {
    plans: [{ id: 'p', title: 'Soon', date: '2026-02-02' }],
    bookPublic: false,
    book: ['a', 'b', 'c', 'd', 'e'].map(sticker),
    featured: ['a', 'gone', 'b', 'c', 'd', 'e'],
  };
  draw(profile);
  expect(keys()).toEqual(['plans']);
  draw(profile, { owner: true });
  expect(keys()).toEqual(['stickers']);
  expect(page.querySelectorAll('.featured-sticker')).toHaveLength(4);
  expect(page.querySelector('.featured-sticker-shelf')?.getAttribute('href')).toBe('#/book');
});

test('a picture that cannot load leaves words in its place', async () => {
  draw({ display_name: '', photoUrl: '/none.png', bannerUrl: '/none.png' });
  // The placeholder for a missing name is not used for an initial. The fallback 'K.X' gives the K.
  await expect.poll(() => text('.avatar')).toBe('K');
  await expect.poll(() => page.querySelector('.profile-cover')?.ariaLabel).toBe('Banner image unavailable');
});
