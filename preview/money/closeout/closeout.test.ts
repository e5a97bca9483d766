/*
 * Takes one sample show through its closeout over the app's own routes, as members with different
 * rights. `open` ties a member to one page, and its `send` and `confirm` read that page's revision
 * before they write. A review holds for the facts it was made on, so the order of steps matters:
 * verifying the completion or changing the sales afterwards makes the review of the occurrence
 * lapse. Where a test needs a state that no page sets here, it changes the town's stores directly,
 * and each test has a new town.
 */
import { beforeEach, expect, test } from 'vitest';
import type {
  CloseoutFollowup,
  CloseoutIndex,
  CloseoutReview,
  CoachingNote,
  ShowArchive,
  ShowArchiveEntry,
} from '../../../site/records/closeout-records.ts';
import type { FinanceShowView } from '../../../site/records/finance-records.ts';
import type { EventPage } from '../../../site/records/show-answers.ts';
import { visit } from '../../../testing/visits.ts';
import { sampleOn } from '../../cities/sample-work.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { createApp } from '../../server/app.ts';
import { openTown, type Town } from '../../server/town.ts';
import { isClosedOut, saveFollowup } from '../closeouts.ts';
import { verifyCompletion } from '../completion.ts';

let town: Town;
let app: ReturnType<typeof createApp>;
beforeEach(() => {
  town = openTown();
  app = createApp(town);
});

const blues = 'coat-check-blues';

/** A member on one page of the closeout. Writes return the refusal, or nothing if they succeed. */
const open = async <View = CloseoutReview>(username: string, page = `/show/${blues}`) => {
  const { call } = await visit(app, username);
  const path = `/workspace/closeout${page}`;
  const read = async () => (await call<View>('GET', path)).body;
  // The revision is fetched for each write, so a write is only stale when a test wants it to be.
  // `sent` comes last and can replace both defaults. `Object` makes a read without a body
  // harmless.
  const whole = async (sent: object) => ({ revision: Object(await read()).revision, reason: 'Checked.', ...sent });
  const send = async (sent: object, end = '') => (await call('POST', path + end, await whole(sent))).body.error;
  // Makes the preview and then the real request with the signature it returned. A refused preview
  // is returned as it is, and the second request is not sent.
  const confirm = async (intent: string, sent: object = {}, meanwhile?: () => unknown) => {
    // Built once for both requests. Whatever `meanwhile` changes between them is not picked up,
    // which is how the tests make a preview go stale.
    const body = await whole({ ...sent, intent });
    const { error, signature } = (await call('POST', path, { ...body, action: 'preview' })).body;
    await meanwhile?.();
    return (
      error ?? (await call('POST', path, { ...body, action: intent, preview: signature, confirm: true })).body.error
    );
  };
  return { call, read, send, confirm };
};

type Reviewer = Awaited<ReturnType<typeof open<CloseoutReview>>>;

/**
 * Calls the function itself, as the lead, since the closeout pages read the completion but do not
 * set it.
 */
const complete = () => verifyCompletion(sampleOn(town, 'rafa.d', blues), { action: 'complete', confirm: true });

/**
 * Revision 0 goes with a follow-up that does not exist yet and replaces the one that `send` would
 * read. A second call for the same need is therefore refused.
 */
const assign = (reviewer: Reviewer, key: string, owner = 'sol') =>
  reviewer.send(
    { key, owner: sampleId(owner), due: town.clock.day(5), revision: 0, note: 'Private note.' },
    '/followup/new',
  );

/**
 * The bases are read once for all groups. A review must not change the basis of a later group, or
 * that one would be refused as changed. `more` goes along with each group.
 */
const reviewAll = async (reviewer: Reviewer, more: object = {}) => {
  for (const { key, basis } of Object.values((await reviewer.read()).source.groups))
    expect(await reviewer.send({ action: 'review', group: key, basis, ...more })).toBeUndefined();
};

/**
 * Lists the groups without a review as well as those whose review was made on an older basis.
 */
const unreviewed = ({ source, reviews }: CloseoutReview) =>
  Object.values(source.groups).flatMap(({ key, basis }) => (reviews[key]?.basis === basis ? [] : key));

const published = { publicSummary: 'A good night.', creditConsent: true };

