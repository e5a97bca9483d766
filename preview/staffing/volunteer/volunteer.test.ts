/*
 * Drives the preview app through its HTTP routes as several sample members, and checks what each
 * of them may see and do with volunteer shifts and on the My Work board. Each test starts from a
 * newly opened town, signs people in with `as`, lets them act, and reads the views again to
 * compare what different people get. Where a state is hard to reach through routes, a test changes
 * the records or the clock in `town` directly, and the app sees this because it is built over the
 * same object.
 */
import sharp from 'sharp';
import { beforeEach, expect, test } from 'vitest';
import type { WorkspaceFile } from '../../../site/records/desk-records.ts';
import type { MyWorkView } from '../../../site/records/my-work-records.ts';
import type { CrewOpportunity } from '../../../site/records/open-work-records.ts';
import type { VolunteerHome, VolunteerTask } from '../../../site/records/volunteer-records.ts';
import { visit } from '../../../testing/visits.ts';
import type { Task } from '../../production/tasks/tasks.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { createApp } from '../../server/app.ts';
import { hour } from '../../server/clock.ts';
import { openTown, type Town } from '../../server/town.ts';
import { agreeTo } from '../shifts/moves.ts';
import type { Shift } from '../shifts/shifts.ts';

/**
 * Shared by the helpers and the tests, and replaced before each test, so changes made by one test
 * do not reach the next. `as` reads it when it is called, so call `as` inside a test.
 */
let town: Town;
beforeEach(() => {
  town = openTown();
});

/**
 * Signs a member in and returns three ways to use the app: `call` for any route, `read` for the
 * task view of a shift, and `act` for an action on it.
 */
const as = async (username: string) => {
  const { call } = await visit(createApp(town), username);
  const read = async (id: string) => (await call<VolunteerTask>('GET', `/workspace/volunteer/shift/${id}`)).body;
  // Reads the task first, so that the revisions sent are the current ones for this member. That is
  // why two people can act in turn without a test keeping track of revisions.
  const act = async (id: string, action: string, more: object = {}) => {
    const { revision, submission, streetRoute } = await read(id);
    // A task without a submission counts as submission revision 0. The route revision stays
    // undefined for a shift that has no street route.
    const sent = {
      revision,
      submissionRevision: submission?.revision ?? 0,
      routeRevision: streetRoute?.revision,
      confirm: true,
    };
    // `more` is spread last, so a test can replace the default values as well as add fields.
    return call('POST', `/workspace/volunteer/shift/${id}/${action}`, { ...sent, ...more });
  };
  return { call, read, act };
};

test('a draft and its photo are the worker’s alone until submitted, and the photo loses its metadata', async () => {
  const id = 'exit-sign-envelopes';
  const worker = await as('pilar.s');
  const lead = await as('ines.k');
  const stranger = await as('rafa.d');
  // Wider than the 1600 pixels expected below and tagged with an artist, so that both the scaling
  // and the removal of metadata show in the result.
  const photo = sharp({ create: { width: 2000, height: 10, channels: 3, background: 'red' } }).withExif({
    IFD0: { Artist: 'Pilar' },
  });
  const base64 = (await photo.jpeg().toBuffer()).toString('base64');
  await worker.act(id, 'proof', { name: 'table.jpg', base64, permittedPhoto: true, noBystanders: true });
  const href = (await worker.read(id)).submission?.files[0]?.href ?? '';
  expect((await lead.read(id)).submission).toBeUndefined();
  // The file answers 404 to the lead while the proof is a draft. The same address works for the
  // lead after submission, so it must not change when the worker submits.
  expect((await lead.call('GET', href)).status).toBe(404);

  await worker.act(id, 'submission', { notes: 'All sixty.', submit: true });
  // The route gives the file as base64 inside JSON, so it is decoded before its metadata can be
  // read.
  const { exif, width } = await sharp(
    Buffer.from((await lead.call<WorkspaceFile>('GET', href)).body.base64, 'base64'),
  ).metadata();
  expect([exif, width]).toEqual([undefined, 1600]);
  expect((await stranger.call('GET', href)).status).toBe(404);
  const queue = '/workspace/volunteer?view=review&show=exit-sign';
  expect((await stranger.call<VolunteerHome>('GET', queue)).body.canManage).toBe(false);
  // The worker who did the task cannot approve it: the same action that succeeds for the lead
  // below gets 403 here.
  expect((await worker.act(id, 'review', { decision: 'approve', response: 'Fine' })).status).toBe(403);
  await lead.act(id, 'review', { decision: 'approve', response: 'Counted.' });
  const { credit, status } = await worker.read(id);
  expect(status).toBe('completed');
  // `slice(1)` drops the first character of the page link, and the rest serves as the address to
  // request. Only the worker gets this link; for the lead it is the empty text.
  expect((await worker.call('GET', credit?.correctionHref.slice(1) ?? '')).body).toMatchObject({ type: 'volunteered' });
  expect((await lead.read(id)).credit?.correctionHref).toBe('');
});

