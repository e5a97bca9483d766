/*
 * Drives booking inquiries, deal memos and negotiated terms through their desks under different
 * usernames, and compares the status codes and the records left behind. A newly opened town
 * precedes each test, so the order of the tests does not matter, but the order of sends inside one
 * does. A send names a record by its revision, which is why the helpers read again before they
 * write. Amounts go in as text in dollars and are stored in cents, so 350 is checked as 35_000.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import type { AgreementsView, BookingTermsView, InquiriesView } from '../../../site/records/deal-records.ts';
import { atDesk, naming } from '../../../testing/staff-desk.ts';
import { saveHold } from '../../booking/holds.ts';
import { type Offer, offerTo, ownTermsOf, pendingOf, saveOffer } from '../../booking/offers.ts';
import { changeCloseout } from '../../money/closeouts.ts';
import { saveLine } from '../../money/finance/line-terms.ts';
import { sourcesOf } from '../../money/finance/sources.ts';
import { type PayLine, saveCost } from '../../money/pay-lines.ts';
import { runOfShowOf } from '../../production/run-of-show/run-of-show.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { rowsOn } from '../../server/desk-records.ts';
import { openTown, type Town } from '../../server/town.ts';
import { sampleOn } from '../sample-work.ts';

let town: Town;
beforeEach(() => {
  town = openTown();
});

const show = 'untitled-spring-thing';
/**
 * The desks take a function instead of the town itself, because beforeEach replaces the town after
 * these lines have run.
 */
const inquiries = atDesk<InquiriesView>(() => town, '/staff/booking');
const memos = atDesk<AgreementsView>(() => town, `/staff/show/${show}/agreements`);
const terms = atDesk<BookingTermsView>(() => town, `/flow/terms/${show}`);

test('a held inquiry keeps its room from others, its notes from its sender, and hands the hold to its show', async () => {
  const own = await inquiries.read('ruth.n');
  expect(own.records.map(({ data }) => data.status)).toEqual(['held']);
  expect(JSON.stringify(own)).not.toMatch(/Sold out|greenhouse-3/);
  const held = naming(own.records[0]);
  const day = town.clock.day(103);
  const rival = { venueId: 'greenhouse-3', date: day, status: 'held' };
  expect(() => saveHold(sampleOn(town, 'sol', show), undefined, rival)).toThrow(/reserved for another show/);

  expect(await inquiries.send('ruth.n', { ...held, action: 'create', day })).toBe(403);
  // Declining would let the held date go, which takes an administrator, so a reviewer without that
  // right gets 403.
  expect(await inquiries.send('ines.k', { ...held, action: 'declined' })).toBe(403);
  expect(await inquiries.send('sol', { ...held, action: 'create', day: town.clock.day(200) })).toBe(400);
  const create = { ...held, action: 'create', day, lead: sampleId('ruth.n') };
  // The array awaits its items in order. The second send is the same request with the old
  // revision, after a show exists, and must not start another.
  expect([await inquiries.send('ines.k', create), await inquiries.send('ines.k', create)]).toEqual([200, 409]);
  const { showId = '' } = town.bookingInquiries.get(String(held.id)) ?? {};
  expect(town.productions.get(showId)).toMatchObject({ lead: sampleId('ruth.n'), privateDraft: true });
  // No venue was sent with create, so greenhouse-3 can only come from the inquiry's hold, which
  // now stands under the show's id.
  expect(rowsOn(town.holds, showId)).toMatchObject([rival]);
});

test('a note keeps an inquiry’s hold, and an administrator lets it go', async () => {
  // Finds the inquiry through an administrator's view, so the revision is current whoever sends
  // the review, and returns the status afterwards.
  const review = async (username: string) => {
    const find = async () => (await inquiries.read('sol')).records.find(({ data }) => data.city === 'Eastmere');
    await inquiries.send(username, { ...naming(await find()), action: 'reviewing', day: town.clock.day(103) });
    return (await find())?.data.status;
  };
  // The same action ends in two ways: it saves a note for one reviewer and releases the hold for
  // the administrator. The order matters, as the hold must still be there for the first.
  expect([await review('ines.k'), await review('sol')]).toEqual(['held', 'reviewing']);
});

