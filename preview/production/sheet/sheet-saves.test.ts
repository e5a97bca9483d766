/*
 * Sends Show Sheet edits through the app as signed-in sample people and follows them to the sheet
 * read back, the town's records, and the feed and entry page that guests get. The tests share one
 * town, which is started again before each of them. That lets a test set an approval or clear the
 * doors directly in the records and leave no trace for the next. Saves go through one helper that
 * reads the current revisions first, so a conflict arises only where a test asks for it.
 */
import { beforeEach, expect, test } from 'vitest';
import type { AgencySaved } from '../../../site/records/operations-records.ts';
import type { GuidedView } from '../../../site/records/production-records.ts';
import type { GuestShowView } from '../../../site/records/show-answers.ts';
import type { ShowFeed } from '../../../site/records/show-records.ts';
import type { ShowSheetEdit } from '../../../site/records/show-sheet-records.ts';
import { visit } from '../../../testing/visits.ts';
import { createApp } from '../../server/app.ts';
import { openTown, startAgain } from '../../server/town.ts';
import { productionOf } from '../productions.ts';

/**
 * The app holds on to this very object, so `startAgain` has to refill it; a new town per test
 * would leave the app with the old one.
 */
const town = openTown();
const app = createApp(town);
beforeEach(() => startAgain(town));

/**
 * Signs in once and returns a reader and a saver for one show. Both ask the app anew at each call,
 * so several saves in a row work without passing revisions along.
 */
const sheetOf = async (show: string, username = 'ines.k') => {
  const { call } = await visit(app, username);
  const read = async () => (await call<GuidedView>('GET', `/workspace/shows/${show}`)).body;
  const save = async (fields: ShowSheetEdit['fields'], more: Partial<ShowSheetEdit> = {}) => {
    const { project, guide } = await read();
    // `more` comes last so that a test can replace a revision with an outdated one or ask for the
    // date.
    const edit = { revision: project.revision, listingRevision: guide.sheetFacts.listingRevision, fields, ...more };
    return call('PUT', `/workspace/shows/${show}/guide/sheet`, edit);
  };
  return { read, save };
};

test('an edit reaches the public listing and leaves alone what the sheet does not show', async () => {
  const { read, save } = await sheetOf('exit-sign');
  // Taken before the save, to prove afterwards that fields missing from the edit kept their
  // values.
  const { genres, doorsTime } = town.shows.get('exit-sign') ?? {};
  // The price is split into 18.5 and fees on top, and must come back in the same words.
  const fields = { price: '$18.50 + fees', lineup: 'The Cousins of Nobody\nMarrow', endTime: '23:30', age: '18+' };
  expect((await save(fields)).status).toBe(200);
  expect((await read()).guide.sheetFacts).toMatchObject(fields);
  // Both bands stand in the subtitle, but only Marrow has an artist id here; a name without one is
  // still billed.
  expect(town.shows.get('exit-sign')).toMatchObject({
    genres,
    doorsTime,
    published: true,
    artistIds: ['marrow'],
    subtitle: 'The Cousins of Nobody, Marrow',
    admission: { type: 'fixed', amount: 18.5, feesIncluded: false },
  });
});

// Amounts are read as dollars and lose their .00, so 10 comes back as $10. A price at the door
// cannot be stored as a listing and stays text, as does the soup. Empty words remove the price
// altogether.
test.each([
  ['10', '$10'],
  ['10 to 15', '$10–$15'],
  ['$12 fees included', '$12, fees included'],
  ['$12 at the door', '$12 at the door'],
  ['free', 'Free'],
  ['Pay what you can', 'Pay what you can'],
  ['Two cans of soup', 'Two cans of soup'],
  ['', ''],
])('the price “%s” reads back as “%s”', async (price, shown) => {
  const { read, save } = await sheetOf('exit-sign');
  await save({ price });
  expect((await read()).guide.sheetFacts.price).toBe(shown);
});

