/*
 * Runs the staff home, handoffs, gear and pilot desks by sending requests as sample members and
 * comparing the statuses and views that come back. Each test starts with a newly opened town,
 * which the desk helpers look up at the time of the call. On a desk, `read` gives the view, `ask`
 * the status and body, and `send` just the status of a write. Order matters within a test, since
 * an accepted write changes the town for the next request. Two tests also change the town's stores
 * directly to set up a state.
 */
import { beforeEach, expect, test } from 'vitest';
import type {
  GearRoomView,
  HandoffsView,
  PilotView,
  ShowGearView,
  StaffHomeView,
} from '../../../site/records/staff-home-records.ts';
import { atDesk, naming } from '../../../testing/staff-desk.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { rowsOn } from '../../server/desk-records.ts';
import { openTown, type Town } from '../../server/town.ts';

let town: Town;
beforeEach(() => {
  town = openTown();
});

/**
 * The town is passed as a function because the desks below are made once, when the module loads,
 * before `beforeEach` has opened a town. Passing the value itself would hand them undefined.
 */
const at = <View>(route: string) => atDesk<View>(() => town, `/staff${route}`);
const show = '/show/rust-carnival';
const home = at<StaffHomeView>('');
const handoffs = at<HandoffsView>(`${show}/handoffs`);
const gear = at<ShowGearView>(`${show}/gear`);
const pilot = at<PilotView>(`${show}/pilot`);

test('every tool that the home offers on a show opens to that member', async () => {
  // Maps each flag of a show on the home to the route of the tool it stands for. The two differ
  // for some, such as `crew` and `reconfirm`.
  const tabs = {
    pilot: 'pilot',
    crew: 'reconfirm',
    briefs: 'briefs',
    backup: 'backup-lead',
    photo: 'photo-delivery',
    handoffs: 'handoffs',
    agreement: 'agreements',
    gear: 'gear',
    vendor: 'vendor-logistics',
  } as const;
  const opened: string[] = [];
  for (const username of ['kit.a', 'tomas.r', 'bea.o', 'omar.b', 'mara.voss', 'jo.m'])
    for (const one of (await home.read(username)).shows)
      for (const [flag, tab] of Object.entries(tabs))
        if (one[flag as keyof typeof tabs])
          opened.push(`${tab} ${(await at(`/show/${one.id}/${tab}`).ask(username)).status}`);
  // Comparing sets checks two things. A tool that is offered but refused adds an entry such as
  // "gear 403", and a tool that none of these members is offered leaves its "200" entry missing.
  // Either one fails the test.
  expect(new Set(opened)).toEqual(new Set(Object.values(tabs).map((tab) => `${tab} 200`)));
  expect((await home.ask('juno.park')).status).toBe(403);
});

