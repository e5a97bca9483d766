/*
 * Drives the shows page in a real browser through a small shell and checks the address, the drawn
 * cards and the focus. `open` sets the address and renders. Clicks and submits bubble to one
 * `main` element, which hands them to the `screen` methods; these write a new hash through the
 * shell and redraw. One screen, one catalogue and one set of spies serve all tests, so calls
 * counted on a spy carry over from test to test unless it is cleared. The clock is set before each
 * test, since what counts as today or past hangs on it.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import '../../kit/forms/enter-key.ts';
import { fill } from '../../kit/markup.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import { observeServerTime } from '../../kit/time/scene-clock.ts';
import type { ShowDiscoveryCatalog } from '../../records/show-answers.ts';
import type { DiscoveryShow } from '../../records/show-records.ts';
import { admissionPrice } from '../shared/show-price.ts';
import { createShowsUI } from './community-shows.ts';
import { nearestMatchingMonth } from './discovery-calendar.ts';

/**
 * Builds a show in Morvane with nothing else known. The id doubles as the title, so expected
 * titles are ids. The price info is worked out from the same extra fields, which are spread last
 * and so override any default.
 */
const show = (id: string, date: string, more: Partial<DiscoveryShow> = {}): DiscoveryShow => ({
  id,
  title: id,
  date,
  sceneId: 'morvane',
  lineup: [],
  organizers: [],
  genres: [],
  accessFacts: {},
  boroughs: [],
  aliases: [],
  venueAliases: [],
  priceInfo: admissionPrice(more),
  ...more,
});
/**
 * One amount gives a fixed price, two give a range: `dollars(8, 130)` runs from 8 to 130 and
 * `dollars(12)` has no `max` key at all.
 */
const dollars = (amount: number, max?: number) => ({
  admission: { type: max ? ('range' as const) : ('fixed' as const), amount, currency: 'USD', ...(max && { max }) },
});
const anvil = { venue: 'The Anvil Room', venueId: 'anvil', boroughs: ['Gasworks Hill'] };

/**
 * Expected counts below are sums over these events, so a new event changes several tests. With
 * today at June 5, Gone lies in the past, and Harbor is the one event of Port Ellery. June 6 holds
 * four Morvane shows, of which one is cancelled and one has moved.
 */
const catalog: ShowDiscoveryCatalog = {
  scenes: [
    { id: 'morvane', name: 'Morvane', timeZone: 'America/Los_Angeles' },
    { id: 'ellery', name: 'Port Ellery', timeZone: 'America/New_York' },
  ],
  venues: [{ id: 'anvil', name: 'The Anvil Room', aliases: ['the Smithy'], sceneId: 'morvane' }],
  promoters: [],
  genres: ['Punk'],
  boroughs: {
    sceneId: 'morvane',
    names: ['Kiln Point', 'Gasworks Hill'],
    counts: { 'Gasworks Hill': 3 },
    source: 'javascript:alert(1)',
  },
  events: [
    show('Off', '2026-06-06', { status: 'cancelled', ...anvil }),
    show('Moth Parade', '2026-06-06', { ...anvil, ...dollars(12), genres: ['punk'], age: '18+', showTime: '20:00' }),
    show('Early Moths', '2026-06-06', { ...dollars(8, 130), genres: ['Folk'], age: 'All ages', doorsTime: '18:00' }),
    show('Third', '2026-06-06', { previousDate: '2026-06-01', genres: ['Punk', 'punk'] }),
    show('Later', '2026-06-09', { occurrence: { state: 'postponed' }, previousDate: '2026-06-09', showTime: '21:00' }),
    show('Harbor', '2026-06-07', { sceneId: 'ellery', venue: 'Slipway', timeZone: 'America/New_York' }),
    show('August', '2026-08-01'),
    show('Gone', '2026-04-02', anvil),
  ],
};

const main = document.createElement('main');
// The page must be in the document: redrawing looks up `.discovery` from `document`, and focus
// works only on connected elements.
document.body.append(main);
/**
 * The session stays the same object throughout, so a change redraws the page from the catalogue
 * already held instead of calling `render`. Neither `pushState` nor `replaceState` fires
 * `hashchange`, so what is drawn comes from the screen's own code.
 */
