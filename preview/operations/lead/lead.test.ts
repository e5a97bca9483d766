/*
 * Calls the Lead Desk's routes as various sample people and checks what each of them may see and
 * do, and what their writes change for others. Every test gets a newly opened town in `town`,
 * moves its clock or edits its records directly, and then reads the outcome through the routes.
 * `as` signs one person in for one show and returns helpers bound to both. Marking an item needs
 * the signature and revision from a read before it, and a handoff needs the signature of its
 * preview, so `mark` and `handOff` make these calls in that order.
 */
import { beforeEach, expect, test } from 'vitest';
import { startInstant } from '../../../site/kit/time/show-clock.ts';
import type { LeadDeskOverview, LeadHandoffPreview, LeadShowView } from '../../../site/records/lead-records.ts';
import { visit } from '../../../testing/visits.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { createApp } from '../../server/app.ts';
import { hour } from '../../server/clock.ts';
import { ownedBy } from '../../server/http.ts';
import { openTown, type Town } from '../../server/town.ts';
import { changeShift, type Shift } from '../../staffing/shifts/shifts.ts';

let town: Town;
beforeEach(() => {
  town = openTown();
});

const tonight = 'low-tide-signal';
const as = async (username: string, show = tonight) => {
  // Each visit gets its own app over the same town, so one person can read what another has just
  // written.
  const { call } = await visit(createApp(town), username);
  const route = `/workspace/lead/${show}`;
  const read = async (query = '') => (await call<LeadShowView>('GET', `${route}?${query}`)).body;
  const post = (body: object, to = '') => call<LeadHandoffPreview>('POST', route + to, body);
  // Asks for `attention=all`, so that an item is also found after it has been acknowledged or
  // hidden.
  const item = async (key: string) =>
    (await read('panel=attention&attention=all')).issues.find((one) => one.key === key);
  const mark = async (key: string, action: string, more = {}) => {
    // Reads the item just before the post, so basis and revision are current. A test that needs an
    // outdated revision has to post by itself.
    const { signature: basis, attentionRevision: revision } = (await item(key)) ?? {};
    return (await post({ action, key, basis, revision, reason: 'Because', ...more })).status;
  };
  return { call, route, read, post, item, mark };
};
/**
 * The cast hides a missing shift: an id that does not exist gives undefined and fails only where
 * it is used.
 */
const shift = (id: string) => town.shifts.get(id) as Shift;
const lastNotice = (username: string) => ownedBy(town.notices, sampleId(username)).at(-1);

// Panels are compared in the order in which they are served, roles sorted and without duplicates.
// `ren.a` has a handoff panel but sees no shifts, hence the empty text.
test.each([
  [
    'ines.k',
    'day attention staffing schedule artists vendors media closeout handoff supervisors',
    'door other show_lead sound stage',
  ],
  ['faye.o', 'day attention staffing schedule', 'door other show_lead sound stage'],
  ['kit.a', 'day attention staffing schedule artists', 'sound stage'],
  ['ren.a', 'day schedule handoff', ''],
])(
  '%s sees the panels and shifts of their role, and an unchanged show reads the same',
  async (username, panels, roles) => {
    const { read } = await as(username);
    const view = await read();
    expect(view.panels.join(' ')).toBe(panels);
    expect([...new Set(view.staffing.map(({ role }) => role))].sort().join(' ')).toBe(roles);
    // Searches the whole answer as text, so a pay figure or mail address fails the test wherever
    // it is nested.
    expect(JSON.stringify(view)).not.toMatch(/payout|@example/i);
    // Nothing has changed between the two reads, so a `basis` that took in something new on each
    // read would fail here.
    expect((await read()).basis).toBe(view.basis);
  },
);

test('a show that began after midnight is over by noon: it asks for its closeout, and for no more crew', async () => {
  const date = town.clock.day(1);
  // Without a time for the doors the night runs from 00:50 to 04:10 on its own date. With the two
  // hours that `isOver` adds, it is over from 06:10.
  Object.assign(town.shows.get(tonight) ?? {}, { date, doorsTime: '', showTime: '00:50', endTime: '04:10' });
  const ines = await as('ines.k');
  const keysAt = async (time: string) => {
    town.clock.set(startInstant(date, time));
    return (await ines.read('panel=attention&attention=all')).issues.map(({ key }) => key);
  };
  // At 03:00 the show is still running, so missing crew is still asked for.
  expect(await keysAt('03:00')).toContain('crew');
  // 11:00 is past 06:10 on the same date, so the preparation issues are gone and the request to
  // verify the show has taken their place.
  const keys = await keysAt('11:00');
  expect([keys.includes('crew'), keys.includes('occurrence')]).toEqual([false, true]);
});

