/*
 * Tests the sample scene mostly from outside, by sending requests to the whole app. Before each
 * test a new town is opened and an app is built on it, so edits, saves and revoked links do not
 * reach the next test. `visit` gives a caller, a named member or a guest, whose calls return
 * status and body. Town and app share their state, so a test can act through a request and then
 * look into the town. Dates, calendar files and lettering are tested by calling their functions
 * directly.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { EventPage, SavedShows, ShowDiscoveryCatalog, ShowEditing } from '../../site/records/show-answers.ts';
import { eventAdmission } from '../../site/shows/shared/event-admission.ts';
import { publicShowStatus } from '../../site/shows/shared/public-show-status.ts';
import { feedShows } from '../../site/shows/shared/show-feed.ts';
import { visit } from '../../testing/visits.ts';
import { fitted } from '../art/letters.ts';
import { createApp } from '../server/app.ts';
import { createClock } from '../server/clock.ts';
import { createTown, openTown, type Town } from '../server/town.ts';
import { calendarOf } from '../shows/ical.ts';

let town: Town;
let app: ReturnType<typeof createApp>;

beforeEach(() => {
  town = openTown();
  app = createApp(town);
});

/**
 * Returns the raw text, so that private words are found in whatever field they stand and two
 * answers can be compared character by character.
 */
const feed = async () => {
  const answer = await app.request('/data/shows.json');
  return answer.text();
};

test('the public feed is one that the home page takes, and tells nothing private', async () => {
  const text = await feed();
  const shows = feedShows(JSON.parse(text));
  expect(text).not.toContain('Bramble House');
  expect(text).not.toContain('**');
  for (const hidden of ['friends-neighbors-rehearsal', 'surprise-party-for-gerald', 'basement-wether'])
    expect(shows.map(({ id }) => id)).not.toContain(hidden);
  // A second request must give the same text, so nothing in the feed may depend on how often it
  // was asked for.
  expect(await feed()).toBe(text);
});

test('every sample can be written just after midnight, when yesterday’s show is an hour old', () => {
  // Only Date is replaced. Timers keep running as usual, and the clock stands at half past
  // midnight, Pacific standard time.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2026-12-27T00:30:00-08:00') });
  try {
    // The town on the right was opened by beforeEach at the real time, so the counts compare the
    // same samples written at two different hours.
    expect(openTown().shows.size).toBe(town.shows.size);
  } finally {
    // In `finally`, because a failed expectation would otherwise leave the false date to the tests
    // after it.
    vi.useRealTimers();
  }
});

test('the scene has a show for every way in and every badge, whatever the hour', async () => {
  const clock = createClock();
  // Hours close to midnight on both sides, where a show's date and the present date drift apart
  // most easily.
  for (const time of ['00:40', '02:10', '12:00', '22:50', '23:59']) {
    const now = Date.parse(`2027-03-13T${time}:00-08:00`);
    // The clock is set before the town is made, because the shows are created from it.
    clock.set(now);
    const listed = [...createTown(clock).shows.values()].filter(({ published }) => published);
    // Both sets are worked out for the same `now` as the clock, and must contain the listed states
    // but may hold more.
    const ways = new Set(listed.map((show) => eventAdmission(show, now).state));
    const badges = new Set(listed.map((show) => publicShowStatus(show, now).state));
    for (const way of [
      'cancelled',
      'archive',
      'postponed',
      'on_sale_later',
      'waitlist',
      'sold_out',
      'no_ticket',
    ] as const)
      expect(ways).toContain(way);
    for (const badge of ['teaser', 'confirmed', 'going_live', 'live', 'past', 'cancelled', 'rescheduled'] as const)
      expect(badges).toContain(badge);
  }
});

test('a moved date is told once to those who saved the show, and an old form is refused', async () => {
  const juno = await visit(app, 'juno.park');
  const ida = await visit(app, 'ida.g');
  const address = '/events/second-hand-moon';
  const { body: form } = await ida.call<ShowEditing>('GET', `${address}/edit`);
  // The edit carries the revision of the form it was made from. The refused call by juno.park
  // leaves that revision current, so ida.g's first try passes. It also uses the revision up, so
  // the same edit sent again gets 409.
  const edit = { ...form.event, revision: form.revision, date: town.clock.day(40), admission: { type: 'free' } };
  expect((await juno.call('PUT', `${address}/edit`, edit)).status).toBe(403);
  expect((await ida.call('PUT', `${address}/edit`, edit)).status).toBe(200);
  expect((await ida.call('PUT', `${address}/edit`, edit)).status).toBe(409);

  const { body: page } = await juno.call<EventPage>('GET', address);
  // toMatchObject wants arrays of equal length, so the date must be the only detail told, although
  // the edit sends an admission too.
  expect(page.savedUpdate).toMatchObject({ unreadUpdate: true, updateDetails: [{ key: 'date' }] });
  expect(page.event).toMatchObject({ previousDate: form.event.date, occurrence: { state: 'rescheduled' } });
  // Marks the revision that the page showed as seen. After that the page still has to load, but
  // with nothing unread.
  await juno.call('POST', '/show-seen', { eventId: 'second-hand-moon', revision: String(page.event.viewRevision) });
  expect((await juno.call<EventPage>('GET', address)).body.savedUpdate?.unreadUpdate).toBe(false);
});