const shell = {
  state: { session: {}, saved: new Set(['Third']), following: new Set() },
  discoveryRequest: vi.fn(async () => catalog),
  readdress: vi.fn((hash: string, push = false) =>
    push ? history.pushState(null, '', hash) : history.replaceState(null, '', hash),
  ),
  // Asks for the catalogue on each render, which lets a test supply other events for its next
  // `open` with `mockResolvedValueOnce`. It names `shell` and `screen` instead of `this`, because
  // the screen takes the function out of the object.
  async render() {
    fill(main, await screen.page({ fresh: (work: unknown) => work } as Visit, shell.discoveryRequest()));
    // Mounting comes after filling, since it looks up the search field and the section in the
    // drawn page.
    screen.mount(main);
    return true;
  },
};
const screen = createShowsUI(shell as unknown as ScreenHelpers);
// Listening on `main` keeps the buttons working after a redraw replaces them. A button with
// `data-sd-open` opens a filter popup; the others run an action.
main.addEventListener('click', ({ target }) => {
  const button = (target as Element).closest<HTMLElement>('[data-action^="sd-"], [data-sd-open]');
  if (button) void screen[button.dataset.sdOpen ? 'filter' : 'action'](button);
});
main.addEventListener('submit', (event) => {
  event.preventDefault();
  const form = event.target as HTMLFormElement;
  // A refused form rejects before its dialog is closed. The message is added to the form, where
  // the test of a refused date range reads it.
  screen.submit(form, new FormData(form)).catch((failure) => form.append(failure.message));
});

/**
 * The cast hides a missing element: the result is then null, which `openFilter` relies on while it
 * waits.
 */
const find = <Kind extends HTMLElement>(selector: string) => main.querySelector<Kind>(selector) as Kind;
/**
 * Runs of white space become one space, so expectations do not depend on how the markup is broken
 * into lines.
 */
const texts = (selector: string) =>
  [...main.querySelectorAll(selector)].map(({ textContent }) => textContent?.replace(/\s+/g, ' ').trim());
const titles = () => texts('[data-show-id] h3');
/**
 * Replaces the address instead of adding to the history, so that a test can count the steps which
 * a button adds.
 */
const open = async (query = '') => {
  history.replaceState(null, '', `#/shows${query}`);
  await shell.render();
};
/**
 * Fit only for buttons that change the address, because it waits until the hash differs from the
 * one before the click. The cards of the later drawing may still be missing when it returns.
 */
const press = async (selector: string) => {
  const { hash } = location;
  await userEvent.click(find(selector));
  return vi.waitFor(() => expect(location.hash).not.toBe(hash));
};

// This is 13:00 on Friday, June 5 in Morvane's time zone, so the weekend begins with the shows of
// June 6.
beforeEach(() => observeServerTime('Fri, 05 Jun 2026 20:00:00 GMT'));

test('a show tells what is known and says what is not; those that will not happen stand last', async () => {
  await open();
  expect(titles()).toEqual(['Early Moths', 'Moth Parade', 'Third', 'August', 'Off', 'Later']);
  expect(texts('[role=status]')).toEqual(['4 active shows, 1 cancelled, 1 postponed']);
  const card = (id: string) => texts(`[data-show-id="${id}"]`)[0];
  expect(card('Moth Parade')).toContain('The Anvil Room · Gasworks Hill');
  expect(card('Moth Parade')).toContain('18+ · $12.00 · fees unconfirmed');
  // Third has an earlier date that differs from its present one, so it tells where it moved from.
  expect(card('Third')).toMatch(
    /Lineup unconfirmed Venue unconfirmed ?Times unconfirmed Morvane time.*Moved from Jun 1, 2026/,
  );
  // Later is postponed and its previous date equals its date: that is an original date without a
  // new one, not a move.
  expect(card('Later')).toContain('Original date: Jun 9, 2026 · New date unconfirmed Age');
  expect(card('Later')).not.toContain('Moved');
});