test('a batch is sent once, as previewed; a handoff then passes from its deliverer to its receiver', async () => {
  const row = { title: 'Stamp', from: sampleId('lena.w'), owner: sampleId('bea.o'), due: town.clock.day(1), note: '' };
  const preview = (rows: object[]) => handoffs.ask<{ proof: string }>('rafa.d', { action: 'preview', rows });
  // In the second row the deliverer is also the receiver, and the message has to name that row.
  expect((await preview([row, { ...row, from: row.owner }])).body.error).toContain('handoff 2');
  expect((await preview(Array(13).fill(row))).status).toBe(400);
  const batch = { action: 'batch', rows: [row], proof: (await preview([row])).body.proof, operationId: 'one' };
  // The proof was made for the title "Stamp", so a row called "Ink" no longer matches it. The
  // refused attempt carries the same operation id as the next two, and must not use it up.
  expect(await handoffs.send('rafa.d', { ...batch, rows: [{ ...row, title: 'Ink' }] })).toBe(409);
  // Both sends succeed, but only one handoff may exist afterwards; `step` checks that with its
  // length of 1.
  expect([await handoffs.send('rafa.d', batch), await handoffs.send('rafa.d', batch)]).toEqual([200, 200]);

  const waiting = async (username: string) => (await home.read(username)).shows.flatMap(({ next }) => next).length;
  // Reads the handoff again before each action, so that the request names its current revision.
  // The receiver does the reading, since a handoff stays in her list in every status.
  const step = async (username: string, action: string, more = {}) => {
    const { records } = await handoffs.read('bea.o');
    expect(records).toHaveLength(1);
    return handoffs.send(username, { ...naming(records[0]), action, ...more });
  };
  expect([await waiting('lena.w'), await waiting('bea.o')]).toEqual([1, 0]);
  // The awaits in an array run from left to right, so each status depends on the one before.
  // Acknowledging is too early while the handoff waits, and a manager who is not the deliverer
  // cannot mark it ready.
  expect([await step('bea.o', 'ack'), await step('rafa.d', 'ready'), await step('lena.w', 'ready')]).toEqual([
    409, 403, 200,
  ]);
  expect([await waiting('lena.w'), await waiting('bea.o')]).toEqual([0, 1]);
  // The deliverer does not manage the show and cannot cancel. The manager could, but by then the
  // handoff is acknowledged, hence 409 and not 403.
  expect([await step('lena.w', 'cancel'), await step('bea.o', 'ack'), await step('rafa.d', 'cancel')]).toEqual([
    403, 200, 409,
  ]);
});

test('what was delivered is kept for whoever wrote it, and is not said by anybody else', async () => {
  const record = async () => (await handoffs.read('ines.k')).records.find(({ data }) => data.title.startsWith('Input'));
  const give = async (to: string) => {
    const { owner, data } = (await record()) ?? {};
    // An assignment is checked as a full set of fields, so the current title, date and receiver
    // are sent along and only `from` differs.
    const sent = { ...data, owner, from: sampleId(to), ...naming(await record()), action: 'assign' };
    expect(await handoffs.send('ines.k', sent)).toBe(200);
  };
  // Sends an empty note, so whatever comes back was already stored on the handoff.
  const noteBy = async (username: string) => {
    expect(await handoffs.send(username, { ...naming(await record()), action: 'ready', note: '' })).toBe(200);
    return (await record())?.data.deliveredNote;
  };
  // Passing it to one member and then to another changes `from` each time, which sets the handoff
  // waiting again. Without that, `ready` would answer 409.
  await give('rafa.d');
  await give('kit.a');
  expect(await noteBy('kit.a')).toBe('Attached to the technical packet.');
  await give('rafa.d');
  expect(await noteBy('rafa.d')).toBe('');
});

test('an item is never promised or handed out more often than there is of it', async () => {
  const { items, event, reservations } = await gear.read('ines.k');
  // The order is checked because the loan below picks its item by position: `items[2]` is the one
  // tagged KX-PA-01.
  expect(items.map(({ data }) => data.tag)).toEqual(['KX-DOOR-01', 'KX-RAD-01', 'KX-PA-01']);
  const loan = {
    action: 'reserve',
    itemId: items[2]?.id,
    owner: sampleId('lena.w'),
    pickDate: event.date,
    backDate: event.date,
  };
  const reserve = (pickTime: string, backTime: string) => gear.send('ines.k', { ...loan, pickTime, backTime });
  // A loan until 13:00 fits and one until 13:01 does not, so the limit itself is still allowed.
  // The middle one ends before it begins.
  expect([await reserve('09:00', '13:01'), await reserve('09:00', '08:00'), await reserve('09:00', '13:00')]).toEqual([
    400, 400, 200,
  ]);

  const room = await at<GearRoomView>('/gear').read('lena.w');
  expect(room).toMatchObject({ items: [], reservations: [{ mine: true, canManage: false }] });
  const early = naming(room.reservations[0]);
  // Taken from the view read before the new loan was made, so this is a reservation that the town
  // opened with.
  const late = naming(reservations[0]);
  expect([
    await gear.send('kit.a', { ...early, action: 'pickup' }),
    await gear.send('lena.w', { ...early, action: 'cancel' }),
  ]).toEqual([403, 403]);
  // The second pickup is refused only while the first loan is out: the same request passes once
  // the item is returned.
  expect([
    await gear.send('lena.w', { ...early, action: 'pickup' }),
    await gear.send('kit.a', { ...late, action: 'pickup' }),
  ]).toEqual([200, 400]);
  // `early` still holds the revision from before the pickup, so the new one is given here.
  await gear.send('lena.w', { ...early, revision: 2, action: 'return' });
  expect(await gear.send('kit.a', { ...late, action: 'pickup' })).toBe(200);
  // The tag matches an existing one except for its case, and still counts as a duplicate.
  const twin = { name: 'Twin', tag: 'kx-pa-01', stockStatus: 'Available' };
  expect([await at('/gear').send('rafa.d', twin), await at('/gear').send('ines.k', twin)]).toEqual([403, 400]);
});

