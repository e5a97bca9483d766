/*
 * Plays pay changes through the app's routes as different sample members, and checks both the
 * answers and the shift records behind them. Each test gets a newly opened town, so nothing
 * carries over. The helper `as` signs a member in for one shift, and its `send` reads the matter
 * before it posts, so a refusal comes from the rule under test and not from an old revision,
 * unless the test sends one on purpose.
 */
import { beforeEach, expect, test } from 'vitest';
import type { PayChangeList, PayChangeRequest } from '../../../site/records/pay-change-records.ts';
import { visit } from '../../../testing/visits.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { createApp } from '../../server/app.ts';
import { openTown, type Town } from '../../server/town.ts';
import { offerShift, reviseShift } from '../../staffing/shifts/offers.ts';

let town: Town;
beforeEach(() => {
  town = openTown();
});

const as = async (username: string, id: string) => {
  const { call } = await visit(createApp(town), username);
  const address = `/workspace/pay-changes/shift/${id}`;
  const read = () => call<PayChangeRequest>('GET', address);
  const send = async (action: string, more = {}) => {
    // Both revisions come from a read just before. `more` is spread last below, so a test can
    // replace any of them.
    const { revision, offerRevision } = (await read()).body;
    return call<PayChangeRequest>('POST', address, { action, revision, offerRevision, confirm: true, ...more });
  };
  return { call, read, send };
};

test('a declined request leaves the offer open; an approved one confirms it with the new pay alone', async () => {
  const id = 'exit-sign-door';
  const worker = await as('tomas.r', id);
  const lead = await as('ines.k', id);
  const before = town.shifts.get(id)?.terms;
  // The typed 22 becomes 2200 cents, which is the rate of the offer. Basis and total match too, so
  // nothing would change.
  expect((await worker.send('request', { basis: 'hourly', rate: '22' })).body.error).toContain('original offer');
  expect((await lead.send('request', { basis: 'flat', rate: '1' })).status).toBe(403);
  await worker.send('request', { basis: 'flat', rate: '500' });
  // One request is pending already, so a second one has to wait for its decision.
  expect((await worker.send('request', { basis: 'flat', rate: '400' })).status).toBe(409);
  await lead.send('decline', { note: 'Too much.' });
  expect(town.shifts.get(id)).toMatchObject({ status: 'offered', terms: before });

  await worker.send('request', { basis: 'hourly', rate: '25.50', method: 'cash' });
  // Two requests and one decline have raised the revision to 3, so 1 is out of date.
  expect((await lead.send('approve', { revision: 1 })).status).toBe(409);
  expect((await lead.send('approve')).body).toMatchObject({
    state: 'approved',
    acceptedVersion: 2,
    original: { rate: 2200 },
    history: [{ state: 'declined' }],
  });
  expect(town.shifts.get(id)?.status).toBe('confirmed');
  // At 2550 cents an hour, a total of 10200 means four hours. The spread of `before` proves that
  // no other term changed.
  expect(town.shifts.get(id)?.terms).toEqual({
    ...before,
    payoutRate: 2550,
    expectedPayout: 10200,
    paymentMethod: 'cash',
  });
  // A member who neither got the offer nor reviews it learns nothing about it, not even that it
  // exists.
  expect((await (await as('lena.w', id)).read()).status).toBe(404);
});

test('nobody decides their own, and new terms end a request', async () => {
  const terms = { role: 'door', call: '19:00', out: '21:00', compensation: 'paid', payoutRate: 5000 } as const;
  const shift = offerShift(town, sampleId('sol'), { show: 'exit-sign', account: sampleId('faye.o'), terms });
  const manager = await as('faye.o', shift.id);
  const admin = await as('sol', shift.id);
  expect((await manager.send('request', { basis: 'flat', rate: '900' })).body.canReview).toBe(false);
  // Being the one who asked outweighs any right to review.
  expect((await manager.send('approve')).status).toBe(403);
  reviseShift(town, sampleId('sol'), shift, { out: '23:00' });
  expect((await admin.send('approve')).status).toBe(409);
  // The offer is open with a new version, so the closed request no longer counts as current and
  // shows up in the history.
  expect((await admin.read()).body).toMatchObject({ offerActive: true, history: [{ state: 'superseded' }] });
});

test('the lists hold every state for staff, and only their own for crew', async () => {
  const states = async (username: string, query = '') => {
    const { body } = await (await as(username, '')).call<PayChangeList>('GET', `/workspace/pay-changes${query}`);
    return body.items.map(({ state }) => state).sort();
  };
  expect(await states('faye.o')).toEqual(['pending']);
  expect(await states('faye.o', '?view=history')).toEqual(['approved', 'declined', 'expired', 'superseded']);
  // A single entry: crew members get the requests on their own offers alone.
  expect(await states('lena.w', '?view=history')).toEqual(['declined']);
  expect(await states('ruth.n')).toEqual([]);
});
