/*
 * Runs the crew flow against a freshly opened sample town, mostly through HTTP calls made as named
 * sample accounts. Writes go through the app, and their effect is then read back through the
 * answers or straight from the town's stores. Some tests change a store or the clock by hand to
 * reach a state the samples lack. Within a test the order of calls matters, because each call sees
 * what the earlier ones left behind.
 */
import { beforeEach, expect, test } from 'vitest';
import { startMinute } from '../../../site/production/shared/run-of-show-rows.ts';
import type * as Flow from '../../../site/records/flow-records.ts';
import { visit } from '../../../testing/visits.ts';
import type { Account } from '../../account/people.ts';
import { deskItems } from '../../crew/desk-work.ts';
import { lessonsFor } from '../../money/closeouts.ts';
import { tallyOf } from '../../money/night/tally.ts';
import type { PayLine } from '../../money/pay-lines.ts';
import { logProgress, timingRowsOf } from '../../operations/day/progress.ts';
import { phasesOf } from '../../production/guide/phases.ts';
import { productionOf, showAtWork } from '../../production/productions.ts';
import { runOfShowOf } from '../../production/run-of-show/run-of-show.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { createApp } from '../../server/app.ts';
import { openTown, type Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { workItemsOf } from '../../staffing/my-work/work-items.ts';
import type { Shift } from '../../staffing/shifts/shifts.ts';
import { pendingDecisions } from './decisions.ts';
import { dispatchOf } from './dispatch.ts';

/**
 * Opened again before each test, so bookings, clock and revisions changed in one test do not reach
 * the next. `as` reads it when called, so it has to be called inside a test.
 */
let town: Town;
beforeEach(() => {
  town = openTown();
});

/**
 * Signs in as a sample account and gives short calls for the flow's tools. `get` returns the body
 * alone, while `post` returns the whole answer, because many tests check the status of a refused
 * write.
 */
const as = async (username: string) => {
  const { call } = await visit(createApp(town), username);
  return {
    call,
    account: town.accounts.get(sampleId(username)) as Account,
    get: async <Answer>(tool: string) => (await call<Answer>('GET', `/workspace/flow/${tool}`)).body,
    post: <Answer>(tool: string, sent: object) => call<Answer>('POST', `/workspace/flow/${tool}`, sent),
  };
};

test('an instruction reaches its audience alone, once, and counts who acknowledged it', async () => {
  const day = 'day/low-tide-signal';
  const lead = await as('ines.k');
  const door = await as('tomas.r');
  const sound = await as('kit.a');
  // The same `requestId` goes out with both sends below, which is what makes the second a repeat
  // and not a new instruction.
  const sent = { action: 'send', audience: 'door', title: 'Hold the line', message: 'Five minutes.', requestId: 'a' };
  // The door crew receives instructions but does not run the day, so it may not send any.
  expect((await door.post(day, sent)).status).toBe(403);
  const { id } = (await lead.post<{ id: string }>(day, sent)).body;
  await lead.post(day, sent);
  // Finds the instruction by its title, which would also show a second copy if the repeat had been
  // stored.
  const seen = async (who: typeof lead) =>
    (await who.get<Flow.CrewDispatch>(day)).changed.filter(({ title }) => title === sent.title);
  expect(await seen(sound)).toEqual([]);
  // Somebody outside the audience gets 404 and not 403, because the instruction is looked up among
  // those they can read.
  expect((await sound.post(day, { action: 'ack', id })).status).toBe(404);
  // Exactly one row must match, so the repeated send stored nothing new. The `total` is null for
  // readers who do not run the day.
  expect(await seen(door)).toMatchObject([{ needsAck: true, total: null }]);
  // Acknowledges twice, while the lead must still count 1.
  for (const _ of [1, 2]) await door.post(day, { action: 'ack', id });
  expect([await seen(door), await seen(lead)]).toMatchObject([[{ needsAck: false }], [{ received: 1 }]]);
});

test('the dispatch names what the clock says is on, until something is started', async () => {
  const lead = await as('ines.k');
  const show = town.shows.get('rust-carnival') as ShowRecord;
  const [first, second, third] = runOfShowOf(town, show.id).map(({ activity }) => activity);
  // Reads the dispatch straight from the town, without a request, so that the same question can be
  // asked after each change of the clock or the log.
  const cues = () => {
    const { running, next } = dispatchOf(showAtWork(town, lead.account, show.id));
    return [running?.activity, next?.activity];
  };
  // Before the first planned start nothing is running, and the first activity is next.
  expect(cues()).toEqual([undefined, first]);
  // One second after the planned start of the second activity, so the clock alone makes that one
  // current.
  town.clock.set(Number(timingRowsOf(town, show)[1]?.planned) + 1000);
  expect(cues()).toEqual([second, third]);
  // An activity that has just begun can still be put off by five minutes; one that began ten minutes ago cannot.
  const firstMoved = async (minutes: string) =>
    (await lead.post<Flow.DelayPreview>(`day/${show.id}`, { action: 'preview', audience: 'all', minutes })).body
      .changes[0]?.activity;
  // Its start plus 5 minutes is still later than the clock, which stands 1 second after the start.
  expect(await firstMoved('5')).toBe(second);
  // Now 10 minutes and 1 second have passed since the second activity began. A delay of 5 minutes
  // no longer reaches past the clock, so the third is the first to move.
  town.clock.set(town.clock.now() + 10 * 60_000);
  expect(await firstMoved('5')).toBe(third);
  const { revision } = productionOf(town, show.id);
  // Logging step 0 as running takes precedence over the clock. The dispatch goes back to the first
  // activity, with the second one next, although the clock is already past its start.
  logProgress({ town, show, account: lead.account }, { step: 0, status: 'running', revision });
  expect(cues()).toEqual([first, second]);
});

test('a delay moves what is queued, past midnight too, only as it was reviewed and only once', async () => {
  const lead = await as('ines.k');
  const day = 'day/rust-carnival';
  // Start minutes count on past midnight, so a start that moves into the next day still compares
  // as a larger number.
  const starts = () =>
    Object.fromEntries(runOfShowOf(town, 'rust-carnival').map((row) => [row.activity, startMinute(row)]));
  const before = starts();
  const rows = runOfShowOf(town, 'rust-carnival');
  // The minutes travel as text, as a form sends them. The same fields go into the preview and into
  // each attempt to apply it, because the proof covers both.
  const asked = { audience: 'all', minutes: '180' };
  const { proof, warnings } = (await lead.post<Flow.DelayPreview>(day, { ...asked, action: 'preview' })).body;
  const apply = async (more: object) =>
    (await lead.post(day, { ...asked, action: 'apply', proof, title: 'Storm', message: 'Wait.', ...more })).status;
  // The preview itself must leave the schedule alone, and it must have warnings, or the first
  // attempt below would not be refused for them.
  expect([starts(), warnings.length > 0]).toEqual([before, true]);
  // The four attempts run one after another. The first lacks the tick for the warnings, the second
  // asks for 5 minutes with a proof made for 180, the third is accepted, and the fourth repeats it
  // after the start times have changed.
  const tries = [
    await apply({}),
    await apply({ minutes: '5' }),
    await apply({ reviewed: true }),
    await apply({ reviewed: true }),
  ];
  expect(tries).toEqual([400, 409, 200, 409]);
  // Every start is 180 minutes later than before, except that a curfew stays. A second move by the
  // repeated request would show here as 360.
  expect(starts()).toEqual(
    Object.fromEntries(rows.map((row) => [row.activity, startMinute(row) + (row.kind === 'curfew' ? 0 : 180)])),
  );
  // The refused attempts left no instruction behind, so the delay counts once.
  expect((await lead.get<Flow.CrewDispatch>(day)).delay).toBe(180);
});

test('practice steps go in order, wait for other seats, and a reset keeps the feedback', async () => {
  const room = 'rehearsal/rust-carnival';
  const lead = await as('ines.k');
  const door = await as('tomas.r');
  const read = () => lead.get<Flow.RehearsalRoom>(room);
  // Reads the present revision before each write. A `revision` in `sent` comes later in the object
  // and replaces it, which is how the row with revision 0 becomes stale.
  const write = async (who: typeof lead, sent: object) =>
    (await who.post(room, { revision: (await read()).revision, ...sent })).status;
  const scan = { action: 'step', role: 'door', step: 'Scan the practice ticket', code: (await read()).practice.ticket };
  // Practice scans must not count as real entries, so the number of participation rows is compared
  // at the end.
  const entries = town.participation.size;
  // The rows share one room and run in order. The refused ones come before the valid scan, which
  // shows that they did not use up the step, and the door crew's reset is refused before the
  // lead's is accepted.
  for (const [who, sent, status] of [
    [lead, scan, 403],
    [lead, { action: 'step', role: 'promoter', step: 'Approve the practice flyer' }, 409],
    [door, { ...scan, step: 'Admit a sample guest' }, 409],
    [door, { ...scan, code: 'NO' }, 400],
    [door, { ...scan, revision: 0 }, 409],
    [door, scan, 200],
    [door, { action: 'reset' }, 403],
    [lead, { action: 'reset' }, 200],
  ] as const)
    expect(await write(who, sent), JSON.stringify(sent)).toBe(status);
  // After the reset no step is done, but the one friction entry is still there.
  const { roleRows, friction } = await read();
  expect([roleRows.flatMap(({ done }) => done), friction.length, town.participation.size]).toEqual([[], 1, entries]);
});

test('decisions of every kind wait for whoever may make them; a batch is of one kind and whole', async () => {
  const admin = await as('sol');
  const promoter = await as('rafa.d');
  // Reads the list anew at each call, as the admin unless somebody else is named.
  const waiting = async (who = admin) => (await who.get<Flow.Decisions>('decisions')).items;
  const items = await waiting();
  // The samples have to keep at least one waiting decision of each of the seven kinds.
  expect(new Set(items.map(({ kind }) => kind)).size).toBe(7);
  expect((await waiting(promoter)).filter(({ kind }) => ['date', 'phase', 'expense'].includes(kind))).toEqual([]);
  const bulk = items.filter((item) => item.bulk);
  // The items marked `bulk` are of more than one kind, so sending them all together is refused.
  expect((await admin.post('decisions', { items: bulk })).body.error).toBe('Approve one type of decision at a time.');
  // The second item is the first with a stale revision. The whole batch is refused, and the next
  // line can still save the good item, so nothing was stored in part.
  expect((await admin.post('decisions', { items: [bulk[0], { ...bulk[0], revision: 0 }] })).status).toBe(409);
  expect((await admin.post('decisions', { items: [bulk[0]] })).body).toEqual({ saved: 1 });
  for (const [decision, status] of [
    ['date', 'approved'],
    ['phase', 'revision'],
  ]) {
    // Looks the decision up again in each round, so that it carries the present revision.
    const { id, revision, dates } = (await waiting()).find(({ kind }) => kind === decision) ?? {};
    // Carries the fields of both kinds, so one object can serve for the date and for the phase.
    const sent = { decision, status, id, revision, date: dates?.[0], venueId: '', note: 'Seen.' };
    // The promoter tries first. If that refused attempt had decided anything, the admin's would no
    // longer return 200.
    expect([(await promoter.post('decisions', sent)).status, (await admin.post('decisions', sent)).status]).toEqual([
      403, 200,
    ]);
  }
  // Three decisions are gone: one from the batch, one date and one phase.
  expect(await waiting()).toHaveLength(items.length - 3);
});

test('photo batches and video cuts wait for their reviewers alone, until they are decided', () => {
  const waitsFor = (account: string, id: string) =>
    pendingDecisions(town, town.accounts.get(account) as Account).some((item) => item.id === id);
  const batch = [...town.photoBatches.values()].find(({ status }) => status === 'submitted');
  // Only the latest version counts, so a project whose older cut was submitted does not qualify.
  const project = [...town.videoProjects.values()].find(({ versions }) => versions.at(-1)?.data.status === 'submitted');
  if (!batch || !project) throw new Error('No sample waits for review.');
  // A cut is listed under its project's id with this prefix, while a photo batch goes by its own
  // id.
  const cut = `cut:${project.id}`;
  const admin = sampleId('sol');
  // The photographer and the editor do not get their own work to review.
  expect([waitsFor(admin, batch.id), waitsFor(batch.account, batch.id)]).toEqual([true, false]);
  expect([waitsFor(project.reviewerId, cut), waitsFor(project.edit.owner, cut)]).toEqual([true, false]);
  const reviews = (id: string) => deskItems(town, town.accounts.get(id) as Account, 'review').map(({ type }) => type);
  expect(reviews(admin)).toContain('Photography');
  expect(reviews(project.reviewerId)).toContain('Video');
  // Changed directly in the store. The list is worked out at each call, so the batch drops out at
  // once.
  batch.status = 'approved';
  expect(waitsFor(admin, batch.id)).toBe(false);
});

test('a video offer for artists alone stands in My Work', () => {
  const project = [...town.videoProjects.values()].find(({ edit }) => edit.status === 'offered');
  // Takes the event away from the stored video and leaves one artist, so the work item has to take
  // its title from the artist's name.
  Object.assign(town.videos.get(project?.id ?? '') ?? {}, { eventId: undefined, artistIds: ['velvet-hinge'] });
  const items = workItemsOf(town, town.accounts.get(project?.edit.owner ?? '') as Account);
  // The item must still ask for a reply, as an offer does, though it belongs to no show.
  expect(items.find(({ key }) => key === `video:${project?.id}:edit`)).toMatchObject({
    reply: true,
    event: { title: 'Velvet Hinge' },
  });
});

test('a shared view shows each reader their own scope, and stays its owner’s', async () => {
  const lead = await as('ines.k');
  const artist = await as('bea.o');
  const view = {
    title: 'Banners',
    type: 'work',
    query: 'exit',
    days: '0',
    sort: 'title',
    group: '',
    filter: '',
    columns: ['owner'],
    shared: true,
  };
  // An artist may not share a view.
  expect((await artist.post('views', view)).status).toBe(403);
  const { id } = (await lead.post<{ id: string }>('views', view)).body;
  // Counts the different owners among the rows a reader gets through the same view.
  const owners = async (who: typeof lead) =>
    new Set((await who.get<Flow.SavedViews>(`views?view=${id}`)).rows.map(({ owner }) => owner)).size;
  // The artist finds a single owner and the lead several, so sharing passes on the filter and not
  // the lead's access.
  expect([await owners(artist), (await owners(lead)) > 1]).toEqual([1, true]);
  // For a reader the shared view is not theirs to delete, and the answer is 404.
  expect((await artist.post('views', { id, revision: 1, action: 'delete' })).status).toBe(404);
  // Saves the view without `shared`, which ends the sharing. The artist then gets a different view
  // when asking for this id.
  await lead.post('views', { ...view, id, revision: 1, shared: undefined });
  expect((await artist.get<Flow.SavedViews>(`views?view=${id}`)).view.id).not.toBe(id);
});

test('a recipe adds only what is missing, as it was reviewed, and holds its phase', async () => {
  const admin = await as('sol');
  // Uses the key as the title too, so that the titles below show which step is meant.
  const step = (key: string, offset: number) => ({
    key,
    offset,
    title: key,
    phase: 'final',
    kind: 'decision',
    owner: 'lead',
    approval: '1',
  });
  const { id } = (
    await admin.post<{ id: string }>('recipes', { name: 'A', rows: [step('late', -170), step('gone', -1)] })
  ).body;
  const asked = { eventId: 'exit-sign', recipeId: id };
  const preview = async () => (await admin.post<Flow.RecipePreview>('recipes/preview', asked)).body;
  const apply = ({ proof, recipe }: Flow.RecipePreview) =>
    admin.post('recipes/apply', { ...asked, proof, version: recipe.version });
  const first = await preview();
  // An offset of -170 lies before today, so the step is marked overdue and its due date becomes
  // today.
  expect(first.rows[0]).toMatchObject({ overdue: true, due: town.clock.day() });
  // The second attempt uses the same preview after the first has created both tasks, so it no
  // longer fits and is refused.
  expect([(await apply(first)).body, (await apply(first)).status]).toEqual([{ created: 2, kept: 0 }, 409]);
  // The unfinished decision `late` is now among what the final phase waits for.
  expect(JSON.stringify(phasesOf(town, 'exit-sign').find((phase) => phase.id === 'final'))).toContain('Approved: late');
  // Changes the offset of `late`, drops `gone` and adds `new`, so that the second preview has one
  // step of each case.
  await admin.post('recipes', { id, revision: 1, name: 'A', rows: [step('late', -2), step('new', 1)] });
  const second = await preview();
  expect(second).toMatchObject({
    rows: [{ existing: true, changed: true }, { existing: false }],
    removed: [{ title: 'gone' }],
  });
  // The changed step counts as kept and only the new one is created.
  expect((await apply(second)).body).toEqual({ created: 1, kept: 1 });
  // Refuses to save over the recipe `essentials`, and refuses two steps with the same key.
  for (const sent of [{ id: 'essentials', revision: 0, rows: [step('a', 0)] }, { rows: [step('a', 0), step('a', 1)] }])
    expect((await admin.post('recipes', { name: 'B', ...sent })).status).toBe(400);
});

test('the planner names holds that lapse and people called to two shows, within the reader’s scope', async () => {
  const shift = town.shifts.get('rust-carnival-sound') as Shift;
  // Copies a shift to another show with the same person and the same terms, so the two calls must
  // overlap.
  town.shifts.set('twice', { ...shift, id: 'twice', show: 'exit-sign' });
  const signals = async (username: string, day: string) =>
    (await (await as(username)).get<Flow.BookingMonth>(`month?month=${day.slice(0, 7)}`)).signals.filter(
      (one) => one.day === day,
    );
  const overlap = expect.objectContaining({ kind: 'Crew overlap', label: expect.stringContaining('Called to both') });
  expect(await signals('ines.k', shift.terms.date)).toContainEqual(overlap);
  // The promoter reads the same day but is not told of the overlap.
  expect((await signals('rafa.d', shift.terms.date)).map(({ kind }) => kind)).not.toContain('Crew overlap');
  // Takes a hold that is still held and expires after today. The month asked for below comes from
  // that date.
  const { expires = '' } =
    [...town.holds.values()].find(({ status, expires }) => status === 'held' && expires > town.clock.day()) ?? {};
  expect((await signals('ines.k', expires)).map(({ kind }) => kind)).toContain('Hold expiry');
});

test('a follow-up is a task, and its note is read only on its show', async () => {
  const band = { type: 'artist', entity: 'marrow' };
  const lead = await as('ines.k');
  const other = await as('ruth.n');
  await lead.post('relationships', {
    ...band,
    action: 'follow-up',
    eventId: 'exit-sign',
    due: town.clock.day(3),
    note: 'Ask.',
  });
  // Joins the notes from all shows the reader gets, so an empty list means that none of them can
  // be read.
  const notes = async (who: typeof lead) =>
    (await who.get<Flow.RosterRelationship>('relationships?type=artist&id=marrow')).shows.flatMap((show) => show.notes);
  // The note's `next` holds the id of the task, which goes to the lead who wrote it.
  expect(town.tasks.get((await notes(lead))[0]?.next ?? '')).toMatchObject({
    assignee: sampleId('ines.k'),
    brief: 'Ask.',
  });
  expect(await notes(other)).toEqual([]);
  expect((await other.post('relationships', { ...band, action: 'profile', revision: 0 })).status).toBe(403);
});

test('money is shown only to those who see a show’s finances, and an applied change reaches its preset', async () => {
  const admin = await as('sol');
  const lead = await as('rafa.d');
  const operations = await as('ines.k');
  const night = async (who: typeof lead, query = '') =>
    (await who.get<Flow.ShowComparison>(`results?${query}`)).rows.find(({ href }) => href.endsWith('last-warm-night'));
  // Both find the show, but operations gets null in place of the presales.
  expect([await night(lead), await night(operations)]).toMatchObject([{ presales: 174_000 }, { presales: null }]);
  // A minimum price of 900 filters this show out.
  expect(await night(lead, 'priceMin=900')).toBeUndefined();
  expect((await admin.get<Flow.Reimbursements>('money')).rows.length).toBeGreaterThan(0);
  expect((await (await as('ruth.n')).get<Flow.Reimbursements>('money')).rows).toEqual([]);
  const { id, revision, data } = (await admin.get<Flow.ShowComparison>('results')).lessons[0] as Flow.ShowLesson;
  const sent = { action: 'apply', id, revision, eventId: data.eventId };
  // The refused attempt is awaited before the lessons are read, so the second value shows that it
  // changed nothing.
  expect([(await lead.post('results', sent)).status, lessonsFor(town, 'normal').includes(data.experiment)]).toEqual([
    403,
    false,
  ]);
  await admin.post('results', sent);
  expect(lessonsFor(town, 'normal')).toContain(data.experiment);
});

test('comparisons follow the tally and the tracked links, and reimbursements what was paid', async () => {
  const admin = await as('sol');
  const { rows } = await admin.get<Flow.ShowComparison>('results');
  // The entries are compared with the tally itself, so the two cannot drift apart. The clicks and
  // purchases are fixed numbers from the samples.
  expect(rows.find(({ href }) => href.endsWith('coat-check-blues'))).toMatchObject({
    loggedEntries: tallyOf(town, 'coat-check-blues').admissions,
    clicks: 188,
    purchases: 19,
    reportRange: [expect.any(String), expect.any(String)],
  });
  const owed = async () => (await admin.get<Flow.Reimbursements>('money')).rows[0];
  const before = await owed();
  const line = [...town.payLines.values()].find(({ id }) => before?.href.endsWith(id));
  // Adds a payout of 500 to the stored line. The amount owed must be 500 lower at the next
  // reading, which shows that it is not a stored total.
  line?.payments.push({ direction: 'payout', amount: 500 } as PayLine['payments'][number]);
  expect((await owed())?.amount).toBe(Number(before?.amount) - 500);
});

test('a tried change words its notice and changes nothing', async () => {
  const lead = await as('ines.k');
  // Takes the show's record and the number of notices as text, to compare them after all the
  // tries.
  const state = () => JSON.stringify([town.shows.get('exit-sign'), town.notices.size]);
  const before = state();
  const { actual } = await lead.get<Flow.PublicImpact>('public/exit-sign');
  // Each try starts from the show's actual values and changes one field, so the notice can only
  // come from that field. An empty status gives no notice at all.
  for (const [tried, notice] of [
    [{ status: '' }, /^$/],
    [{ venue: 'The Pier' }, /moved to The Pier\.$/],
    [{ lineup: 'Nobody' }, /changed its lineup\.$/],
    [{ status: 'cancelled' }, /is cancelled\.$/],
  ] as const)
    expect((await lead.post<Flow.PublicImpact>('public/exit-sign', { ...actual, ...tried })).body.notice).toMatch(
      notice,
    );
  expect(state()).toBe(before);
  expect((await (await as('bea.o')).call('GET', '/workspace/flow/public/exit-sign')).status).toBe(403);
});

test('a content editor’s month has what is listed, with its public page, and nothing that is still planned', async () => {
  const { get } = await as('ida.g');
  const exitSign = town.shows.get('exit-sign') as ShowRecord;
  const { entries, signals } = await get<Flow.BookingMonth>(`month?month=${exitSign.date.slice(0, 7)}`);
  expect(entries).toContainEqual(expect.objectContaining({ href: '#/event/exit-sign', day: exitSign.date }));
  // Collects entries whose show is not published; there must be none.
  expect(entries.filter(({ eventId }) => !town.shows.get(eventId)?.published)).toEqual([]);
  expect(signals).toEqual([]);
});
