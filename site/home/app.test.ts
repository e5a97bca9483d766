/*
 * Runs the whole home page in a browser on a made-up feed and checks what a visitor would see and
 * do. The page is started once, and the tests then share its address, its feed and its clock, so
 * their order matters: the first one needs a page whose first read has failed. A test hands the
 * page a new feed through the helper that pretends the visitor has returned, then reads the result
 * from the document. Tests that change the feed or the clock mostly put them back for the next
 * one.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import './home.css';
import frame from '../index.html?raw';
import type { PublicShow, ShowFeed } from '../records/show-records.ts';

/**
 * The title repeats the id, so tests can look a show up by either. Whatever is in the last
 * argument wins over the defaults.
 */
const show = (id: string, date: string, more: Partial<PublicShow> = {}): PublicShow => ({
  id,
  title: id,
  date,
  status: 'available',
  url: 'https://buytickets.at/morvane/1',
  ...more,
});
const film = (id: string, digit: string) => ({
  src: `/homepage-show-media/${id}/${digit.repeat(40)}.mp4`,
  mime: 'video/mp4',
});
const feature = (id: string) => ({ mode: 'feature' as const, videos: [film(id, 'a')] });

const flyer = { src: '/assets/flyer-a.webp', alt: 'A', width: 600, height: 900 };

/** Saturday evening in Morvane. */
const evening = Date.parse('2026-06-06T19:00:00-07:00');
/**
 * The dates carry the expected numbers: five shows in June, none in July, one each in August and
 * September. The first two fall on the weekend of the pretended evening, and only Moth Ball has a
 * price of 0.
 */
const town: PublicShow[] = [
  show('Moth Ball', '2026-06-06', { showTime: '20:00', age: 'All ages', price: 0, subtitle: 'Moth Department' }),
  show('Owl Tax', '2026-06-07', {
    venue: 'Kitchen of a friend',
    addressPrivate: true,
    time: '9pm',
    description: 'Bring a torch.',
    subtitle: 'Owl Tax, Marrow',
  }),
  show('Night Bus', '2026-06-20', { featured: true, admission: { type: 'fixed', amount: 12, currency: 'USD' } }),
  show('Off', '2026-08-01', { status: 'cancelled' }),
  show('Marrow', '2026-06-12', { homepageFeature: feature('Marrow') }),
  show('Velvet', '2026-06-13', { homepageFeature: feature('Velvet') }),
  show('Soon', '2026-09-05', { teaser: true }),
];

/** Passes every check, but contains a day that cannot be formatted. */
const odd = show('Odd', '2026-06-09', { previousDate: '2026-99-99' });

/**
 * Stays undefined until the first call of readAgain, which is what makes the read at startup fail
 * with 503.
 */
let feed: ShowFeed | undefined;
/**
 * Sent as the Date header of each mocked answer. A test moves the night by setting this and
 * reading again; the browser's own clock is left alone.
 */
let time = evening;

/**
 * The cast only gives easy access to value and hidden. Many of these elements are no inputs, and
 * an unknown id gives null despite the type.
 */
const part = (id: string) => document.getElementById(id) as HTMLInputElement;
/**
 * Reads just the first child of each heading, so anything placed after the name is left out.
 */
const titles = () =>
  [...document.querySelectorAll('#shows-list h2')].map(({ firstChild }) => firstChild?.textContent?.trim());
/** Loads the feed again, as the page does when somebody returns to it. */
const readAgain = async (next: Partial<ShowFeed> = {}) => {
  feed = { updatedAt: '2026-06-06', source: '', shows: town, ...next };
  const reads = () => vi.mocked(fetch).mock.calls.filter(([address]) => address === '/data/shows.json').length;
  // The mock keeps its calls from all earlier tests, so reads are counted as a difference. A
  // result of 0 means that the page declined to ask.
  const before = reads();
  document.dispatchEvent(new Event('visibilitychange'));
  // A fixed pause for the mocked answer to arrive and be drawn. Nothing signals the end of a
  // refresh, least of all one that changes nothing.
  await new Promise((resolve) => setTimeout(resolve, 20));
  return reads() - before;
};
const back = async () => {
  // The listener has to be in place before going back, and the wait is needed because
  // history.back() returns before the address has changed.
  const moved = new Promise((resolve) => addEventListener('popstate', resolve, { once: true }));
  history.back();
  await moved;
};
const choose = async (id: string, value: string) => {
  // The selects sit in a folded section. The selector finds nothing when it is already open, since
  // another click would close it again.
  const more = document.querySelector('#landing-show-filters:not([open]) summary');
  if (more) await userEvent.click(more);
  await userEvent.selectOptions(part(id), value);
};

