/*
 * Checks the counting of sets, the queue of undecided shows and the grouping of lookalikes through
 * the staff tools. All tests share one town, so what one of them saves is still there for the
 * next.
 */
import { expect, test } from 'vitest';
import type { SetCrowdsView, ShowQueueView, ShowRosterView } from '../../../site/records/show-queue-records.ts';
import { staffDesk } from '../../../testing/staff-desk.ts';
import { countedSets } from '../../booking/band-figures.ts';
import type { ShowRecord } from '../../shows/shows.ts';

const { town, tool } = staffDesk();

test('each set is counted on its own revision, on the day, and feeds the band’s pull', async () => {
  const { view, post } = await tool<SetCrowdsView>('tomas.r', '/show/low-tide-signal/set-crowds');
  const [one = '', other] = (await view()).artists.map(({ id }) => id);
  const count = async (artistId: unknown, crowd: string, total = '') =>
    (await post({ artistId, crowd, total, revision: '0' })).status;
  // The calls run in order. 120 of 100 visitors is refused, 120 of 150 is saved, and zero is a
  // valid count. The fourth call still sends revision 0 although the set is now at 1, and the last
  // names an act that is not on this show.
  expect([
    await count(one, '120', '100'),
    await count(one, '120', '150'),
    await count(other, '0'),
    await count(one, '90'),
    await count('marrow', '5'),
  ]).toEqual([400, 200, 200, 409, 400]);
  expect((await view()).artists.slice(0, 2)).toMatchObject([{ crowd: 120, total: 150 }, { crowd: 0 }]);
  expect(countedSets(town, one).at(-1)).toMatchObject({ show: 'low-tide-signal', crowd: 120 });
  // The room is the larger of the visitors and the best set: 150 against 120 and 0.
  expect(town.crowdCounts.get('low-tide-signal')?.room).toBe(150);

  const early = await tool<SetCrowdsView>('ines.k', '/show/exit-sign/set-crowds');
  // The act is valid, so the 409 comes from the date: counts open on show day.
  expect((await early.post({ artistId: (await early.view()).artists[0]?.id, crowd: '1' })).status).toBe(409);
});

test('a short gap stands in the queue until it is decided from the roster', async () => {
  const queue = await tool<ShowQueueView>('ines.k', '/show-queue');
  const gaps = async () => (await queue.view()).issues.filter(({ kind }) => kind === 'booking gap');
  const before = await gaps();
  // The link has the form `#/staff-show/<id>/roster`, so the third part is the id.
  const show = before[0]?.href.split('/')[2];
  const { view, call } = await tool<ShowRosterView>('ines.k', `/show/${show}/roster`);
  const { id: artistId, gap } = (await view()).pending[0] ?? {};
  const decision = { artistId, basis: gap?.basis, revision: gap?.revision, status: 'approved', reason: 'Other crowd.' };
  expect((await call('POST', `/workspace/agency/show/${show}/booking-gap`, decision)).status).toBe(200);
  // Only the decided gap leaves the queue, and the others keep their order.
  expect(await gaps()).toEqual(before.slice(1));
});

test('shows of one name and day are one group, and nothing that is over is queued', async () => {
  const show = town.shows.get('exit-sign') as ShowRecord;
  // The copies differ from the original in capitals and an exclamation mark, which must not keep
  // them out of its group of three.
  for (const id of ['second', 'third']) town.shows.set(id, { ...show, id, title: 'EXIT SIGN!' });
  const { issues, duplicates } = await (await tool<ShowQueueView>('ines.k', '/show-queue')).view();
  expect(duplicates.filter(([first]) => first?.date === show.date).map(({ length }) => length)).toEqual([3]);
  expect(issues.filter(({ date }) => date && date < town.clock.day(-1))).toEqual([]);
});