test('a release is one request, on the task and on its open work; elsewhere the place is opened again', async () => {
  const worker = await as('faye.o');
  const lead = await as('ines.k');
  // Reads the open work as the worker sees it, so that each step on the task page can be compared
  // with the other page.
  const opening = async () =>
    (await worker.call<CrewOpportunity>('GET', '/workspace/opportunities/exit-sign-load-in')).body;
  const { own, remaining } = await opening();
  await worker.act(own?.shiftId ?? '', 'cancel');
  expect((await opening()).own?.state).toBe('cancel_requested');
  await lead.act(own?.shiftId ?? '', 'release', { reason: 'Covered.' });
  // Releasing gives the place back to the open work, so `remaining` rises by one, while the worker
  // still sees the own entry, now as released.
  expect(await opening()).toMatchObject({ remaining: remaining + 1, own: { state: 'released' } });

  // This shift shows the other case: the release makes a successor, whose id is in `next`, and
  // that one is to be filled again.
  await lead.act('exit-sign-sweep', 'release', { reason: 'Good luck.' });
  expect(town.shifts.get(town.shifts.get('exit-sign-sweep')?.next ?? '')?.status).toBe('needed');
});

test('new terms that are accepted, or coming after all, answer a request for release', async () => {
  const worker = await as('faye.o');
  const lead = await as('ines.k');
  const opening = async () =>
    (await worker.call<CrewOpportunity>('GET', '/workspace/opportunities/exit-sign-load-in')).body.own;
  // This is the record in the town's map and not a copy. The pending terms set below reach the
  // server through it, and `move` reads its revision afresh at each call.
  const shift = town.shifts.get((await opening())?.shiftId ?? '') as Shift;
  const said = { requirementsConfirmed: true, confirmTerms: true };
  const move = (who: typeof lead, action: string) =>
    who.call('POST', `/workspace/shifts/${shift.id}`, { ...said, action, revision: shift.revision });
  // Pairs the two views of one request, the lead's task page and the worker's open work, so that a
  // change that reaches only one of them fails.
  const releaseState = async () => [(await lead.read(shift.id)).cancelRequestedAt !== '', (await opening())?.state];
  await worker.act(shift.id, 'cancel');
  expect(await releaseState()).toEqual([true, 'cancel_requested']);
  // The new terms are put on the record directly, with an hour left to answer, since a reply is
  // accepted only while they are open.
  shift.pending = { version: 2, terms: { ...shift.terms, responseUntil: town.clock.stamp(hour) } };
  await move(worker, 'accept_changes');
  expect(await releaseState()).toEqual([false, 'accepted']);
  await move(lead, 'confirm');
  await worker.act(shift.id, 'cancel');
  // The second way to settle a request: the worker asks for release once more after being
  // confirmed, but then arrives.
  await move(lead, 'arrive');
  expect([shift.status, ...(await releaseState())]).toEqual(['attended', false, 'accepted']);
});

