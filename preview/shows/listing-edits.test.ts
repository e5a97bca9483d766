/** An edit changes what was edited and nothing else, and every reader is told the same about a show. */
import { beforeEach, expect, test } from 'vitest';
import type { EventPage, FriendsGoing, ShowEditing } from '../../site/records/show-answers.ts';
import { hoursOf } from '../../site/shows/shared/show-hours.ts';
import { visit } from '../../testing/visits.ts';
import { startFollowing } from '../account/follow-graph.ts';
import { carryName } from '../pages/renamed-band.ts';
import { createApp } from '../server/app.ts';
import { hour } from '../server/clock.ts';
import { openTown, type Town } from '../server/town.ts';
import { calendarOf } from './ical.ts';
import { recordEdit } from './show-edits.ts';
import type { ShowRecord } from './shows.ts';

/**
 * Opens a town and builds the app on it before each test, then checks what readers are told after
 * a show, a plan or a band's name changes. Some tests go through the routes, editing as one member
 * and reading as another; others call functions such as recordEdit, calendarOf and carryName on
 * the records directly. They all lean on shows, bands and members that are in the town from the
 * start and are named here by id.
 */
let town: Town;
let app: ReturnType<typeof createApp>;

beforeEach(() => {
  town = openTown();
  app = createApp(town);
});

/**
 * The cast takes for granted that the town has the show; a mistyped id gives undefined and fails
 * only where it is used.
 */
const held = (id: string) => town.shows.get(id) as ShowRecord;
/**
 * Joins folded calendar lines again, so that an expected text is found even where a fold fell
 * inside it.
 */
const read = async (path: string) => (await (await app.request(path)).text()).replaceAll('\r\n ', '');
const page = async (id: string) => (await (await visit(app, 'juno.park')).call<EventPage>('GET', `/events/${id}`)).body;

/** Saves a show's editor with the given fields changed. */
const edit = async (id: string, change: object) => {
  const { call } = await visit(app, 'ida.g');
  // The revision has to go back with the form, as the route checks it against the present one.
  const { event, revision } = (await call<ShowEditing>('GET', `/events/${id}/edit`)).body;
  const { approvedAt, items } = event.publicSchedule ?? {};
  // These are defaults for what the event may lack under these names: set times sit inside
  // publicSchedule there, so the form's two fields are rebuilt from it.
  const form = {
    admission: { type: 'unknown', currency: 'USD' },
    publishSetTimes: !!approvedAt,
    publicSetTimes: items,
  };
  // Later spreads win: the event's own values replace the defaults, and the change under test
  // replaces both. The reason is needed once an imported show is changed.
  const answer = await call('PUT', `/events/${id}/edit`, { ...form, ...event, revision, reason: 'Asked', ...change });
  expect(answer.body.error).toBeUndefined();
  return page(id);
};

test('what was settled before a show was public is no news', () => {
  // The stored publicChange is taken out, so whatever the assertion finds was put there by
  // recordEdit.
  const { publicChange, ...show } = held('exit-sign');
  // Both rounds move the doors and end with a public show; they differ only in whether it was
  // public before.
  for (const published of [false, true]) {
    recordEdit(town, { ...show, published }, { ...show, published: true, doorsTime: '18:05' });
    expect(held('exit-sign').publicChange).toEqual(published ? { fields: ['doors'] } : undefined);
  }
});

test('a price in words outlasts other edits, until a price is listed', async () => {
  // The form carries an admission of type unknown without an amount, which the editor takes as a
  // price left alone, so the words stay.
  const { admission, history } = await edit('kiln-song', { title: 'Kiln Songs' });
  expect(admission.price.label).toBe('12 with a mug · price basis unconfirmed');
  expect(history.updates.at(-1)?.changes).toMatchObject([{ key: 'title' }]);
  expect((await edit('kiln-song', { admission: { type: 'free' } })).admission.price.label).toBe('Free entry');
});

test('a stored end stays with its hours and goes with them', async () => {
  expect((await edit('second-hand-moon', { age: '21+' })).event.endTime).toBe('20:30');
  const { event } = await edit('second-hand-moon', { time: '9 PM to 11 PM', showTime: '21:00' });
  const { start, end } = hoursOf(event);
  // A missing end would become 0 through Number and give a hugely negative difference, so this
  // also proves that the new range supplied an end.
  expect(Number(end) - Number(start)).toBe(2 * hour);
});

