/*
 * Draws the member page of a show in a real browser and checks what it displays and which requests
 * it makes. Each test describes a show with viewOf and passes it to open, which fills the table of
 * answers and takes the page through loading, drawing and mounting. A fake api reads from that
 * table, so a test can make a request fail by storing an error under its route. The page object is
 * new for each test, while the main element, the dialog and the shell's state are shared.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { apiError } from '../../kit/answers.ts';
import { fill, type Markup } from '../../kit/markup.ts';
import type { ScreenHelpers, State } from '../../kit/room.ts';
import { dayInZone, now } from '../../kit/time/scene-clock.ts';
import { dayAfter } from '../../kit/time/show-days.ts';
import type { EventPage, FriendsGoing } from '../../records/show-answers.ts';
import type { CommunityEvent } from '../../records/show-records.ts';
import { eventAdmission } from '../shared/event-admission.ts';
import { createEventPage } from './community-event.ts';

/**
 * Twenty days either way keeps these dates clearly ahead and clearly past, even if midnight passes
 * during the run.
 */
const soon = dayAfter(dayInZone(), 20);
const gone = dayAfter(dayInZone(), -20);

/**
 * The overrides go into the event before the admission is worked out, so a cancelled or past show
 * gets an admission that matches it. The second argument replaces whole entries of the view and
 * does not merge inside them.
 */
const viewOf = (show: Partial<CommunityEvent> = {}, more: Partial<EventPage> = {}): EventPage => {
  const event: CommunityEvent = {
    id: 's1',
    title: 'Rust Carnival',
    date: soon,
    status: 'available',
    url: 'https://buytickets.at/x',
    viewRevision: 3,
    ...show,
  };
  return {
    event,
    admission: eventAdmission(event, now()),
    lineup: [{ id: 'marrow', name: 'Marrow', performed: false, genres: [] }],
    setTimes: [{ artistId: 'marrow', time: '23:00', end: '00:15', dayOffset: 0 }],
    canEdit: false,
    archive: false,
    history: { updates: [], previousDates: [] },
    organizers: [],
    editorial: [],
    galleries: [],
    source: { provider: 'K.X' },
    flyerCredit: {},
    sharePath: '/community/show/s1',
    ...more,
  };
};
/**
 * Names count from 0, so the fourth friend is "Friend 3".
 */
const friends = (total: number): FriendsGoing => ({
  total,
  friends: Array.from({ length: total }, (_, at) => ({ username: `friend${at}`, display_name: `Friend ${at}` })),
});

let answers: Record<string, unknown> = {};
/**
 * The query is cut off before the lookup: "/media-associations?type=event&id=s1" is answered from
 * "/media-associations". A stored Error is thrown as a failed request would be, and a route
 * without an entry gives undefined.
 */
const api = vi.fn(async (route: string, _method?: string, _body?: unknown) => {
  const answer = answers[route.split('?')[0] as string];
  if (answer instanceof Error) throw answer;
  return answer;
});
const main = document.createElement('main');
const dialog = document.createElement('dialog');
const shell = {
  api,
  dialog,
  // Only fills the dialog. A test that needs it open has to call showModal itself.
  modal: (markup: Markup) => fill(dialog, markup),
  state: {
    session: {},
    saved: new Set(),
    following: new Set(),
    catalogue: { events: [{ id: 's1', title: 'Old' }] },
  } as unknown as State,
  toast: vi.fn(),
  userId: () => 'me',
} as unknown as ScreenHelpers;
let page = createEventPage(shell);

/**
 * The order of the entries is the rule here. Answers that a test has set beforehand replace the
 * quiet defaults, but the view and the photos given to this call win over both, so failing photos
 * must be passed as an argument.
 */
const open = async (view: EventPage | { event: CommunityEvent }, photos: unknown = { photos: [] }) => {
  answers = {
    '/event-friends/s1': friends(0),
    '/videos': { items: [], next: null },
    ...answers,
    '/events/s1': view,
    '/media-associations': photos,
  };
  // The page remembers in markup what it drew and mount relies on it, so these calls have to come
  // in this order.
  fill(main, page.markup(await page.page('s1')));
  page.mount(main);
  await vi.waitFor(() => expect(api.mock.calls.length).toBeGreaterThan(0));
};
const text = (selector: string) => main.querySelector(selector)?.textContent?.trim();
/**
 * Turns each row of a fact list into an entry, with the text of its first child as name and of its
 * second as value. Of two rows with the same name, the last one counts.
 */
