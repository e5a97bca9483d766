import { expect, test } from 'vitest';
import type { ShowPositions } from '../../site/records/position-records.ts';
import { visit } from '../../testing/visits.ts';
import { createApp } from '../server/app.ts';
import { openTown } from '../server/town.ts';
import { isHeld } from '../staffing/shifts/shifts.ts';

test('whoever agreed to a shift is offered for its empty position until somebody holds it', async () => {
  const town = openTown();
  const { call } = await visit(createApp(town), 'sol');
  const shift = [...town.shifts.values()].find((one) => isHeld(one) && one.account && one.terms.role === 'photo');
  const route = `/workspace/positions/${shift?.show}`;
  const photographer = async () => {
    const { body } = await call<ShowPositions>('GET', route);
    return { revision: body.revision, slot: body.positions?.find(({ key }) => key === 'photography') };
  };
  const { revision, slot } = await photographer();
  expect(slot?.onShift?.map(({ id }) => id)).toContain(shift?.account);

  const memberIds = [shift?.account];
  await call('PUT', route, { position: 'photography', memberIds, revision, reason: 'Accepted the shift.' });
  const after = await photographer();
  expect(after.slot?.holders.map(({ id }) => id)).toEqual(memberIds);
  expect(after.slot).not.toHaveProperty('onShift');
});