beforeAll(async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  // Anything but the show feed gets a 503, so no other request made through fetch leaves the test.
  vi.spyOn(window, 'fetch').mockImplementation(async (address) => {
    const headers = { Date: new Date(time).toUTCString() };
    return feed && address === '/data/shows.json'
      ? Response.json(feed, { headers })
      : new Response('', { status: 503, headers });
  });
  // Importing app.ts starts the page at once, so the spies and the markup must both be there
  // first. Scripts inserted through innerHTML do not run, which leaves the import as the one
  // start.
  document.body.innerHTML = new DOMParser().parseFromString(frame, 'text/html').body.innerHTML;
  await import('./app.ts');
  // The mark is set once the first read has ended, even in failure. The listener for
  // visibilitychange is added in the same turn, so readAgain works from here on.
  await vi.waitUntil(() => 'opened' in document.documentElement.dataset);
});

// Focus on a show or an open filter section holds a new feed back, so what one test leaves behind
// would stall the next.
beforeEach(() => {
  (document.activeElement as HTMLElement).blur();
  part('landing-show-filters').removeAttribute('open');
});

test('a first read that fails is told, and the next good one opens the wall', async () => {
  expect(part('result-count').textContent).toBe('Show list unavailable');
  expect([part('load-error').hidden, document.querySelector<HTMLElement>('.show-controls')?.hidden]).toEqual([
    false,
    true,
  ]);
  expect(console.error).toHaveBeenCalledExactlyOnceWith(
    'Unable to display verified show data.',
    'Show data unavailable.',
  );

  // Moth Ball alone would be fine. Because the other show cannot be drawn, neither may appear and
  // the failure stays on the page.
  await readAgain({ shows: [town[0] as PublicShow, odd] });
  expect(part('result-count').textContent).toBe('Show list unavailable');
  expect(part('shows-list').childElementCount).toBe(0);

  await readAgain();
  expect(part('result-count').textContent).toBe('7 shows coming up');
  expect([part('load-error').hidden, document.querySelector<HTMLElement>('.show-controls')?.hidden]).toEqual([
    true,
    false,
  ]);
  // Shows with a homepage feature lead, then the featured Night Bus, although it is on June 20.
  // The rest follow by date, from June 6 to September 5.
  expect(titles()).toEqual(['Marrow', 'Velvet', 'Night Bus', 'Moth Ball', 'Owl Tax', 'Off', 'Soon']);
  expect(part('feed-updated').textContent).toBe('UPDATED JUN 6, 2026');
});

// Each feed also holds a new show that is in order, so a feed that was applied halfway would alter
// the text of the page. The faults are a second show with the id Off, a day that cannot be
// formatted, and February 30.
test.each<[string, Partial<ShowFeed>]>([
  ['two shows of one name', { shows: [...town, show('New', '2026-06-08'), show('Off', '2026-06-09')] }],
  ['a show that cannot be drawn', { shows: [show('New', '2026-06-08'), odd] }],
  ['a day that is none', { updatedAt: '2026-02-30', shows: [show('New', '2026-06-08')] }],
])('a feed with %s changes nothing', async (_, next) => {
  // The photos load when a visitor comes near them, which may happen during the test.
  const page = () => [...document.querySelectorAll('main > :not(#photos)')].map(({ textContent }) => textContent);
  const wall = page();
  await readAgain(next);
  expect(page()).toEqual(wall);
  // The spy is not cleared between tests, so this counts from the start of the page. The same 2 in
  // each case means that refused feeds do not go on adding messages.
  expect(console.error).toHaveBeenCalledTimes(2);
});