test('work for a benefit is confirmed only with the worker’s reservation', async () => {
  const id = 'rust-carnival-stools';
  const lead = await as('ines.k');
  // Reads the revision at every call, because linking the benefit comes between the two attempts.
  const confirm = async () =>
    lead.call('POST', `/workspace/shifts/${id}`, { action: 'confirm', revision: (await lead.read(id)).revision });
  // This is the refusal of `checkBenefitHeld`: no reservation is linked yet, so its state is
  // undefined and neither confirmed nor redeemed.
  expect((await confirm()).body.error).toContain('benefit reservation');
  await lead.act(id, 'benefit', { reservationId: (await lead.read(id)).benefitOptions[0]?.id });
  expect((await confirm()).status).toBe(200);
});

test('a replacement goes on with the stops that are left, and with the flyer that was assigned last', async () => {
  const id = 'rust-carnival-street-west';
  const lead = await as('ines.k');
  const worker = await as('pilar.s');
  await worker.act(id, 'street_ack', { version: (await worker.read(id)).streetRoute?.art.revision });
  // Takes the first and the third stop and leaves the second without an outcome, so that it is the
  // only one to hand over.
  const [first, , last] = (await worker.read(id)).streetRoute?.stops ?? [];
  await worker.act(id, 'street_stop', { stopId: first?.id, outcome: 'delivered', note: 'Ask for Ada.' });
  await worker.act(id, 'street_stop', { stopId: last?.id, outcome: 'unsafe', note: 'A dog.' });
  await worker.act(id, 'cancel');
  await lead.act(id, 'release', { reason: 'Get well.' });
  const next = town.shifts.get(town.shifts.get(id)?.next ?? '') as Shift;
  // Stands for an offer of the successor to another worker, so that `agreeTo` can be called
  // without going through the routes.
  Object.assign(next, { account: sampleId('omar.b'), status: 'offered' });
  agreeTo(town, next, 1, next.terms);
  const { art, stops } = (await lead.read(next.id)).streetRoute ?? {};
  expect(art).toMatchObject({ state: 'approved', acknowledged: false });
  // Of three stops, `stopsLeft` drops the delivered one and `passesOn` the unsafe one. The
  // remaining stop arrives as a new one with an empty outcome.
  expect(stops?.map(({ label, outcome }) => [label, outcome])).toEqual([['The Barber', '']]);
  // The earlier route keeps all its stops, and the one handed over is marked there as transferred.
  expect((await lead.read(id)).streetRoute?.stops.map(({ outcome }) => outcome)).toEqual([
    'delivered',
    'transferred',
    'unsafe',
  ]);
});

test('a new plan keeps what was recorded, and a flyer with an old date is not to be used', async () => {
  const lead = await as('ines.k');
  expect((await lead.act('rust-carnival-street', 'street_plan', { stops: 'Ferry kiosk' })).body.error).toContain(
    'recorded outcome',
  );
  const artOf = async () => (await lead.read('rust-carnival-street-west')).streetRoute?.art.state;
  expect(await artOf()).toBe('approved');
  // Only the date of the show moves. The flyer itself is untouched, yet its state must change from
  // approved to `stop_use`.
  Object.assign(town.shows.get('rust-carnival') ?? {}, { date: town.clock.day(40) });
  expect(await artOf()).toBe('stop_use');
});

test('My Work follows the shift, and corrects a page past the end', async () => {
  const worker = await as('tomas.r');
  const board = async (query = '') => (await worker.call<MyWorkView>('GET', `/workspace/my-work?${query}`)).body;
  const keys = async (filter: string) => (await board(`filter=${filter}`)).items.map(({ key }) => key);
  expect(await keys('waiting_me')).toContain('shift:exit-sign-door');
  const revision = town.shifts.get('exit-sign-door')?.revision;
  await worker.call('POST', '/workspace/shifts/exit-sign-door', { action: 'decline', revision });
  expect((await board()).sections?.reply.map(({ key }) => key)).not.toContain('shift:exit-sign-door');
  expect(await keys('history')).toContain('shift:exit-sign-door');
  // Page 9 does not exist, so the answer names the last page, 2, instead of an empty one.
  expect(await board('filter=history&page=9')).toMatchObject({ page: 2, hasMore: false });
});

