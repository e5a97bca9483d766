/*
 * Drives the flyer desk through HTTP requests to an in-memory town and checks both the answers and
 * the records left behind. The tests sign in through `as`, which gives one member a set of helpers
 * bound to one commission, and they build amendments with `termsOn` from the terms stored at that
 * moment. They start from the seeded sample commissions, so the fees, revision counts and
 * deadlines they expect come from there. Within a test the order of calls matters, because each
 * step depends on the status that the step before it left. Time passes only where a test moves
 * `town.clock` itself.
 */
import sharp from 'sharp';
import { beforeEach, expect, test } from 'vitest';
import type {
  FlyerCommission,
  FlyerListView,
  OfferedQuote,
  PriorClaimView,
  Sparse,
} from '../../../site/records/flyer-records.ts';
import { visit } from '../../../testing/visits.ts';
import type { Account } from '../../account/people.ts';
import { promoAssets } from '../../booking/promotion/assets.ts';
import { approvedAssets } from '../../operations/desk/artwork.ts';
import { previewDeadlines } from '../../production/guide/deadline-plans.ts';
import { showAtWork } from '../../production/productions.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { createApp } from '../../server/app.ts';
import { hour } from '../../server/clock.ts';
import { openTown, type Town } from '../../server/town.ts';

let town: Town;
// Tests change tasks, shows and the clock in place, so each one gets a newly opened town and may
// not rely on what another left.
beforeEach(() => {
  town = openTown();
});

/**
 * Signs a member in and binds the helpers to one commission. An empty id serves the tests that
 * only need `call`, because the commission does not exist yet.
 */
const as = async (username: string, id: string) => {
  const { call } = await visit(createApp(town), username);
  const address = `/workspace/flyers/${id}`;
  const read = async () => (await call<Sparse<FlyerCommission>>('GET', address)).body;
  /** Returns the error message, if the action was refused. */
  const act = async (action: string, sent: object = {}, to = address) => {
    // Reads the commission again before each action, so the revision and the newest delivery are
    // current even after somebody else has acted. What the test sends is spread last, and so a
    // deliberate `revision: 0` replaces the fresh one.
    const { revision, deliveries } = await read();
    const usual = { action, revision, deliveryId: deliveries?.at(-1)?.id, confirm: true, note: 'Noted.' };
    return (await call('POST', to, { ...usual, ...sent })).body.error;
  };
  // Here the action is part of the address as well as the body. The route prefers the one in the
  // address.
  const onBoard = (action: string, sent?: object) => act(action, sent, `/workspace/flyers/board/${id}/${action}`);
  const quote = async () => (await call<OfferedQuote>('POST', `/workspace/flyers/board/${id}/quote`, {})).body;
  // Claims with the version of the terms that the quote showed, not the present one, which is how
  // a test can present an outdated quote. The whole body comes back, since a claim may answer with
  // an outcome or with an error.
  const claim = async ({ quoteId, terms }: OfferedQuote) =>
    (await call('POST', `/workspace/flyers/board/${id}/claim`, { confirm: true, quoteId, termsVersion: terms.version }))
      .body;
  return { call, read, act, onBoard, quote, claim, address };
};

/** What the terms editor sends for a commission, with these changes. */
const termsOn = (id: string, changes: object = {}) => {
  // These three are taken out because the editor sends them in another shape: the fee as text in
  // whole currency units, 20000 becoming "200", and the credit and the brief under the names
  // `creditName` and `brief`. The id must belong to a task with terms, or reading `credit.name`
  // throws.
  const { fee, credit, creativeBrief, ...terms } = town.tasks.get(id)?.commission?.terms ?? ({} as never);
  return {
    ...terms,
    fee: String((fee ?? 0) / 100),
    creditName: credit.name,
    brief: creativeBrief,
    reason: 'Why.',
    ...changes,
  };
};