test('an editor finds again what a teaser keeps to itself', async () => {
  const ida = await visit(app, 'ida.g');
  const address = '/events/something-enormous';
  const { body: form } = await ida.call<ShowEditing>('GET', `${address}/edit`);
  await ida.call('PUT', `${address}/edit`, { ...form.event, revision: form.revision, age: '21+' });
  expect((await ida.call<ShowEditing>('GET', `${address}/edit`)).body.event.age).toBe('21+');
  // Even the editor gets the page without the age. Only the edit form gives it back, so a later
  // save does not lose it.
  expect((await ida.call<EventPage>('GET', address)).body.event.age).toBeUndefined();
});

// Each row spoils one field of a form that is otherwise sent back as it came, so the 400 comes
// from that field. Some look right at first: 2027-02-30 has the shape of a date, 0027 has four
// digits but means the year 27, and the address with port 8443 differs from its host's usual one
// only in the port.
test.each([
  ['a day that does not exist', { date: '2027-02-30' }],
  ['a zone nobody knows', { timeZone: 'Mars/Olympus' }],
  ['a ticket page elsewhere', { url: 'https://tickets.example/' }],
  ['a ticket page on another port', { url: 'https://buytickets.at:8443/morvane/seven-eight' }],
  ['a year of two digits', { date: '0027-01-08' }],
  ['a price in words', { admission: { type: 'fixed', amount: 'ten' } }],
])('an edit that would break the public feed is refused: %s', async (_, wrong) => {
  const ida = await visit(app, 'ida.g');
  const { body: form } = await ida.call<ShowEditing>('GET', '/events/seven-eight/edit');
  // `wrong` is spread last, so that it wins over the value in the form.
  const edit = { ...form.event, revision: form.revision, ...wrong };
  expect((await ida.call('PUT', '/events/seven-eight/edit', edit)).status).toBe(400);
});

test('saves sort themselves, keep what is gone, and take a device’s saves only for the right member', async () => {
  const juno = await visit(app, 'juno.park');
  const { body: saves } = await juno.call<SavedShows>('GET', '/saves');
  // seedScene saves nine shows for juno.park. Eight are counted here, 3 + 2 + 3, and the ninth,
  // whose listing is gone, is named apart as unavailable.
  expect(saves.counts).toEqual({ upcoming: 3, past: 2, changed: 3 });
  expect(saves.unavailable).toEqual([{ id: 'porch-show-no-3' }]);
  const merge = (expectedUserId: string) =>
    juno.call('POST', '/plans/merge', { expectedUserId, ids: ['seven-eight', 'basement-wether', 'never-heard-of'] });
  // The device names the member it believes is signed in. If that is somebody else, the whole
  // merge is refused.
  expect((await merge('somebody-else')).status).toBe(409);
  // toEqual is exact: the unknown id is dropped without an error, while basement-wether, which the
  // public feed leaves out, can still be saved.
  expect((await merge('person-juno-park')).body).toEqual({
    merged: [{ original: 'seven-eight' }, { original: 'basement-wether' }],
  });
});

test('a guest’s correction comes back as a receipt', async () => {
  const guest = await visit(app);
  const ida = await visit(app, 'ida.g');
  // Both calls send the same requestId, so the second must bring back the first receipt instead of
  // making a new correction.
  const send = () =>
    guest.call<{ id: string }>('POST', '/entry/shows/seven-eight/corrections', {
      field: 'doors',
      message: 'Doors are at six.',
      requestId: 'same',
    });
  const { body: receipt } = await send();
  const { body: again } = await send();
  expect(again.id).toBe(receipt.id);
  const review = `/events/seven-eight/correction-review/${receipt.id}`;
  const answer = await ida.call('POST', review, { status: 'new', action: 'resolved' });
  expect(answer.body).toMatchObject({ status: 'resolved' });
  // The review says which status it starts from. The correction is resolved by now, so a second
  // review that still starts from 'new' is refused.
  expect((await ida.call('POST', review, { status: 'new', action: 'closed' })).status).toBe(409);
  const { body } = await guest.call<{ message: string }>('GET', `/entry/shows/seven-eight/corrections/${receipt.id}`);
  expect(body.message).toMatch(/^Resolved/);
});