test('set times keep their stamp until they are published anew, and every earlier date is kept', async () => {
  const { event, setTimesApprovedAt } = await page('rust-carnival');
  // Saving the same sets again must not renew the approval.
  expect((await edit('rust-carnival', {})).setTimesApprovedAt).toBe(setTimesApprovedAt);
  const second = town.clock.day(60);
  const third = town.clock.day(67);
  expect((await edit('rust-carnival', { date: second, publishSetTimes: false })).setTimes).toEqual([]);
  // Unpublishing dropped the stamp but not the items, which come back in the form; that is why
  // they can be published here without being entered again.
  const { history, setTimes } = await edit('rust-carnival', { date: third, publishSetTimes: true });
  // The first date and the one in between are listed, oldest first; the present one is not.
  expect(history.previousDates).toEqual([event.date, second]);
  expect(setTimes).not.toEqual([]);
});

test('a show that is back on its first date is not rescheduled', async () => {
  const { date } = held('exit-sign');
  expect((await edit('exit-sign', { date: town.clock.day(60) })).event.occurrence?.state).toBe('rescheduled');
  // Back on the first date, even the day it was moved to in between is expected to be forgotten.
  const { event, history } = await edit('exit-sign', { date });
  expect([event.occurrence, event.previousDate, history.previousDates]).toEqual([undefined, undefined, []]);
});

test('a postponed show never becomes the archive', async () => {
  // Two weeks past the listed date, so only the postponement can keep the show from counting as
  // past.
  town.clock.set(Date.parse(held('the-apology-recital').date) + 14 * 24 * hour);
  expect((await page('the-apology-recital')).admission).toMatchObject({ state: 'postponed', past: false });
});

test.each([
  ['everyone', true],
  ['only_you', false],
])('a friend’s plan for %s is told: %s', async (audience, told) => {
  const juno = await visit(app, 'juno.park');
  const theo = await visit(app, 'theo.l');
  // The follow is there in both rows, which leaves the audience as the only difference between
  // them.
  startFollowing(town, 'person-theo-l', 'profile:person-juno-park');
  // Revision 0 stands for having no plan yet.
  await juno.call('PUT', '/plans/seven-eight/going', { revision: 0, going: true, audience });
  const { friends } = (await theo.call<FriendsGoing>('GET', '/event-friends/seven-eight')).body;
  expect(friends.some(({ username }) => username === 'juno.park')).toBe(told);
});

// A show that is on has its bare title right after SUMMARY:, so a stray prefix would fail its row.
test.each([
  ['public.ics?event=the-apology-recital', 'SUMMARY:Postponed: The Apology Recital'],
  ['public.ics?event=kite-hospital-in-daylight', 'STATUS:CANCELLED'],
  ['public.ics?event=foghorn-in-e&scene=scene-morvane', 'Doors 8:00 PM · New York time'],
  ['public.ics?event=hall-warming', 'SUMMARY:Hall Warming'],
  ['embed', '<strong>Cancelled</strong>'],
  ['embed', '<strong>Postponed</strong>'],
])('/calendars/%s says %s', async (address, words) => {
  expect(await read(`/calendars/${address}`)).toContain(words);
});

test('a calendar escapes its texts, reads a listed range, and outlasts an odd show', () => {
  // Without the stored end and start, the hours can come only from the written range.
  const { endTime, showTime, ...show } = held('rust-carnival');
  const shows = [
    { ...show, date: '0027-01-08' },
    { ...show, date: '2027-01-08', time: '7:30 PM to 11 PM', title: 'A, B; C\\\rEND:VEVENT' },
  ];
  const lines = calendarOf('Shows', shows, 'https://site.example', 0).split('\r\n');
  // The backslash is doubled and the lone carriage return becomes \n, which makes three
  // backslashes in a row and keeps END:VEVENT inside the title.
  expect(lines).toContain(String.raw`SUMMARY:A\, B\; C\\\nEND:VEVENT`);
  // 11 PM on the 8th, eight hours behind UTC, is 07:00 on the 9th.
  expect(lines).toContain('DTEND:20270109T070000Z');
});

test('bands whose names begin alike are told apart in the line below the title', async () => {
  // An unknown id would rename a throwaway object, and the test would fail later on.
  const name = (id: string, name: string) => Object.assign(town.bands.get(id) ?? {}, { name });
  const line = () => held('exit-sign').subtitle;
  name('marrow', 'Hinge');
  name('velvet-hinge', 'Hinge, the Band');
  // Splitting at commas would find three names here, but there are two: "Hinge" and "Hinge, the
  // Band".
  Object.assign(held('exit-sign'), { artistIds: ['marrow', 'velvet-hinge'], subtitle: 'Hinge, Hinge, the Band' });
  name('marrow', 'Marrow');
  // The band already has its new name by now, so the old one is passed along to be found in the
  // line.
  carryName(town, 'marrow', 'Hinge', '');
  expect(line()).toBe('Marrow, Hinge, the Band');
  name('marrow', 'Hinge');
  carryName(town, 'marrow', 'Marrow', '');
  await edit('exit-sign', { artistIds: ['marrow'] });
  expect(line()).toBe('Hinge');
});
