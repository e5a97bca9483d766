/*
 * Plays the cash drawer, the call sheet and the coverage list through the real routes, as several
 * sample people. Every test opens a new town, and the visits made in it share that town, so what
 * one person posts is what the next one reads. The drawer tests follow a receipt by its id and
 * revision through its states, and the coverage test moves the town's clock.
 */
import { beforeEach, expect, test } from 'vitest';
import type { CallSheet, DoorDrawer, NearCoverage } from '../../../site/records/show-tool-records.ts';
import { visit } from '../../../testing/visits.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { createApp } from '../../server/app.ts';
import { hour } from '../../server/clock.ts';
import { openTown, type Town } from '../../server/town.ts';

let town: Town;
beforeEach(() => {
  town = openTown();
});

/**
 * Signs a person in and ties them to the drawer of one show, low-tide-signal. `newest` takes the
 * first item because the view lists the latest receipt first.
 */
const as = async (username: string) => {
  const { call } = await visit(createApp(town), username);
  const drawer = '/workspace/show-tools/door-drawer/low-tide-signal';
  return {
    read: async <View>(tool: string) => (await call<View>('GET', `/workspace/show-tools/${tool}`)).body,
    newest: async () => (await call<DoorDrawer>('GET', drawer)).body.items?.[0],
    post: (body: object) => call<{ id: string }>('POST', drawer, body),
  };
};

test('the second count is blind, a repeat records one receipt, and only a lead resolves a difference', async () => {
  const tomas = await as('tomas.r');
  const lena = await as('lena.w');
  const lead = await as('ines.k');
  const sound = await as('kit.a');
  const send = { action: 'send', receiver: sampleId('lena.w'), amount: '412.5', requestId: 'one' };
  const { id } = (await tomas.post(send)).body;
  // The same requestId returns the first id. With a new requestId the next line is refused,
  // because a count for Lena is still waiting.
  expect((await tomas.post(send)).body.id).toBe(id);
  expect((await tomas.post({ ...send, amount: '1', requestId: 'two' })).status).toBe(409);
  expect((await sound.post(send)).status).toBe(403);
  // The key itself has to be missing from what Lena receives, so that no page can show her the
  // first amount.
  expect(await lena.newest()).not.toHaveProperty('sent');

  const count = { action: 'acknowledge', id, revision: 1, amount: '400' };
  // Neither failure uses up the count: Tomas is not the receiver, and Lena's amount is empty.
  // Revision 1 is still right afterwards.
  expect([(await tomas.post(count)).status, (await lena.post({ ...count, amount: '' })).status]).toEqual([403, 400]);
  await lena.post(count);
  // The revision is current and the amount would now agree, yet a second count is refused because
  // the state has moved on.
  expect((await lena.post({ ...count, revision: 2, amount: '412.50' })).status).toBe(409);
  // 40000 cents minus 41250 is -1250. Lena may see the first amount now that hers is recorded.
  expect(await lena.newest()).toMatchObject({ state: 'discrepancy', sent: 41250, difference: -1250 });

  const resolve = { action: 'resolve', id, revision: 2, note: 'Found.' };
  expect((await lena.post(resolve)).status).toBe(403);
  await lead.post(resolve);
  expect(await tomas.newest()).toMatchObject({ state: 'resolved', resolution: 'Found.' });
});

test('a lead who handed the drawer over also resolves its difference', async () => {
  const lead = await as('ines.k');
  const lena = await as('lena.w');
  // No handover is made here. The newest one comes from the sample data: 100 from ines.k to
  // lena.w, still awaiting.
  const { id = '' } = (await lead.newest()) ?? {};
  // 95 against the 100 that was sent makes a discrepancy, which takes the receipt to revision 2.
  await lena.post({ action: 'acknowledge', id, revision: 1, amount: '95' });
  await lead.post({ action: 'resolve', id, revision: 2, note: 'A five was in the float bag.' });
  expect(await lead.newest()).toMatchObject({ state: 'resolved' });
});

test('the call sheet keeps the accepted call beside a proposed one; coverage looks 72 hours ahead, for those who staff', async () => {
  const tomas = await as('tomas.r');
  const { items } = await tomas.read<CallSheet>('call-sheet');
  expect(items.map(({ id }) => id)).toEqual(['low-tide-signal-door', 'rust-carnival-door']);
  expect(items[1]).toMatchObject({ call: '18:30', proposed: { call: '18:00' } });
  // Tomas works shifts but does not staff shows, so his list is empty and not refused.
  expect((await tomas.read<NearCoverage>('coverage')).items).toEqual([]);

  const stage = async () =>
    (await (await as('ines.k')).read<NearCoverage>('coverage')).items.filter(
      ({ title, role }) => title === 'Rust Carnival' && role === 'stage',
    );
  expect(await stage()).toEqual([]);
  // 71 hours before the start is just inside the window of 72. The role was absent a moment ago,
  // so only the clock has brought it in.
  town.clock.set(Date.parse(town.shifts.get('rust-carnival-stage')?.terms.startsAt ?? '') - 71 * hour);
  // An accepted shift is still a gap, as it is live but not yet covered. The link therefore leads
  // to that shift and not to a new one.
  expect(await stage()).toMatchObject([{ state: 'accepted', href: '#/work/shifts/rust-carnival-stage' }]);
});