test('the guest list cutoff leads to where it can be set at this point, and only whoever may set it', async () => {
  const fixFor = async (username: string) => {
    const { checklist } = await at<PilotView>('/show/untitled-spring-thing/pilot').read(username);
    return checklist.find(({ label }) => label.startsWith('Guestlist'))?.href?.split('untitled-spring-thing')[1];
  };
  expect(await fixFor('rafa.d')).toBe('/proposal/focus-date');
  Object.assign(Object(town.productions.get('untitled-spring-thing')).dateRequest, { status: 'approved' });
  // After approval the link depends on `rights.dateReview` and no longer on managing the show, so
  // the manager loses it and the reviewer gets it.
  expect([await fixFor('rafa.d'), await fixFor('sol')]).toEqual([undefined, '/guestlist-time']);
});

test('a walkthrough is its holder’s, and a fix is verified by somebody else', async () => {
  const { revision, friction } = await pilot.read('ines.k');
  expect((await pilot.ask('bea.o')).status).toBe(403);
  expect(await pilot.send('tomas.r', { revision, action: 'report', role: 'sound', minutes: '3' })).toBe(403);
  const seats = { revision, action: 'assign', lead: sampleId('ines.k'), sound: sampleId('bea.o') };
  // The refused attempt changes nothing, so the second one can use the same revision.
  expect([await pilot.send('ines.k', seats), await pilot.send('sol', seats)]).toEqual([403, 200]);
  const sound = (await pilot.read('bea.o')).rows.find(({ key }) => key === 'sound');
  expect([sound?.ready, sound?.completed]).toEqual([false, undefined]);

  // Somebody who has left the show stays selected in their role, so that assigning another role does not remove them.
  Object.assign(Object(rowsOn(town.crewPilots, 'rust-carnival')[0]?.seats), {
    band: { memberId: sampleId('juno.park') },
  });
  expect((await pilot.read('sol')).members.map(({ id }) => id)).toContain(sampleId('juno.park'));

  const step = async (username: string, action: string, more: object) =>
    pilot.send(username, { ...naming((await pilot.read('sol')).friction[0]), action, ...more });
  const fix = { status: 'fix scheduled', owner: sampleId('ines.k'), due: town.clock.day(2) };
  // The first fix lacks a deadline and must not create a task; the second creates the one looked
  // up below.
  expect([await step('ines.k', 'triage', { ...fix, due: '' }), await step('ines.k', 'triage', fix)]).toEqual([
    400, 200,
  ]);
  const { taskId = '' } = town.pilotFriction.get(friction[0]?.id ?? '') ?? {};
  expect(town.tasks.get(taskId)).toMatchObject({ assignee: fix.owner, due: fix.due });
  expect(await step('sol', 'verify', { note: 'Fine' })).toBe(409);
  // No owner or date is needed this time, because the report already has its task.
  await step('ines.k', 'triage', { status: 'resolved' });
  expect([await step('ines.k', 'verify', { note: 'Fine' }), await step('sol', 'verify', { note: 'Fine' })]).toEqual([
    403, 200,
  ]);
});