test('a feed waits while the visitor has a hand on the shows', async () => {
  const shows = [...town, show('New', '2026-06-08')];
  document.querySelector<HTMLElement>('#shows-list [data-show]')?.focus();
  expect(await readAgain({ shows })).toBe(0);
  (document.activeElement as HTMLElement).blur();
  // Left without await on purpose: the page has been told to read, and the filters open while the
  // answer is still under way. The page must therefore look again before it draws, not just before
  // it asks.
  const answer = readAgain({ shows });
  part('landing-show-filters').toggleAttribute('open', true);
  await answer;
  expect(titles()).not.toContain('New');
  part('landing-show-filters').removeAttribute('open');
  await readAgain({ shows });
  expect(titles()).toContain('New');
});

test('what somebody is reading stays where it is when a show comes in above', async () => {
  const top = () => document.getElementById('title-Off')?.getBoundingClientRect().top ?? 0;
  document.getElementById('title-Off')?.scrollIntoView();
  const before = top();
  // The new show is featured and has a flyer, so it lands above Off and takes up room. The scroll
  // position has to move along to keep Off in the same place on the screen.
  await readAgain({ shows: [...town, show('First', '2026-06-06', { featured: true, flyer })] });
  expect(titles()).toContain('First');
  // Pages scroll by whole pixels.
  expect(Math.abs(top() - before)).toBeLessThan(1);
  scrollTo(0, 0);
});

test('an unchanged feed is read anew when the night is over', async () => {
  await readAgain();
  // Moth Ball starts at 20:00. Six hours after 19:00 it is 01:00 and the show is still listed;
  // nine hours after, at 04:00, it is gone. The feed is the same each time, so the page cannot
  // skip its work just because the data is equal.
  time = evening + 6 * 3_600_000;
  await readAgain();
  expect(titles()).toContain('Moth Ball');
  time = evening + 9 * 3_600_000;
  await readAgain();
  expect(titles()).not.toContain('Moth Ball');
  // Later tests count on Moth Ball being listed, so the clock goes back to the evening.
  time = evening;
  await readAgain();
  expect(titles()).toContain('Moth Ball');
});

test('Back undoes a filter, and typing is one step with what came before it', async () => {
  await userEvent.fill(part('show-search'), 'moth');
  expect([titles(), location.hash]).toEqual([['Moth Ball'], '#shows?q=moth']);
  await userEvent.fill(part('show-search'), '');
  await choose('quick-when', 'weekend');
  await choose('quick-budget', 'free');
  // The weekend leaves June 6 and 7. Owl Tax then drops out because it has no price, which does
  // not count as free.
  expect([titles(), location.hash]).toEqual([['Moth Ball'], '#shows?when=weekend&budget=free']);
  expect(part('quick-filter-count').textContent).toBe('(2)');
  await back();
  expect([titles(), part('quick-budget').value]).toEqual([['Moth Ball', 'Owl Tax'], '']);
  // Two steps lead from both filters to the full list. The search for "moth" does not come up on
  // the way, as typing and clearing it left no step of their own.
  await back();
  expect([titles().length, part('quick-when').value, part('clear-filters').hidden]).toEqual([7, '', true]);
});

test('an address restores only what makes sense', async () => {
  // There is no month 13, and the other three values are not taken over either, so their fields
  // stay blank. The search is cut from 250 to 200 letters and matches no show, which brings up the
  // empty state.
  location.hash = `#shows?month=2026-13&budget=30&age=21&when=range&q=${'m'.repeat(250)}`;
  await vi.waitUntil(() => part('show-search').value);
  expect(part('show-search').value).toHaveLength(200);
  for (const id of ['month-filter', 'quick-budget', 'quick-age', 'quick-when']) expect(part(id).value).toBe('');
  expect(part('empty-state').hidden).toBe(false);
  await userEvent.click(part('empty-reset'));
  expect([titles().length, location.hash, document.activeElement?.id]).toEqual([7, '#shows', 'show-search']);
});