test.each([{ music: 'javascript:alert(1)' }, { last: '2001-01-01' }, { title: ' ' }])(
  'an inquiry with %o is refused',
  async (fault) => {
    // Covers two edge cases that must pass: a window of one day, and a link whose scheme is in
    // capitals.
    const sound = {
      type: 'agent',
      title: 'A tour',
      website: 'HTTP://old.example.org',
      first: town.clock.day(9),
      last: town.clock.day(9),
    };
    // The refused copy differs from the sound one in a single field, so the 200 that follows
    // proves that this field caused the 400.
    expect([await inquiries.send('kit.a', { ...sound, ...fault }), await inquiries.send('kit.a', sound)]).toEqual([
      400, 200,
    ]);
  },
);

test('a memo is its recipient’s only once approved, a new version needs approval again, and it is committed once', async () => {
  // Reads the memo anew for its present id and revision, so a 409 below comes from the memo's
  // state and not from a stale read.
  const step = async (username: string, action: string, more = {}) =>
    memos.send(username, { ...naming((await memos.read('sol')).records[0]), action, ...more });
  const memo = {
    owner: sampleId('marisol'),
    kind: 'artist',
    title: 'Set',
    payee: 'Velvet Hinge',
    due: town.clock.day(99),
  };
  expect(await step('ines.k', 'draft', { ...memo, amount: '10' })).toBe(403);
  expect(await step('rafa.d', 'draft', { ...memo, amount: 'a lot' })).toBe(400);
  expect(await step('rafa.d', 'draft', { ...memo, amount: '999' })).toBe(200);
  expect((await memos.read('marisol')).records ?? []).toEqual([]);
  // A draft that was not approved is replaced: 999 is missing from the history checked below.
  expect(await step('rafa.d', 'draft', { ...memo, amount: '1400' })).toBe(200);
  expect([await step('rafa.d', 'approve'), await step('sol', 'approve')]).toEqual([403, 200]);
  // Changing an approved memo adds a version that waits for approval. Until then the recipient
  // cannot acknowledge, and after it the ledger still waits for the recipient.
  await step('rafa.d', 'draft', { ...memo, amount: '1500' });
  expect([await step('marisol', 'ack'), await step('sol', 'approve'), await step('sol', 'ledger')]).toEqual([
    409, 200, 409,
  ]);
  expect((await memos.read('marisol')).records[0]?.data.history.map(({ amount }) => amount)).toEqual([140_000]);
  expect((await memos.read('ines.k')).records).toEqual([]);
  expect([await step('sol', 'ack'), await step('marisol', 'ack')]).toEqual([403, 200]);
  expect([await step('rafa.d', 'draft', { ...memo, amount: '1' }), await step('rafa.d', 'ledger')]).toEqual([409, 403]);
  expect([await step('sol', 'ledger'), await step('sol', 'ledger')]).toEqual([200, 409]);
  const { costId = '' } = (await memos.read('sol')).records[0]?.data.current ?? {};
  expect(town.payLines.get(costId)).toMatchObject({ status: 'committed', terms: { amount: 150_000 } });
});

const onTerms = (name: string) => {
  const offer = async (username = 'sol') => (await terms.read(username)).offers.find((one) => one.name === name);
  // Takes the revisions from the administrator's view, whoever sends, because another member may
  // see less of the terms. An offer without terms counts as revision 0, and more is spread last to
  // add the fields of an action.
  const write = async (username: string, action: string, more = {}) => {
    const { id, revision, terms: kept } = (await offer()) ?? {};
    return terms.send(username, {
      offerId: id,
      offerRevision: revision,
      revision: kept?.revision ?? 0,
      action,
      ...more,
    });
  };
  return { offer, write };
};