test('after midnight, the shift that still lasts is next', async () => {
  const worker = await as('kit.a');
  const next = async () =>
    (await worker.call<MyWorkView>('GET', '/workspace/my-work')).body.sections?.next.map(({ key }) => key);
  const end = Date.parse(town.shifts.get('rust-carnival-sound')?.terms.endsAt ?? '');
  // Half an hour before its end the shift must still come first. At the end itself it must be
  // gone, so the end does not belong to the shift.
  town.clock.set(end - hour / 2);
  expect((await next())?.[0]).toBe('shift:rust-carnival-sound');
  town.clock.set(end);
  expect(await next()).not.toContain('shift:rust-carnival-sound');
});

test('every offer to a producer is among what waits for them, after what is late', async () => {
  const producer = await as('rafa.d');
  const board = async (filter: string) =>
    (await producer.call<MyWorkView>('GET', `/workspace/my-work?filter=${filter}`)).body;
  const offers = (await board('current')).sections?.reply.map(({ key }) => key) ?? [];
  const waiting = (await board('waiting_me')).items;
  // Finds the first item that is not late. Dates are compared as text, so an item without one
  // counts as '9', which sorts after a date starting with 2.
  const late = waiting.findIndex(({ due = '9' }) => due >= town.clock.day());
  // Guards the comparison below, which would prove little with one offer or none.
  expect(offers.length).toBeGreaterThan(1);
  expect(waiting.slice(late, late + offers.length).map(({ key }) => key)).toEqual(offers);
});

test('all that is due within a week is sent, however much it is', async () => {
  const task = town.tasks.get('rust-carnival-yard-30') as Task;
  // The copies get a fixed date two days ahead, and the offset of the original is cleared so that
  // it cannot compete with that date.
  const dated = { ...task, due: town.clock.day(2), dueOffset: undefined };
  const more = Array.from({ length: 12 }, (_, at) => ({ ...dated, id: `yard-${at}` }));
  for (const one of more) town.tasks.set(one.id, one);
  const { body } = await (await as('rafa.d')).call<MyWorkView>('GET', '/workspace/my-work');
  const due = body.sections?.due.map(({ key }) => key);
  // Other tasks may be due as well, so this asks only that all twelve copies are among them, in
  // whatever order.
  expect(due).toEqual(expect.arrayContaining(more.map(({ id }) => `task:${id}`)));
});

test('My Work asks for no reply to terms that ran out, and follows an ambassador’s request', async () => {
  // Records name people by account id, but signing in takes a username, so it is looked up first.
  const boardOf = async (account: string) =>
    (await (await as(town.accounts.get(account)?.username ?? '')).call<MyWorkView>('GET', '/workspace/my-work')).body;
  const shift = town.shifts.get('exit-sign-sweep') as Shift;
  // The time to answer ended just before now.
  shift.pending = { version: 2, terms: { ...shift.terms, responseUntil: town.clock.stamp(-1) } };
  const { items } = await boardOf(shift.account ?? '');
  // The item must still be listed: if it were missing, this would be undefined and not false.
  expect(items.find(({ key }) => key === `shift:${shift.id}`)?.reply).toBe(false);

  const approved = [...town.ambassadorApplications.values()].find(({ state }) => state === 'approved');
  const { sections, roles } = await boardOf(approved?.account ?? '');
  expect(sections?.reply.map(({ key }) => key)).toContain(`ambassador:${approved?.offer}`);
  expect(roles).toContainEqual(expect.objectContaining({ id: 'ambassador', hasActive: true }));
});
