/*
 * Sends requests to the work routes as several sample members and compares the answers with what
 * each may see or change. One town and one app serve the whole file, and nothing resets them
 * between tests. Drafts, presets, limits and rules that a test leaves behind are still there for
 * the next, so a new test should choose its titles and shows with that in mind. Dates are counted
 * from the town's clock, which keeps the expected days right whenever the tests run.
 */
import { expect, test } from 'vitest';
import type { StartedProduction } from '../../../site/records/calendar-records.ts';
import type { DeskShowView } from '../../../site/records/desk-records.ts';
import type { GuidedView } from '../../../site/records/production-records.ts';
import type { PresetsView, WorkspaceView } from '../../../site/records/work-page-records.ts';
import { visit } from '../../../testing/visits.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { createApp } from '../../server/app.ts';
import { openTown } from '../../server/town.ts';

const town = openTown();
const app = createApp(town);

const as = async (username: string) => {
  const { call } = await visit(app, username);
  const read = async <Answer>(path: string) => (await call<Answer>('GET', `/workspace${path}`)).body;
  // Unless told otherwise, a draft has the same title and a date 120 days ahead. Fields in `more`
  // replace these, since they are spread last.
  const draft = (more: object) =>
    call<StartedProduction>('POST', '/workspace/drafts', {
      title: 'Lint Social',
      preferredDates: [town.clock.day(120)],
      checkDuplicate: true,
      ...more,
    });
  return { call, read, draft, production: (id: string) => read<GuidedView>(`/shows/${id}`) };
};
const sol = await as('sol');
const ines = await as('ines.k');
const rafa = await as('rafa.d');
const ruth = await as('ruth.n');
const bea = await as('bea.o');

test.each([
  ['juno.park', 'GET', ''],
  ['bea.o', 'POST', '/drafts'],
  ['ines.k', 'GET', '/presets'],
  ['ines.k', 'PUT', '/presets'],
  ['ines.k', 'PUT', '/guide-rules'],
  ['rafa.d', 'PUT', '/templates'],
  ['bea.o', 'PUT', '/shows/exit-sign'],
  ['rafa.d', 'POST', '/shows/rust-carnival/template'],
])('%s may not %s /workspace%s', async (username, method, path) => {
  // The body is empty on purpose: the answer must be 403 for missing rights, before any complaint
  // about what was sent. A GET request cannot carry a body, so it gets none.
  const { call } = await as(username);
  expect((await call(method, `/workspace${path}`, method === 'GET' ? undefined : {})).status).toBe(403);
});

test('a contributor’s board holds their own work and no decisions', async () => {
  const { tasks, ...view } = await bea.read<WorkspaceView>('');
  // Comparing whole sets also fails on an empty board, so the contributor must have at least one
  // task.
  expect(new Set(tasks.map(({ assignee }) => assignee))).toEqual(new Set([sampleId('bea.o')]));
  expect(view).toMatchObject({ projects: [], events: [], reviewQueue: [], canStart: false });
});

test('a draft takes its preset as it stood, stays private, and is made once for one request', async () => {
  const save = (roles: string[], assets: string) =>
    sol.call<PresetsView>('PUT', '/workspace/presets', {
      presets: { three: { roles, offsets: { assets, promo: '' } } },
    });
  expect((await save(['video'], '-181')).status).toBe(400);
  await save(['video'], '-50');
  const request = { title: 'Three of a Kind', preset: 'three', requestId: 'first' };
  const { eventId } = (await rafa.draft(request)).body;
  expect((await rafa.draft(request)).body).toEqual({ eventId });
  // The preset is emptied after the draft was made. The checks below pass only if the draft kept
  // its own copy of the role and the offset.
  await save([], '');

  const { guide, event } = await rafa.production(eventId);
  // The draft's date is day 120 and the preset's assets offset is -50, so the second step is due
  // on day 70.
  expect([event.published, guide.steps[1]?.due]).toEqual([false, town.clock.day(70)]);
  expect((await rafa.read<DeskShowView>(`/desk/show/${eventId}`)).coverageGaps).toEqual(['video']);
  expect((await ruth.call('GET', `/workspace/shows/${eventId}`)).status).toBe(403);
});