test('nobody acts beyond their scope', async () => {
  const worker = await as('lena.w');
  const staffer = await as('faye.o');
  const supervisor = await as('kit.a');
  expect((await worker.call('GET', worker.route)).status).toBe(403);
  // The list is open to somebody without lead rights, but comes back empty, while the single show
  // is refused.
  expect((await worker.call<LeadDeskOverview>('GET', '/workspace/lead?view=all')).body.total).toBe(0);
  const arrive = (id: string) => supervisor.post({ action: 'arrive_shift', id, revision: shift(id).revision });
  // `kit.a` sees only sound and stage, so the door shift counts as not found and the stage shift
  // can be marked.
  expect((await arrive(`${tonight}-door-second`)).status).toBe(404);
  expect((await arrive(`${tonight}-stage`)).status).toBe(200);
  expect(shift(`${tonight}-stage`).status).toBe('attended');
  const note = (audience: string) => supervisor.post({ action: 'note', title: 'Haze', message: 'Off now.', audience });
  expect([(await note('all')).status, (await note('production')).status]).toEqual([403, 200]);
  expect(lastNotice('dev.p')?.text).toMatch(/Haze/);
  // The posts carry nothing but the action. A 403 therefore also shows that the right is checked
  // before the content, which would fail for other reasons.
  for (const action of ['progress', 'appoint', 'supervisor', 'cancel_handoff'])
    expect((await staffer.post({ action })).status, action).toBe(403);
  expect((await staffer.read('panel=handoff')).command.history).toEqual([]);
  // Cancelling this one shift takes the whole desk away from `kit.a`, not just the sound role.
  changeShift(town, shift(`${tonight}-sound`), { status: 'cancelled' });
  expect((await supervisor.call('GET', supervisor.route)).status).toBe(403);
});

test('an acknowledgement is shared and a hiding private; both end when the source changes, and neither resolves it', async () => {
  const ines = await as('ines.k', 'rust-carnival');
  const rafa = await as('rafa.d', 'rust-carnival');
  const key = 'shift:rust-carnival-stools';
  const states = async () => [(await ines.item(key))?.state, (await rafa.item(key))?.state];
  // Read before the acknowledgement below. The signature still fits afterwards, but revision 0 is
  // outdated by then, which is what the 409 stands for.
  const before = await rafa.item(key);
  expect(await ines.mark(key, 'acknowledge')).toBe(200);
  expect((await rafa.post({ action: 'acknowledge', key, basis: before?.signature, revision: 0 })).status).toBe(409);
  // An item cannot be hidden until a time that has already passed.
  expect(await ines.mark(key, 'dismiss', { until: town.clock.stamp(-hour) })).toBe(400);
  expect(await ines.mark(key, 'dismiss', { until: town.clock.stamp(hour) })).toBe(200);
  // `ines.k` has hidden the item for herself only, so `rafa.d` still sees the shared
  // acknowledgement.
  expect(await states()).toEqual(['dismissed', 'acknowledged']);
  // Two hours go past the one hour of hiding, and the acknowledgement beneath it shows again.
  town.clock.set(town.clock.now() + 2 * hour);
  expect(await states()).toEqual(['acknowledged', 'acknowledged']);
  // The new status changes what the item is about, so the acknowledgement no longer applies and it
  // is open again.
  changeShift(town, shift('rust-carnival-stools'), { status: 'offered' });
  expect((await ines.item(key))?.state).toBe('open');
});

test('a follow-up is a task that is offered once; an update is asked of whoever has it; urgent items stay in view', async () => {
  const { mark, item } = await as('jo.m');
  const key = `shift:${tonight}-door-second`;
  // The same call with the same hour is accepted for another item in the test above. This one is
  // urgent, so it cannot be hidden.
  expect(await mark(key, 'dismiss', { until: town.clock.stamp(hour) })).toBe(400);
  const followUp = { owner: sampleId('tomas.r'), due: town.clock.day(1) };
  expect(await mark(key, 'delegate', { ...followUp, owner: sampleId('juno.park') })).toBe(400);
  // The array runs the two calls one after the other, so the second meets the task that the first
  // has made and is refused.
  expect([await mark(key, 'delegate', followUp), await mark(key, 'delegate', followUp)]).toEqual([200, 403]);
  // A map keeps the order of insertion, so the last task is the one just made.
  const task = [...town.tasks.values()].at(-1);
  expect(task).toMatchObject({ assignee: followUp.owner, status: 'offered', brief: 'Because' });
  expect((await item(key))?.owner?.name).toBe('Tomas Reyes');
  // The request goes to the new owner of the follow-up, with a link to their task.
  expect(await mark(key, 'request_update')).toBe(200);
  expect(lastNotice('tomas.r')).toMatchObject({ note: 'Because', href: `#/assignment/${task?.id}` });
});

