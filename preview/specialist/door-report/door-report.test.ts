/*
 * Checks who may save and submit a show's door report, which saves are refused, and how its
 * guarantee total follows the offers. Each test opens a new town, and `reportAs` gives one person
 * a `read` and a `save` on the same address. People in one test share that town, so what one saves
 * the other reads. `save` reads the report first and sends back its revision and guarantee total,
 * so a test passes only the fields it is about.
 */
import { beforeEach, expect, test } from 'vitest';
import type { DoorReport } from '../../../site/records/door-report-records.ts';
import { visit } from '../../../testing/visits.ts';
import { salesOf } from '../../money/sales.ts';
import { createApp } from '../../server/app.ts';
import { saveRow } from '../../server/desk-records.ts';
import { openTown, type Town } from '../../server/town.ts';

let town: Town;
beforeEach(() => {
  town = openTown();
});

const tonight = 'low-tide-signal';

const reportAs = async (username: string, show = tonight) => {
  const { call } = await visit(createApp(town), username);
  const address = `/workspace/staff/show/${show}/door-report`;
  const read = () => call<DoorReport>('GET', address);
  const save = async (more = {}) => {
    const { record, guarantees } = (await read()).body;
    const sent = { status: 'draft', revision: record?.revision, hourly: [], staff: [], merch: [] };
    // The total is in cents and the form sends whole units, so 12300 goes out as 123.
    const costs = { guarantee: (guarantees?.total ?? 0) / 100 };
    // `more` is spread last and replaces whole fields: passing `costs` discards the guarantee
    // worked out above.
    return (await call('POST', address, { ...sent, costs, guaranteeMode: 'automatic', ...more })).status;
  };
  return { read, save };
};

test('the door drafts, production submits, and a final report records no revenue', async () => {
  const door = await reportAs('tomas.r');
  const lead = await reportAs('ines.k');
  expect(await door.save({ status: 'submitted' })).toBe(403);
  const staff = [{ role: 'sound', memberId: '', name: 'Wen' }];
  // The amounts are typed as a person might type them. A currency sign and a trailing point are
  // accepted, and both come back in cents, as 1999 and 1500.
  expect(await lead.save({ status: 'submitted', drawer: '$19.99', doorRate: '15.', staff })).toBe(200);
  expect((await door.read()).body).toMatchObject({
    canSubmit: false,
    data: { status: 'submitted', drawer: 1999, doorRate: 1500, staff },
  });
  expect(salesOf(town, tonight)).toBeUndefined();
  expect((await (await reportAs('juno.park')).read()).status).toBe(403);
});

test('a refused save changes nothing', async () => {
  const lead = await reportAs('ines.k');
  const before = await lead.read();
  // The two 409 rows contradict what `save` has just read, the revision and the guarantee total.
  // The 400 rows fail on the values themselves.
  for (const [more, status] of [
    [{ revision: 0 }, 409],
    [{ costs: { guarantee: '9999' } }, 409],
    [{ drawer: '12.345' }, 400],
    [{ card: '-1' }, 400],
    [{ venuePercent: '101' }, 400],
    [{ hourly: undefined }, 400],
    [{ hourly: [{ start: '18:00' }] }, 400],
    [{ staff: [{ role: 'door', memberId: 'nobody' }] }, 400],
    [{ merch: Array(31).fill({ name: 'Tape' }) }, 400],
  ] as const)
    expect(await lead.save(more), JSON.stringify(more)).toBe(status);
  // Comparing the whole body after all the refusals also catches a save that was refused but
  // partly written.
  expect((await lead.read()).body).toEqual(before.body);

  const closed = await reportAs('rafa.d', 'last-warm-night');
  expect([(await closed.read()).body.editable, await closed.save()]).toEqual([false, 409]);
});

test('a draft follows the confirmed guarantees, a final report does not, and the door is told no act’s pay', async () => {
  const door = await reportAs('tomas.r');
  const lead = await reportAs('ines.k');
  // Writes the offer straight into the town, and the cast allows a row with only these fields.
  const confirm = (guarantee: number) =>
    saveRow(town.offers, tonight, undefined, {
      name: 'Late Act',
      status: 'confirmed',
      slot: 'primary',
      guarantee,
    } as never);
  const { total } = (await lead.read()).body.guarantees;
  confirm(12_300);
  // The door sees the new sum, but its list of artists is empty.
  expect((await door.read()).body).toMatchObject({
    data: { costs: { guarantee: total + 12_300 } },
    guarantees: { override: false, artists: [] },
  });
  await lead.save({ status: 'submitted' });
  confirm(100);
  const { data, guarantees } = (await lead.read()).body;
  // The submitted sum keeps the 12300 and ignores the later offer of 100, while the artists listed
  // for the lead still follow the offers.
  expect([data.costs.guarantee, guarantees.override]).toEqual([total + 12_300, true]);
  expect(guarantees.artists).toContainEqual({ name: 'Late Act', amount: 100 });
});
