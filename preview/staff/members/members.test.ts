/*
 * Checks the member desk by sending requests through the app and looking at both the answers and
 * the stored town. `desk` opens a visit for one person and returns ways to read a member, preview
 * a change and carry it through. A change takes two steps: the preview answers with a signature,
 * and the second request sends the same wish back with it. Town and app are made anew before each
 * test, so a test has to set up whatever it needs beyond the sample people.
 */
import { beforeEach, expect, test } from 'vitest';
import { defaultBookDesign } from '../../../site/book/shared/book-paint.ts';
import type { MemberChangePreview, MemberDirectory, MemberRecord } from '../../../site/records/member-desk-records.ts';
import { visit } from '../../../testing/visits.ts';
import type { Account } from '../../account/people.ts';
import { sampleId, samplePassword } from '../../sample/sample-people.ts';
import { createApp } from '../../server/app.ts';
import { holds } from '../../server/rights.ts';
import { openTown, type Town } from '../../server/town.ts';

let town: Town;
let app: ReturnType<typeof createApp>;
beforeEach(() => {
  town = openTown();
  app = createApp(town);
});

/**
 * Returns the stored account, so a later call sees changes made meanwhile. The cast hides a
 * missing account: a mistyped username shows up only when a field is read.
 */
const person = (username: string) => town.accounts.get(sampleId(username)) as Account;
const password = { currentPassword: samplePassword };
/**
 * `expectedGranted` is the opposite of `granted`, as if the desk had just shown the present state:
 * `right('admin', false)` says the member has the right now and should lose it.
 */
const right = (capability: string, granted = true, eventId = '*') => ({
  capability,
  eventId,
  granted,
  expectedGranted: !granted,
});

const desk = async (username: string) => {
  const { call } = await visit(app, username);
  const read = async (member: string, tab = 'overview') =>
    (await call<MemberRecord>('GET', `/admin/members/${sampleId(member)}/${tab}`)).body;
  const look = async (member: string, wish: object) => {
    // `bulk` is a word in the route and not a member, so it is not turned into an id. Its version
    // is 0 because each person in the list carries a version of their own.
    const route = `/admin/members/${member === 'bulk' ? member : sampleId(member)}`;
    // The version is read just before the preview. `wish` comes last, so a test can put its own
    // reason or version in place of these.
    const sent = { reason: 'Checked.', version: member === 'bulk' ? 0 : (await read(member)).version, ...wish };
    const looked = await call<MemberChangePreview>('POST', route, { ...sent, action: 'preview' });
    // `late` holds what is sent only with the confirmation, such as the password. It is spread
    // last, so it can also replace a field that was previewed.
    const confirm = (late = {}) =>
      call('POST', route, { ...sent, action: 'apply', confirm: true, preview: looked.body.signature, ...late });
    return { ...looked, confirm };
  };
  // Stops at a refused preview and returns that answer, so a status checked after `change` may
  // come from either step.
  const change = async (member: string, wish: object, late = {}) => {
    const looked = await look(member, wish);
    return looked.status === 200 ? looked.confirm(late) : looked;
  };
  return { call, read, look, change };
};

test('each right opens its own tabs, people and changes', async () => {
  const [gus, ida, harriet] = await Promise.all([desk('gus.m'), desk('ida.g'), desk('harriet')]);
  // The access tab is asked for and the overview comes back: a tab outside the reader's rights
  // falls back instead of failing.
  expect(await gus.read('juno.park', 'access')).toMatchObject({
    tab: 'overview',
    tabs: ['overview', 'participation', 'history'],
    identity: { email: '' },
    canRestrict: true,
  });
  expect((await ida.read('juno.park')).counts).toEqual({ associations: 0 });
  expect((await ida.read('odile.f', 'history')).reviewHistory?.map(({ action }) => action)).toEqual(['association']);
  expect((await ida.call<MemberDirectory>('GET', '/admin/members?q=priya')).body.items).toEqual([]);
  expect((await harriet.call('GET', '/admin/members')).status).toBe(403);
  const notice = { intent: 'restrict', policy: 'Be kind', memberMessage: 'Paused.' };
  // All of these are refused at the preview, before anything could be confirmed. Gus may restrict
  // juno.park, as `canRestrict` shows above, so his refusal for sol depends on the member, while
  // Ida's for juno.park depends on who asks. The wish is passed as the message, to tell which case
  // failed.
  for (const [staff, member, wish] of [
    [gus, 'juno.park', { intent: 'permission', items: [right('content')] }],
    [gus, 'sol', notice],
    [gus, 'gus.m', { intent: 'attendance', items: [] }],
    [ida, 'juno.park', notice],
    [ida, 'juno.park', { intent: 'association', kind: 'artist', target: 'velvet-hinge', assigned: true }],
  ] as const)
    expect((await staff.look(member, wish)).status, JSON.stringify(wish)).toBe(403);
});

