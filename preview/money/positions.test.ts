/*
 * Publishes nothing by hand but goes through the positions route, giving the photography position
 * to the account of a held photo shift.
 */
import { expect, test } from 'vitest';
import type { ShowPositions } from '../../site/records/position-records.ts';
import { visit } from '../../testing/visits.ts';
import { createApp } from '../server/app.ts';
import { openTown } from '../server/town.ts';
import { isHeld } from '../staffing/shifts/shifts.ts';

test('a position is given with a reason, and only on the positions as they stand', async () => {
  const town = openTown();
  const { call } = await visit(createApp(town), 'sol');
  const shift = [...town.shifts.values()].find((one) => isHeld(one) && one.account && one.terms.role === 'photo');
  const route = `/workspace/positions/${shift?.show}`;
  const { revision } = (await call<ShowPositions>('GET', route)).body;
  const memberIds = [shift?.account];
  const give = async (reason: string) =>
    (await call('PUT', route, { position: 'photography', memberIds, revision, reason })).status;
  // All three calls send the revision read at the start. The empty reason is refused before
  // anything is stored, so the second call still matches. That call changes the production, and
  // the third is then refused as out of date.
  expect([await give(''), await give('Shot the last two.'), await give('Again.')]).toEqual([400, 200, 409]);
  const { positions } = (await call<ShowPositions>('GET', route)).body;
  expect(positions?.find(({ key }) => key === 'photography')?.holders.map(({ id }) => id)).toEqual(memberIds);
});