test('a show closes only on current reviews and open follow-ups, and only as it was previewed', async () => {
  const settled = await (await open('rafa.d', '/show/last-warm-night')).read();
  expect([settled.status, unreviewed(settled), settled.uncovered]).toEqual(['closed', [], []]);
  const rafa = await open('rafa.d');
  const close = (meanwhile?: () => unknown) => rafa.confirm('close', { summary: 'Done.' }, meanwhile);
  // Three things stand in the way, and the refusals come in order: first the reviews, then the
  // needs without an owner.
  expect(await close()).toMatch(/Review the current facts first/);
  await reviewAll(rafa);
  expect(await close()).toMatch(/an owner and a due date/);
  complete();
  // The completion is one of the facts of the occurrence, so only that review lapses.
  expect(unreviewed(await rafa.read())).toEqual(['occurrence']);
  for (const key of (await rafa.read()).uncovered) expect(await assign(rafa, key)).toBeUndefined();
  await reviewAll(rafa);

  // Once a follow-up is marked as done, its need has no owner again.
  const [{ followup } = { followup: null }] = (await rafa.read()).source.needs;
  const sol = await open<CloseoutFollowup>('sol', `/followup/${followup?.id}`);
  // The follow-up is closed between preview and confirmation. The signature belongs to a state
  // that is gone, so the show stays open.
  expect(await close(() => sol.send({ action: 'done', note: 'Asked.' }))).toBeDefined();
  expect((await rafa.read()).uncovered).toHaveLength(1);
  await sol.send({ action: 'open', note: 'Still unpaid.' });

  // The follow-up is open again, which covers its need, and no new round of reviews is required.
  expect(await close()).toBeUndefined();
  expect(isClosedOut(town, blues)).toBe(true);
  // Closing publishes nothing; the archive has its own step.
  expect(town.archiveEntries.has(blues)).toBe(false);
  expect(await rafa.confirm('reopen')).toBeUndefined();
  expect(isClosedOut(town, blues)).toBe(false);
});

test('money stays with the lead and administrators, also through a follow-up', async () => {
  const rafa = await open('rafa.d');
  const pay = (await rafa.read()).source.needs.find(({ restricted }) => restricted === 'finance')?.key ?? '';
  // The owner of a money need would get to see the money, so a crew member is refused and an
  // administrator accepted.
  expect(await assign(rafa, pay, 'lena.w')).toMatch(/accepted owner/);
  expect(await assign(rafa, pay)).toBeUndefined();
  // The first call has created the follow-up, so revision 0 no longer fits.
  expect(await assign(rafa, pay)).toMatch(/in the meantime/);

  const ines = await open('ines.k');
  const seen = await ines.read();
  // Looks at the whole answer as text, so an amount or a private note is found in whatever field
  // it might turn up.
  expect(JSON.stringify(seen)).not.toMatch(/\$\d|Private note|Anvil Room|work\/finance/);
  expect([seen.source.financial, seen.rights.edit]).toEqual([undefined, false]);
  expect(await ines.send({ action: 'recap', recap: 'Mine.' }, '/recap')).toMatch(/lead and administrators/);
  const id = seen.source.needs.find(({ key }) => key === pay)?.followup?.id;
  // The id comes from what this member was shown, and still the page says 404, not 403.
  expect((await ines.call('GET', `/workspace/closeout/followup/${id}`)).status).toBe(404);
  // Goes past the route, to show that the rule is kept in saveFollowup itself. It returns a
  // function because `toThrow` has to make the call.
  const handOn = (owner: string) => () =>
    saveFollowup(sampleOn(town, 'rafa.d', blues), town.followups.get(id ?? ''), { owner: sampleId(owner) });
  expect(handOn('lena.w')).toThrow(/private/);
  expect(handOn('rafa.d')).not.toThrow();
  for (const page of ['', `/show/${blues}`])
    expect((await (await visit(app, 'juno.park')).call('GET', `/workspace/closeout${page}`)).status).toBe(403);
});