test('artwork goes out only once it is handed over, and an amendment takes that back until it is accepted again', async () => {
  const id = 'exit-sign-banner';
  const lead = await as('ines.k', id);
  const artist = await as('bea.o', id);
  const png = await sharp({ create: { width: 8, height: 12, channels: 3, background: 'red' } })
    .png()
    .toBuffer();
  const upload = {
    label: 'Final',
    stage: 'final',
    readiness: 'final_delivery',
    name: 'a.png',
    base64: png.toString('base64'),
  };
  // The asset is recognized by its format, which is the title the sample commission was given.
  const isOut = () => approvedAssets(town, 'exit-sign').some(({ format }) => format === 'Stage banner');
  expect(await artist.act('upload', upload, `${artist.address}/files`)).toMatch(/accepted first/);
  expect(await lead.act('accept')).toMatch(/not yours/);
  await artist.act('accept');
  await artist.act('upload', upload, `${artist.address}/files`);
  await artist.act('submit');
  expect(await artist.act('approve')).toMatch(/not yours/);
  await lead.act('approve');
  // Approval alone makes the task `final_ready`, but without a current delivery it still owes the
  // handoff, so neither the asset list nor `publish` lets it out.
  expect([isOut(), await lead.act('publish')]).toEqual([false, 'The final handoff must come first.']);
  await artist.act('deliver_final');
  expect(isOut()).toBe(true);

  // New terms put the task back to `offered`. The artwork is not uploaded again: the loop below
  // takes the existing version through acceptance, review and handoff under the new terms.
  await lead.act('amend', termsOn(id, { fee: '250', creditName: 'Two Inks' }));
  expect([isOut(), (await artist.read()).status]).toEqual([false, 'offered']);
  for (const [person, action] of [
    [artist, 'accept'],
    [artist, 'submit'],
    [lead, 'approve'],
    [artist, 'deliver_final'],
    [lead, 'publish'],
  ] as const)
    expect(await person.act(action)).toBeUndefined();
  // The dimensions are those of the 8 by 12 picture made above, and the credit is the name from
  // the amended terms rather than the artist's account name.
  expect(town.shows.get('exit-sign')).toMatchObject({
    flyer: { width: 8, height: 12 },
    flyerCredit: { name: 'Two Inks' },
  });
  // Accepting adds to the list and keeps the earlier agreement, so both fees remain, in
  // hundredths: "200" is 20000 and "250" is 25000.
  expect((await artist.read()).commission?.accepted?.map(({ terms }) => terms.fee)).toEqual([20_000, 25_000]);
  expect(town.tasks.get(id)?.pay.expectedPayout).toBe(25_000);

  // A revised flyer replaces the one before, whose file is deleted.
  const former = town.shows.get('exit-sign')?.flyer?.src ?? '';
  expect(town.files.has(former)).toBe(true);
  // An amendment without any changed term still has to be accepted again before work can go on.
  await lead.act('amend', termsOn(id));
  await artist.act('accept');
  // Inverting the colors gives a picture with different bytes, so the second publication cannot
  // pass for the first.
  const revised = await sharp(png).negate().png().toBuffer();
  await artist.act('upload', { ...upload, base64: revised.toString('base64') }, `${artist.address}/files`);
  await artist.act('submit');
  await lead.act('approve');
  await artist.act('deliver_final');
  expect(await lead.act('publish')).toBeUndefined();
  expect([town.shows.get('exit-sign')?.flyer?.src === former, town.files.has(former)]).toEqual([false, false]);

  // The flyer comes down once terms without public use are agreed.
  const src = town.shows.get('exit-sign')?.flyer?.src ?? '';
  // The address is kept in `src` beforehand, because the show no longer has it once the flyer is
  // down, and the stored file has to be checked too.
  const isUp = () => [Boolean(town.shows.get('exit-sign')?.flyer), town.files.has(src)];
  await lead.act('amend', termsOn(id, { publicUse: false }));
  // Offering the terms changes nothing in public yet. Only the artist's acceptance on the next
  // line withdraws the flyer, its file and the publication record.
  expect(isUp()).toEqual([true, true]);
  await artist.act('accept');
  expect([isUp(), (await lead.read()).commission?.publication]).toEqual([[false, false], undefined]);
});

test('an uploaded flyer is licensed once its artist has agreed to terms for it', async () => {
  const { call } = await as('ines.k', '');
  const upload = { format: 'Print flyer', promoter: 'Ines', base64: btoa('\x89PNG'), operationId: 'one' };
  const id = (await call<{ taskId: string }>('POST', '/workspace/shows/exit-sign/upload-flyer', upload)).body.taskId;
  const lead = await as('ines.k', id);
  const artist = await as('bea.o', id);
  const asset = () => promoAssets(town, 'exit-sign').find((one) => one.id === id);
  const terms = termsOn('exit-sign-banner', { creditName: 'Two Inks', creditUrl: 'https://inks.example/' });
  // Goes through the general task routes, which also want the current revision, so it is read from
  // the town at each call.
  const onTask = (method: 'POST' | 'PUT', tail: string, sent: object) =>
    call(method, `/workspace/tasks/${id}${tail}`, { ...sent, revision: town.tasks.get(id)?.revision });
  await lead.act('approve');
  // The flyer is usable after plain approval, yet it carries no credit or usage, as nobody has
  // agreed to any terms.
  expect(asset()).toMatchObject({ ready: true, credit: undefined, usage: undefined });
  // Terms need somebody to accept them, so the task is first reopened and given an assignee. The
  // refused amendment is then sent again unchanged.
  expect(await lead.act('amend', terms)).toMatch(/Assign it/);
  await onTask('POST', '/action', { action: 'reopen' });
  await onTask('PUT', '', { assignee: sampleId('bea.o') });
  await lead.act('amend', terms);
  // No upload is needed here, because the picture sent with `upload-flyer` is the version being
  // submitted.
  for (const action of ['accept', 'submit', 'approve', 'deliver_final'])
    expect(await (action === 'approve' ? lead : artist).act(action)).toBeUndefined();
  expect(asset()).toMatchObject({
    ready: true,
    credit: 'Two Inks',
    creditUrl: 'https://inks.example/',
    usage: terms.usage,
  });
});

