/*
 * Runs the benefit routes through the whole app, as several signed-in people against one town, and
 * follows reservations from hold to confirmation, cancellation, return and redemption. Each test
 * opens its own town, so stock, clock and revisions do not leak between tests. People act through
 * HTTP calls, while the test reaches into the town to move the clock, change a show or read an
 * award. The steps within a test build on each other, so their order matters.
 */
import { expect, test } from 'vitest';
import type {
  BenefitReservation,
  HeldDefinition,
  MemberBenefits,
  StaffBenefits,
} from '../../../site/records/benefit-records.ts';
import { visit } from '../../../testing/visits.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { createApp } from '../../server/app.ts';
import { hour } from '../../server/clock.ts';
import { keyOf } from '../../server/http.ts';
import { openTown } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';

const open = () => {
  const town = openTown();
  const app = createApp(town);
  const as = async (username: string) => {
    const { call } = await visit(app, username);
    const at = (id: string) => `/benefits/reservations/${id}`;
    return {
      call,
      reserve: (sent: object) => call<BenefitReservation>('POST', '/benefits/reserve', sent),
      read: (id: string, query = '') => call<BenefitReservation>('GET', at(id) + query),
      // The revision is read from the town at the moment of the call, so an action is not refused
      // for being out of date. `sent` comes last and can replace any of these defaults.
      act: (id: string, action: string, sent = {}) =>
        call<BenefitReservation>('POST', at(id), {
          action,
          reason: 'Seen.',
          revision: town.reservations.get(id)?.revision,
          ...sent,
        }),
      // A benefit that is not offered to this person counts as 0 left.
      left: async (id: string) =>
        (await call<MemberBenefits>('GET', '/benefits')).body.offers.find((offer) => offer.id === id)?.remaining ?? 0,
    };
  };
  return { town, as };
};

test('a hold goes back by itself; what was confirmed waits for an administrator', async () => {
  const { town, as } = open();
  const juno = await as('juno.park');
  const faye = await as('faye.o');
  const sol = await as('sol');
  // Later counts are compared with this one, so the test does not depend on how much stock the
  // samples have.
  const stock = await juno.left('patch');
  const first = (await juno.reserve({ rewardId: 'patch', requestId: 'a' })).body;
  // The same request id gives back the first reservation. Without an id the wish is a new one, and
  // runs into the limit.
  expect((await juno.reserve({ rewardId: 'patch', requestId: 'a' })).body.id).toBe(first.id);
  expect((await juno.reserve({ rewardId: 'patch' })).body.error).toMatch(/per-member limit/);
  expect(await juno.left('patch')).toBe(stock - 1);
  // After an hour the hold has lapsed: confirming is refused, and the place is free again without
  // anyone returning it.
  town.clock.set(town.clock.now() + hour);
  expect((await juno.act(first.id, 'confirm')).status).toBe(409);
  expect(await juno.left('patch')).toBe(stock);

  const { id } = (await juno.reserve({ rewardId: 'patch' })).body;
  await juno.act(id, 'confirm');
  // Cancelling after confirmation does not free the place. The holder sees that it needs help, but
  // gets no history.
  expect((await juno.act(id, 'cancel')).body).toMatchObject({ state: 'cancelled', needsHelp: true, history: [] });
  // A 403 and not a 404 means that this account may see the reservation, and is stopped only
  // because it is no administrator. The next call has the right, but does not state that the stock
  // can be returned.
  expect((await faye.act(id, 'return', { returnToStock: true })).status).toBe(403);
  expect((await sol.act(id, 'return')).status).toBe(400);
  expect(await juno.left('patch')).toBe(stock - 1);
  await sol.act(id, 'return', { returnToStock: true });
  expect(await juno.left('patch')).toBe(stock);
});