test('approved terms confirm the artist, set their time, and start one memo whose estimate becomes the commitment', async () => {
  const { offer, write } = onTerms('Velvet Hinge');
  const counter = { date: town.shows.get(show)?.date, minutes: '45', amount: '$350.00', note: 'By phone, for 350.' };
  const applied = {
    confirmation: 'By mail',
    start: '23:40',
    memoOwner: sampleId('marisol'),
    paymentDue: town.clock.day(99),
  };
  expect([await write('ines.k', 'counter', counter), await write('rafa.d', 'counter', counter)]).toEqual([403, 200]);
  // With word boundaries, as an id may contain the same digits.
  expect(JSON.stringify(await offer('ines.k'))).not.toMatch(/\b350\b/);
  expect([await write('rafa.d', 'apply', applied), await write('rafa.d', 'approve')]).toEqual([409, 403]);
  await write('sol', 'approve');
  expect(await write('rafa.d', 'apply', { ...applied, memoOwner: '' })).toBe(400);
  // The refused apply changed nothing: the artist is not confirmed while the memo has no
  // recipient.
  expect((await offer())?.status).toBe('offered');
  expect([await write('rafa.d', 'apply', applied), await write('rafa.d', 'propose', counter)]).toEqual([200, 409]);
  expect(await offer()).toMatchObject({ status: 'confirmed', terms: { data: { current: { status: 'applied' } } } });
  // The end crosses midnight: 45 minutes after 23:40 is 00:25.
  expect(runOfShowOf(town, show)).toMatchObject([{ activity: 'Velvet Hinge', time: '23:40', end: '00:25' }]);

  // The keys keep their written order and each send is awaited, so the memo is approved,
  // acknowledged and then committed.
  for (const [username, action] of Object.entries({ sol: 'approve', marisol: 'ack', 'noor.h': 'ledger' }))
    await memos.send(username, { ...naming((await memos.read('sol')).records[0]), action });
  const lines = rowsOn(town.payLines, show).filter(({ terms }) => terms.payee === 'Velvet Hinge');
  // toMatchObject also compares the length of an array, so this proves that no second line was
  // added beside the estimate.
  expect(lines).toMatchObject([{ status: 'committed', terms: { amount: 35_000 } }]);
  const source = sourcesOf(town, sampleOn(town, 'sol', show).show).find(({ label }) => label === 'Velvet Hinge');
  expect(source).toMatchObject({ lineId: lines[0]?.id, terms: { amount: 35_000 } });
});

test('a band can answer what it was sent until newer terms are approved, and then those', async () => {
  const offer = offerTo(town, show, 'Velvet Hinge') as Offer;
  const answered = () => pendingOf(town, offer)?.terms.guarantee;
  saveOffer(sampleOn(town, 'rafa.d', show), offer, { status: 'offered', guarantee: '300' });
  const { write } = onTerms('Velvet Hinge');
  await write('rafa.d', 'propose', {
    date: town.shows.get(show)?.date,
    minutes: '40',
    amount: '320',
    note: 'Later set.',
  });
  // A proposal alone changes neither what the band is asked nor the offer's own guarantee.
  expect([answered(), ownTermsOf(offer)?.guarantee]).toEqual([30_000, 30_000]);
  await write('sol', 'approve');
  expect(answered()).toBe(32_000);
  expect([...town.notices.values()].some(({ text }) => /offer for Velvet Hinge waits/.test(text))).toBe(true);
});