// Each row spoils one field of an otherwise valid amendment, so the message shows which check
// refused it. The last row is not about the terms: its zero revision overrides the one `act` has
// just read.
test.each([
  [{ fee: '1,5' }, /fee like/],
  [{ currency: 'ZZZ' }, /currency code/],
  [{ creditUrl: 'javascript:alert(1)' }, /https/],
  [{ draftDue: '2999-01-01T00:00:00Z' }, /after the final/],
  [{ finalDue: '2001-01-01T00:00:00Z' }, /has passed/],
  [{ reviewerId: sampleId('kit.a') }, /decision owner/],
  [{ revision: 0 }, /changed since/],
])('an amendment with %o is refused and changes nothing', async (changes, refusal) => {
  const lead = await as('ines.k', 'exit-sign-banner');
  const before = await lead.read();
  expect(await lead.act('amend', termsOn('exit-sign-banner', changes))).toMatch(refusal);
  // Compares the whole view, revision included, so a refusal that had saved part of the amendment
  // would show up.
  expect(await lead.read()).toEqual(before);
});

test('what the terms promise is held: complete terms, the allowance, true facts, and who records money', async () => {
  // This sample was created with its fee, payment date and usage empty, and the refusal names all
  // three.
  expect(await (await as('wren.i', 'exit-sign-shirt')).act('accept')).toMatch(/Fee, Payment due date, Permitted usage/);

  const id = 'exit-sign-screenprint';
  const lead = await as('ines.k', id);
  const artist = await as('wren.i', id);
  const admin = await as('sol', id);
  const version = { label: 'Again', stage: 'final', readiness: 'ready_for_review', url: 'https://files.example/3' };
  // The terms allow two revisions and the sample history has used one. This takes the second, so
  // the request after the next submission is refused.
  await lead.act('revise');
  await artist.act('upload', version, `${artist.address}/delivery`);
  await artist.act('submit');
  expect(await lead.act('revise')).toMatch(/used up/);
  // Changes the show behind the commission's back. The terms hold a copy of the facts, and
  // approval compares that copy with the show as it is now.
  Object.assign(town.shows.get('exit-sign') ?? {}, { venue: 'Elsewhere' });
  expect(await lead.act('approve')).toMatch(/facts changed/);

  const paid = { state: 'recorded_paid', reference: '17' };
  expect(await lead.act('payment', paid)).toMatch(/administrator/);
  expect(await admin.act('payment', paid)).toBeUndefined();
  // Once a payment is recorded as paid, the lead cannot turn it back to `due` either.
  expect(await lead.act('payment', { ...paid, state: 'due' })).toMatch(/administrator/);
  // This member is neither the assignee nor a manager and has no earlier attempt, so even reading
  // answers 404.
  expect((await (await as('bea.o', id)).call('GET', lead.address)).status).toBe(404);
});

test('a final that is only a link is not offered for the show’s page', async () => {
  const id = 'exit-sign-screenprint';
  const lead = await as('ines.k', id);
  const artist = await as('wren.i', id);
  // Sent to `/delivery` with an address and no picture. Such a version can be approved and handed
  // over, but there is no file to put on the show's page.
  const version = { label: 'Linked', stage: 'final', readiness: 'final_delivery', url: 'https://files.example/4' };
  await lead.act('revise');
  await artist.act('upload', version, `${artist.address}/delivery`);
  await artist.act('submit');
  await lead.act('approve');
  expect(await artist.act('deliver_final')).toBeUndefined();
  const { canPublish, next } = await lead.read();
  expect([canPublish, next]).toEqual([false, expect.stringMatching(/is a link/)]);
});