test('the calendar leads out of an empty month and remembers the chosen day', async () => {
  await userEvent.click(part('calendar-view'));
  await vi.waitUntil(() => part('calendar-grid').childElementCount);
  expect(part('result-count').textContent).toBe('5 shows in June 2026');
  await userEvent.click(part('next-month'));
  await vi.waitUntil(() => part('calendar-month').textContent === 'July 2026');
  expect(part('calendar-match-jump').textContent).toBe('No matches in July 2026. Go to June 2026');

  // The jump also picks a day and moves the focus to the month's heading, so a keyboard user is
  // not left on a button that has served its purpose.
  await userEvent.click(part('calendar-match-jump').querySelector('button') as Element);
  await vi.waitUntil(() => document.activeElement === part('calendar-month'));
  expect(part('calendar-selection').textContent).toContain('Sat, June 6');
  await userEvent.click(document.querySelector('[data-date="2026-06-07"]') as Element);
  await vi.waitUntil(() => location.hash === '#shows?month=2026-06&view=calendar&day=2026-06-07');
  expect(part('calendar-selection').textContent).toContain('Private location 9:00 PM');
  expect(document.activeElement).toMatchObject({ dataset: { date: '2026-06-07' }, ariaPressed: 'true' });
  // From Sunday, June 7, down leads a week on to June 14 and left to June 13. The address changes
  // only with the choice, so waiting for it shows that Enter was taken.
  await userEvent.keyboard('{ArrowDown}{ArrowLeft}{Enter}');
  await vi.waitUntil(() => location.hash.endsWith('day=2026-06-13'));
  await userEvent.click(part('list-view'));
  expect(part('shows-list').hidden).toBe(false);
});

test('the slider turns by keyboard, keeps its place, and leaves the others out of reach', async () => {
  const track = () => part('homepage-feature-track');
  // The slide in view is recognised by not being inert; the others cannot be reached by keyboard
  // while they are.
  const active = () => track().querySelector<HTMLElement>('[data-feature-id]:not([inert])')?.dataset.featureId;
  const announced = () => document.querySelector('[data-feature-announcement]')?.textContent;
  expect([active(), announced()]).toEqual(['Marrow', 'Marrow, 1 of 2']);
  track().focus();
  await userEvent.keyboard('{ArrowRight}');
  await vi.waitUntil(() => active() === 'Velvet');
  expect(announced()).toBe('Velvet, 2 of 2');
  expect(document.querySelector<HTMLElement>('[data-feature-step="1"]')?.hidden).toBe(true);
  track().blur();
  // A slide added behind the current one must not move the visitor back to the first. When the
  // current slide itself disappears, the slider falls back to Marrow and counts 1 of 1.
  await readAgain({ shows: [...town, show('Third', '2026-06-14', { homepageFeature: feature('Third') })] });
  expect([active(), track().children.length]).toEqual(['Velvet', 3]);
  await readAgain({ shows: town.filter(({ id }) => id !== 'Velvet') });
  expect([active(), announced()]).toEqual(['Marrow', 'Marrow, 1 of 1']);
  await readAgain();
});

test('a row names no private venue and any other zone, and is found by a plain apostrophe', async () => {
  // The hour is shown as given, with its zone named beside it: 8pm in New York stays 8:00 PM. The
  // venue is filled in so that the test would notice if it were printed.
  const more = { venue: 'A kitchen', addressPrivate: true, time: '8pm', timeZone: 'America/New_York' };
  await readAgain({ shows: [...town, show('Nan’s Carpet', '2026-06-08', more)] });
  // The title is written with a curly apostrophe and the search with a straight one, so both have
  // to be brought to one form before they are compared.
  await userEvent.fill(part('show-search'), "nan's");
  expect(document.querySelector('.show-meta')?.textContent).toMatch(/^Private location.*8:00 PM.*New York time/);
  await userEvent.fill(part('show-search'), '');
  part('show-search').blur();
  await readAgain();
});

test('the dialog tells what the feed tells, and no private address', async () => {
  await userEvent.click(document.querySelector('#shows-list [aria-label="Details for Owl Tax"]') as Element);
  await vi.waitUntil(() => part('show-dialog').matches('[open]'));
  const facts = [...document.querySelectorAll('.dialog-facts p')].map(({ textContent }) => textContent);
  // Owl Tax has a venue that is marked private, a time but no showTime, and neither age nor price.
  // The dialog has to say what is unconfirmed instead of leaving the line out.
  expect(facts).toEqual([
    'DATE Sunday, June 7, 2026',
    'VENUE Private location',
    'LISTED TIME 9:00 PM',
    'AGES Unconfirmed',
    'PRICE Price unconfirmed',
  ]);
  expect(part('show-dialog').querySelector('.dialog-description')?.textContent).toBe('Bring a torch.');
  await userEvent.keyboard('{Escape}');
  expect(part('show-dialog').matches('[open]')).toBe(false);
});

