/*
 * Drives three staff workflows through their routes as people with different rights: holds on the
 * booking grid, follow-ups on a waiting offer, and the switch of a workflow to primary. Each test
 * starts from a fresh town, reads a view, sends an action that names what was just read, and
 * checks the HTTP status and then the next view. The steps build on each other, and the calls
 * inside one array run from left to right, so their order is part of what is tested.
 */
import { beforeEach, expect, test } from 'vitest';
import type {
  AllWaitingView,
  BookingGridView,
  RolloutView,
  WaitingView,
} from '../../../site/records/workflow-records.ts';
import { atDesk, naming } from '../../../testing/staff-desk.ts';
import { offerTo } from '../../booking/offers.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { openTown, type Town } from '../../server/town.ts';
import { restoreReceipt } from './rollout.ts';

let town: Town;
beforeEach(() => {
  town = openTown();
});

const show = 'untitled-spring-thing';
/**
 * The town goes in as a function because `beforeEach` puts a new one in the variable for each
 * test.
 */
const at = <View>(route: string) => atDesk<View>(() => town, `/staff${route}`);

test('an option of the grid is a hold: anybody asks, an administrator holds, and nobody on a conflict', async () => {
  const grid = at<BookingGridView>(`/show/${show}/booking-grid`);
  const place = { date: town.clock.day(96), venueId: 'kiln-yard' };
  const cell = async () =>
    (await grid.read('sol')).rows
      .find(({ day }) => day === place.date)
      ?.options.find((one) => one.venueId === place.venueId);
  // Reads the cell again before each call, so the request names the item as the previous save left
  // it.
  const save = async (username: string, status: string) =>
    grid.send(username, { ...place, ...naming((await cell())?.item), status });
  expect([await save('rafa.d', 'held'), await save('rafa.d', 'requested')]).toEqual([403, 200]);
  // Here no item is named, although the request above has just made one, and the answer is 409.
  expect(await grid.send('sol', { ...place, status: 'released' })).toBe(409);
  // `Object.assign` changes the town's own record, so the other show now stands on the same day
  // and venue. It also returns that record, which lets a later line move the show away again.
  const other = Object.assign(town.shows.get('exit-sign') ?? {}, place);
  expect([(await cell())?.conflict, await save('sol', 'held')]).toEqual([true, 409]);
  Object.assign(other, { venueId: 'corner-cellar' });
  expect([await save('sol', 'held'), await save('rafa.d', 'released')]).toEqual([200, 403]);
});

test('a follow-up shows in both lists and on its offer, and goes when the answer comes', async () => {
  const waiting = at<WaitingView>(`/show/${show}/waiting`);
  const row = async () => (await waiting.read('rafa.d')).rows.find(({ title }) => title === 'Velvet Hinge');
  // The row is read once for this record. The first send changes it, so sending the same record a
  // second time is stale and gets 409.
  const sent = {
    ...naming(await row()),
    owner: sampleId('ines.k'),
    due: town.clock.day(1),
    next: 'Ring',
    note: 'Texted',
  };
  expect(await waiting.send('rafa.d', { ...sent, owner: sampleId('juno.park') })).toBe(400);
  expect([await waiting.send('rafa.d', sent), await waiting.send('rafa.d', sent)]).toEqual([200, 409]);
  expect(await row()).toMatchObject({ due: sent.due, action: 'Ring', updates: [{ note: 'Texted' }] });
  const actions = async (username: string) =>
    (await at<AllWaitingView>('/waiting').read(username)).rows.map(({ action }) => action);
  expect([(await actions('rafa.d')).includes('Ring'), (await actions('ruth.n')).includes('Ring')]).toEqual([
    true,
    false,
  ]);
  // This is the record that the town holds, not a copy for the test, so declining it below takes
  // the row out of the list.
  const offer = offerTo(town, show, 'Velvet Hinge') ?? {};
  expect(offer).toMatchObject({ followUp: sent.due });
  Object.assign(offer, { status: 'declined' });
  expect(await row()).toBeUndefined();
});

test('a workflow switches after a review and a signed restore, and can go back', async () => {
  const rollout = at<RolloutView>('/rollout');
  const booking = async () => (await rollout.read('sol')).workflows[0];
  // Fetches the revision before each step, so no step here fails merely for being stale. `more` is
  // spread last and can add to or replace the other fields.
  const step = async (action: string, more = {}) =>
    rollout.send('sol', { kind: 'booking', revision: (await booking())?.record?.revision, action, ...more });
  expect((await rollout.ask('ines.k')).status).toBe(403);
  const review = { through: town.clock.day(), evidence: (await booking())?.evidence.map(({ id }) => id) };
  expect([await step('primary'), await step('review', { ...review, evidence: ['nowhere'] })]).toEqual([409, 400]);
  // The review alone is not enough: `primary` still gets 400 until a restore receipt has been
  // taken.
  expect([await step('review', review), await step('primary')]).toEqual([200, 400]);
  const receipt = restoreReceipt(town);
  // The last of these puts a 1 before the value of `shows`, so a receipt for 12 shows would claim
  // 112 and no longer be what was signed.
  for (const forged of ['', 'null', receipt.replace('"shows":', '"shows":1')])
    expect(await step('restore', { receipt: forged })).toBe(400);
  expect([await step('restore', { receipt }), await step('primary')]).toEqual([200, 200]);
  expect([await step('rollback'), await step('rollback', { note: 'Too soon' })]).toEqual([400, 200]);
  // `expect.anything()` matches all but null and undefined, so this says that the rollback left no
  // review with a value.
  expect((await booking())?.record?.data).toEqual(expect.not.objectContaining({ review: expect.anything() }));
});