describe('a memo whose line finance has worked on', () => {
  const lines = () => rowsOn(town.payLines, show).filter(({ terms }) => terms.payee === 'Velvet Hinge');
  // Leaves void lines out, so a line that was voided and replaced shows up as one debt.
  const owed = () => lines().flatMap(({ status, terms }) => (status === 'void' ? [] : [[status, terms.amount]]));
  const step = async (username: string, action: string) =>
    memos.send(username, { ...naming((await memos.read('sol')).records[0]), action });
  const sol = () => sampleOn(town, 'sol', show);
  const source = () => sourcesOf(town, sol().show).find(({ label }) => label === 'Velvet Hinge');
  const terms = { payee: 'Velvet Hinge', category: 'artist', paymentPurpose: 'direct', basis: 'flat', currency: 'USD' };
  const save = (line: PayLine | undefined, sent: object) =>
    saveLine(sol(), line, { ...terms, amount: '350', evidence: 'Mail', reason: 'Checked', ...naming(line), ...sent });
  const pay = (amount: string) =>
    saveCost(sol(), lines()[0], { status: 'paid', amount, paidOn: town.clock.day(), reference: 'Cash' });

  // Runs after the outer beforeEach, in the new town. It stops one step before the ledger: the
  // memo is acknowledged and its pay line is still an estimate of 35_000, so that a test can
  // change the line first.
  beforeEach(async () => {
    const { write } = onTerms('Velvet Hinge');
    await write('rafa.d', 'counter', { date: sol().show.date, minutes: '45', amount: '350', note: 'By phone.' });
    await write('sol', 'approve');
    await write('sol', 'apply', {
      confirmation: 'Mail',
      memoOwner: sampleId('marisol'),
      paymentDue: town.clock.day(99),
    });
    await step('sol', 'approve');
    await step('marisol', 'ack');
  });

  test('is owed once when its offer was linked anew', async () => {
    saveCost(sol(), lines()[0], { status: 'void' });
    // A new line with the offer's source key replaces the void one, and the memo must commit that
    // line instead of adding its own.
    save(undefined, { sourceKey: source()?.key });
    expect([await step('sol', 'ledger'), owed()]).toEqual([200, [['committed', 35_000]]]);
  });

  test('still stands for its offer after an edit, and is committed again after a void', async () => {
    expect(save(lines()[0], {}).id).toBe(source()?.lineId);
    await step('sol', 'ledger');
    saveCost(sol(), lines()[0], { status: 'void' });
    // Voiding the line also takes its id off the memo, and the ledger step can then run again.
    expect((await memos.read('sol')).records[0]?.data.current.costId).toBeUndefined();
    expect([await step('sol', 'ledger'), owed()]).toEqual([200, [['committed', 35_000]]]);
  });

  test.each([
    ['350', 200],
    ['300', 400],
  ])('meets a payment of %s with %i', async (amount, status) => {
    // The payment comes before the commitment. One that equals the memo's 350 is accepted and
    // stays paid; one of 300 is refused, and the line keeps its 30_000.
    pay(amount);
    expect([await step('sol', 'ledger'), owed()]).toEqual([status, [['paid', Number(amount) * 100]]]);
  });

  test('changes no figure of a closed show', async () => {
    changeCloseout(sol(), '', '', { status: 'closed' });
    expect([await step('sol', 'ledger'), owed()]).toEqual([409, [['estimate', 35_000]]]);
  });
});

test('a replacement comes from a backup without terms, and only for an artist who has left', async () => {
  const spare = onTerms('The Allotment Brass Band');
  const asked = onTerms('Soft Parking');
  const brief = { backupId: (await spare.offer())?.id, minutes: '30', note: 'Keep it brassy.' };
  expect(await onTerms('Marrow').write('rafa.d', 'replacement', brief)).toBe(409);
  const { write } = onTerms('Cousin Fog');
  expect(await write('rafa.d', 'replacement', { ...brief, backupId: (await asked.offer())?.id })).toBe(400);
  expect(await write('rafa.d', 'replacement', brief)).toBe(200);
  // The backup takes the primary slot and gets terms of its own, with the minutes stored as a
  // number.
  expect(await spare.offer()).toMatchObject({ slot: 'primary', terms: { data: { current: { minutes: 30 } } } });
});
