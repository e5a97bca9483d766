/*
 * Drives ambassador offers through the app's routes, from publishing and requesting to approval,
 * admission, reviewed work and cancellation. Each test opens a new town and signs sample people in
 * with `as`, while `of` fetches the stored application that a step is about. Within a test the
 * steps build on each other: the state, revision and clock that one step leaves behind are what
 * the next one meets, so their order matters. Refused calls are placed between successful ones to
 * show that they leave the application usable.
 */
import sharp from 'sharp';
import { beforeEach, expect, test } from 'vitest';
import type { AmbassadorFile, AmbassadorList, AmbassadorOffer } from '../../../site/records/ambassador-records.ts';
import { visit } from '../../../testing/visits.ts';
import { admit } from '../../book/participation/admit.ts';
import { sampleId, samplePerson } from '../../sample/sample-people.ts';
import { createApp } from '../../server/app.ts';
import { hour } from '../../server/clock.ts';
import { openTown, type Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { arrivalAt } from '../../specialist/door/arrivals.ts';
import { type Application, applicationOf, type Offer } from './offers.ts';

let town: Town;
beforeEach(() => {
  town = openTown();
});

const base = '/workspace/ambassador';
const posters = 'rust-carnival-posters';
/**
 * Gives the stored object itself, not a copy. The steps change it in place, so a test can keep one
 * `application` and still send its current revision with the next call.
 */
const of = (username: string, id = posters) =>
  applicationOf(town, town.ambassadorOffers.get(id) as Offer, sampleId(username)) as Application;

const as = async (username: string) => {
  const { call } = await visit(createApp(town), username);
  return {
    call,
    read: async (id = posters) => (await call<AmbassadorOffer>('GET', `${base}/offer/${id}`)).body,
    // Revision 1 is what `publishOffer` gives a new offer. Values in `more` come last and so
    // replace these defaults.
    request: (id = posters, more = {}) => call('POST', `${base}/offer/${id}`, { revision: 1, confirm: true, ...more }),
    // The revision is read at the moment of the call. Passing `revision` in `more` replaces it,
    // which is how a stale page is imitated.
    act: ({ id, revision }: Application, action: string, more = {}, end = '') =>
      call('POST', `${base}/application/${id}${end}`, { action, revision, reason: 'Because.', confirm: true, ...more }),
  };
};

/**
 * A complete form that is accepted as it stands, so a test changes just the field that it is
 * about. It is a function because `town` has no value until `beforeEach` has run, and the deadline
 * comes from that town's clock.
 */
const offer = (more = {}) => ({
  eventId: 'exit-sign',
  rewardId: 'ambassador-list',
  title: 'Posters',
  capacity: '2',
  plusOne: true,
  deadline: town.clock.stamp(hour),
  expectations: 'Five.',
  facts: 'A show.',
  arrival: 'Early.',
  approvedFacts: true,
  compensation: 'benefit',
  compensationTerms: 'Entry.',
  reviewerId: sampleId('ines.k'),
  contactId: sampleId('ines.k'),
  ...more,
});

test('access is a reservation: only once staff confirmed it does the door admit, and then it cannot be cancelled', async () => {
  const lead = await as('ines.k');
  const member = await as('pilar.s');
  const application = of('pilar.s');
  const accept = { visibilityChoice: 'private_work', guestName: 'Ada' };
  // The missing guest name is refused before anything is changed, so the same application can
  // still be accepted two lines further down.
  expect((await member.act(application, 'accept', { ...accept, guestName: '' })).status).toBe(400);
  expect((await lead.act(application, 'accept', accept)).status).toBe(403);
  await member.act(application, 'accept', accept);
  // Kept as a function because the same admission is tried twice: it must throw while the access
  // waits for staff, and pass once they confirmed it.
  const door = () =>
    admit(town, {
      show: 'rust-carnival',
      reservation: { id: application.reservation ?? '', guests: 1 },
      admission: 'voucher',
    });
  expect(door).toThrow('Only a confirmed reservation');
  // Confirming is a staff step, so the applicant gets 403 even though the application is ready for
  // it.
  expect((await member.act(application, 'confirm_access')).status).toBe(403);
  await lead.act(application, 'confirm_access');
  // Moves to the evening of the show before anybody is looked up at the door.
  town.clock.set(Date.parse(`${town.shows.get('rust-carnival')?.date}T20:00:00-08:00`));
  const acting = { town, show: town.shows.get('rust-carnival') as ShowRecord, account: samplePerson(town, 'sol') };
  const named = arrivalAt(acting, { kind: 'guest', value: 'Pilar Soto', operationId: 'one' });
  expect(named.verdict).toMatchObject({ status: 'valid', admission: 'voucher' });
  door();
  const later = await as('pilar.s');
  expect((await later.read()).application?.access).toMatchObject({ state: 'redeemed', guestName: 'Ada', reason: '' });
  // The admission redeemed the reservation, and `cancel` refuses that state with 409 before it
  // looks at anything else.
  expect((await later.act(application, 'cancel')).status).toBe(409);
});

test('an offer is published once, fills up, is never approved by its own applicant, and its holds end with it', async () => {
  const lead = await as('ines.k');
  const admin = await as('sol');
  const fan = await as('juno.park');
  // Both publish calls send the same `requestId`, and the second must answer with the first offer
  // instead of creating another.
  const sent = offer({ requestId: 'one' });
  const publish = () => lead.call<{ id: string }>('POST', base, sent);
  const { id } = (await publish()).body;
  expect((await publish()).body.id).toBe(id);
  // One member and one guest, so this single request needs both places of the offer.
  await fan.request(id, { guests: '1' });
  await lead.request(id);
  expect((await fan.request(id)).status).toBe(409);
  // Ines manages the show, but the application is her own, so a staff step on it gives 403.
  expect((await lead.act(of('ines.k', id), 'approve')).status).toBe(403);
  // The request itself raised the revision to 1, so 0 stands for a page that was opened too early.
  expect((await lead.act(of('juno.park', id), 'approve', { revision: 0 })).status).toBe(409);
  await lead.act(of('juno.park', id), 'approve');
  // Juno's party already took 2 of the 2 places, so 2 + 1 is more than the capacity. Sol has to
  // try this, since Ines would be stopped for acting on her own request.
  expect((await admin.act(of('ines.k', id), 'approve')).body.error).toMatch(/too few places/);
  const before = await fan.read(id);
  // Two reads in a row must match: looking at an offer changes nothing that the member sees.
  expect(await fan.read(id)).toEqual(before);
  // The deadline was one hour ahead, so two hours later both the offer and the unaccepted hold
  // have ended.
  town.clock.set(town.clock.now() + 2 * hour);
  const after = await fan.read(id);
  expect([after.expired, after.application?.access?.state]).toEqual([true, 'expired']);
  // Both places return to the benefit, the member's and the guest's.
  expect(after.benefit.allocationRemaining).toBe(before.benefit.allocationRemaining + 2);
});

// Each row spoils one rule of `publishOffer` and leaves the rest of the form valid, so the message
// shows which check refused it. The asset `//elsewhere.example` begins with a slash like a path of
// the site, but a browser reads it as another host.
test.each([
  [{ rewardId: 'patch' }, /funded benefit/],
  [{ capacity: '500' }, /unallocated/],
  [{ reviewerId: sampleId('juno.park') }, /manages this show/],
  [{ assets: [{ name: 'Flyer', url: '//elsewhere.example' }] }, /HTTPS or same-site/],
  [{ compensation: 'paid', rate: 'some' }, /flat pay/],
  [{ deadline: '2001-01-01T00:00:00.000Z' }, /future/],
])('an offer with %j is refused', async (more, error) => {
  expect((await (await as('ines.k')).call('POST', base, offer(more))).body.error).toMatch(error);
});

test('invitations, other people’s requests and drafts stay private; a picture loses its metadata', async () => {
  const lead = await as('ines.k');
  const member = await as('bea.o');
  const fan = await as('juno.park');
  const other = await as('ruth.n');
  const listed = async (who: typeof fan, view: string) =>
    (await who.call<AmbassadorList>('GET', `${base}?view=${view}`)).body.items.map(({ id }) => id);
  // Juno's list leaves out the offer that she was not invited to, and Ruth has nothing to review.
  expect([await listed(fan, 'offers'), await listed(other, 'review')]).toEqual([[posters], []]);
  expect((await fan.request('exit-sign-clips')).status).toBe(404);
  expect((await fan.read()).applications).toBeUndefined();
  expect((await other.act(of('theo.l'), 'approve')).status).toBe(404);

  const application = of('bea.o');
  // The artist's name is planted in the metadata as a marker, to be searched for in the file that
  // staff download.
  const picture = await sharp({ create: { width: 2, height: 2, channels: 3, background: 'red' } })
    .withExif({ IFD0: { Artist: 'Somebody' } })
    .jpeg()
    .toBuffer();
  const image = { name: 'a.jpg', base64: picture.toString('base64'), permitted: true };
  const attach = () => member.act(application, 'attachment', image, '/attachment');
  await attach();
  // With `submit: false` the half-written notes are stored as a draft, which the lead must not
  // see, nor the picture that belongs to it.
  await member.act(application, 'submit', { notes: 'Half a thought', submit: false });
  const href = (await member.read()).application?.submission?.files[0]?.href ?? '';
  expect(JSON.stringify(await lead.read())).not.toContain('Half a thought');
  expect((await lead.call('GET', href)).status).toBe(404);
  // A draft may contain such a link, but handing in requires HTTPS for each one.
  expect((await member.act(application, 'submit', { links: ['javascript:alert(1)'], submit: true })).status).toBe(400);
  // No notes or links this time: the attached picture alone is enough to hand in.
  await member.act(application, 'submit', { submit: true });
  const { base64 } = (await lead.call<AmbassadorFile>('GET', href)).body;
  expect(Buffer.from(base64, 'base64').includes('Somebody')).toBe(false);
  await lead.act(application, 'review', { decision: 'changes_requested' });
  // Asking for changes opens the submission for editing again, so a second picture can be added.
  await attach();
  const added = (await member.read()).application?.submission?.files[1]?.href ?? '';
  const opens = async () => [(await lead.call('GET', href)).status, (await lead.call('GET', added)).status];
  // The first picture was sent earlier and stays open to staff; the new one is still unsent and
  // gives 404 until the next submission.
  expect(await opens()).toEqual([200, 404]);
  await member.act(application, 'submit', { notes: 'Both walls.', submit: true });
  expect(await opens()).toEqual([200, 200]);
  await lead.act(application, 'review', { decision: 'accepted' });
  expect((await member.read()).application?.credit?.status).toBe('accepted');
  expect(await listed(member, 'history')).toEqual([posters]);
});

test('cancelled places wait for staff, and a reservation cancelled on its own page ends the application', async () => {
  const pilar = await as('pilar.s');
  const bea = await as('bea.o');
  const left = (await pilar.read()).benefit.allocationRemaining;
  await pilar.act(of('pilar.s'), 'cancel');
  // The number stays the same because cancelled places remain allocated until staff release them.
  expect((await pilar.read()).benefit.allocationRemaining).toBe(left);
  // This is the revision of the reservation, which is counted apart from that of the application.
  const { id, revision } = town.reservations.get(of('bea.o').reservation ?? '') ?? {};
  await bea.call('POST', `/benefits/reservations/${id}`, { action: 'cancel', revision, reason: 'Ill.' });
  // Nobody acted on the application itself; the state and the reason come over from the
  // reservation, as `due` does it.
  expect((await bea.read()).application).toMatchObject({ state: 'cancelled', stateReason: 'Ill.' });
});