test('changed counts need a new review, and pay that was approved proves its shift', async () => {
  const sol = await open('sol');
  complete();
  const [played] = (await sol.read()).source.artists;
  await reviewAll(sol, { lineupReviewed: true, actualArtistIds: [played?.id] });
  const { sales } = (await sol.call<FinanceShowView>('GET', `/workspace/finance/show/${blues}`)).body;
  const desk = `/workspace/agency/show/${blues}/sales`;
  // Changes one count on the sales page, not in the closeout. It belongs to the occurrence, so the
  // review of safety stands, and who played is kept.
  await sol.call('POST', desk, { revision: sales?.revision, paidAttendance: '111' });
  const changed = await sol.read();
  expect(unreviewed(changed)).toContain('occurrence');
  expect(unreviewed(changed)).not.toContain('safety');
  expect(changed.actualArtistIds).toEqual([played?.id]);

  const doorShift = [...town.shifts.values()].find(
    ({ show, account }) => show === blues && account === sampleId('lena.w'),
  );
  Object.assign(doorShift ?? {}, { status: 'attended' });
  const asked = async () => (await sol.read()).source.needs.some(({ key }) => key === `shift:${doorShift?.id}`);
  expect(await asked()).toBe(false);
  // Puts the approved hours back to submitted. The shift is still marked as attended, but without
  // approved pay its proof is gone and the need returns.
  for (const { terms, hours } of town.payLines.values())
    if (hours && terms.sourceId === doorShift?.id) hours.status = 'submitted';
  expect(await asked()).toBe(true);
});

test('who played and who contributed is recorded once the show is verified, and shows elsewhere', async () => {
  const rafa = await open('rafa.d');
  const { source } = await rafa.read();
  const lineup = { lineupReviewed: true, actualArtistIds: [source.artists[0]?.id] };
  const door = source.candidates.find(({ personId }) => personId === sampleId('lena.w'));
  const credit = () => rafa.confirm('verify_credits', { keys: [door?.key], evidence: 'Saw her at the door.' });
  // Holds the basis from before the completion and is sent twice: first it is refused because
  // nothing is verified, later because the facts have changed.
  const early = { action: 'review', group: 'occurrence', basis: source.groups.occurrence.basis, ...lineup };
  // Joins both refusals, so one pattern can ask for the word in each.
  expect([await rafa.send(early), await credit()].join()).toMatch(/completion.*completion/);

  complete();
  expect(await rafa.send(early)).toMatch(/changed/);
  await reviewAll(rafa, lineup);
  expect(unreviewed(await rafa.read())).toEqual([]);
  const { lineup: shown } = (await rafa.call<EventPage>('GET', `/events/${blues}`)).body;
  // Only the first of the two artists was named as having played, and the public page of the event
  // shows just that.
  expect(shown.map(({ performed }) => performed)).toEqual([true, false]);

  const credited = () => [...town.contributions.values()].filter(({ account }) => account === door?.personId).length;
  const before = credited();
  expect(await credit()).toBeUndefined();
  // The first confirmation has used up the candidate. The count below shows that the refusal added
  // nothing.
  expect(await credit()).toMatch(/no longer/);
  expect(credited()).toBe(before + 1);
});