test('a search answers while it is typed, and the address takes it over when the typing rests', async () => {
  await open('?when=weekend');
  // Drops the calls made so far, so that the count below covers the typing alone.
  shell.readdress.mockClear();
  const field = find<HTMLInputElement>('[name=q]');
  // Without a pause between two letters, however slow the machine is.
  for (const typed of ['mot', 'moth']) {
    // Setting a value from a script fires no event, so the input event is sent by hand.
    field.value = typed;
    field.dispatchEvent(new InputEvent('input', { bubbles: true }));
  }
  // Read without waiting: the first cards are drawn while the event is handled, before the address
  // changes.
  expect(titles()).toEqual(['Early Moths', 'Moth Parade']);
  expect(texts('[role=status]')).toEqual(['2 matching shows']);
  // The links of the cards already carry the new search, though the address still lacks it.
  expect(find('[data-show-id] a').getAttribute('href')).toContain(encodeURIComponent('q=moth'));
  expect(find('[name=q]')).toBe(field);
  await vi.waitFor(() => expect(location.hash).toBe('#/shows?q=moth&when=weekend'));
  // The second input restarted the timer of the first, so two inputs lead to one new address.
  expect(shell.readdress).toHaveBeenCalledTimes(1);

  // A button does not wait for that, and leaves the writer in the field.
  await userEvent.type(field, 's par');
  await press('[data-view=flyers]');
  // An action first writes a pending search to the address and then reads its filters from there,
  // so both the text and the view arrive.
  expect(location.hash).toBe('#/shows?q=moths+par&when=weekend&view=flyers');
  expect(texts('.empty h3')).toEqual(['No shows match.']);
  await press('[data-action=sd-clear-search]');
  expect(find<HTMLInputElement>('[name=q]').value).toBe('');
  // One call comes from the `open` of the test above and one from this test, so the typing and the
  // presses loaded nothing again.
  expect(shell.discoveryRequest).toHaveBeenCalledTimes(2);
});

// Each row gives the starting address, the button and the resulting address, which must differ
// from the first. Values at their default are left out: leaving the archive turns the timeline
// into the list, so just `when=tonight` remains. Turning the month drops the chosen day but keeps
// the page.
test.each([
  ['?page=3&when=weekend', '[data-when=weekend]', ''],
  ['?archive=1&view=timeline', '[data-when=tonight]', '?when=tonight'],
  ['?when=tonight&month=2026-07&genre=Punk', '[data-action=sd-archive]', '?archive=1&genre=Punk'],
  ['?q=a&scene=all&priceMin=5&when=tonight&saved=1', '[data-action=sd-clear]', '?when=tonight'],
  [
    '?priceMin=5&priceMax=9&genre=Folk&genre=Punk',
    '[data-key=genres][data-value=Folk]',
    '?priceMin=5&priceMax=9&genre=Punk',
  ],
  ['?priceMin=5&priceMax=9&saved=0', '[data-key=budget]', '?saved=0'],
  ['?page=2&view=calendar&day=2026-06-09', '[aria-label="Next month"]', '?page=2&view=calendar&month=2026-07'],
  ['?view=calendar&month=2026-09', '[data-action=sd-today]', '?view=calendar&month=2026-06&day=2026-06-05'],
])('from %j, %s leads to %j', async (from, button, to) => {
  await open(from);
  await press(button);
  expect(location.hash).toBe(`#/shows${to}`);
});

test('the calendar opens on a day with a show that takes place', async () => {
  await open('?view=calendar');
  expect(texts('.discovery-chosen h2')).toEqual(['Jun 6, 2026']);
  const day = find('[data-day="2026-06-06"]');
  expect(day.ariaLabel).toBe('Jun 6, 2026, 3 active shows, 1 cancelled, 1 rescheduled, Saturday');
  // The first text runs together day 6, 3 active shows, ×1 for the cancelled one and ↪ for the
  // moved one. Two of the four shows are named, hence two more.
  expect(texts('.month-day:has([data-day="2026-06-06"]) > *')).toEqual([
    '63×1↪',
    'Early Moths',
    'Moth Parade',
    '+2 more',
  ]);
  // The spy records the elements on which `animate` is called, in order.
  const pulsed = vi.spyOn(Element.prototype, 'animate');
  await press('[data-day="2026-06-09"]');
  expect(document.activeElement).toBe(find('[data-day="2026-06-09"]'));
  expect(titles()).toEqual(['Later']);
  // The chosen day pulses, and its heading with it.
  await expect.poll(() => pulsed.mock.contexts).toEqual([document.activeElement, find('.discovery-chosen h2')]);
  pulsed.mockRestore();
});

