/*
 * Drives the agency inbox through requests to the app and compares the answers with what the town
 * then holds. A helper signs a member in and hands back functions that read that member's inbox
 * and post answers to it. An answer carries the revision that the inbox shows at that moment, so a
 * refusal comes from the rule under test and not from a stale form. The tests share one town,
 * which is started again before each of them.
 */
import { beforeEach, expect, test } from 'vitest';
import type { OffersInboxView } from '../../../site/records/offers-inbox-records.ts';
import { visit } from '../../../testing/visits.ts';
import type { Account } from '../../account/people.ts';
import { confirmedLineup } from '../../booking/offers.ts';
import { guestsOf } from '../../production/guide/guest-list.ts';
import { showAtWork } from '../../production/productions.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { createApp } from '../../server/app.ts';
import { openTown, startAgain } from '../../server/town.ts';
import { savePartner } from '../partners.ts';

const town = openTown();
const app = createApp(town);
beforeEach(() => startAgain(town));

const inboxOf = async (username: string) => {
  const { call } = await visit(app, username);
  const view = async () => (await call<OffersInboxView>('GET', '/workspace/agency/inbox')).body;
  const item = async (id: string) => (await view()).items.find((one) => one.id === id);
  const post = async (path: string, body: object) => (await call('POST', `/workspace/agency${path}`, body)).status;
  // The item is read again for each answer, because an earlier answer may have changed its
  // revision. The body is spread last, so a row that names its own revision, such as 0 for a stale
  // form, overrides the one just read.
  const reply = async (id: string, body: object, path = '/response') =>
    post(`${path}/${id}`, { revision: (await item(id))?.revision, ...body });
  return { view, item, post, reply };
};

test('a band answers its offer and sends its details; its guests join the one list beside the others', async () => {
  const work = showAtWork(town, town.accounts.get(sampleId('ines.k')) as Account, 'rust-carnival');
  const band = confirmedLineup(town, work.show)[0];
  const offer = { type: 'band', title: 'Advance', band, owner: sampleId('marisol'), status: 'offered' };
  const { id } = savePartner(work, undefined, offer);
  const marisol = await inboxOf('marisol');
  const other = await inboxOf('kit.a');
  const list = guestsOf(town, 'rust-carnival');
  const kept = list.find(({ value }) => value.band === band);
  const guests = [{ first: 'Ada', last: 'Quill' }, kept?.value];
  // The rows run in order and build on each other: the decline is refused because the accept
  // before it went through, and the delivery because the offer is accepted but not yet confirmed.
  const replies = [
    [other, { action: 'accept', revision: 1 }, 404],
    [marisol, { action: 'guests', guests }, 409],
    [marisol, { action: 'accept', revision: 0 }, 409],
    [marisol, { action: 'accept' }, 200],
    [marisol, { action: 'decline' }, 409],
    [marisol, { action: 'deliver', link: 'https://files.example/set' }, 409],
    [marisol, { action: 'production', stagePlot: 'javascript:alert(1)' }, 400],
    [marisol, { action: 'production', arrival: '16:00', technical: 'Two DIs' }, 200],
    [marisol, { action: 'guests', guests: [...guests, { first: 'One', last: 'More' }] }, 400],
    [marisol, { action: 'guests', guests }, 200],
    [marisol, { action: 'feedback', note: 'Early' }, 409],
  ] as const;
  for (const [who, body, status] of replies) expect([body, await who.reply(id, body)]).toEqual([body, status]);
  expect((await marisol.item(id))?.data).toMatchObject({ status: 'accepted', arrival: '16:00' });
  expect(guestsOf(town, 'rust-carnival')).toEqual(expect.arrayContaining(list));
  // Two names were sent, but one of them was on the list already and keeps its row, so the list
  // grows by one.
  expect(guestsOf(town, 'rust-carnival')).toHaveLength(list.length + 1);
});

test('a shift on a cancelled show is not shown as one to come to', async () => {
  const id = 'kite-hospital-in-daylight-door';
  const item = await (await inboxOf('tomas.r')).item(id);
  expect([town.shifts.get(id)?.status, item?.data.status]).toEqual(['confirmed', 'cancelled']);
});

test('a blocked date stands in the way of an offer until it is freed', async () => {
  const tomas = await inboxOf('tomas.r');
  const date = (await tomas.item('exit-sign-door'))?.data.date;
  const accept = async () => {
    // Read afresh for each attempt, so that the second accept acknowledges the schedule as it
    // stands after the date was freed.
    const scheduleAck = (await tomas.item('exit-sign-door'))?.schedule?.ack;
    return tomas.reply('exit-sign-door', { action: 'accept', scheduleAck });
  };
  await tomas.post('/availability', { date });
  expect((await tomas.view()).unavailable).toContainEqual({ data: { date } });
  expect(await accept()).toBe(409);
  await tomas.post('/availability', { date, available: true });
  expect(await accept()).toBe(200);
});

test('interest, a reconfirmed call and feedback are each kept once', async () => {
  const kit = await inboxOf('kit.a');
  const fan = await inboxOf('juno.park');
  const interest = (who: typeof kit, action: string) => who.post('/open-role/rust-carnival-open', { action });
  expect([await interest(fan, 'request'), await interest(kit, 'request'), await interest(kit, 'request')]).toEqual([
    409, 200, 200,
  ]);
  expect(town.shifts.get('rust-carnival-open')?.interested?.filter((id) => id === sampleId('kit.a'))).toHaveLength(1);
  // The first answer moves the request from revision 1 to 2, so the same fixed 1 is out of date
  // the second time.
  const confirm = () =>
    kit.reply('rust-carnival-sound', { action: 'confirm', reconfirmRevision: 1 }, '/shift-reconfirm');
  expect([await confirm(), await confirm()]).toEqual([200, 409]);
  // The second send waits for the first, so it finds the stored feedback, and its equal text is
  // not added again.
  for (const _ of [1, 2])
    await kit.reply('coat-check-blues-sound', { action: 'feedback', note: 'The left wedge hums.' });
  expect([...town.showFeedback.values()].filter(({ body }) => body === 'The left wedge hums.')).toHaveLength(1);
});