test('full admin takes the password and a second administrator, and no other road gives it', async () => {
  const [sol, noor] = await Promise.all([desk('sol'), desk('noor.h')]);
  // `content` travels with `admin` to show that it waits as well: it is still missing after the
  // proposal went through.
  const looked = await sol.look('faye.o', { intent: 'permission', items: [right('admin'), right('content')] });
  // The same preview is confirmed again on the next line, so a wrong password does not use it up.
  expect((await looked.confirm({ currentPassword: 'wrong' })).status).toBe(401);
  expect((await looked.confirm(password)).body).toEqual({ pending: true });
  expect(holds(person('faye.o'), 'content')).toBe(false);

  const [request] = (await noor.read('faye.o', 'access')).adminRequests ?? [];
  // A new request starts at revision 1, which is why the number can be written out here.
  const approval = { intent: 'admin_decide', reviewId: request?.id, reviewVersion: 1, decision: 'approve' };
  // The password is right this time, so the refusal comes from Sol being the proposer.
  expect((await sol.change('faye.o', approval, password)).status).toBe(403);
  expect((await noor.change('faye.o', approval, password)).status).toBe(200);
  expect(holds(person('faye.o'), 'admin')).toBe(true);

  // From here on come the other roads: removing one's own full admin, a grant at the desk, and a
  // direct call to `/access`. Each ends in 403.
  expect((await sol.look('sol', { intent: 'permission', items: [right('admin', false)] })).status).toBe(403);
  const scope = { scopeType: 'global', scopeId: '*' };
  expect((await sol.look('dev.p', { intent: 'grant', grantAction: 'admin', ...scope })).status).toBe(403);
  const direct = { operation: 'grant', userId: sampleId('dev.p'), action: 'admin', reason: 'Quickly.', ...scope };
  expect((await sol.call('POST', '/access', direct)).status).toBe(403);
  // This request comes with the sample town and is stale, so it can be rejected but not approved.
  expect((await sol.read('odile.f', 'access')).adminRequests).toMatchObject([{ canReject: true, canReview: false }]);
});

test('taking a right needs the handoff, ends its grant, and is refused once the record has moved on', async () => {
  const sol = await desk('sol');
  // Looks up the show of a right that came from a grant, because taking that right must also end
  // the grant.
  const show = person('dev.p').permissions.find(({ grant }) => grant)?.event_id;
  const wish = { intent: 'permission', items: [right('show_auditor', false, show)] };
  expect((await sol.look('dev.p', wish)).body.error).toContain('tick the handoff box');
  // Previewed before the right is taken and confirmed after it. The member's record has changed in
  // between, so the old preview must get 409.
  const stale = await sol.look('dev.p', { intent: 'contribution', kind: 'crew', reference: 'Call sheet' });
  await sol.change('dev.p', { ...wish, handoffAcknowledged: true });
  expect((await sol.read('dev.p', 'access')).grants).toMatchObject([{ state: 'revoked' }]);
  expect((await stale.confirm()).status).toBe(409);
});

test('lifting a restriction brings back the state before it, and opens a disabled account', async () => {
  const sol = await desk('sol');
  const notice = { policy: 'Be kind', memberMessage: 'A word from us.' };
  await sol.change('priya.n', { intent: 'restrict', ...notice });
  // The reason is the default one that `look` sends. The earlier state is kept with the
  // restriction, which is what lets the next step return to it.
  expect((await sol.read('priya.n')).restriction).toEqual({ previousStatus: 'pending', reason: 'Checked.' });
  await sol.change('priya.n', { intent: 'restore', ...notice });
  expect(person('priya.n').entry).toBe('waiting_review');
  await sol.change('wes.d', { intent: 'restore', ...notice });
  expect(person('wes.d').disabled).toBe(false);
});

test('a removal wants the username, keeps the audit line and can block the address', async () => {
  const sol = await desk('sol');
  const looked = await sol.look('marisol', { intent: 'delete', banEmail: true });
  expect(looked.body.deletion?.ownership).toContain('Velvet Hinge');
  // The username must match in upper and lower case too. The password is right in both attempts,
  // so the 400 can only come from the name.
  expect((await looked.confirm({ ...password, confirmation: 'Marisol' })).status).toBe(400);
  expect((await looked.confirm({ ...password, confirmation: 'marisol' })).body).toEqual({ deleted: true });
  expect([...town.audit.values()].at(-1)?.entry.sentence).toContain('removed the account of Marisol Vega');
  // The username is a new one, so the refusal rests on the blocked address.
  const again = { display_name: 'M', username: 'marisol2', email: 'Marisol@example.org', password: samplePassword };
  expect((await (await visit(app)).call('POST', '/register', again)).status).toBe(403);
});