test('the archive holds only what was approved, and nothing while its facts are in doubt', async () => {
  const rafa = await open('rafa.d');
  const sol = await open('sol');
  const juno = await open<ShowArchiveEntry & { error?: string }>('juno.park', `/archive/${blues}`);
  const found = async (q: string) => (await juno.call<ShowArchive>('GET', `/workspace/closeout/archive?q=${q}`)).body;
  const isLinked = async () => (await juno.call<EventPage>('GET', `/events/${blues}`)).body.archive;
  complete();
  await rafa.send({ action: 'recap', recap: 'Secret draft.' }, '/recap');
  // The lead may draft a recap, but only an administrator publishes.
  expect(await rafa.confirm('publish', published)).toMatch(/administrators/);
  expect(await sol.confirm('publish', { ...published, creditConsent: false })).toMatch(/creator credit/);
  expect([(await juno.read()).error, await isLinked()]).toEqual(['This show has no approved archive.', false]);

  // Names one figure, and one is all the entry gets. The recap was drafted but not approved, so it
  // is empty.
  expect(await sol.confirm('publish', { ...published, statistics: ['verifiedMembers'] })).toBeUndefined();
  const entry = await juno.read();
  expect(entry).toMatchObject({ state: 'approved', outcome: 'completed', lineupReviewed: false, recap: '' });
  expect([entry.statistics.length, await isLinked()]).toEqual([1, true]);
  // 'Checked' is the reason that `open` sends with each write; it is internal like the draft and
  // the amounts.
  expect(JSON.stringify(entry)).not.toMatch(/Secret|Checked|\$|Whitlock|Duarte/);

  // Privacy is not among the approved facts, so the entry stays approved. The address is hidden at
  // the next read, also from the search.
  Object.assign(town.shows.get(blues) ?? {}, { addressPrivate: true });
  expect(await juno.read()).toMatchObject({ venue: 'Private location', venueId: '' });
  expect((await found('coat anvil')).total).toBe(0);

  // The lineup goes from unreviewed to reviewed with nobody in it. That is a different fact, so
  // the entry blanks itself without being touched.
  await reviewAll(rafa, { lineupReviewed: true, actualArtistIds: [] });
  expect(await juno.read()).toMatchObject({ state: 'needs_review', summary: '', statistics: [], scheduledArtists: [] });
  expect(await found('coat')).toMatchObject({ total: 1, verifiedCompleted: 0 });
  const asksAgain = async () => (await rafa.read()).source.needs.some(({ key }) => key === 'history');
  expect(await asksAgain()).toBe(true);

  // Withdrawing settles the need for a new approval, as there is no longer an entry to approve.
  expect(await sol.confirm('withdraw')).toBeUndefined();
  expect(await asksAgain()).toBe(false);
  expect([(await found('coat')).total, await isLinked()]).toEqual([0, false]);
  await sol.confirm('publish', published);
  // The entry is still stored, but members can no longer read it once its show is not public.
  Object.assign(town.shows.get(blues) ?? {}, { published: false });
  expect((await juno.read()).error).toBeDefined();
});

test('an appeal is decided by an administrator who never wrote in the note', async () => {
  const rafa = await open('rafa.d');
  const sent = { personId: sampleId('lena.w'), body: 'Bring more ones.', reason: 'Talked.', requestId: 'once' };
  const made = () => rafa.call('POST', `/workspace/closeout/show/${blues}/coaching/new`, sent);
  const { id } = (await made()).body;
  // The same `requestId` gives back the first note instead of making a second.
  expect((await made()).body.id).toBe(id);
  const [lena, sol, noor, ines] = await Promise.all(
    ['lena.w', 'sol', 'noor.h', 'ines.k'].map((username) => open<CoachingNote>(username, `/coaching/${id}`)),
  );
  expect((await ines?.read())?.body).toBeUndefined();
  expect(await lena?.send({ action: 'save', body: 'All fine.' })).toMatch(/lead and administrators/);
  // This edit makes the administrator one of the note's writers, which is why the decision further
  // down is refused.
  expect(await sol?.send({ action: 'save', body: 'Bring forty ones.' })).toBeUndefined();
  expect(await lena?.send({ action: 'appeal' })).toBeUndefined();
  expect(await lena?.send({ action: 'appeal' })).toMatch(/under appeal/);

  const decision = { decision: 'amend', body: 'The bank had no ones.' };
  expect(await sol?.confirm('resolve', decision)).toMatch(/did not write/);
  const listed = (await noor?.call<CloseoutIndex>('GET', '/workspace/closeout'))?.body.coaching.items;
  // An administrator who did not write it learns that an appeal waits, but the list holds neither
  // the text nor whom it is about.
  expect(listed).toContainEqual({ id, own: false, state: 'pending' });
  expect(await noor?.confirm('resolve', decision)).toBeUndefined();
  expect(await lena?.read()).toMatchObject({
    body: decision.body,
    authorName: 'Noor Haddad',
    appeal: { state: 'amended' },
  });
  // All three texts of the note end in ' ones.', so this one pattern finds any of them in a notice
  // or in the audit.
  expect(JSON.stringify([[...town.notices.values()], [...town.audit.values()]])).not.toMatch(/ ones\./);
});

test('that nobody played a cancelled show needs no verified completion', async () => {
  Object.assign(town.shows.get(blues) ?? {}, { status: 'cancelled' });
  // The same review of a lineup is refused for a show that is not cancelled until its completion
  // is verified. reviewAll itself checks that each group is accepted.
  await reviewAll(await open('rafa.d'), { lineupReviewed: true });
});