test('an empty month leads to the nearest one with a match, and Back undoes that', async () => {
  await open('?view=calendar&month=2026-07');
  const steps = history.length;
  await press('[data-action=sd-match-month]');
  expect(location.hash).toBe('#/shows?view=calendar&month=2026-08');
  await vi.waitFor(() => expect(document.activeElement).toBe(find('[data-sd-month-heading]')));
  // June and August are equally near to July, and the later is taken. The jump pushes one history
  // entry, which Back can undo.
  expect(history.length).toBe(steps + 1);
});

// December and April both lie two months from February, across the turn of the year, while
// September is seven away.
test('of two months equally near the later one is meant, in the archive the earlier', () => {
  const shows = ['2025-12-30', '2026-04-01', '2026-09-09'].map((date) => ({ date }));
  expect(nearestMatchingMonth(shows, '2026-02', false)).toBe('2026-04');
  expect(nearestMatchingMonth(shows, '2026-02', true)).toBe('2025-12');
});

test('a change leaves in place what it does not touch', async () => {
  // Numbers from 10 to 39 all have two digits, so they sort alike as text and as numbers. Night 33
  // is the 24th show.
  const events = Array.from({ length: 30 }, (_, at) => show(`Night ${at + 10}`, '2026-06-08'));
  shell.discoveryRequest.mockResolvedValueOnce({ ...catalog, events });
  await open();
  const first = find('[data-show-id]');
  await press('[data-action=sd-more]');
  expect(document.activeElement?.textContent).toBe('Night 33');
  await vi.waitFor(() => expect(titles()).toHaveLength(30));
  // The very same element must survive, not an equal copy; otherwise focus and other state in it
  // would be lost.
  expect(find('[data-show-id]')).toBe(first);

  await press('[data-view=calendar]');
  const heading = find('[data-sd-month-heading]');
  find<HTMLDetailsElement>('[data-calendar-agenda]').open = true;
  await press('[aria-label="Next month"]');
  expect(find('[data-sd-month-heading]')).toBe(heading);
  expect(heading.textContent).toBe('July 2026');
  expect(find<HTMLDetailsElement>('[data-calendar-agenda]').open).toBe(true);
});

test('a flyer that cannot be loaded says so', async () => {
  const flyer = { src: '/event-media/none.webp', alt: 'Moths', width: 2, height: 3 };
  shell.discoveryRequest.mockResolvedValueOnce({ ...catalog, events: [show('Moths', '2026-06-06', { flyer })] });
  await open('?view=flyers');
  // Loading fails in its own time, and the image is replaced by the text when its error event
  // arrives.
  await vi.waitFor(() => expect(texts('.poster-wall-flyer')).toEqual(['Flyer unavailable']));
  expect(find('[data-show-id]').dataset.hasShowArt).toBe('false');
});

/* ---- Filters ---- */

const options = () => texts('[data-sd-option]:not([hidden])');
/**
 * The popup's code is imported on the first press, so the dialog does not open at once.
 */
const openFilter = async (key: string) => {
  await userEvent.click(find(`[data-sd-open=${key}]`));
  await vi.waitFor(() => expect(find('dialog[open]')).not.toBeNull());
};
/**
 * Matches the start of the text, because the number of shows follows the name, as in "Folk 1".
 */
const tick = (name: string) =>
  userEvent.click(
    [...main.querySelectorAll<HTMLElement>('[data-sd-option]')].find((option) =>
      option.textContent.startsWith(name),
    ) as HTMLElement,
  );

test('each choice says how many shows it would leave under all other filters', async () => {
  await open('?age=18&genre=PUNK');
  expect(texts('[data-sd-open=genres] span')).toEqual(['Punk']);
  await openFilter('genres');
  // The chosen genre does not narrow its own list, so Folk is counted too. Punk has 1 and not 2,
  // as Third states no age.
  expect(options()).toEqual(['Folk 1', 'Punk 1']);
  await userEvent.keyboard('fol{Enter}');
  // Punk does not match the typed text but stays listed while it is ticked. Once unticked, it
  // disappears.
  expect(options()).toEqual(['Folk 1', 'Punk 1']);
  await tick('Punk');
  expect(options()).toEqual(['Folk 1']);
  await userEvent.click(find('[data-sd-dismiss]'));
  await openFilter('genres');
  // Closing the popup without applying discards the change: it is drawn anew from the address.
  expect(find<HTMLInputElement>('[value=Punk]').checked).toBe(true);
  await tick('Folk');
  await press('.show-filter .primary');
  expect(location.hash).toBe('#/shows?age=18&genre=Folk&genre=Punk');
  expect(document.activeElement?.textContent).toBe('Genres 2 selected');
});