/**
 * `changed` is applied only after the preview, so a test can send something other than what was
 * previewed. A different reason is enough for a 409.
 */
const handOff = async ({ post }: Awaited<ReturnType<typeof as>>, changed = {}) => {
  const body = { action: 'handoff', to: sampleId('ren.a'), effectiveAt: town.clock.stamp(hour), reason: 'Last train' };
  const { signature } = (await post(body, '/preview')).body;
  return (await post({ ...body, preview: signature, confirm: true, ...changed })).status;
};

test('a handoff is what was previewed, and moves the command at its time and nothing else', async () => {
  const jo = await as('jo.m');
  const ren = await as('ren.a');
  expect(await handOff(jo, { reason: 'Another' })).toBe(409);
  expect(await handOff(jo)).toBe(200);
  expect((await ren.read()).rights.canCommand).toBe(false);
  // One second past the time of the handoff, which was set an hour ahead.
  town.clock.set(town.clock.now() + hour + 1000);
  const { rights, command, closeout, event } = await ren.read('panel=handoff');
  // Only the command moves: the new lead becomes neither a producer nor somebody who handles the
  // money.
  expect([rights.canCommand, rights.producer, closeout.canFinance]).toEqual([true, false, false]);
  expect(event.productionOwner?.name).toBe('Ines Kaplan');
  expect(command.history[0]).toMatchObject({ status: 'in_effect', reason: 'Last train' });
  expect(command.history[0]?.snapshot?.outstanding.length).toBeGreaterThan(0);
  expect((await jo.read()).rights).toMatchObject({ full: false, canCommand: false });
  // Another part of the app has to agree: the new lead may log progress there without being its
  // manager.
  const day = await ren.call<{ access: object }>('GET', `/workspace/agency/show/${tonight}/day-timing`);
  expect(day.body.access).toMatchObject({ manager: false, canProgress: true });
});

test('a handoff to somebody who is no longer confirmed is blocked until oversight names a lead', async () => {
  const jo = await as('jo.m');
  const ines = await as('ines.k');
  const appoint = async () => {
    // Read anew on each call, because the handoff in between may change the revision.
    const { revision } = (await ines.read()).command;
    return (await ines.post({ action: 'appoint', owner: sampleId('ren.a'), reason: 'Rested', confirm: true, revision }))
      .status;
  };
  // The same request succeeds at the end of the test. Here it is refused, as no handoff has been
  // blocked yet.
  expect(await appoint()).toBe(409);
  await handOff(jo);
  // Without this shift `ren.a` cannot take over when the time comes, so the previous lead stays
  // active and the command is blocked.
  changeShift(town, shift(`${tonight}-lead-early`), { status: 'cancelled' });
  town.clock.set(town.clock.now() + hour + 1000);
  expect((await jo.read()).command).toMatchObject({ blocked: true, active: { name: 'Jo Marchetti' } });
  expect(lastNotice('ines.k')?.text).toMatch(/could not take effect/);
  // The shift has to be confirmed again before `ren.a` can be appointed.
  changeShift(town, shift(`${tonight}-lead-early`), { status: 'confirmed' });
  expect(await appoint()).toBe(200);
  expect((await jo.read()).command.blocked).toBe(false);
  // The reason is for the new lead, not for the one who is replaced.
  expect(lastNotice('ren.a')?.note).toBe('Rested');
  expect(lastNotice('jo.m')).not.toHaveProperty('note');
});

test('a shared document is served as a file, and only to those who have the artists’ panel', async () => {
  const lead = await as('ines.k', 'exit-sign');
  const staffer = await as('faye.o', 'exit-sign');
  // Takes the first document of all artists and gathers the rest, so an empty `others` shows that
  // exactly one is shared.
  const [{ href = '' } = {}, ...others] = (await lead.read('panel=artists')).artists.flatMap(
    ({ documents }) => documents,
  );
  expect([href, others]).toEqual(['/workspace/lead/exit-sign/documents/velvet-hinge/stage-plot', []]);
  expect((await staffer.call('GET', href)).status).toBe(403);
  // The same band and kind under another show are refused even to a lead who can open them here,
  // because sharing is looked up for each show.
  expect((await lead.call('GET', href.replace('exit-sign', 'foghorn-in-e'))).status).toBe(403);
});
