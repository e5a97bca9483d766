/*
 * Plays vendor pages through the app as members of the sample town, a new one for each test. The
 * first test follows one application from offer to acknowledged card, the second covers booths,
 * the map and who sees what, and the third covers lapsed offers and contact details. Changes are
 * made by requests with a freshly read revision where one is needed, and checked by status,
 * message or a new read.
 */
import { beforeEach, expect, test } from 'vitest';
import type { VendorBooking, VendorLogistics, VendorWork } from '../../../site/records/vendor-records.ts';
import { visit } from '../../../testing/visits.ts';
import { removeAccount } from '../../account/preferences.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { createApp } from '../../server/app.ts';
import { openTown, type Town } from '../../server/town.ts';

const logistics = '/workspace/staff/show/rust-carnival/vendor-logistics';
let town: Town;
let app: ReturnType<typeof createApp>;
beforeEach(() => {
  town = openTown();
  app = createApp(town);
});

test('an agreement is accepted version by version, and a changed setup card is acknowledged again', async () => {
  const mara = await visit(app, 'mara.voss');
  const omar = await visit(app, 'omar.b');
  const fan = await visit(app, 'juno.park');
  const { bookings } = (await mara.call<VendorWork>('GET', '/workspace/vending')).body;
  const route = `/workspace/vending/application/${bookings.find(({ state }) => state === 'submitted')?.id}`;
  const read = async () => (await mara.call<VendorBooking>('GET', route)).body;
  // Reads the present revision before each action. The extra fields come last, so a test can send
  // an outdated revision instead.
  const act = async (who: typeof mara, action: string, more = {}) =>
    (await who.call('POST', route, { action, revision: (await read()).revision, ...more })).status;
  expect((await fan.call('GET', route)).status).toBe(403);
  expect(await act(mara, 'offer', { brief: 'Free' })).toBe(403);
  await act(omar, 'offer', { brief: '$15' });
  // Kept from before the second offer, to show that terms which have changed since cannot be
  // accepted.
  const { revision } = await read();
  await act(omar, 'offer', { brief: '$25' });
  // In order: the vendor accepts outdated terms, the coordinator accepts in the vendor's place,
  // and the coordinator confirms before there is an agreement.
  expect([await act(mara, 'accept', { revision }), await act(omar, 'accept'), await act(omar, 'confirm')]).toEqual([
    409, 403, 400,
  ]);
  await act(mara, 'accept');
  expect((await read()).versions.map(({ acceptedAt }) => Boolean(acceptedAt))).toEqual([false, true]);
  expect(await act(mara, 'confirm')).toBe(403);
  // The same fields go with all four actions, and each picks out its own. This show has no booth
  // map, so a free description passes as a spot.
  for (const action of ['confirm', 'place', 'assign', 'share'])
    await act(omar, action, { spot: 'By the bar', call: '18:00' });
  await act(mara, 'acknowledge');
  // A phone number is not on the card, so the acknowledgement holds.
  await act(mara, 'requirements', { phone: '555-0101' });
  expect((await read()).setup).toMatchObject({ confirmed: true, tables: 1, spot: 'By the bar' });
  // The arrival time is on the card. Changing it withdraws the sharing too, so the vendor cannot
  // acknowledge until it is shared again.
  await act(omar, 'assign', { call: '17:00' });
  expect([(await read()).setup.confirmed, await act(mara, 'acknowledge')]).toEqual([false, 400]);
});

test('a booth has one vendor and stays on the map, and a vendor sees only their own card', async () => {
  const { call } = await visit(app, 'omar.b');
  const { vendors, plan } = (await call<VendorLogistics>('GET', logistics)).body;
  // Logistics requests name the slot, not the booking, hence the renaming.
  const naming = (name: string) =>
    vendors.filter((one) => one.name === name).map(({ slot, revision }) => ({ id: slot, revision }))[0];
  // All of these are refused before anything is saved, so the revisions read above stay valid
  // throughout.
  for (const [sent, error] of [
    [{ action: 'place', spot: 'A1', ...naming('Patch & Pin Club') }, /Night Kettle Tea has that booth/],
    [{ action: 'place', spot: 'B3', ...naming('Night Kettle Tea') }, /needs power/],
    [{ action: 'layout', rows: 'A1, A2', revision: plan.revision }, /has the booth A3/],
    [{ action: 'offer', known: 'night kettle tea' }, /has a slot on this show already/],
    [{ action: 'arrival', ...naming('Night Kettle Tea') }, /on the day of the show/],
  ] as const)
    expect((await call<{ error: string }>('POST', logistics, sent)).body.error).toMatch(error);
  const mara = await visit(app, 'mara.voss');
  // Arrays must match in length here, so this proves that she gets exactly one vendor and no
  // directory entries.
  expect((await mara.call('GET', logistics)).body).toMatchObject({
    edit: false,
    vendors: [{ own: true }],
    directory: [],
  });
  // Vendors may send this action, but only for a slot of their own.
  expect((await mara.call('POST', logistics, { action: 'requirements', ...naming('Night Kettle Tea') })).status).toBe(
    403,
  );
});

test('a lapsed offer loses its booth, and the directory hands nobody another vendor’s phone', async () => {
  const omar = await visit(app, 'omar.b');
  const mara = await visit(app, 'mara.voss');
  const named = async (name: string) =>
    (await omar.call<VendorLogistics>('GET', logistics)).body.vendors.find((one) => one.name === name);
  // The booking is looked up through the coordinator, who sees all of them, whoever then acts on
  // it.
  const act = async (who: typeof mara, name: string, action: string, more = {}) => {
    const { id, revision } = (await named(name)) ?? {};
    return (await who.call('POST', `/workspace/vending/application/${id}`, { action, revision, ...more })).status;
  };
  await omar.call('POST', logistics, {
    action: 'offer',
    known: 'night kettle tea',
    name: 'Tea',
    brief: '$20',
    owner: sampleId('mara.voss'),
  });
  // The stall needs come from the directory entry, but the slot has another name and an account,
  // so the contact details stay behind.
  expect((await named('Tea'))?.setup).toMatchObject({ outlets: 2, phone: '', contact: '' });
  await act(mara, 'Tea', 'requirements', { phone: '555-0101' });
  await act(omar, 'Tea', 'directory');
  expect(JSON.stringify([...town.vendorDirectory])).not.toContain('555-0101');

  // The steps run in this order: B1 goes to Tea, declining frees it, Patch & Pin Club takes it,
  // and the renewed offer must not claim it back.
  expect([
    await act(omar, 'Tea', 'place', { spot: 'B1' }),
    await act(mara, 'Tea', 'decline'),
    await act(omar, 'Patch & Pin Club', 'place', { spot: 'B1' }),
    await act(omar, 'Tea', 'offer', { brief: 'Once more' }),
  ]).toEqual([200, 200, 200, 200]);
  expect(await named('Tea')).toMatchObject({ state: 'offered', setup: { spot: '', phone: '555-0101' } });
  // Removing the account also has to clear the phone from the slot and delete the application.
  removeAccount(town, sampleId('mara.voss'));
  expect([(await named('Tea'))?.setup.phone, town.vendorApplications.size]).toEqual(['', 0]);
});