const facts = (selector = '.ev-facts') =>
  Object.fromEntries(
    [...main.querySelectorAll(`${selector} > div`)].map(({ children: [name, value] }) => [
      name?.textContent,
      value?.textContent,
    ]),
  );
const buttons = () =>
  [...main.querySelectorAll('.ev-facts-column .actions .pill')].map(({ textContent }) => textContent?.trim());

// A new page forgets the drawn view and the news of the test before. Appending elements that are
// already in the document only moves them, so they do not pile up.
beforeEach(() => {
  document.body.append(main, dialog);
  page = createEventPage(shell);
  answers = {};
});
// Clears the recorded calls but keeps the fake api's implementation, so that counts start at zero
// in the next test.
afterEach(() => vi.clearAllMocks());

// The single call is the request for the show itself: a teaser returns before photos and videos
// are asked for, and mounting stops before the friends.
test('a teaser tells its name and day, and asks for nothing more', async () => {
  await open({ event: { id: 's1', title: 'Something Enormous', date: soon, teaser: true } });
  expect(text('h1')).toBe('Something Enormous');
  expect(text('[data-show-status]')).toBe('Sneak Peek');
  expect(main.querySelector('a, button, section')).toBeNull();
  expect(api).toHaveBeenCalledOnce();
});

test('each state of a show offers what can be done about it', async () => {
  await open(viewOf({ showTime: '20:00', time: '8 PM' }));
  expect(buttons()).toEqual(['Mark Going', 'Save show', 'Share show', 'Add to calendar']);
  expect(text('.ev-phone-action')).toBe('Tickets on Ticket Tailor');
  expect(text('.ev-sets')).toContain('11:00 PM – 12:15 AM');
  // The code is offered while check-in is open and the visit is not yet verified. The next view
  // differs only in being verified, which must take the button away.
  await open(viewOf({}, { attendance: { verified: false, checkinOpen: true } }));
  expect(buttons()).toContain('Show my check-in code');
  await open(viewOf({}, { attendance: { verified: true, checkinOpen: true } }));
  expect(buttons()).not.toContain('Show my check-in code');

  await open(viewOf({ status: 'cancelled' }));
  expect(buttons()).not.toContain('Mark Going');

  // Check-in is open here too, to show that a postponement outweighs it.
  await open(viewOf({ occurrence: { state: 'postponed' } }, { attendance: { verified: false, checkinOpen: true } }));
  expect(buttons()).toEqual(['Save show', 'Share show', 'Export postponement']);
  expect(facts('.ev-visit')).toMatchObject({ 'New date': 'Unconfirmed' });
  expect(Object.keys(facts())).toContain('Original date');
  expect(main.querySelector('.ev-phone-action, .ev-sets')).toBeNull();

  // The saved note has 900 characters and the field must allow as many.
  await open(viewOf({ date: gone }, { memory: { canWrite: true, note: 'x'.repeat(900), featured: true } }));
  expect(text('.ev-bill')).toContain('Lineup from this date');
  expect(text('.ev-bill small')).toBe('Listed · performance unconfirmed');
  expect(main.querySelector('textarea')?.maxLength).toBe(900);
});

// The published time counts only when it stands alone. With doors at 19:00 beside it, the start is
// unconfirmed, which is the rule that the editor's checkStart warns about. A start of its own is
// shown without the prefix.
test.each([
  [{ time: '8 PM' }, 'Listed time: 8:00 PM'],
  [{ time: '8 PM', doorsTime: '19:00' }, 'Unconfirmed'],
  [{ showTime: '20:30', doorsTime: '19:00' }, '8:30 PM'],
])('a show with %o starts: %s', async (times, shown) => {
  await open(viewOf(times));
  expect(facts().Show).toBe(shown);
});