// Each row gives the show, fields to add, changes to the envelope around them, and the status. 409
// stands for an outdated revision, 400 for an edit that the rules forbid.
test.each([
  ['an older revision', 'exit-sign', {}, { revision: 0 }, 409],
  ['an older listing', 'exit-sign', {}, { listingRevision: 'listing-0' }, 409],
  ['an approved date', 'exit-sign', { date: '2031-01-01' }, {}, 400],
  ['a script as a link', 'exit-sign', { livestreamUrl: 'javascript:1' }, {}, 400],
  ['a Sneak Peek beside a ticket link', 'exit-sign', { sneakPeek: true }, {}, 400],
  ['a show that is over', 'last-warm-night', {}, {}, 400],
  ['a ticket link before the date is approved', 'untitled-spring-thing', { url: 'https://buytickets.at/a/b' }, {}, 400],
  ['a second date request', 'untitled-spring-thing', { date: '2031-01-01' }, { requestDate: true }, 400],
])('%s is refused, and nothing of the edit is kept', async (_, show, fields, more, status) => {
  const { read, save } = await sheetOf(show);
  const before = await read();
  // A valid title and lineup travel with each bad field. Some refusals, such as the one for the
  // second date request, come after the lineup was set, so the comparison below also proves that
  // it is put back.
  expect((await save({ title: 'Other', lineup: 'Nobody Yet', ...fields }, more)).status).toBe(status);
  expect(await read()).toEqual(before);
});

test('a draft’s date and venue are wishes that go out with its date request', async () => {
  const { read, save } = await sheetOf('untitled-spring-thing', 'rafa.d');
  // The sample's request is still open, and a second one would be refused; declining it makes room
  // for this one.
  productionOf(town, 'untitled-spring-thing').dateRequest.status = 'declined';
  const date = town.clock.day(120);
  await save({ date, venueId: 'anvil-room' }, { requestDate: true });
  const { request, dateApproval, venueDecision } = (await read()).guide;
  // The new date takes the place of day 96, the first wish, and the room goes before the two
  // sample venues.
  expect([request.dates[0], request.venueIds[0]]).toEqual([date, 'anvil-room']);
  expect([dateApproval.status, venueDecision.id]).toEqual(['requested', '']);
  // The date of a draft is only a wish, so changing it must not mark the show as moved.
  expect(town.shows.get('untitled-spring-thing')?.movedFrom).toBeUndefined();
});

test('after the date is approved, doors that nobody entered can still be entered until the show is listed', async () => {
  const { read, save } = await sheetOf('untitled-spring-thing', 'rafa.d');
  productionOf(town, 'untitled-spring-thing').dateRequest.status = 'approved';
  Object.assign(town.shows.get('untitled-spring-thing') ?? {}, { doors: '', doorsTime: '' });
  const isLocked = async () => (await read()).guide.sheetFacts.scheduleLocked;
  expect(await isLocked()).toBe(false);
  // The date is settled by the approval alone, even while the doors are still open for entry.
  expect((await save({ date: town.clock.day(99) })).status).toBe(400);
  // Both times go in one save: the lock is judged by the stored show, so entering the doors does
  // not shut out the start sent beside them.
  expect((await save({ doorsTime: '19:00', startTime: '20:00' })).status).toBe(200);
  expect(await isLocked()).toBe(true);
  expect((await save({ doorsTime: '18:30' })).status).toBe(400);

  // A show that is already listed is locked even with its doors empty, unlike the draft above.
  Object.assign(town.shows.get('exit-sign') ?? {}, { doors: '', doorsTime: '' });
  expect((await (await sheetOf('exit-sign')).save({ doorsTime: '18:30' })).status).toBe(400);
});

test('what a new show’s sheet says is on the front page once its tickets are linked', async () => {
  const { call, ask } = await visit(app, 'rafa.d');
  const asked = { title: 'Gravity Is a Rumor', preferredDates: [town.clock.day(30)], requestId: 'one' };
  const { eventId } = (await call<{ eventId: string }>('POST', '/workspace/drafts', asked)).body;
  const { save } = await sheetOf(eventId, 'rafa.d');
  const facts = { doorsTime: '19:00', startTime: '20:00', age: '18+', price: '$12', description: 'Bring a chair.' };
  // The last name contains a comma. The subtitle joins names with commas, so the guest's lineup
  // below shows that the names are kept apart elsewhere.
  await save({ ...facts, lineup: 'Kite Hospital\nVelvet Hinge\nNobody, the Band' });
  // Approved directly in the records, since a ticket link is refused until then.
  productionOf(town, eventId).dateRequest.status = 'approved';
  expect((await save({ url: 'https://buytickets.at/morvane/gravity' })).status).toBe(200);
  const feed = (await (await ask('/data/shows.json')).json()) as ShowFeed;
  expect(feed.shows.find(({ id }) => id === eventId)).toMatchObject({
    subtitle: 'Kite Hospital, Velvet Hinge, Nobody, the Band',
    doorsTime: '19:00',
    showTime: '20:00',
    age: '18+',
    admission: { type: 'fixed', amount: 12 },
    description: 'Bring a chair.',
    status: 'available',
  });
  const guest = await (await visit(app)).call<GuestShowView>('GET', `/entry/shows/${eventId}`);
  expect(guest.body.lineup.map(({ name }) => name)).toEqual(['Kite Hospital', 'Velvet Hinge', 'Nobody, the Band']);
  // No listing field is sent this time; the lineup alone must still change the public subtitle.
  await save({ lineup: 'Kite Hospital\nPaper Lanterns' });
  expect(town.shows.get(eventId)?.subtitle).toBe('Kite Hospital, Paper Lanterns');
});