test('boroughs stand by their past shows, and the map is linked only where that is safe', async () => {
  await open();
  await openFilter('neighborhood');
  // Sorted by count against the order of the catalogue; a borough without a count has 0.
  expect(options()).toEqual(['Gasworks Hill 3', 'Kiln Point 0']);
  expect(find('[data-sd-option] small').ariaLabel).toBe('3 past shows');
  expect(texts('.show-filter header a')).toEqual([]);
});

test('a chosen venue that is gone can still be unticked', async () => {
  await open('?venue=burned-down&venue=anvil');
  await openFilter('venue');
  // An unknown venue is listed under its raw value. The Anvil Room counts Off and Moth Parade, but
  // not Gone, which is past.
  expect(options()).toEqual(['burned-down 0', 'The Anvil Room 2']);
  await tick('burned-down');
  await press('.show-filter .primary');
  expect(location.hash).toBe('#/shows?venue=anvil');
});

test('another scene drops what it does not offer', async () => {
  await open('?venue=anvil&venue=Slipway&neighborhood=Gasworks+Hill&genre=Punk');
  await openFilter('scene');
  await tick('Port Ellery');
  await press('.show-filter .primary');
  // The Anvil Room and Gasworks Hill belong to Morvane. Slipway stays because Harbor plays there,
  // and the genre is kept.
  expect(location.hash).toBe('#/shows?scene=ellery&genre=Punk&venue=Slipway');
});

test('a range of dates that ends before it starts is refused', async () => {
  await open('?view=calendar&day=2026-06-09');
  await openFilter('dates');
  await userEvent.fill(find('[name=from]'), '2026-06-08');
  await userEvent.fill(find('[name=to]'), '2026-06-06');
  await userEvent.click(find('.show-filter .primary'));
  await vi.waitFor(() => expect(texts('#show-discovery-dates')[0]).toContain('on or after the start date'));
  // An empty start leaves the range open on that side, so there is nothing left for the end to
  // precede.
  await userEvent.fill(find('[name=from]'), '');
  await press('.show-filter .primary');
  expect(location.hash).toBe('#/shows?when=range&to=2026-06-06&view=calendar');
  expect(texts('.discovery-range')).toEqual(['Any start – Jun 6, 2026 Reset dates']);
});

test('two thumbs and two fields tell one price range', async () => {
  await open('?priceMax=40');
  expect(texts('[data-sd-open=budget] span')).toEqual(['Up to $40']);
  await openFilter('budget');
  const [least, most] = main.querySelectorAll<HTMLInputElement>('[type=range]') as unknown as [
    HTMLInputElement,
    HTMLInputElement,
  ];
  const from = find<HTMLInputElement>('[name=priceMin]');
  const to = find<HTMLInputElement>('[name=priceMax]');
  const slide = (thumb: HTMLInputElement, value: number) => {
    thumb.value = String(value);
    thumb.dispatchEvent(new Event('input', { bubbles: true }));
  };
  // The dearest show costs up to 130, and the slider ends above that.
  expect(most.max).toBe('150');
  slide(least, 90);
  // The lower thumb stops at the upper one, at 40 instead of 90.
  expect([least.value, from.value]).toEqual(['40', '40']);
  slide(most, 150);
  // The far end of the slider means no limit, so the field is empty rather than 150.
  expect([to.value, most.ariaValueText ?? most.getAttribute('aria-valuetext')]).toEqual(['', 'No maximum']);
  await userEvent.fill(to, '12.50');
  expect(to.validationMessage).toBe('Enter a maximum at or above the minimum.');
  // Equal ends are a valid range, and 12.50 is written to the address as 12.5.
  await userEvent.fill(from, '12.5');
  // Enter applies a filter, though it has several fields.
  await userEvent.keyboard('{Enter}');
  await vi.waitFor(() => expect(location.hash).toBe('#/shows?priceMin=12.5&priceMax=12.5'));
  await openFilter('budget');
  await userEvent.click(find('[name=free]'));
  // Free admission switches off both thumbs and both fields, and replaces the prices in the
  // address.
  expect([...main.querySelectorAll('.price-picker :disabled')]).toHaveLength(4);
  await press('.show-filter .primary');
  expect(location.hash).toBe('#/shows?budget=free');
});