test('a private calendar link is told once, and is dead once revoked', async () => {
  const juno = await visit(app, 'juno.park');
  const create = () =>
    juno.call<{ url?: string }>('POST', '/calendar/subscriptions', {
      requestId: 'one',
      label: 'Mine',
      privacyConfirmed: true,
    });
  const { body: first } = await create();
  // The same requestId again yields an empty answer: the address is given out only in the first
  // one and cannot be asked for again.
  expect((await create()).body).toEqual({});
  const address = new URL(first.url ?? '').pathname;
  expect(await (await app.request(address)).text()).toContain('SUMMARY:Rust Carnival');
  // Takes the first subscription in the town, which has to be the one just made for the last check
  // to hold.
  const [subscription] = [...town.subscriptions.keys()];
  await juno.call('DELETE', `/calendar/subscriptions/${subscription}`, {});
  expect((await app.request(address)).status).toBe(404);
});

test('a calendar file holds instants, ends after midnight and keeps its lines short', () => {
  const show = town.shows.get('rust-carnival');
  if (!show) throw new Error('The scene lost its carnival.');
  // The date is fixed so that the instants below can be written out. Calendar lines end in CR LF,
  // hence the split.
  const lines = calendarOf('Shows', [{ ...show, date: '2027-01-08' }], 'https://site.example', 0).split('\r\n');
  expect(lines).toContain('DTSTART:20270109T040000Z');
  // Eight hours behind UTC, 20:00 on 8 January is 04:00 on the 9th. The end, 00:15 on the 9th, is
  // 08:15, so it must move to the next day and not fall before the start.
  expect(lines).toContain('DTEND:20270109T081500Z');
  // iCalendar limits lines to 75 bytes, not characters, so an accented letter counts more than
  // once.
  expect(Math.max(...lines.map((line) => Buffer.byteLength(line)))).toBeLessThanOrEqual(75);
});

test('only a show’s promoters send a feature request, and never a file of the wrong kind', async () => {
  const juno = await visit(app, 'juno.park');
  const rafa = await visit(app, 'rafa.d');
  const address = '/workspace/shows/counterclockwise/feature-request';
  // An MP4 file has 'ftyp' after its first four bytes, so these few bytes are enough to pass as a
  // film.
  const film = Buffer.from('0000ftypisom').toString('base64');
  const upload = { revision: 0, slot: 'main', filename: 'skates.mp4', base64: film };
  expect((await juno.call('POST', `${address}/media`, upload)).status).toBe(403);
  // The same film is refused in this slot, and the revision stays 0, so the next upload still
  // fits.
  expect((await rafa.call('POST', `${address}/media`, { ...upload, slot: 'background' })).status).toBe(400);
  expect((await rafa.call('POST', `${address}/media`, upload)).body).toMatchObject({ revision: 1 });
  // The upload raised the revision to 1, so a submission that still names 0 is out of date.
  expect((await rafa.call('POST', address, { revision: 0, action: 'submit' })).status).toBe(409);
  expect((await rafa.call('POST', address, { revision: 1, action: 'submit' })).body).toMatchObject({
    state: 'submitted',
  });
});

test('discovery offers what shows can be found by', async () => {
  const juno = await visit(app, 'juno.park');
  const { body } = await juno.call<ShowDiscoveryCatalog>('GET', '/show-discovery?include=member');
  const carnival = body.events.find(({ id }) => id === 'rust-carnival');
  expect(carnival?.searchText).toContain('Gravel Psalm');
  // This fact comes from the policies that prepareCarnival writes.
  expect(carnival?.accessFacts.entranceAccess).toMatchObject({ state: 'yes' });
  expect(body.member?.savedEventIds).toContain('rust-carnival');
});

test('letters keep every word, inside their box', () => {
  const box = { x: 40, y: 100, width: 720, height: 200 };
  for (const title of [
    'Night Bus',
    'Harbor Songs, Carefully Counted',
    'A',
    'Four Songs, Two Hours & a Very Long Walk Home',
  ]) {
    const rows = fitted('anton', title, box);
    // Joined by single spaces the rows must give the title back, so no word may be dropped, cut or
    // moved.
    expect(rows.map(({ text }) => text).join(' ')).toBe(title);
    const last = rows.at(-1)?.box ?? box;
    // The last row has to end at the bottom of the box, 100 + 200 = 300. The comparison leaves
    // room for rounding.
    expect(last.y + last.height).toBeCloseTo(box.y + box.height);
  }
});
