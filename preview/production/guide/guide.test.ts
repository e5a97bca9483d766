/** The rules of a guide: patches, the way of a phase through its review, the date, the listing and the deadlines. */
import { beforeEach, expect, test } from 'vitest';
import type { DeadlinePlan, FieldHistory, GuidedView, GuidePhase } from '../../../site/records/production-records.ts';
import { visit } from '../../../testing/visits.ts';
import { createApp } from '../../server/app.ts';
import { openTown, type Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';

/**
 * Assigned again before each test, because the tests write straight into its stores as well as
 * through the app.
 */
let town: Town;
let app: ReturnType<typeof createApp>;

beforeEach(() => {
  town = openTown();
  app = createApp(town);
});

/**
 * Visits the app as one person and returns helpers that are bound to one show. Two people on the
 * same show need two calls, as in the test of the draft's date.
 */
const onShow = async (username: string, id = 'exit-sign') => {
  const { call } = await visit(app, username);
  const show = `/workspace/shows/${id}`;
  const view = async () => (await call<GuidedView>('GET', show)).body;
  const phase = async (name: string) => (await view()).guide.steps.find((step) => step.id === name) as GuidePhase;
  // Reads the revision right before each request, so that writes in a row do not fail on an old
  // one. `body` is spread last and could replace it.
  const write = async <Answer>(method: string, path: string, body = {}) =>
    call<Answer>(method, `${show}/guide/${path}`, { revision: (await view()).project.revision, ...body });
  // Without a `base`, the phase's present fields are the starting values, so the patch fits what
  // is saved. A test that passes its own `base` plays an editor who began from older values.
  const save = async (name: string, fields: object, base?: object, rows = {}) =>
    write('PUT', name, { patch: { base: { fields: base ?? (await phase(name)).fields }, changes: { fields }, rows } });
  return { call, show, view, phase, write, save };
};

test('the sample guide has a phase in every status', async () => {
  // The order of the expected list is the order of the phases, from the proposal to the sixth one.
  const { steps } = (await (await onShow('ines.k')).view()).guide;
  expect(steps.slice(0, 6).map(({ status }) => status)).toEqual([
    'passed',
    'changed',
    'submitted',
    'revision',
    'failed',
    'draft',
  ]);
});

test('a field that shows what other records say is ready without being saved', async () => {
  // Nothing is saved in this test, so the two requirements that are done must come from values
  // outside the stored phase.
  const { requirements } = await (await onShow('ines.k', 'rust-carnival')).phase('final');
  expect(requirements.filter(({ done }) => done).map(({ key }) => key)).toEqual(['loadIn', 'parking']);
});

test('a patch is saved whole or not at all, twice does no harm, and the history leads back', async () => {
  const { call, show, view, phase, write, save } = await onShow('ines.k');
  // The space after the name is part of the test: the text is kept as typed, and the next save but
  // two continues from it.
  expect((await save('final', { staffNames: 'Kit ' }, { staffNames: '' })).status).toBe(200);
  const { revision } = (await view()).project;
  // The base is out of date by now, since 'Kit ' is saved and not ''. It is still no conflict,
  // because the saved value equals the new one, and without a change the revision stays as it is.
  expect((await save('final', { staffNames: 'Kit ' }, { staffNames: '' })).status).toBe(200);
  // `vendorList` would fit by itself, but `staffNames` is saved as 'Kit ' while the patch goes
  // from '' to 'Lena'. That one conflict refuses both, which is why `vendorList` is still empty at
  // the end of the test.
  expect(
    (await save('final', { vendorList: 'Tea', staffNames: 'Lena' }, { vendorList: '', staffNames: '' })).status,
  ).toBe(409);
  expect((await view()).project.revision).toBe(revision);
  // This begins with the saved 'Kit ' and comes from the same person, so it extends the first
  // history entry. 'Nobody' does not begin with the earlier text and opens a second one. That
  // makes two entries after three changes, the newest first.
  await save('final', { staffNames: 'Kit and Lena' });
  await save('final', { staffNames: 'Nobody' });
  const { entries } = (await call<FieldHistory>('GET', `${show}/guide/final/history`)).body;
  expect(entries.map(({ changes }) => changes[0]?.after)).toEqual(['Nobody', 'Kit and Lena']);
  // The newest entry went from 'Kit and Lena' to 'Nobody', so restoring its first change brings
  // 'Kit and Lena' back.
  await write('POST', 'final/history', { id: entries[0]?.id, index: 0 });
  expect((await phase('final')).fields).toMatchObject({ staffNames: 'Kit and Lena', vendorList: '' });
});

test('what may not be written is refused', async () => {
  // Builds a patch that adds `count` guests of one band to an empty list. The ids and last names
  // are counted up, so no two rows are the same.
  const guests = (count: number) => {
    const next = Array.from({ length: count }, (_, at) => ({
      id: `${at}`,
      value: { band: 'Marrow', first: 'A', last: `${at}` },
    }));
    return { guestlist: { base: [], next, moved: [] } };
  };
  const [coming, tonight, past] = await Promise.all(
    ['exit-sign', 'low-tide-signal', 'last-warm-night'].map((id) => onShow('ines.k', id)),
  );
  const rafa = await onShow('rafa.d', 'rust-carnival');
  // The requests run one after another, and the statuses below stand in the same order. The packet
  // gets 403 because its writer is no admin, and '1.5' gets 400 because a number field takes
  // digits only.
  const answers = [
    await coming?.save('showweek', { packet: 'Mine' }),
    await coming?.save('showweek', {}, {}, guests(3)),
    await tonight?.save('showweek', {}, {}, guests(1)),
    await past?.save('final', { parking: 'Late' }),
    await coming?.save('public', { ticketsSold: '1.5' }),
    await coming?.write('POST', 'content/submit'),
    await rafa.write('POST', 'final/review', { status: 'passed' }),
    await (await visit(app, 'juno.park')).call('GET', '/workspace/shows/exit-sign/guide'),
  ];
  expect(answers.map((answer) => answer?.status)).toEqual([403, 400, 400, 400, 400, 400, 403, 403]);
});

test('a review is of what was handed in; asked-for proof and lapsed exceptions hold the next submission back', async () => {
  const { phase, write, save } = await onShow('sol');
  // The caption changes after the phase was handed in, so it is listed under `changes` and the
  // review gets 409. Once the phase is submitted again, the review goes through.
  await save('promo', { caption: 'Other words' });
  expect((await phase('promo')).changes).toEqual([{ field: 'caption', label: 'Announcement caption' }]);
  expect((await write('POST', 'promo/review', { status: 'passed' })).status).toBe(409);
  await write('POST', 'promo/submit');
  // This decision puts the phase into `revision` and blocks it until proof is there.
  await write('POST', 'promo/review', { status: 'proof_required', note: 'Show me.' });
  expect(await phase('promo')).toMatchObject({ status: 'revision', canSubmit: false, report: { proofRequired: true } });
  // The same request is sent twice, and both answers must be equal.
  expect((await write('POST', 'promo/evidence')).body).toEqual((await write('POST', 'promo/evidence')).body);
  expect((await phase('promo')).canSubmit).toBe(true);
  // By now the proof is given and `canSubmit` was true. These saves leave the exception with an
  // `invalidatedAt`, and that alone holds the phase back again.
  await save('promo', { bandsHaveAssets: true });
  await save('promo', { bandsHaveAssets: false });
  expect(await phase('promo')).toMatchObject({
    canSubmit: false,
    exceptions: [{ invalidatedAt: expect.any(String) }],
  });
});

test('a draft gets its date, peeks out, and is published by its ticket link', async () => {
  const id = 'untitled-spring-thing';
  const rafa = await onShow('rafa.d', id);
  const ines = await onShow('ines.k', id);
  // Sends the ticket link and the listing together. The end time is fixed, so the tests vary only
  // the link and the peek.
  const list = (url: string, sneakPeek: boolean) =>
    rafa.write('PUT', 'homepage-ticket', { url, publicListing: { sneakPeek, endTime: '22:00' } });
  // The same call succeeds further down, once the date is approved.
  expect((await list('', true)).status).toBe(400);
  const date = town.clock.day(103);
  // The status tells the two refusals apart: 403 is about who asks, and 400 is about a date only 5
  // days ahead.
  expect((await rafa.write('POST', 'date', { status: 'approved', date })).status).toBe(403);
  expect((await ines.write('POST', 'date', { status: 'approved', date: town.clock.day(5) })).status).toBe(400);
  await ines.write('POST', 'date', { status: 'approved', date, venueId: 'kiln-yard' });
  await list('', true);
  expect(town.shows.get(id)).toMatchObject({
    date,
    venueId: 'kiln-yard',
    teaser: true,
    published: true,
    endTime: '22:00',
  });
  // The first approved date of a draft must not look like a show that was moved.
  expect(town.shows.get(id)?.movedFrom).toBeUndefined();
  expect((await list('javascript:alert(1)', true)).status).toBe(400);
  // This link turns the ticket to the `listing` mode. Sending it once more is refused, so the
  // order of these last requests matters.
  await list('https://buytickets.at/morvane/spring', true);
  expect((await rafa.view()).guide).toMatchObject({ homepageTicket: { mode: 'listing' }, publicEventId: id });
  expect((await list('https://buytickets.at/morvane/spring', true)).status).toBe(400);
});

test('a venue without a page outlasts the approval of the date', async () => {
  const id = 'untitled-spring-thing';
  const show = town.shows.get(id) as ShowRecord;
  // Written straight into the store, to get a show whose venue has a name but an id that stands
  // for no page.
  town.shows.set(id, { ...show, venueId: 'gone', venue: 'The yard' });
  const date = town.clock.day(103);
  await (await onShow('ines.k', id)).write('POST', 'date', { status: 'approved', date, venueId: '' });
  expect(town.shows.get(id)).toMatchObject({ date, venue: 'The yard' });
});

test('a venue that is to be decided later stays among those that were asked for', async () => {
  const id = 'untitled-spring-thing';
  const show = town.shows.get(id) as ShowRecord;
  // Puts a chosen venue on the draft first, so that the empty `venueId` of the approval has
  // something to clear.
  town.shows.set(id, { ...show, venueId: 'anvil-room', venue: 'The Anvil Room' });
  const ines = await onShow('ines.k', id);
  await ines.write('POST', 'date', { status: 'approved', date: town.clock.day(103), venueId: '' });
  expect(town.shows.get(id)?.venueId).toBe('');
  // The cleared venue must turn up in the request, or the wish for it would be lost with the
  // approval.
  expect((await ines.view()).guide.request.venueIds).toContain('anvil-room');
});

test('a draft that is linked to a public show takes its guide along', async () => {
  const { view, phase, write } = await onShow('sol', 'untitled-spring-thing');
  // The list is filled only for an admin who looks at an unpublished show, so this visit needs
  // both.
  const [listed] = (await view()).guide.linkableEvents;
  expect((await write('POST', 'link', { eventId: listed?.id })).status).toBe(200);
  // `view` still asks for the draft's address but gets the public show. The lead and the show type
  // below come from the draft.
  expect(await view()).toMatchObject({
    event: { id: listed?.id },
    project: { data: { lead: { name: 'Rafael Duarte' } } },
  });
  expect((await phase('proposal')).fields.showType).toBe('day');
});

test('deadlines are applied only as they were previewed', async () => {
  const { call, show, phase, write } = await onShow('ines.k');
  const task = { kind: 'decision', title: 'Name the crew', due: town.clock.day(18) };
  const { id } = (await call<{ id: string }>('POST', `${show}/tasks`, task)).body;
  // Ties the task to the phase. The plan can then move it together with the phase's deadline.
  await write('POST', 'final/phase-task', { taskId: id, reason: 'It is the work.', confirm: true });
  const plan = { moveLinked: true, selectedTasks: [id], reason: 'Late start', dates: { final: town.clock.day(19) } };
  const { signature } = (await write<DeadlinePlan>('POST', 'schedule-preview', plan)).body;
  const apply = (body: object) => write('PUT', 'schedule', { ...body, preview: signature, confirm: true });
  // The signature belongs to the plan with day 19. The same signature with day 20 is refused, and
  // the unchanged plan then goes through.
  expect((await apply({ ...plan, dates: { final: town.clock.day(20) } })).status).toBe(409);
  await apply(plan);
  // The task was due on day 18 and now has the new deadline of the phase, day 19.
  expect(town.tasks.get(id)?.due).toBe(plan.dates.final);
  expect(await phase('final')).toMatchObject({
    due: plan.dates.final,
    contract: { deadline: { reason: 'Late start' } },
  });
});

test('the lineup of a draft follows its offers, and who only reads a show saves nothing', async () => {
  const spring = await onShow('rafa.d', 'untitled-spring-thing');
  // Gives the name of the first offer with this slot and status, or undefined if there is none.
  const named = (slot: string, status: string) =>
    [...town.offers.values()].find(
      (one) => one.show === 'untitled-spring-thing' && one.slot === slot && one.status === status,
    )?.name;
  const { primaryBands, backupBands } = (await spring.phase('proposal')).fields;
  const { confirmedBands } = (await spring.phase('assets')).fields;
  expect(backupBands).toEqual(['The Allotment Brass Band', 'DJ Lost Property', 'The Night Porters']);
  // Also proves that such an offer exists. Without one, the next expectation would hold for
  // undefined and test nothing.
  expect(primaryBands).toContain(named('primary', 'contacted'));
  expect(confirmedBands).not.toContain(named('primary', 'contacted'));
  expect((await spring.view()).guide.bookingManaged).toBe(true);

  // The same person as above, on a show that he can open but not edit.
  const choir = await onShow('rafa.d', 'a-choir-of-car-alarms');
  expect((await choir.view()).rights.editProduction).toBe(false);
  expect((await choir.save('final', { parking: 'Anywhere' })).status).toBe(403);
});