test('attendance is corrected against the version of each show', async () => {
  const gus = await desk('gus.m');
  // Reads the first checked show afresh each time. Once its entry is removed, another show has to
  // come first.
  const first = async () => (await gus.read('juno.park', 'participation?checked=checked')).attendance?.items[0];
  const entry = await first();
  const item = { eventId: entry?.id, active: false, expectedVersion: entry?.version };
  expect((await gus.change('juno.park', { intent: 'attendance', items: [item] })).status).toBe(200);
  expect((await first())?.id).not.toBe(entry?.id);
  // One corrected show gives a notice that links to its record, so the record's id can be cut out
  // of the link and looked up.
  const notice = [...town.notices.values()].findLast(({ text }) => text.includes('corrected your verified attendance'));
  const record = town.participation.get(notice?.href.replace('#/participation/', '') ?? '');
  expect(record?.latestChange?.reason).toBeTruthy();
  // The entry is unchecked by now, so asking for `active: true` makes sense in itself. The version
  // from before the correction is what brings the 409.
  expect((await gus.look('juno.park', { intent: 'attendance', items: [{ ...item, active: true }] })).status).toBe(409);
  // Version 0 fits a show without an entry, so the check on versions passes and the 400 comes from
  // the show not being open to adding.
  const future = { eventId: 'exit-sign', active: true, expectedVersion: 0 };
  expect((await gus.look('juno.park', { intent: 'attendance', items: [future] })).status).toBe(400);
});

test('a bulk recognition shows on profiles and brings its access only when that is chosen', async () => {
  const sol = await desk('sol');
  // Empties the list first, so that the role found later can only come from the bulk change.
  Object.assign(town.profiles.get(sampleId('booker')) ?? {}, { publicRoles: [] });
  const people = [{ id: sampleId('booker'), version: (await sol.read('booker')).version }];
  const wish = { intent: 'bulk', role: 'vendor_coordinator', assigned: true, people };
  // The choice about access has to be made: leaving it blank is refused and not read as no.
  expect((await sol.look('bulk', { ...wish, accessChoice: '' })).status).toBe(400);
  await sol.change('bulk', { ...wish, accessChoice: 'change' });
  expect(town.profiles.get(sampleId('booker'))?.publicRoles).toEqual(['vendor_coordinator']);
  expect(holds(person('booker'), 'vendor_coordinator')).toBe(true);
});

test('a pack unlocks its options; withdrawing it leaves what was granted singly and takes the rest off', async () => {
  const sol = await desk('sol');
  const page = town.profiles.get(sampleId('theo.l'));
  // Reads the revision before every save, as the first save changes it. The ids must come back in
  // the same order, which works because packs are listed before single options.
  const grant = async (ids: string[]) => {
    const revision = (await sol.read('theo.l', 'customization')).cosmetics?.revision;
    await sol.call('PUT', `/admin/members/${sampleId('theo.l')}/customization`, { ids, revision, reason: 'Thanks.' });
    expect((await sol.read('theo.l', 'customization')).cosmetics?.ids).toEqual(ids);
  };
  // The frame is ticked next to the pack, so it has a grant of its own that outlasts the pack.
  await grant(['pack:pedal', 'profile:frame:stompbox']);
  expect(page?.cosmeticAccess).toEqual(expect.arrayContaining(['profile:background:pedalboard', 'book:emblem:eq']));
  // Puts the looks on directly, so that the withdrawal below has something to take off.
  Object.assign(page ?? {}, { frame: 'stompbox', background: 'pedalboard' });
  const book = defaultBookDesign();
  Object.assign(book.cover, { material: 'stompbox', emblem: 'eq', placement: 'corner' });
  town.bookDesigns.set(sampleId('theo.l'), book);
  // Without the pack, the background, cover material and emblem fall back to their plain values.
  // The frame stays through its own grant, and the placement is left alone.
  await grant(['profile:frame:stompbox']);
  expect(book.cover).toMatchObject({ material: 'vinyl', emblem: 'none', placement: 'corner' });
  expect(page).toMatchObject({ frame: 'stompbox', background: 'plain', cosmeticAccess: ['profile:frame:stompbox'] });
});

test('saving a test sign-in signs the account out everywhere, and does so once', async () => {
  // The tester is signed in before the change, so the 401 further down shows that an open session
  // was ended.
  const [sol, tester] = await Promise.all([desk('sol'), visit(app, 'testfan01')]);
  const signIn = {
    userId: sampleId('testfan01'),
    expectedUsername: 'testfan01',
    username: 'testfan02',
    password: '',
    requestId: 'one',
  };
  // The id belongs to another account than the expected username, and the two must agree.
  expect((await sol.call('PUT', '/admin/test-accounts', { ...signIn, userId: sampleId('theo.l') })).status).toBe(400);
  // At the second sending the account is already called testfan02, yet `expectedUsername` still
  // gives the old name. It gets 200 again because the request id is the same.
  for (const _ of ['sent', 'sent again after a lost answer'])
    expect((await sol.call('PUT', '/admin/test-accounts', signIn)).status).toBe(200);
  expect((await tester.call('GET', '/access')).status).toBe(401);
  const fresh = await visit(app);
  expect((await fresh.call('POST', '/login', { identifier: 'testfan02', password: samplePassword })).status).toBe(200);
});