test('a second show of one name must be confirmed, and a private draft is not given away by it', async () => {
  await rafa.draft({});
  // The title differs from the first only in case and spaces, and must still count as the same
  // name.
  expect((await rafa.draft({ title: ' lint  SOCIAL' })).status).toBe(409);
  expect((await rafa.draft({ confirmDuplicate: true })).status).toBe(200);
  // This member cannot see the private draft, so a 409 here would reveal that it exists.
  expect((await ruth.draft({})).status).toBe(200);
});

test('a past show lends its venue only to those who ran it', async () => {
  const request = { title: 'One More Warm Night', templateShow: 'last-warm-night', reuseVenue: true };
  expect((await ruth.draft(request)).status).toBe(403);
  const { guide } = await rafa.production((await rafa.draft(request)).body.eventId);
  expect(guide.request.venueIds).toEqual([town.shows.get('last-warm-night')?.venueId]);
});

test('a lead saves the notes but not their own limits; staff can take editing away', async () => {
  const id = 'untitled-spring-thing';
  const address = '/workspace/shows/untitled-spring-thing';
  // The current revision is read afresh for each save. A revision in `sent` replaces it, which is
  // how the stale save below is made.
  const put = async (who: typeof rafa, sent: object) =>
    (await who.call('PUT', address, { revision: (await ines.production(id)).project.revision, ...sent })).status;
  expect(await put(rafa, { notes: 'Tent is ours.', checks: { venue: 'waiting' } })).toBe(200);
  expect(await put(rafa, { notes: 'Stale', revision: 1 })).toBe(409);
  expect(await put(rafa, { limits: { assign: true } })).toBe(403);
  // The lead is refused, so the notes sent with it must not be kept; the last check of this test
  // proves that.
  expect(await put(ines, { notes: 'Half saved', leadId: sampleId('juno.park') })).toBe(400);
  expect(await put(ines, { limits: { editProduction: false } })).toBe(200);
  expect(await put(rafa, { notes: 'Locked out' })).toBe(403);
  expect((await ines.production(id)).project.data).toMatchObject({
    notes: 'Tent is ours.',
    checks: { venue: 'waiting' },
  });
});

test('the checklist keeps existing tasks and brings passed deadlines forward to today', async () => {
  const { eventId } = (await rafa.draft({ title: 'Soon', preferredDates: [town.clock.day(20)] })).body;
  const apply = async (template: string) =>
    (await rafa.call('POST', `/workspace/shows/${eventId}/template`, { template, assignee: '' })).body;
  // The first call finishes before the second starts. The short schedule then finds its titles
  // already held and creates nothing.
  expect([await apply('standard'), await apply('short')]).toEqual([{ created: 6 }, { created: 0 }]);
  const dues = (await rafa.production(eventId)).tasks.map(({ due }) => due);
  // The show is on day 20. Three deadlines had passed and moved to day 0; the others fall 14, 7
  // and 1 days before the show.
  expect(dues).toEqual([0, 0, 0, 6, 13, 19].map((days) => town.clock.day(days)));
});

test('a changed rule sends back the passed reports that it bears on, and no others', async () => {
  const statuses = async () => (await ines.production('exit-sign')).guide.steps.slice(0, 2).map(({ status }) => status);
  // Rules are sent as a full set, with the current values around the changed one, so that only
  // that one differs.
  const save = (more: object) => sol.call('PUT', '/workspace/guide-rules', { rules: { ...town.guideRules, ...more } });
  const [proposal, assets] = await statuses();
  expect(proposal).toBe('passed');
  expect((await save({ normalMin: '9' })).status).toBe(400);
  // This bound concerns night bills alone, so the passed proposal of this show must stay passed.
  // The normal maximum changed below does bear on it.
  await save({ nightMax: '9' });
  expect(await statuses()).toEqual([proposal, assets]);
  await save({ normalMax: '6' });
  expect(await statuses()).toEqual(['changed', assets]);
});