test('one artist gets a claim; when it lapses, the next finds nothing of theirs', async () => {
  const id = 'exit-sign-window';
  const lead = await as('ines.k', id);
  const first = await as('wren.i', id);
  const second = await as('bea.o', id);
  // Taken before the amendment, so it names a version of the terms that is outdated by the time it
  // is used.
  const stale = await first.quote();
  await lead.act('amend', termsOn(id, { fee: '90', creditName: 'Two Inks' }));
  expect((await lead.read()).commission?.terms.credit?.name).toBe('Two Inks');
  expect((await first.claim(stale)).error).toMatch(/terms changed/);
  const mine = await first.quote();
  const theirs = await second.quote();
  // Both artists hold valid quotes before either claims, so the second loses to the first claim
  // and not to an old quote. Repeating the winning claim is answered without making another.
  const outcomes = [await first.claim(mine), await second.claim(theirs), await first.claim(mine)];
  expect(outcomes.map(({ outcome }) => outcome)).toEqual(['claimed', 'unavailable', 'already_yours']);

  // The word "Secret" marks what belongs to the first attempt, so that one search can later prove
  // it does not reach the next artist.
  const sketch = { label: 'Secret', stage: 'draft', readiness: 'work_in_progress', base64: btoa('\x89PNG') };
  await first.act('upload', sketch, `${first.address}/files`);
  await first.act('question', { field: 'fee', note: 'Secret too' });
  const href = (await first.read()).files?.[0]?.href ?? '';
  await lead.onBoard('pause');
  // The sample's window is three days, or 72 hours, so a running claim would have lapsed after 80.
  // The paused one is still held and reads as `blocked`.
  town.clock.set(town.clock.now() + 80 * hour);
  expect((await first.read()).status).toBe('blocked');
  expect(await lead.onBoard('resume', { deadline: town.clock.stamp(hour) })).toBeUndefined();
  // Resuming set a deadline one hour ahead, so two hours later the claim has lapsed.
  town.clock.set(town.clock.now() + 2 * hour);

  // The artist is no longer a party to the task, so the same address now answers with their own
  // past attempt, including the fee they had agreed to.
  const past = (await first.call<PriorClaimView>('GET', first.address)).body;
  expect(past).toMatchObject({
    history: true,
    attempt: { deliveries: [{ label: 'Secret' }], commission: { terms: { fee: 9000 } } },
  });
  // One notice each goes to the lead and the former artist. Both lists are sorted because the
  // order of the notices does not matter.
  expect(
    [...town.notices.values()]
      .filter(({ text }) => /deadline missed.*Window|Window.*deadline missed/.test(text))
      .map(({ account }) => account)
      .sort(),
  ).toEqual(['ines.k', 'wren.i'].map(sampleId).sort());
  expect((await second.claim(await second.quote())).outcome).toBe('claimed');
  const seen = [await second.read(), (await second.call('GET', `/workspace/tasks/${id}`)).body];
  expect(JSON.stringify(seen)).not.toMatch(/Secret|Wren/);
  // The old file stays readable for the artist who made it, while the new holder of the commission
  // gets 404.
  expect([(await first.call('GET', href)).status, (await second.call('GET', href)).status]).toEqual([200, 404]);
  expect((await lead.read()).commission?.open?.attempts).toHaveLength(1);

  // Without enough time left for a draft, a commission on the board waits for its team, not for an artist.
  town.clock.set(town.clock.now() + 400 * hour);
  expect([(await first.quote()).outcome, (await lead.read()).next]).toEqual([
    'unavailable',
    'K.X revises the deadline window, so that an artist can claim it.',
  ]);
});

test('a request id makes one commission, and the same brief under a new id makes another', async () => {
  const { call } = await as('ines.k', '');
  const posting = {
    eventId: 'exit-sign',
    title: 'Twin',
    rule: 'from_claim',
    days: '2',
    eligibility: 'Anyone',
    confirmOpen: true,
  };
  // Borrows complete terms from a sample and adds the posting fields, so only the request id, or
  // the one field under test, differs.
  const post = (requestId: string, more = {}) =>
    call('POST', '/workspace/flyers/board', termsOn('exit-sign-window', { ...posting, requestId, ...more }));
  for (const requestId of ['one', 'one', 'two']) await post(requestId);
  expect((await post('three', { usage: '' })).body.error).toMatch(/complete terms/);
  // Three accepted requests under two ids leave two commissions. The refused third id adds none.
  expect((await call<FlyerListView>('GET', '/workspace/flyers?scope=manage&q=twin')).body.total).toBe(2);
});

test('a commission’s deadline does not move with its phase', () => {
  const commission = 'exit-sign-banner';
  const plain = 'exit-sign-flyer';
  // Both tasks get the same phase, so a difference in the result cannot come from the phase.
  for (const id of [commission, plain]) Object.assign(town.tasks.get(id) ?? {}, { guidePhase: 'postshow' });
  const work = showAtWork(town, town.accounts.get(sampleId('sol')) as Account, 'exit-sign');
  const { tasks } = previewDeadlines(work, {
    reason: 'Later.',
    moveLinked: true,
    dates: { postshow: town.clock.day(200) },
  });
  // Moving the phase lists the plain task among the changed deadlines and leaves out the
  // commission, whose deadline belongs to its terms.
  expect([commission, plain].map((id) => tasks?.some((task) => task.id === id))).toEqual([false, true]);
});