// The credit's address has a script scheme, so the name must appear without a link. The error
// event stands in for an image that fails after mounting.
test('a credit that is no proper link stays words; a flyer that is lost says so', async () => {
  await open(
    viewOf(
      { flyer: { src: '/event-media/lost.webp', alt: '', width: 2, height: 3 } },
      { flyerCredit: { name: 'Ruth', url: 'javascript:alert(1)' } },
    ),
  );
  expect(text('figcaption')).toBe('Flyer by Ruth');
  expect(main.querySelector('figcaption a')).toBeNull();
  main.querySelector('.ev-flyer img')?.dispatchEvent(new Event('error'));
  expect(text('.ev-flyer button:disabled')).toBe('Flyer image unavailable');
});

test('news is acknowledged once and stays in view until the page is left', async () => {
  const details = { key: 'date', label: 'Date', before: gone, after: soon };
  await open(viewOf({}, { savedUpdate: { unreadUpdate: true, updateDetails: [details] } }));
  expect(api).toHaveBeenCalledWith('/show-seen', 'POST', { eventId: 's1', revision: '3' });
  // The server now reports nothing unread for the same revision, yet the notice remains, because
  // the page kept it when it sent the acknowledgement.
  await open(viewOf({}, { savedUpdate: { unreadUpdate: false, updateDetails: [] } }));
  expect(text('.ev-changed')).toBe('Updated since your last viewDate');
  // Mounting an empty root is how the page learns that it was left. It then drops the notice, so
  // the next visit shows none.
  main.replaceChildren();
  page.mount(main);
  await open(viewOf({}, { savedUpdate: { unreadUpdate: false, updateDetails: [] } }));
  expect(main.querySelector('.ev-changed')).toBeNull();
});

test('friends who go are shown three at a time, and asked for again after a failure', async () => {
  answers['/event-friends/s1'] = apiError('Down', 503);
  await open(viewOf());
  await vi.waitFor(() => expect(text('[data-event-friends]')).toContain('Couldn’t load'));
  // The fake api looks up the answer when it is called, so the retry already meets this new one.
  answers['/event-friends/s1'] = friends(4);
  await userEvent.click(main.querySelector('[data-friends-retry]') as Element);
  // With four friends, three are in view and the fold holds the last. With exactly three there is
  // nothing to fold.
  await vi.waitFor(() => expect(text('[data-event-friends] summary')).toBe('See all 4'));
  expect(text('[data-event-friends] details li')).toContain('Friend 3');
  answers['/event-friends/s1'] = friends(3);
  await open(viewOf());
  await vi.waitFor(() => expect(main.querySelectorAll('[data-event-friends] li')).toHaveLength(3));
  expect(main.querySelector('[data-event-friends] details')).toBeNull();
});

test('photos that do not come leave the rest of the page standing', async () => {
  await open(viewOf(), apiError('Down', 503));
  expect(text('[data-action="page-retry"]')).toBe('Retry photos');
  // Mounting writes the loaded show over the catalogue entry with its id, so this title shows that
  // the page got that far without its photos.
  expect(shell.state.catalogue?.events[0]?.title).toBe('Rust Carnival');
});

test('and so do videos', async () => {
  answers['/videos'] = apiError('Down', 503);
  await open(viewOf());
  delete answers['/videos'];
  expect(text('[data-action="page-retry"]')).toBe('Retry videos');
});

test('a correction is not lost by closing its dialog', async () => {
  await open(viewOf());
  await page.act(main.querySelector('[data-ev-action="correction"]') as HTMLElement);
  dialog.showModal();
  // dispatchEvent returns false only when a listener prevented a cancelable event, so true means
  // that the dialog may close.
  const closes = () => dialog.dispatchEvent(new Event('cancel', { cancelable: true }));
  const ask = vi.spyOn(window, 'confirm').mockReturnValue(false);
  // Choosing a topic alone is not worth a question. Only typed text is, and the fake confirm
  // answers no, so closing is stopped.
  await userEvent.selectOptions(dialog.querySelector('select') as HTMLElement, 'venue');
  expect(closes()).toBe(true);
  expect(ask).not.toHaveBeenCalled();
  await userEvent.fill(dialog.querySelector('textarea') as Element, 'It moved.');
  expect(closes()).toBe(false);
  expect(ask).toHaveBeenCalledWith('Discard this unsent show correction?');
  dialog.close();
});