test('a show is saved on the device, counted, and taken back', async () => {
  const save = document.querySelector('[data-device-save="Night Bus"]') as HTMLElement;
  const undo = document.querySelector('[data-device-undo]') as HTMLElement;
  await userEvent.click(save);
  expect([save.textContent, save.ariaPressed]).toEqual(['saved', 'true']);
  expect(document.querySelector('[data-device-open]')?.textContent).toBe('Saved (1)');
  // Removed from the saved shows while its row is filtered out.
  await userEvent.fill(part('show-search'), 'moth');
  await userEvent.click(undo);
  await userEvent.fill(part('show-search'), '');
  // This is still the element found at the start, so filtering must keep a row's button, and
  // undoing must update it even while the row is out of the list.
  expect([save.textContent, undo.hidden]).toEqual(['save', true]);

  // Mocked on the prototype, where the browser's storage objects get setItem from. The save must
  // then hold in memory, and the visitor is told that it lasts for this visit.
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new Error('full');
  });
  await userEvent.click(save);
  expect(save.textContent).toBe('saved');
  expect(document.querySelector('[data-device-status]')?.textContent).toBe(
    'Saved for this visit. Browser storage is unavailable.',
  );
  // Without this, each later attempt to store something in these tests would throw.
  vi.mocked(Storage.prototype.setItem).mockRestore();

  await userEvent.click(document.querySelector('[data-device-open]') as Element);
  await vi.waitUntil(() => document.querySelector('.device-plans-dialog[open]'));
  await userEvent.click(document.querySelector('[data-device-remove]') as Element);
  expect(document.querySelector('.device-plans-dialog')?.textContent).toContain('No device saves yet.');
  await userEvent.click(document.querySelector('[data-device-close]') as Element);
});

test('a postponed show is listed as one, and what is sold out is news', async () => {
  // The old showTime is left in on purpose: a postponed show must not go on advertising 8:00 PM.
  const waiting = show('Apology', '2026-06-10', { showTime: '20:00', occurrence: { state: 'postponed' } });
  // Sold out is about the tickets, not the show, so the news still calls the show confirmed
  // although its status is unavailable.
  const full = show('Reunion', '2026-06-11', { flyer, ticketing: { state: 'sold_out' }, status: 'unavailable' });
  await readAgain({ shows: [...town, waiting, full] });
  const row = document.querySelector('#title-Apology')?.closest('article')?.textContent ?? '';
  expect(row).toMatch(/New date unconfirmed.*Postponed/s);
  expect(row).not.toContain('8:00 PM');
  const news = part('updates-list').textContent?.replace(/\s+/g, ' ');
  expect(news).toContain('Apology Postponed Postponed · new date pending');
  expect(news).toContain('Reunion Confirmed Sold out');
  await readAgain();
});

test('a visitor who comes back stands where they left', async () => {
  await choose('quick-when', 'weekend');
  const link = document.createElement('a');
  link.href = '/community/show/Owl%20Tax';
  // Keeps the test page from being left. The click still bubbles to the document, where the page
  // notes the link and the scroll position of 300.
  link.addEventListener('click', (event) => event.preventDefault());
  document.body.append(link);
  scrollTo(0, 300);
  link.click();
  scrollTo(0, 0);
  // Stands for a page brought back from the browser's back-forward cache; the page ignores the
  // event unless persisted is true. The result is checked at once, so focus and scroll must be
  // restored within the event itself.
  dispatchEvent(new PageTransitionEvent('pageshow', { persisted: true }));
  expect([(document.activeElement as HTMLElement).dataset.show, scrollY]).toEqual(['Owl Tax', 300]);
});

test('the slide of a show stays until its night is over', async () => {
  const bat = show('Bat', '2026-06-06', { showTime: '20:00', homepageFeature: feature('Bat') });
  const slides = () => [...document.querySelectorAll('.feature-slide h2')].map(({ textContent }) => textContent);
  // The same limits as for the list: at 01:00 the slide of a show from 20:00 is still there, at
  // 04:00 it is gone.
  for (const [hours, shown] of [
    [6, ['Bat']],
    [9, []],
  ] as const) {
    // The clock and the one-show feed are left like this at the end, so a test added below has to
    // set both again.
    time = evening + hours * 3_600_000;
    await readAgain({ shows: [bat] });
    expect(slides()).toEqual(shown);
  }
});
