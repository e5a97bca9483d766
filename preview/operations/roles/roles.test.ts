/*
 * Signs people in over HTTP and checks what each may read or change in the role workspaces. Tests
 * arrange state by editing `town` directly and then read it back through the routes, or write
 * through the routes and inspect the stored record. A new town opens before each test, so changes
 * do not carry over. Many writes need something from an earlier read, such as a preview signature
 * or a revision, so the order of calls inside a test matters.
 */
import { beforeEach, expect, test } from 'vitest';
import type {
  ArtistResponsePreview,
  ArtistWorkView,
  RoleWorkspaceView,
  ShowCoordinationView,
  VisitInstructionsEditor,
} from '../../../site/records/role-records.ts';
import { visit } from '../../../testing/visits.ts';
import type { Account } from '../../account/people.ts';
import { type Offer, saveOffer } from '../../booking/offers.ts';
import { type Packet, packetOf } from '../../booking/packets.ts';
import { showAtWork } from '../../production/productions.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { createApp } from '../../server/app.ts';
import { ownedBy } from '../../server/http.ts';
import { openTown, type Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';

let town: Town;
beforeEach(() => {
  town = openTown();
});

/**
 * Each sign-in builds its own app around the current `town`, so what one person saves is what
 * another then reads. Call it inside a test, because `town` has no value before `beforeEach` has
 * run.
 */
const as = async (username: string) => {
  const { call } = await visit(createApp(town), username);
  // Only the body comes back, so a refusal is not visible here. Tests that care about the status
  // use `call` or `post`.
  const read = async <View>(route: string) => (await call<View>('GET', `/workspace/roles${route}`)).body;
  const post = (route: string, body: object) => call<ArtistResponsePreview>('POST', `/workspace/roles${route}`, body);
  return { call, read, post };
};

const act = '/artist/dj-lost-property';
/**
 * `sent` is spread last, so a test names only the fields it changes. With `before` the stored
 * offer is changed in place, which is why later checks can keep reading `kept`.
 */
const offer = (sent: object, before?: Offer) =>
  saveOffer(showAtWork(town, town.accounts.get(sampleId('rafa.d')) as Account, 'untitled-spring-thing'), before, {
    artistId: 'dj-lost-property',
    slot: 'primary',
    status: 'offered',
    guarantee: '150',
    note: 'Go up to 200',
    ...sent,
  });

test('a band reads what was sent, never the desk’s note, and accepts exactly what it previewed', async () => {
  const owner = await as('lostproperty');
  const manager = await as('ren.a');
  // With the seeded offers gone, the one made next is the only offer in the town.
  town.offers.clear();
  const kept = offer({ status: 'candidate' });
  const sent = async (reader = owner) =>
    (await reader.read<ArtistWorkView>(act)).offers.find(({ id }) => id === kept.id);
  // A candidate is still internal, so the band finds nothing until the status becomes 'offered'.
  expect(await sent()).toBeUndefined();
  offer({}, kept);
  // The whole answer is searched as text, so the desk's note would be caught under any field name.
  expect(JSON.stringify(await sent())).not.toMatch(/Go up/);
  // The manager holds only the delegated booking read from the sample data, so he may ask but not
  // answer.
  expect(await sent(manager)).toMatchObject({ canRespond: false, canQuestion: true });

  const accept = { partnerId: kept.id, action: 'accept', note: 'Gladly' };
  const look = async () => (await owner.post(`${act}/preview`, accept)).body.signature;
  const confirm = async (preview: string, more = {}) =>
    (await owner.post(`${act}/respond`, { ...accept, preview, confirm: true, ...more })).status;
  expect((await manager.post(`${act}/preview`, accept)).status).toBe(403);
  const outdated = await look();
  // The signature covers the action too: a preview of accepting cannot confirm a decline.
  expect(await confirm(outdated, { action: 'decline' })).toBe(409);
  // Changing the guarantee from 150 to 90 makes the earlier signature stale. The refusal must also
  // leave the offer unanswered.
  offer({ guarantee: '90' }, kept);
  expect([await confirm(outdated), kept.status]).toEqual([409, 'offered']);

  const preview = await look();
  // The second call repeats the same `requestId`, so it gets 200 again instead of a conflict, and
  // the check below still finds a single answer.
  expect([await confirm(preview, { requestId: 'one' }), await confirm(preview, { requestId: 'one' })]).toEqual([
    200, 200,
  ]);
  // The guarantee typed as '90' is stored in hundredths, as 9000. The band's 'Gladly' does not
  // replace the desk's own note.
  expect(kept).toMatchObject({
    status: 'confirmed',
    guarantee: 9000,
    note: 'Go up to 200',
    answers: [{ action: 'accept' }],
  });
  expect(ownedBy(town.notices, sampleId('rafa.d')).at(-1)).toMatchObject({ note: 'Gladly' });
  expect((await owner.read<ArtistWorkView>(act)).itinerary.map(({ id }) => id)).toContain(kept.show);
  expect((await owner.read<RoleWorkspaceView>('?section=history')).history.items).toMatchObject([
    { action: 'Offer accepted' },
  ]);
});

test('membership alone reads no offer, and nobody outside the team reads anything', async () => {
  const member = await as('cass.t');
  const view = await member.read<ArtistWorkView>('/artist/velvet-hinge');
  expect([view.rights.read, view.offers]).toEqual([false, []]);
  const { id, revision } = view.requests[0] ?? {};
  const answer = { id, revision, response: 'Four of us' };
  // The request id belongs to another act, so under this act it is not found.
  expect((await (await as('lostproperty')).post(`${act}/advance`, answer)).status).toBe(404);
  const send = async () => (await member.post('/artist/velvet-hinge/advance', answer)).status;
  // Both calls send the same revision. The first one uses it up, so the second is a conflict.
  expect([await send(), await send()]).toEqual([200, 409]);
  for (const stranger of ['sol', 'ines.k'])
    expect((await (await as(stranger)).call('GET', `/workspace/roles${act}`)).status).toBe(403);
});

test('visit instructions reach one act, turn stale with the show, and can be withdrawn', async () => {
  const lead = await as('ines.k');
  const band = await as('cass.t');
  const visits = async () => (await band.read<ArtistWorkView>('/artist/velvet-hinge?q=exit+sign')).visits;
  // The editor is read again before each save, so the revisions are current unless `more`, spread
  // last, overrides them.
  const save = async (more: object) => {
    const { packet, ...revisions } = await lead.read<VisitInstructionsEditor>(
      '/show/exit-sign/visit?artistId=velvet-hinge',
    );
    return (await lead.post('/show/exit-sign/visit', { ...revisions, reason: 'New', confirm: true, ...more })).status;
  };
  expect(await save({ resources: [{ label: 'Map', url: 'javascript:alert(1)' }] })).toBe(400);
  // The instructions and the production carry separate revisions, and an old value of either one
  // is a conflict. A missing confirmation is a bad request instead.
  expect([await save({ revision: 0 }), await save({ projectRevision: 0 }), await save({ confirm: false })]).toEqual([
    409, 409, 400,
  ]);
  // Only the doors time changes here, and that is enough to mark the saved instructions as stale.
  town.shows.set('exit-sign', { ...(town.shows.get('exit-sign') as ShowRecord), doorsTime: '18:00' });
  expect(await visits()).toMatchObject([{ stale: true }]);
  // The parking and the Wi-Fi are not on this form, so it cannot approve them again.
  expect(await save({ reportTo: 'Front door' })).toBe(400);
  // Once those answers are cleared from the stored packet, the same save goes through.
  (packetOf(town, 'exit-sign', 'velvet-hinge') as Packet).advance = {};
  expect(await save({ reportTo: 'Front door' })).toBe(200);
  expect(await visits()).toMatchObject([
    { stale: false, reportTo: 'Front door', resources: [{ label: 'Map of the alley' }] },
  ]);
  expect([await save({ withdraw: true }), await visits()]).toEqual([200, []]);
});

test('a position opens its own part of a show and no other; the capability map is for administrators', async () => {
  const { read, call, post } = await as('jo.m');
  const view = await read<ShowCoordinationView>('/show/exit-sign');
  expect(view.rights).toEqual({ media: true, venue: false, finance: false, production: false, audit: false });
  // Closed sections are absent, not empty. The `false` for tasks shows that the list is there but
  // none of it can be opened.
  expect([view.finances, view.venue, view.artists, view.tasks?.some(({ canOpen }) => canOpen)]).toEqual([
    undefined,
    undefined,
    undefined,
    false,
  ]);
  expect((await post('/show/exit-sign/visit', {})).status).toBe(403);
  // The marketing position was given on one show, and it opens no other.
  expect((await call('GET', '/workspace/roles/show/rust-carnival')).status).toBe(403);
  const map = '?section=catalog';
  expect((await read<RoleWorkspaceView>(map)).cards.items.map(({ name }) => name)).toContain('On-duty Show Lead');
  expect((await (await as('sol')).read<RoleWorkspaceView>(map)).cards.items[0]?.state).toBe('reference_only');
});

test('a show says everywhere that it was postponed', async () => {
  const { read } = await as('ines.k');
  const show = town.shows.get('exit-sign') as ShowRecord;
  const shown = async () =>
    (await read<RoleWorkspaceView>('?section=shows&q=exit+sign')).shows.items.find(({ title }) => title === show.title)
      ?.showState;
  expect(await shown()).toBe('active');
  // The date stays the same, so the views must take the postponement from `occurrence` and not
  // from a moved date.
  town.shows.set(show.id, { ...show, occurrence: { state: 'postponed', date: show.date } });
  expect(await shown()).toBe('postponed');
  const band = await as('marisol');
  const { itinerary, visits, offers } = await band.read<ArtistWorkView>('/artist/velvet-hinge?q=exit+sign');
  expect(offers).toMatchObject([{ event: { title: show.title }, personallyAddressed: true }]);
  expect(itinerary.find(({ title }) => title === show.title)?.status).toBe('postponed');
  expect(visits[0]).toMatchObject({ show: { title: show.title }, warning: 'This show is postponed.' });
});

test('the ledger tells what is left of recorded revenue, and never a projection of it', async () => {
  const { read } = await as('rafa.d');
  const figures = async (show: string) => {
    const { net, netAfterCommitments } = (await read<ShowCoordinationView>(`/show/${show}`)).finances ?? {};
    return [net, netAfterCommitments];
  };
  // Without recorded revenue both figures are null. Missing finances would give undefined and fail
  // this check.
  expect(await figures('untitled-spring-thing')).toEqual([null, null]);
  expect(await figures('last-warm-night')).toEqual([expect.any(Number), expect.any(Number)]);
});
