/*
 * Sends requests to one app over one sample town and checks what members of different rights get
 * back, then calls the team, lead and chunk functions directly for rules that need no request. The
 * helper `as` gives each visitor a `call`, and its `calendar` and `project` fetch again each time,
 * so an expectation sees what the requests before it changed. The town is shared and never reset:
 * the tests build on each other's changes and have to run in the order they stand in.
 */
import { expect, test } from 'vitest';
import type { CalendarView, CrewBrief, PersonalEntries } from '../../../site/records/calendar-records.ts';
import { visit } from '../../../testing/visits.ts';
import type { Account } from '../../account/people.ts';
import { showAtWork } from '../../production/productions.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { createApp } from '../../server/app.ts';
import { openTown } from '../../server/town.ts';
import { changeTeam } from '../promoter-team.ts';
import { changeLead } from './assign-promoter.ts';
import { chunksOf } from './crew-brief.ts';

/**
 * Shared by all tests below. The reassignment test takes the spring show away from rafa.d, so the
 * test that expects it in his calendar has to come before it.
 */
const town = openTown();
const app = createApp(town);

/**
 * Nothing is kept between calls, so `project` gives undefined as soon as a show leaves the
 * visitor's list, which several tests rely on.
 */
const as = async (username: string) => {
  const { call } = await visit(app, username);
  const calendar = async () => (await call<CalendarView>('GET', '/workspace/personal-calendar')).body;
  const project = async (id: string) => (await calendar()).projects.find(({ event }) => event.id === id);
  return { call, calendar, project };
};
const ines = await as('ines.k');
const rafa = await as('rafa.d');
const ruth = await as('ruth.n');

test.each([
  ['juno.park', 'GET', '/workspace/personal-calendar'],
  ['rafa.d', 'PUT', '/workspace/shows/untitled-spring-thing/priority'],
  ['rafa.d', 'POST', '/workspace/shows/untitled-spring-thing/assign-promoter'],
  ['rafa.d', 'POST', '/workspace/shows'],
  ['tomas.r', 'GET', '/workspace/discord?eventId=low-tide-signal'],
])('%s may not %s %s', async (username, method, path) => {
  // The POST to /workspace/shows takes its show from the body, while the two longer paths already
  // name theirs. A GET is sent without a body.
  const sent = method === 'GET' ? undefined : { eventId: 'untitled-spring-thing' };
  expect((await (await as(username)).call(method, path, sent)).status).toBe(403);
});

test('a promoter is sent their own productions and nobody else’s draft', async () => {
  expect(await rafa.project('untitled-spring-thing')).toMatchObject({ workflow: { datePending: true } });
  expect(await ruth.calendar()).toMatchObject({ events: [], promoters: [], canSetPriority: false });
  expect(await ruth.project('untitled-spring-thing')).toBeUndefined();
});

test('a priority starts the production of a scene show, also after somebody has only looked at it', async () => {
  // The calendar lists archived shows first and unstarted scene shows after them, so the last
  // event is one whose production can be started.
  const id = (await ines.calendar()).events.at(-1)?.id ?? '';
  await ines.call('GET', `/workspace/desk/show/${id}/navigation`);
  // Looking at the navigation must not count as work, or the show would move from the events to
  // the projects.
  expect(await ines.project(id)).toBeUndefined();
  // Revision 0 is what a list shows for an unstarted production. The first call starts it, so the
  // same 0 is out of date in the second call and gives 409.
  const choose = () => ines.call('PUT', `/workspace/shows/${id}/priority`, { priority: 'done', revision: 0 });
  const { body } = await choose();
  expect(await ines.project(id)).toMatchObject({ ...body, priority: 'done' });
  expect((await choose()).status).toBe(409);
});

