/*
 * Drives the booking pages through the app as different sample people and checks both what each of
 * them reads and what the records hold afterwards. A fresh town is opened before each test, and
 * every app that a test creates works on that same town, so a write by one person shows up on the
 * page of another. The helpers open a page, fill in current revisions and run the preview and
 * confirmation steps in order. Some tests also change records or the clock directly, to reach
 * states such as a moved show or a lapsed link.
 */
import { beforeEach, expect, test } from 'vitest';
import type { AdvanceRequest, BandWorkspace } from '../../../site/records/band-records.ts';
import type {
  AdvanceView,
  ArtistBookings,
  BookingBoard,
  BookingConfirmed,
  BookingPreview,
  OfferView,
  ShowAdvanceView,
  WindowComparison,
} from '../../../site/records/booking-records.ts';
import type { BookingTermsView } from '../../../site/records/deal-records.ts';
import type { ArtistWorkView, ShowCoordinationView } from '../../../site/records/role-records.ts';
import type { TechnicalPacket } from '../../../site/records/technical-records.ts';
import { visit } from '../../../testing/visits.ts';
import type { Account } from '../../account/people.ts';
import { previewChange, saveChange } from '../../operations/changes/proposals.ts';
import { acting } from '../../operations/desk/sample-desk.ts';
import { keptRunOfShow, setRunOfShow } from '../../production/run-of-show/run-of-show.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { createApp } from '../../server/app.ts';
import { hour } from '../../server/clock.ts';
import { openTown, type Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { workItemsOf } from '../../staffing/my-work/work-items.ts';
import { type Offer, offerTo, saveOffer } from '../offers.ts';

/**
 * The helpers read this variable when they are called, so they follow the town of the running
 * test. A page or record kept from one test would belong to a town that the next test no longer
 * uses.
 */
let town: Town;
beforeEach(() => {
  town = openTown();
});

const draft = 'untitled-spring-thing';
const onShow = (show: string) => `/workspace/booking/show/${show}`;

/** One page of the workspace, opened by this person. Writes return the error message, or undefined. */
const open = async <View>(username: string, address: string) => {
  // Each opened page gets an app of its own on the shared town, so nothing that these tests rely
  // on may live in the app alone.
  const { call } = await visit(createApp(town), username);
  const read = async () => (await call<View>('GET', address)).body;
  const post = async <Answer>(sent: object, end = '') => (await call<Answer>('POST', address + end, sent)).body;
  const send = async (sent: object, end = '') => (await post(sent, end)).error;
  // A decision takes two posts: the first asks for a preview and returns a signature, the second
  // repeats the same fields with that signature and confirm set. Sharing has its own preview
  // action. The between callback runs after the preview, which lets a test change something that
  // the signature covers.
  const confirm = async (sent: { intent: string } & Record<string, unknown>, between?: () => unknown) => {
    const { error, signature } = await post<BookingPreview>({
      ...sent,
      action: sent.intent === 'share' ? 'share_preview' : 'preview',
    });
    await between?.();
    // The requestId is fixed once per confirmation, so calling again repeats the very same request
    // instead of making a new one.
    const confirmed = {
      ...sent,
      action: sent.intent,
      preview: signature,
      confirm: true,
      requestId: crypto.randomUUID(),
    };
    // A refused preview ends the matter: its error is returned and the confirmation is not posted.
    return {
      ...(error ? { error } : await post<BookingConfirmed>(confirmed)),
      again: () => post<BookingConfirmed>(confirmed),
    };
  };
  return { call, read, post, send, confirm };
};

/**
 * The offer returned is the live record in the town, not a reading of the page. Tests look at its
 * revision, status and versions after later writes and rely on the app changing that object in
 * place.
 */
const offerPage = async (username: string, name = 'Velvet Hinge') => {
  const offer = offerTo(town, draft, name) as Offer;
  const page = await open<OfferView>(username, `${onShow(draft)}/offer/${offer.id}`);
  const deadline = { responseDate: town.clock.day(5), responseTime: '18:00' };
  return {
    ...page,
    offer,
    // Each save gets a deadline five days ahead unless the given terms replace it, and takes the
    // offer's revision at the moment of the call.
    save: (terms: object) =>
      page.send({ action: 'save_draft', revision: offer.revision, terms: { ...deadline, ...terms } }),
    // The revision is read before the preview, so a save made in between leaves the confirmation
    // with an old one.
    decide: async (intent: string, more = {}, between?: () => unknown) =>
      (await page.confirm({ intent, revision: offer.revision, ...more }, between)).error,
  };
};

// Approval belongs to one exact set of terms. Here $450 is saved, $9,000 slips in during the
// administrator's preview and is then approved, and the later $500 needs an approval of its own
// before it can be sent.
test('financial terms reach the band only as they were approved, and its acceptance confirms the slot', async () => {
  const rafa = await offerPage('rafa.d');
  const sol = await offerPage('sol');
  const marisol = await offerPage('marisol');
  await rafa.save({ guarantee: '450' });
  // Amounts are kept in cents, so a leaked draft of $450 would show up as 45000 in what the band
  // reads.
  expect(JSON.stringify(await marisol.read())).not.toContain('45000');
  expect(await rafa.decide('send')).toMatch(/exact approval/);
  expect(await rafa.decide('approve')).toMatch(/Only an administrator/);
  expect(await sol.decide('approve', {}, () => rafa.save({ guarantee: '9000' }))).toMatch(/changed/);
  await sol.decide('approve');
  await rafa.save({ guarantee: '500' });
  expect(await rafa.decide('send')).toMatch(/exact approval/);
  await sol.decide('approve');
  // Taken before sending, this is the version that was pending until then. Accepting it afterwards
  // must fail, as the band would agree to terms that have been replaced.
  const old = rafa.offer.pendingVersionId;
  expect(await rafa.decide('send')).toBeUndefined();

  const roles = await open<ArtistWorkView>('marisol', '/workspace/roles/artist/velvet-hinge');
  expect((await roles.read()).offers[0]?.brief).toContain('Guarantee: $500.00');
  const waiting = () =>
    workItemsOf(town, town.accounts.get(sampleId('marisol')) as Account).filter(({ source }) => source === 'offer');
  expect(waiting()).toMatchObject([{ title: 'Offer for Velvet Hinge', group: 'waiting_me' }]);
  expect(await marisol.decide('accept', { versionId: old })).toMatch(/newer version/);
  expect(await rafa.decide('accept')).toMatch(/response grant/);
  expect(await marisol.decide('send')).toMatch(/cannot edit/);
  expect(await marisol.decide('accept')).toBeUndefined();
  expect(waiting()).toEqual([]);
  // The accepted version is the second one, at index 1, and the offer's own guarantee now follows
  // it: $500 is 50,000 cents.
  expect(rafa.offer).toMatchObject({
    status: 'confirmed',
    guarantee: 50_000,
    acceptedVersionId: rafa.offer.versions?.[1]?.id,
  });
  expect(town.shows.get(draft)?.artistIds).toContain('velvet-hinge');

  const desk = await open('rafa.d', `/workspace/agency/show/${draft}/offer`);
  // After acceptance the desk can still edit a note, but not the pay, and the note must leave the
  // acceptance in place.
  expect(await desk.send({ id: rafa.offer.id, revision: rafa.offer.revision, guarantee: '1' })).toMatch(/exact terms/);
  expect(await desk.send({ id: rafa.offer.id, revision: rafa.offer.revision, note: 'Good.' })).toBeUndefined();
  expect(rafa.offer.acceptedVersionId).toBeDefined();
});

// The band has agreed to $180 and is asked to move to $240. Only accepting changes the guarantee
// to 24,000 cents and the accepted version; declining, countering or letting the deadline pass
// keeps 18,000 and the old version.
test.each([
  ['accept', {}, 24_000],
  ['decline', {}, 18_000],
  ['counter', { terms: { guarantee: '300' } }, 18_000],
  ['lapse', {}, 18_000],
])('an amendment that the band lets %s leaves it confirmed', async (intent, more, guarantee) => {
  const { offer, decide } = await offerPage('lostproperty', 'DJ Lost Property');
  const agreed = offer.acceptedVersionId;
  // Lapsing is no action of the band, so the deadline is set to the present moment instead.
  if (intent === 'lapse') offer.respondBy = town.clock.stamp();
  else expect(await decide(intent, more)).toBeUndefined();
  // The third value tells whether the accepted version is still the same, which must be false for
  // 'accept' and true for the others.
  expect([offer.status, offer.guarantee, offer.acceptedVersionId === agreed]).toEqual([
    'confirmed',
    guarantee,
    intent !== 'accept',
  ]);
  expect(await decide('accept')).toMatch(/cannot be answered/);
  // Terms that the band has declined are not offered for approval under Booking terms.
  const { offers } = await (await open<BookingTermsView>('sol', `/workspace/flow/terms/${draft}`)).read();
  const current = offers.find(({ id }) => id === offer.id)?.terms?.data.current;
  if (intent === 'decline') expect(current).toMatchObject({ status: 'applied', amount: 18_000 });
});

/**
 * Writes as the desk without going through a request, so a refusal is thrown here and not returned
 * as an error text. Passing undefined as the offer records a new one.
 */
const onDesk = (show: string, offer: Offer | undefined, sent: Record<string, unknown>) =>
  acting(town, show)('sol', 0, (work) => saveOffer(work, offer, sent));

test('a band hears of an offer that the desk records, and not again of an edit that asks nothing new', async () => {
  const { id } = offerTo(town, draft, 'Velvet Hinge') as Offer;
  const { call } = await visit(createApp(town), 'sol');
  // Counting by wording keeps other notices out of the result, and comparing with the count at the
  // start makes the test independent of those the sample town brings along.
  const told = () => [...town.notices.values()].filter(({ text }) => /offer for Velvet Hinge waits/.test(text)).length;
  const before = told();
  await call('POST', `/workspace/agency/show/${draft}/offer`, { id, revision: 1, note: 'They like the room.' });
  expect(told()).toBe(before);
  // Each desk write raises the revision by one, hence 1, 2 and 3 in this test. The note at
  // revision 1 tells nobody; the new guarantee at revision 2 does.
  await call('POST', `/workspace/agency/show/${draft}/offer`, { id, revision: 2, guarantee: '350' });
  expect(told()).toBeGreaterThan(before);

  const confirmed = { id, revision: 3, status: 'confirmed', conflictChecked: true };
  expect((await call('POST', `/workspace/agency/show/${draft}/offer`, confirmed)).status).toBe(200);
  const marisol = await visit(createApp(town), 'marisol');
  const { shows } = (await marisol.call<BandWorkspace>('GET', '/bands/velvet-hinge/workspace')).body;
  expect(shows.map((show) => show.id)).toContain(draft);
  expect([...town.notices.values()].at(-1)).toMatchObject({ href: '#/band-workspace/velvet-hinge', show: draft });
});

test('a band that plays already keeps its place when it is linked, also on a draft', async () => {
  const picnic = town.shows.get('feedback-picnic') as ShowRecord;
  const { date = '' } = town.shows.get('exit-sign') ?? {};
  // The show is moved to the date of another one that has the same band on its bill, and the band
  // is put on this bill too. Without being listed already, it would come in as a new booking on a
  // taken date; as it is, the confirmation passes without conflictChecked.
  town.shows.set(picnic.id, { ...picnic, date, artistIds: ['velvet-hinge'] });
  const { call } = await visit(createApp(town), 'rafa.d');
  const sent = { name: 'Velvet Hinge', slot: 'primary', status: 'confirmed' };
  expect((await call('POST', '/workspace/agency/show/feedback-picnic/offer', sent)).status).toBe(200);
});

test('an amendment is not called agreed, and a band that was dropped cannot accept its way back in', async () => {
  const { offer, decide } = await offerPage('lostproperty', 'DJ Lost Property');
  const { read } = await open<ArtistWorkView>('lostproperty', '/workspace/roles/artist/dj-lost-property');
  expect((await read()).offers[0]).toMatchObject({
    status: 'offered',
    brief: expect.stringMatching(/^Proposed, not agreed/),
  });
  onDesk(draft, offer, { slot: 'primary' });
  // Dropping an act takes two writes: the change is saved with the revision of its preview, then
  // applied with the id and revision that the first write returned.
  acting(town, draft)('sol', 0, (work) => {
    const wish = { drop: 'DJ Lost Property', reason: 'No room for the crates.' };
    const { id, revision } = saveChange(work, { ...wish, reviewRevision: previewChange(work, wish).reviewRevision });
    saveChange(work, { id, revision, status: 'applied' });
  });
  expect(await decide('accept')).toMatch(/withdrawn/);
  // Once the desk offers again, the band's page shows the $180 and no longer the proposal.
  onDesk(draft, offer, { status: 'offered' });
  expect((await read()).offers[0]?.brief).toContain('Guarantee: $180.00');
});

/**
 * Works on the card of Velvet Hinge under Booking terms. The card is read anew for every write,
 * since both the offer's revision and that of its terms must be current; where no terms exist yet,
 * their revision is sent as 0. The defaults propose 45 minutes for $500 on the show's own date.
 */
const onTerms = async (username: string, show = draft) => {
  const page = await open<BookingTermsView>(username, `/workspace/flow/terms/${show}`);
  const card = async () => (await page.read()).offers.find(({ name }) => name === 'Velvet Hinge');
  const write = async (action: string, more = {}) => {
    const { id, revision, terms } = (await card()) ?? {};
    const date = town.shows.get(show)?.date;
    const sent = { offerId: id, offerRevision: revision, revision: terms?.revision ?? 0, action };
    return page.send({ ...sent, date, minutes: '45', amount: '500', note: 'Load-in at 5:30 pm.', ...more });
  };
  return { card, write };
};

// Proposed terms stay on the production side until they are approved: the pending version does not
// change and the band's page lacks the 50000 cents. Approval then replaces the version, so the
// first one can no longer be accepted.
test('terms that wait for an administrator leave the last offer open, and reach the band once approved', async () => {
  const marisol = await offerPage('marisol');
  const rafa = await onTerms('rafa.d');
  const first = marisol.offer.pendingVersionId;
  expect(await rafa.write('propose')).toBeUndefined();
  expect((await marisol.read()).offer.pendingVersionId).toBe(first);
  expect(JSON.stringify(await marisol.read())).not.toContain('50000');
  const told = () => [...town.notices.values()].filter(({ account }) => account === sampleId('marisol'));
  const before = told().length;
  expect(await (await onTerms('sol')).write('approve')).toBeUndefined();
  // Cutting off the earlier notices and matching a list of one proves that the band is told
  // exactly once.
  expect(told().slice(before)).toMatchObject([{ text: expect.stringMatching(/waits for an answer: .*\$500/) }]);
  expect(await marisol.decide('accept', { versionId: first })).toMatch(/newer version/);
  expect(await marisol.decide('accept')).toBeUndefined();
  expect(marisol.offer).toMatchObject({ status: 'confirmed', guarantee: 50_000 });
  expect((await rafa.card())?.terms?.data.current).toMatchObject({ status: 'applied', amount: 50_000 });
  const { shows } = await (await open<BandWorkspace>('marisol', '/bands/velvet-hinge/workspace')).read();
  // The arrival comes out of the free text of the note, where "Load-in at 5:30 pm." becomes 17:30.
  expect(shows.find(({ id }) => id === draft)?.arrival).toBe('17:30');
});

test('the board names the deadline of a counterproposal, as long as the offer stands', async () => {
  const { offer, decide } = await offerPage('marisol');
  const { read } = await open<BookingBoard>('rafa.d', onShow(draft));
  const deadline = async () => (await read()).offers.items.find(({ id }) => id === offer.id)?.deadline;
  // The counterproposal brings its own response time, and 17:15 must come back as 5:15 PM on the
  // board.
  await decide('counter', { terms: { guarantee: '300', responseTime: '17:15' } });
  expect(await deadline()).toContain('5:15 PM');
  // Either status ends the wait for an answer, so the board must show an empty deadline although
  // the counterproposal was made.
  for (const status of ['withdrawn', 'contacted']) {
    onDesk(draft, offer, { status });
    expect(await deadline()).toBe('');
  }
});

test('an offer that was sent before the show moved says so to both sides, until the band is asked anew', async () => {
  const rafa = await offerPage('rafa.d');
  const marisol = await offerPage('marisol');
  const show = town.shows.get(draft) as ShowRecord;
  // Only the date of the show changes, not the offer, so the warning has to come from comparing
  // the two. A new expiry set by the desk asks the band anew and clears it.
  town.shows.set(draft, { ...show, date: town.clock.day(120) });
  for (const { read } of [rafa, marisol]) expect((await read()).offer.warning).toMatch(/was sent for .* is on .* now/);
  onDesk(draft, rafa.offer, { expires: town.clock.day(20) });
  expect((await marisol.read()).offer.warning).toBe('');
});

// The band accepts the last offer while newer terms still wait for approval. The accepted
// guarantee stands, the card falls back to it as applied, approving the newer terms is refused,
// and the person who wrote them is told.
test('terms that nobody approved are void once the band accepted the last offer', async () => {
  const marisol = await offerPage('marisol');
  const rafa = await onTerms('rafa.d');
  const { guarantee } = marisol.offer;
  await rafa.write('counter');
  expect(await marisol.decide('accept')).toBeUndefined();
  expect(marisol.offer.guarantee).toBe(guarantee);
  expect((await rafa.card())?.terms?.data.current).toMatchObject({ status: 'applied', amount: guarantee });
  expect(await (await onTerms('sol')).write('approve')).toMatch(/applied/);
  const told = [...town.notices.values()].filter(({ account }) => account === sampleId('rafa.d'));
  expect(told.at(-1)?.text).toMatch(/accepted the offer before the newer terms/);
  const page = await offerPage('rafa.d');
  // No guarantee is sent with this save, yet the band ends up accepting $500. The amount was
  // carried over from the terms that had been left without approval, which now pass through
  // approval and sending in the usual order.
  await page.save({ responseDate: town.clock.day(2), responseTime: '18:00' });
  await (await offerPage('sol')).decide('approve');
  expect(await page.decide('send')).toBeUndefined();
  expect(await marisol.decide('accept')).toBeUndefined();
  expect(marisol.offer.guarantee).toBe(50_000);
});

test('a yes that the desk records is a yes to the exact terms, and the ledger shows all their pay', async () => {
  const sol = await offerPage('sol', 'Owl Tax');
  await sol.decide('approve');
  await sol.decide('send');
  onDesk(draft, sol.offer, { status: 'confirmed', conflictChecked: true });
  // The desk's yes binds like the band's own: the pay can no longer be edited as a loose field.
  expect(() => onDesk(draft, sol.offer, { guarantee: '5' })).toThrow(/exact terms/);
  const { finances } = await (await open<ShowCoordinationView>('sol', `/workspace/roles/show/${draft}`)).read();
  // The s flag lets the pattern run across line breaks, so guarantee, percentage and deposit may
  // stand on separate lines of the brief but must keep this order.
  expect(finances?.deals.find(({ title }) => title === 'Owl Tax')?.brief).toMatch(/1,250.*12\.5%.*Deposit: \$100/s);
});

test('terms that contradict themselves are not sent', async () => {
  const rafa = await offerPage('rafa.d');
  // Each case starts from these empty fields, or a value saved by an earlier case would still be
  // in the draft and could cause the refusal instead.
  const blank = { basis: 'flat', guarantee: '', percent: '', deposit: '' };
  for (const [terms, refusal] of [
    [{ guarantee: '1,500' }, /dollar amount/],
    [{}, /Enter the guarantee/],
    [{ basis: 'unpaid', guarantee: '50' }, /has no guarantee/],
    [{ basis: 'split', percent: '10' }, /what revenue is split/],
    [{ guarantee: '50', deposit: '60' }, /deposit/],
    [{ guarantee: '50', responseDate: town.clock.day(-1) }, /has passed/],
  ] as const)
    expect((await rafa.save({ ...blank, ...terms })) ?? (await rafa.decide('request_review'))).toMatch(refusal);
});

test('only whoever sees its pay opens an exact offer, and of the band only its delegates', async () => {
  // Being on the production team opens the board, but not the pay. The test then looks for the
  // amount in cents, the percentage and the split basis in the offers on that board.
  town.productions.get(draft)?.team.push(sampleId('ruth.n'));
  const ruth = await offerPage('ruth.n', 'Owl Tax');
  expect((await ruth.read()).error).toMatch(/lead and administrators/);
  expect(await ruth.save({ setMinutes: '35' })).toMatch(/lead and administrators/);
  const board = await (await open<BookingBoard>('ruth.n', onShow(draft))).read();
  expect(JSON.stringify(board.offers)).not.toMatch(/125000|12\.5|Ticket sales/);
  // These accounts lack the delegation to answer for the band, and at least one of them can read
  // the band's other pages, so membership alone does not open the offer.
  for (const username of ['cass.t', 'lostproperty', 'juno.park'])
    expect((await (await offerPage(username)).read()).error).toMatch(/not available/);
});

test('an ended request is asked again once, and windows are held against other shows', async () => {
  const rafa = await open<BookingBoard>('rafa.d', onShow(draft));
  const ended = (await rafa.read()).holds.find(({ reask }) => reask);
  // The new request names the ended one as its predecessor. That link sets followup on the old
  // hold and clears reask, so a second follow-up is refused even for another date.
  const again = { venueId: ended?.venueId, date: ended?.date, status: 'requested', priorRequestId: ended?.id };
  expect(await rafa.send({ ...again, queuePosition: '0' }, '/hold/new')).toMatch(/1 to 999/);
  const { id } = await rafa.post<{ id: string }>(again, '/hold/new');
  expect((await rafa.read()).holds.find((hold) => hold.id === ended?.id)).toMatchObject({ followup: id, reask: false });
  expect(await rafa.send({ ...again, date: town.clock.day(200) }, '/hold/new')).toMatch(/asked again already/);
  expect(await rafa.send({ revision: 1, status: 'held' }, `/hold/${id}`)).toMatch(/administrator/);

  // The window runs past midnight, from 22:00 to 01:00, on the date of another show at that venue.
  // The same hours 300 days ahead are free, and a window without fields is refused by its
  // position, counted from 1.
  const taken = { venueId: 'anvil-room', date: town.shows.get('exit-sign')?.date, start: '22:00', end: '01:00' };
  const { windows } = await rafa.post<WindowComparison>(
    { windows: [taken, { ...taken, date: town.clock.day(300) }] },
    '/compare',
  );
  expect(windows.map(({ conflict }) => conflict)).toEqual([true, false]);
  expect(await rafa.send({ windows: [taken, {}] }, '/compare')).toMatch(/Window 2/);
});

test('the running order moves the bill, and announces nobody', async () => {
  const ines = await open<BookingBoard>('ines.k', onShow('exit-sign'));
  const confirmed = { artistId: 'marrow', slot: 'primary', status: 'confirmed', conflictChecked: true };
  onDesk('exit-sign', undefined, confirmed);
  const { revision: projectRevision } = await ines.read();
  const told = town.notices.size;
  const ids = ['harbor-nerves', 'marrow', 'moth-department', 'velvet-hinge'];
  // The order must name each confirmed act; leaving out the first one is taken as a lineup that
  // has changed.
  expect(await ines.send({ projectRevision, ids: ids.slice(1) }, '/lineup')).toMatch(/lineup changed/);
  await ines.send({ projectRevision, ids, localities: { marrow: 'touring' } }, '/lineup');
  const { confirmed: entries, offers } = await ines.read();
  expect(offers.items[0]?.warning).toMatch(/not on the public bill yet/);
  expect(entries.map(({ id }) => id)).toEqual(ids);
  expect(entries[1]).toMatchObject({ locality: 'touring', publicState: 'Not announced' });
  // The public bill takes over the new order but still lacks the act that was confirmed without
  // being announced, and the number of notices stays as it was before the reorder.
  expect([town.shows.get('exit-sign')?.artistIds, town.notices.size]).toEqual([
    ids.filter((id) => id !== 'marrow'),
    told,
  ]);
});

/**
 * Opens the same advance from both sides, production and band, for the tests that compare what
 * each may see or write.
 */
const advances = async (show: string) => ({
  ines: await open<AdvanceView>('ines.k', `${onShow(show)}/advance/velvet-hinge`),
  cass: await open<AdvanceView>('cass.t', `/workspace/booking/artist/velvet-hinge/show/${show}`),
});

test('a question about a show that nobody runs yet reaches the administrators', async () => {
  const marisol = await open<AdvanceView>('marisol', '/workspace/booking/artist/velvet-hinge/show/second-hand-moon');
  expect(await marisol.send({ action: 'request_info', note: 'Where do we park?' })).toBeUndefined();
  const told = [...town.notices.values()].filter(({ note }) => note === 'Where do we park?');
  expect(told.map(({ account }) => account)).toContain(sampleId('sol'));
});

/**
 * Reads both revisions right before writing, so a test can store several versions in a row. The
 * extra fields come last and can therefore change the packet or withdraw it.
 */
const newVersion = async (ines: Awaited<ReturnType<typeof advances>>['ines'], more: object) => {
  const { revision, projectRevision } = await ines.read();
  expect(
    await ines.send({ action: 'save_packet', revision, projectRevision, reason: 'Why not', confirm: true, ...more }),
  ).toBeUndefined();
};

test.each(['revoked', 'lapsed', 'replaced', 'stale'])(
  'a link is told once, keeps the Wi-Fi back, and ends when %s',
  async (end) => {
    const { ines } = await advances('exit-sign');
    const { url = '', again } = (await ines.confirm({
      intent: 'share',
      hours: '1',
      reason: 'Driver',
    })) as BookingConfirmed & { again(): unknown };
    // The repeated confirmation must not hand out the address a second time; toEqual also fails if
    // a url is added to the answer.
    expect(await again()).toEqual({ alreadyCreated: true, message: expect.any(String) });
    const fetched = () => createApp(town).request(url);
    const page = await (await fetched()).text();
    expect([page.includes('Ring twice'), page.includes('strike-while-hot')]).toEqual([true, false]);
    const [link] = (await ines.read()).shares;
    if (end === 'revoked') await ines.send({ ...link, action: 'revoke_share', reason: 'Wrong driver', confirm: true });
    // The link was made for one hour, so moving the clock by two puts it past its end.
    if (end === 'lapsed') town.clock.set(town.clock.now() + 2 * hour);
    if (end === 'replaced') await newVersion(ines, { reportTo: 'Somebody else' });
    // The show's door time is changed without saving a new packet, so the link must end because
    // the facts behind it moved and not because of a new version.
    if (end === 'stale') Object.assign(town.shows.get('exit-sign') ?? {}, { doorsTime: '15:00' });
    expect((await fetched()).status).toBe(404);
  },
);

test('the band reads what was approved, version by version, and nothing of a withdrawn packet', async () => {
  const { ines, cass } = await advances('exit-sign');
  const { signature, suggestions, shares, schedule } = await cass.read();
  // The band's view carries no suggestions and no links, and its schedule rows have no notes at
  // all, not even empty ones.
  expect([suggestions, shares, schedule.some((row) => 'notes' in row)]).toEqual([{}, [], false]);
  await cass.send({ action: 'acknowledge', signature, confirm: true });
  expect((await cass.read()).acknowledged).toBe(true);
  await newVersion(ines, { reportTo: '<script>' });
  // A new version takes back the acknowledgement, while a field that was not sent, such as the
  // curfew, keeps its value.
  expect(await cass.read()).toMatchObject({ acknowledged: false, packet: { advance: { curfew: '11:30 PM' } } });
  expect(await cass.send({ action: 'acknowledge', signature, confirm: true })).toMatch(/has changed/);
  // The field saved as a script tag must arrive escaped in the downloaded page.
  expect((await cass.post<{ html: string }>({ action: 'download' })).html).toContain('&lt;script&gt;');
  await newVersion(ines, { withdraw: true });
  expect(await cass.read()).toMatchObject({ packet: null, schedule: [] });
  expect(await cass.send({ action: 'download' })).toMatch(/no current packet/);
  expect((await cass.call('GET', '/workspace/booking/artist/moth-department/show/exit-sign')).status).toBe(403);
});

test('the bookings of a band say that a show is cancelled, but not beside an offer that it had declined', async () => {
  const { read } = await open<ArtistBookings>('marisol', '/workspace/booking/artist/velvet-hinge');
  const { offer, decide } = await offerPage('marisol');
  const status = async () => (await read()).offers.find(({ id }) => id === offer.id)?.status;
  await decide('counter', { terms: { guarantee: '700' } });
  offer.respondBy = town.clock.stamp(-hour);
  Object.assign(town.shows.get(draft) ?? {}, { status: 'cancelled' });
  // The status is read while the offer is still open and again after it is set to declined. The
  // cancelled show shows through in the first case only; a refusal by the band stays its own
  // answer.
  const whileOpen = await status();
  offer.status = 'declined';
  expect([whileOpen, await status()]).toEqual(['cancelled', 'declined']);
});

test('a band that has read its packet reads it again once the run of show has changed', async () => {
  const { cass } = await advances('exit-sign');
  await cass.send({ action: 'acknowledge', signature: (await cass.read()).signature, confirm: true });
  // Dropping the first row changes only the run of show. The packet itself is untouched, so the
  // acknowledgement has to cover the schedule as well.
  setRunOfShow(town, 'exit-sign', sampleId('ines.k'), keptRunOfShow(town, 'exit-sign').rows.slice(1));
  expect((await cass.read()).acknowledged).toBe(false);
});

test('the technical crew and the itinerary follow the packet, until the band is out', async () => {
  const crew = await open<TechnicalPacket>('ines.k', '/workspace/technical/show/exit-sign');
  const cass = await open<ArtistWorkView>('cass.t', '/workspace/roles/artist/velvet-hinge?q=exit+sign');
  const readers = async () =>
    [await crew.read(), await cass.read()].map((view) => JSON.stringify(view).includes('Ring twice'));
  // The requests are taken while the band is still confirmed, because the last step answers one of
  // them after the withdrawal and must get 404.
  const { itinerary, requests } = await cass.read();
  expect(itinerary).toMatchObject([{ arrival: '17:30', sets: [{ time: '21:40' }] }]);
  expect(await readers()).toEqual([true, true]);
  onDesk('exit-sign', offerTo(town, 'exit-sign', 'Velvet Hinge'), {
    artistId: 'velvet-hinge',
    slot: 'primary',
    status: 'withdrawn',
  });
  expect(await readers()).toEqual([false, false]);
  const answer = { ...requests[0], status: 'submitted', response: 'Still coming.' };
  expect((await cass.call('POST', `/artist-advances/request/${answer.id}`, answer)).status).toBe(404);
});

test('a draft answer is the band’s own, and a review never writes over what it submitted', async () => {
  const { ines, cass } = await advances('same-amp-new-year');
  expect(JSON.stringify(await ines.read())).not.toContain('bicycle');
  const [{ id = '', revision = 0, answers = {} } = {}] = (await cass.read()).requests;
  const answer = { action: 'answer', id, revision, status: 'submitted' };
  expect(await cass.send({ ...answer, answers })).toMatch(/Fill in Merch/);
  await cass.send({ ...answer, answers: { ...answers, merch: 'One metre.' } });
  // The submission raised the revision by one, so the review has to name the next one. Sent by the
  // band it fails with 403, since a status other than 'submitted' asks for the edit right.
  const review = { status: 'changes_requested', response: 'Ten in the morning?', revision: revision + 1 };
  expect((await cass.call('POST', `/artist-advances/request/${id}`, review)).status).toBe(403);
  await ines.call('POST', `/artist-advances/request/${id}`, review);
  // The reviewer's words land in reply, and response keeps what the band submitted, one labelled
  // line per requested field.
  expect((await cass.read()).requests[0]).toMatchObject({
    response: 'Arrival: Around ten, by bicycle.\nMerch: One metre.',
    reply: 'Ten in the morning?',
  });
});

test('what a band answers on any of its pages is one answer, which stands once it is accepted', async () => {
  const { ines, cass } = await advances('same-amp-new-year');
  const band = await open<BandWorkspace>('cass.t', '/bands/velvet-hinge/workspace');
  const { id, revision, requestedFields } = (await cass.read()).requests[0] as AdvanceRequest;
  expect(requestedFields).toEqual(['arrival', 'merch']);
  const answer = (sent: object) =>
    band.call('POST', `/artist-advances/request/${id}`, { revision, status: 'submitted', ...sent });
  expect((await answer({ response: '' })).status).toBe(400);
  // Free text is accepted in place of single answers, even though two fields were requested. It
  // becomes the response and leaves the answers empty.
  await answer({ response: 'At eleven, with one table.' });
  expect((await cass.read()).requests[0]).toMatchObject({ response: 'At eleven, with one table.', answers: {} });

  await ines.call('POST', `/artist-advances/request/${id}`, { status: 'accepted', revision: revision + 1 });
  // Submitting and accepting each raised the revision, hence plus two. With a current revision,
  // the refusals on all three addresses can only come from the answer having been accepted.
  const late = { id, revision: revision + 2, status: 'submitted', answers: { arrival: 'At noon.', merch: 'None.' } };
  const refusals = [
    await cass.call('POST', `/artist-advances/request/${id}`, late),
    await cass.call('POST', '/workspace/roles/artist/velvet-hinge/advance', late),
    await cass.call('POST', '/workspace/booking/artist/velvet-hinge/show/same-amp-new-year', {
      ...late,
      action: 'answer',
    }),
  ];
  for (const { body } of refusals) expect(body).toMatchObject({ error: expect.stringContaining('accepted') });
  expect((await cass.read()).requests[0]?.response).toMatch('At eleven');
});

test('performances are confirmed only for a finished show, and only for its bands', async () => {
  const sent = { performed: [], reason: 'Nobody came on.', revision: '1' };
  const early = await open<ShowAdvanceView>('rafa.d', '/artist-advances/show/coat-check-blues');
  expect(await early.send(sent, '/performed')).toMatch(/verified as finished/);
  const rafa = await open<ShowAdvanceView>('rafa.d', '/artist-advances/show/last-warm-night');
  expect(await rafa.send({ ...sent, performed: ['marrow'] }, '/performed')).toMatch(/bands of this show/);
  expect(await rafa.send(sent, '/performed')).toBeUndefined();
  // The first confirmation raised the revision to 2, so the same message, still naming 1, is
  // turned away.
  expect(await rafa.send(sent, '/performed')).toMatch(/changed/);
  expect((await rafa.read()).performance.artists.map(({ performed }) => performed)).toEqual([false, false]);
});