// The second title is also the name of a band on the bill. The subtitle then leaves that band out
// and says only who plays with it, while the lineup keeps both.
test.each(['Gravity Is a Rumor', 'Velvet Hinge'])(
  'a band that is confirmed after “%s” came out joins the public bill everywhere',
  async (title) => {
    const { call, ask } = await visit(app, 'rafa.d');
    const asked = { title, preferredDates: [town.clock.day(30)], requestId: 'one' };
    const { eventId } = (await call<{ eventId: string }>('POST', '/workspace/drafts', asked)).body;
    const { read, save } = await sheetOf(eventId, 'rafa.d');
    await save({ lineup: 'Velvet Hinge\nPaper Lanterns' });
    // Makes a new offer at revision 0, or changes an existing one when `before` brings its id and
    // revision. Returns the id for that second step.
    const offer = async (artistId: string, status: string, before = {}) => {
      const sent = { artistId, slot: 'primary', status, conflictChecked: true, revision: 0, ...before };
      const { body, status: code } = await call<AgencySaved>('POST', `/workspace/agency/show/${eventId}/offer`, sent);
      expect(code).toBe(200);
      return body.id;
    };
    const id = await offer('paper-lanterns', 'offered');
    await offer('velvet-hinge', 'confirmed');
    productionOf(town, eventId).dateRequest.status = 'approved';
    await save({ url: 'https://buytickets.at/morvane/gravity' });
    // Both names were typed into the sheet, but a band whose offer is still open is held back from
    // the lineup.
    expect((await read()).guide.sheetFacts.lineup).toBe('Velvet Hinge');
    await offer('paper-lanterns', 'confirmed', { id, revision: 1 });

    // Velvet Hinge stays first although Paper Lanterns had the earlier offer.
    const names = ['Velvet Hinge', 'Paper Lanterns'];
    expect((await read()).guide.sheetFacts.lineup).toBe(names.join('\n'));
    const feed = (await (await ask('/data/shows.json')).json()) as ShowFeed;
    const { subtitle } = feed.shows.find((show) => show.id === eventId) ?? {};
    expect(subtitle).toBe(title === 'Velvet Hinge' ? 'with Paper Lanterns' : names.join(', '));
    const guest = await (await visit(app)).call<GuestShowView>('GET', `/entry/shows/${eventId}`);
    expect(guest.body.lineup.map(({ name }) => name)).toEqual(names);
  },
);

test('a band that plays hears when the doors of an unpublished show move, and not when they are first set', async () => {
  const { call } = await visit(app, 'rafa.d');
  const asked = { title: 'Kettle Black', preferredDates: [town.clock.day(30)], requestId: 'one' };
  const { eventId } = (await call<{ eventId: string }>('POST', '/workspace/drafts', asked)).body;
  const offer = { artistId: 'velvet-hinge', slot: 'primary', status: 'confirmed', conflictChecked: true, revision: 0 };
  await call('POST', `/workspace/agency/show/${eventId}/offer`, offer);
  const { save } = await sheetOf(eventId, 'rafa.d');
  // Looks through the notices of all accounts and keeps just the part about this change; a notice
  // without it adds nothing.
  const told = () =>
    [...town.notices.values()].flatMap(({ text }) => text.match(/Kettle Black: the show changed.*/) ?? []);
  await save({ doorsTime: '19:30' });
  expect(told()).toEqual([]);
  await save({ doorsTime: '19:00' });
  // Compared as sets, because the same words may go to more than one person.
  expect(new Set(told())).toEqual(new Set(['Kettle Black: the show changed: doors 7:00 PM']));
});