test('an admission is redeemed once, on its night, by its door, and is attendance', async () => {
  const { town, as } = open();
  const juno = await as('juno.park');
  const tomas = await as('tomas.r');
  const sol = await as('sol');
  const confirmed = async (eventId: string) => {
    const { id } = (await juno.reserve({ rewardId: 'on-the-list', eventId, guests: 1 })).body;
    return (await juno.act(id, 'confirm')).body.id;
  };
  const tonight = await confirmed('low-tide-signal');
  const later = await confirmed('exit-sign');
  const verified = { verified: true, guests: 1 };
  // The door of one show does not find a reservation for another. The next line asks as a holder,
  // without the staff query, and finds nothing that belongs to someone else.
  expect((await tomas.read(later, '?staff=1')).status).toBe(404);
  expect((await (await as('marisol')).read(tonight)).status).toBe(404);
  expect((await sol.act(later, 'redeem', verified)).body.error).toMatch(/cannot be used early/);
  expect((await juno.act(tonight, 'redeem', verified)).status).toBe(403);
  // A missing guest count is read as 0, which does not match the one guest reserved.
  expect((await tomas.act(tonight, 'redeem', { verified: true })).body.error).toMatch(/guest count/);
  // The route lowers the case of the id, so one in capitals finds the same reservation.
  expect((await tomas.read(tonight.toUpperCase(), '?staff=1')).body.ready).toBe(true);
  expect((await tomas.act(tonight, 'redeem', verified)).body.state).toBe('redeemed');
  expect((await sol.act(tonight, 'redeem', verified)).status).toBe(409);
  expect(town.awards.get(keyOf(sampleId('juno.park'), 'show-low-tide-signal'))?.sealed).toBe(true);

  const show = town.shows.get('exit-sign') as ShowRecord;
  const { date } = show;
  // The stored show is changed in place, so its real date is kept to put back. In between, the
  // confirmed reservation is listed as needing help.
  show.date = town.clock.day(50);
  const stuck = (await sol.call<StaffBenefits>('GET', '/benefits/staff?status=needs_help&q=juno')).body;
  expect(stuck.items.map(({ id }) => id)).toEqual([later]);
  // The date was a mistake.
  show.date = date;
  expect((await juno.read(later)).body.state).toBe('confirmed');
});

test('what cannot be reserved, and what cannot be configured, says why', async () => {
  const { town, as } = open();
  const nadia = await as('nadia.p');
  const sol = await as('sol');
  // In order: requirements not met, no show chosen, a show that the benefit does not cover, and a
  // guest where none is included.
  const refused: [object, RegExp][] = [
    [{ rewardId: 'tote' }, /does not meet/],
    [{ rewardId: 'on-the-list' }, /Choose an eligible show/],
    [{ rewardId: 'on-the-list', eventId: 'kite-hospital-in-daylight' }, /Choose an eligible show/],
    [{ rewardId: 'patch', guests: 1 }, /does not include/],
  ];
  for (const [sent, why] of refused) expect((await nadia.reserve(sent)).body.error).toMatch(why);

  const address = '/benefits/definitions/on-the-list';
  // An exact instant, not a day. The save near the end sends only its day, 2099-05-09, and must
  // get this instant back.
  Object.assign(town.benefits.get('on-the-list')?.definition ?? {}, { expires: '2099-05-10T06:59:00.000Z' });
  const { definition, revision } = (await sol.call<HeldDefinition>('GET', address)).body;
  // Each case changes one thing in a definition that is otherwise valid, so the refusal can only
  // come from that change.
  const save = (change: object) =>
    sol.call<HeldDefinition>('PUT', address, { ...definition, revision, reason: 'Why.', ...change });
  const wrong: [object, RegExp][] = [
    [{ eventIds: [] }, /at least one eligible show/],
    [{ allocation: 1 }, /cannot be lower/],
    [{ expires: '2099-02-30' }, /Enter dates/],
    [
      { expires: '2099-02-01', benefit: { ...definition?.benefit, usableFrom: '2099-03-01' } },
      /before its first usable/,
    ],
    [{ revision: 0 }, /was changed/],
  ];
  for (const [change, why] of wrong) expect((await save(change)).body.error).toMatch(why);
  expect((await nadia.call('PUT', address, { ...definition, revision })).status).toBe(403);
  expect((await save({ expires: '2099-05-09', terms: 'Worse.' })).body.definition?.expires).toBe(definition?.expires);
  // The terms were just replaced, yet a reservation made earlier still shows the old ones.
  const { history } = (await (await as('mara.voss')).call<MemberBenefits>('GET', '/benefits')).body;
  expect(history.map(({ restrictions }) => restrictions)).toContain(definition?.terms);
});