test('a reassigned show changes hands once, and both leads are told', async () => {
  const id = 'untitled-spring-thing';
  const sent = { promoter: sampleId('ruth.n'), revision: String((await ines.project(id))?.revision), requestId: 'a' };
  const assign = async (more = {}, show = id) =>
    (await ines.call('POST', `/workspace/shows/${show}/assign-promoter`, { ...sent, ...more })).status;
  expect(await assign({ promoter: sampleId('juno.park') })).toBe(400);
  // Repeating request id 'a' is answered like the first time. A new id 'b' with the same revision
  // is a new request, and by then that revision is old.
  expect([await assign(), await assign(), await assign({ requestId: 'b' })]).toEqual([200, 200, 409]);
  expect([(await ruth.project(id))?.lead?.username, await rafa.project(id)]).toEqual(['ruth.n', undefined]);
  // Three requests were sent above but one handover took place, so there is one notice for each of
  // the two leads.
  const told = [...town.notices.values()].filter(({ show, text }) => show === id && /now lead/.test(text));
  expect(told.map(({ account }) => account)).toEqual(['ruth.n', 'rafa.d'].map(sampleId));
  const { revision } = (await ines.project('last-warm-night')) ?? {};
  expect(await assign({ revision, requestId: 'c' }, 'last-warm-night')).toBe(409);
});

test('personal entries are the member’s own, within the days asked for', async () => {
  // Both numbers are days counted from the town's today: -1 to 0 is yesterday and today, 1 to 30
  // starts tomorrow.
  const entriesOf = async (username: string, from: number, until: number) => {
    const range = `from=${town.clock.day(from)}&until=${town.clock.day(until)}`;
    const { call } = await as(username);
    return (await call<PersonalEntries>('GET', `/workspace/personal-calendar/entries?${range}`)).body.entries;
  };
  const door = { kind: 'shift', path: '#/work/shifts/low-tide-signal-door' };
  expect(await entriesOf('tomas.r', -1, 0)).toContainEqual(expect.objectContaining(door));
  expect(await entriesOf('tomas.r', 1, 30)).not.toContainEqual(expect.objectContaining(door));
  expect(await entriesOf('ruth.n', -1, 0)).not.toContainEqual(expect.objectContaining(door));
});

test('the brief of a week holds the calls of one’s own shows, without their notes, in messages that fit', async () => {
  const week = `/workspace/discord?week=${town.shows.get('rust-carnival')?.date}`;
  const { body } = await rafa.call<CrewBrief>('GET', week);
  // No asterisk may stand between the title and the call. The bold title of a following show would
  // break the match, so the call has to belong to this one.
  expect(body.chunks.join()).toMatch(/\*\*Rust Carnival\*\*[^*]*Door call · \d/);
  // The whole body is searched, as notes could slip into the cards as well as into the messages.
  expect(JSON.stringify(body)).not.toContain('Fire barrels');
  expect(JSON.stringify((await ruth.call('GET', week)).body)).not.toContain('Rust Carnival');
  // Ten lines of 50 characters and forty of 100 make 4,549 characters with their line breaks,
  // which takes three messages. No line is blank, so trimming loses nothing and the joined chunks
  // must equal the input.
  const lines = Array.from({ length: 50 }, (_, at) => String(at).repeat(50));
  const chunks = chunksOf(lines);
  expect([chunks.join('\n'), chunks.every(({ length }) => length <= 2000)]).toEqual([lines.join('\n'), true]);
});

test('a co-promoter who has led is one again, unless they are no promoter any more', () => {
  const [sol, lead, other] = ['sol', 'rafa.d', 'ruth.n'].map(sampleId) as [string, string, string];
  // Looked up anew for each change, so that no step works with a production read before the
  // previous one.
  const work = () => showAtWork(town, town.accounts.get(sol) as Account, 'rust-carnival');
  changeLead(work(), lead);
  changeTeam(work(), 'add', other);
  // The lead passes to `other` and straight back, which leaves `other` as somebody who has led.
  const giveAndTakeBack = () => {
    for (const id of [other, lead]) changeLead(work(), id);
  };
  giveAndTakeBack();
  expect(work().production.team).toContain(other);
  // Without roles and reviews the profile verifies no kind of work, so the same round trip must
  // now leave `other` off the team.
  Object.assign(town.profiles.get(other) ?? {}, { roles: [], reviews: [] });
  giveAndTakeBack();
  expect(work().production.team).not.toContain(other);
});
