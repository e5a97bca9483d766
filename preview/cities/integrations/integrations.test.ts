/*
 * Drives imports through the app's own routes as a signed-in visitor, then checks both the answers
 * and the town's records behind them. Most cases follow one path: start a run, let the clock pass
 * its end, fetch the plan it left, apply it, and look at shows, conflicts and proposals. The
 * outside sources are records in the town as well, so a test changes a listing or a source's
 * condition in place to play the other side. Expected counts and titles rest on the sample data.
 */
import { beforeEach, expect, test } from 'vitest';
import type { ImportPlan, IntegrationHealthView, RunAnswer } from '../../../site/records/integration-records.ts';
import type { TicketReconciliation } from '../../../site/records/show-cycle-records.ts';
import type { TicketPaceView } from '../../../site/records/show-review-records.ts';
import { visit } from '../../../testing/visits.ts';
import { changeProduction } from '../../production/productions.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { createApp } from '../../server/app.ts';
import { hour } from '../../server/clock.ts';
import { openTown, type Town } from '../../server/town.ts';
import { revisionOf } from '../../shows/show-edits.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { addLink, type Listing, sourceOf } from './sources.ts';

let town: Town;
let call: Awaited<ReturnType<typeof visit>>['call'];
// A new town for each test lets it change listings, conditions and the clock without touching the
// next one. The helpers below read town and call when they are used, so they follow the
// replacement.
beforeEach(async () => {
  town = openTown();
  ({ call } = await visit(createApp(town), 'sol'));
});

const show = (id: string) => town.shows.get(id) as ShowRecord;
/**
 * Returns a list so that a test can tell none, one and a duplicate apart.
 */
const titled = (title: string) => [...town.shows.values()].filter((one) => one.title === title);
const wait = (time: number) => town.clock.set(town.clock.now() + time);
const view = async (query = '') =>
  (await call<IntegrationHealthView>('GET', `/admin/integration-health?${query}`)).body;
const rowOf = async (id: string) => (await view()).rows.find((row) => row.id === id);

/**
 * Returns the answer to the request itself, from before the wait. The view that is fetched and
 * dropped afterwards gives the app a request at the later time, before a test reads the town
 * directly.
 */
const run = async (route: string) => {
  const answer = await call<RunAnswer>('POST', `/admin/sync-${route}`, {});
  wait(4000);
  await view();
  return answer;
};
const prepare = async () => {
  await run('shows');
  return (await call<ImportPlan>('GET', `/admin/import-plan?id=${sourceOf(town, 'ticket').plan}`)).body;
};
/**
 * Only the id goes back, not the rows: the server applies what it works out itself.
 */
const apply = ({ id }: ImportPlan) => call('POST', '/admin/import-plan', { id, reason: 'Read it.', confirm: true });
const review = (body: object) => call('POST', '/admin/ticket-show-review', { reason: 'Checked.', ...body });

/**
 * Sends the whole saved show with its present revision; the changes are spread last and so replace
 * single fields.
 */
const edit = (id: string, changes: object) =>
  call('PUT', `/events/${id}/edit`, { ...show(id), ticketing: {}, revision: revisionOf(show(id)), ...changes });

/**
 * Hands out the stored listing, so changing its values changes what the source says at the next
 * import.
 */
const listing = (id: string) => town.outsideListings.get(id) as Listing;
const list = (id: string, values: Listing['values']) =>
  town.outsideListings.set(id, { id, provider: 'ticket', values });
const importNow = async () => apply(await prepare());

test('a plan changes nothing until it is applied, and then exactly what it showed, once', async () => {
  // A deep copy, because a shallow one would share its records with the town and hide a change
  // made in place.
  const before = structuredClone([...town.shows]);
  const plan = await prepare();
  expect([...town.shows]).toEqual(before);
  // The 25 new shows give one row each and skipped records give none, so the other 5 rows come
  // from linked shows, which can have both an update row and a row for values that are kept.
  expect([plan.rows.length, plan.counts]).toEqual([30, { created: 25, updated: 3, skipped: 2 }]);

  // The second call starts after the first has finished. It answers with a message instead of
  // adding shows again, which the size check below confirms with exactly 25 more.
  expect([(await apply(plan)).status, (await apply(plan)).body.message]).toEqual([
    200,
    'This preview was already applied.',
  ]);
  expect(town.shows.size).toBe(before.length + 25);
  expect(show('bad-atlas-gets-lost')).toMatchObject({ showTime: '20:45', provider: 'Ticket Tailor' });
  expect(show('kiln-song')).toMatchObject({ venue: 'The Old Brickworks', venueId: '' });
  expect(titled('Staff Party')).toMatchObject([{ published: false }]);
  expect([show('fridge-royalties').title, show('exit-sign').showTime]).toEqual(['Fridge Royalties', '21:00']);
  // The shows just created must be recognised by their links, or a second import would create them
  // again.
  expect((await prepare()).counts).toMatchObject({ created: 0, updated: 0 });

  await edit('kiln-song', { age: '21+', reason: 'The bar is open.' });
  expect(show('kiln-song')).toMatchObject({ age: '21+', venue: 'The Old Brickworks' });
});

// Each case gives its name, what happens between preparing and applying, and the refusal. The
// first two are the 'replaced' state and the differing digest in applyPlan.
test.each([
  ['a newer plan', () => prepare(), /This preview changed/],
  ['an edit of one of its shows', () => edit('bad-atlas-gets-lost', { showTime: '18:00' }), /Saved shows changed/],
  ['a pause', () => Object.assign(sourceOf(town, 'ticket'), { paused: true }), /paused/],
])('a plan is refused after %s', async (_, happen, refusal) => {
  const plan = await prepare();
  await happen();
  expect((await apply(plan)).body.error).toMatch(refusal);
  // This title would be one of the new shows, so an empty list means that the refused plan created
  // nothing.
  expect(titled('Tuba Amnesty')).toEqual([]);
});

test('an edit that is kept becomes a conflict with its note; one that is not is replaced', async () => {
  await edit('bad-atlas-gets-lost', { title: 'Bad Atlas, Lost', keepEdits: true, reason: 'The band spells it so.' });
  await edit('hymns-for-power-tools', { title: 'Hymns', keepEdits: false });
  await apply(await prepare());
  expect([show('bad-atlas-gets-lost').title, show('hymns-for-power-tools').title]).toEqual([
    'Bad Atlas, Lost',
    'Hymns for Power Tools',
  ]);
  // The reason given with an edit appears beside the conflict, but must not reach the answer for
  // the event.
  expect(JSON.stringify((await call('GET', '/events/bad-atlas-gets-lost')).body)).not.toContain('spells it');

  const { conflicts } = await view();
  const [mine, theirs] = ['Bad Atlas, Lost', 'Fridge Royalties'].map((name) =>
    conflicts.find(({ title }) => title === name),
  );
  expect(mine?.manual).toBe('Bad Atlas, Lost · The band spells it so.');
  const decide = async (body: object) =>
    (await call('POST', '/admin/source-conflict', { reason: 'So.', ...body })).status;
  // A decision names the incoming value it was made on; if that is not the value now waiting, it
  // is refused.
  expect(await decide({ ...theirs, choice: 'source', incoming: 'Something else' })).toBe(409);
  expect([await decide({ ...mine, choice: 'manual' }), await decide({ ...theirs, choice: 'source' })]).toEqual([
    200, 200,
  ]);
  await apply(await prepare());
  expect([show('bad-atlas-gets-lost').title, show('fridge-royalties').title]).toEqual([
    'Bad Atlas, Lost',
    theirs?.incoming,
  ]);
  // Both decisions must survive another import, so only the conflict that nobody decided is left.
  expect((await view()).conflicts.map(({ title }) => title)).toEqual(['Exit Sign']);
});

test('proposals are linked by field, remapped with a confirmation, and an identity goes to one show', async () => {
  const { proposals, identityConflicts: [identity] = [] } = await view();
  // Taken by position: the first proposal matches a show that already has a listing, the second
  // one that is free. The check of late below pins that order.
  const [remap, link] = proposals.map(({ id, version, matches: [match] }) => ({
    id,
    version,
    target: match?.id,
    previousProviderId: match?.providerId,
  }));
  expect(proposals.map(({ late }) => late)).toEqual([true, false]);
  expect(proposals[0]?.matches[0]?.comparison).toContainEqual(expect.objectContaining({ field: 'url', proposed: '' }));
  const { url } = show('night-bus');
  expect((await review({ ...link, choice: 'link', version: 'old' })).status).toBe(409);
  await review({ ...link, choice: 'link', fields: { title: 'keep', time: 'incoming', url: 'incoming' } });
  // A show that already has a listing cannot simply be linked: that answers 409, and a remap
  // without its confirmation 400. Only the confirmed remap goes through.
  expect((await review({ ...remap, choice: 'link' })).status).toBe(409);
  expect((await review({ ...remap, choice: 'remap' })).status).toBe(400);
  await review({ ...remap, choice: 'remap', confirm: true });
  await review({ ...identity, choice: 'resolve_duplicate', target: 'laundry-day-no-112', confirm: true });

  // The next import must leave the choices as made: Night Bus keeps its title and address and has
  // only the new time.
  await apply(await prepare());
  expect(show('night-bus')).toMatchObject({ title: 'Night Bus', showTime: '22:30', url });
  expect(show('witness-my-signature')).toMatchObject({ showTime: '21:00', url: '' });
  expect(await view()).toMatchObject({ proposalTotal: 0, identityConflicts: [], issueTotal: 1, conflictTotal: 2 });
});

test('a separate show is made once, and the next import knows it', async () => {
  const [, proposal] = (await view()).proposals;
  const separate = async () => (await review({ ...proposal, choice: 'separate' })).status;
  // The first decision uses up the proposal, so repeating it is refused and no second show
  // appears.
  expect([await separate(), await separate()]).toEqual([200, 409]);
  await apply(await prepare());
  expect(titled('Night Bus: the late set')).toHaveLength(1);
});

test('runs: Notion answers at once, a failure is told and waited out, and previews come by themselves', async () => {
  expect((await run('notion')).body.planId).toBeTruthy();
  expect((await view('provider=notion&page=1')).issues).toHaveLength(2);
  await run('descriptions');
  expect(show('bad-atlas-gets-lost').description).toMatch(/Compasses/);

  sourceOf(town, 'instagram').condition = 'down';
  await run('instagram');
  expect(await rowOf('instagram')).toMatchObject({ state: 'failed', running: false });
  // Only the four seconds of the helper have passed since the failure, so a new attempt is still
  // refused.
  expect((await run('instagram')).status).toBe(429);

  // Eight days exceed the seven after which descriptions count as stale. A plan lasts 24 hours and
  // this test never asked for a ticket run, so a ready ticket preview must have been prepared
  // without a request.
  wait(8 * 24 * hour);
  expect([(await rowOf('ticket'))?.preview?.state, (await rowOf('descriptions'))?.state]).toEqual(['ready', 'stale']);
});

test('the seller’s cancellation is taken once; a show that was put on again asks for a decision', async () => {
  const { values } = listing('ev_sample_4113');
  values.status = 'cancelled';
  listing('ev_sample_4101').values.status = 'cancelled';
  await importNow();
  expect([show('kiln-song').status, show('last-warm-night').status]).toEqual(['cancelled', 'available']);

  // Once cancelled, the show must not follow the listing to another date.
  const { date } = show('kiln-song');
  values.date = town.clock.day(200);
  await importNow();
  expect(show('kiln-song')).toMatchObject({ date, occurrence: { state: 'cancelled' } });

  values.date = date;
  await edit('kiln-song', { status: 'available', reason: 'Only the ticket page was closed.' });
  await importNow();
  expect(show('kiln-song').status).toBe('available');
  expect((await view()).conflicts).toContainEqual(expect.objectContaining({ title: 'Kiln Song', field: 'status' }));

  // The first pass withdraws the cancellation, which makes the link forget the earlier one. The
  // second pass then brings a cancellation that counts as new and is taken, where before it was
  // only a conflict.
  for (const status of ['available', 'cancelled']) {
    values.status = status;
    await importNow();
  }
  expect(show('kiln-song').status).toBe('cancelled');
});

test('a show with a lead keeps its own description, and stays public when its listing is not', async () => {
  changeProduction(town, 'bad-atlas-gets-lost', sampleId('sol'), '', { lead: sampleId('rafa.d') });
  show('bad-atlas-gets-lost').description = 'Written in Crew HQ.';
  await run('descriptions');
  listing('ev_sample_4112').values.status = 'unavailable';
  // Both listings stop being public. The show with a lead ignores that and the 'unavailable'
  // status, while Kiln Song, which has no lead, is hidden.
  for (const id of ['ev_sample_4112', 'ev_sample_4113']) listing(id).restricted = true;
  await importNow();
  expect(show('bad-atlas-gets-lost')).toMatchObject({
    description: 'Written in Crew HQ.',
    published: true,
    status: 'available',
  });
  expect(show('kiln-song').published).toBe(false);
});

test('an import leaves a pilot’s shows and places alone, and brings no deleted show back', async () => {
  const { title, date, venue = '' } = show('wheelbarrow-sessions');
  // Same title, date and venue as the pilot's show, yet the import must make a separate show
  // beside it instead of touching it.
  list('ev_pilot', { title, date, venue });
  changeProduction(town, 'kiln-song', sampleId('sol'), '', { state: 'removed' });
  const before = structuredClone([show('wheelbarrow-sessions'), show('kiln-song')]);
  await importNow();
  // Comparing the whole list also proves that no second Kiln Song was created beside the removed
  // one.
  expect([show('wheelbarrow-sessions'), ...titled('Kiln Song')]).toEqual(before);
  expect(show('wheelbarrow-sessions-ev-pilot')).toMatchObject({ sceneId: 'scene-morvane', venueId: '' });
});

test('of the two listings of a merged show, the one that it sells through speaks', async () => {
  list('ev_double', { ...listing('ev_sample_4113').values, status: 'cancelled' });
  addLink(town, listing('ev_double'), 'kiln-song');
  // The show now sells through the second listing, so that one's cancellation counts, although the
  // first listing is not cancelled.
  show('kiln-song').url = 'https://buytickets.at/morvane/ev_double';
  await importNow();
  expect(show('kiln-song').status).toBe('cancelled');
});

test('a listing that lost its show to a remap becomes a second show, and does not replace the first', async () => {
  const decide = async (id: string, choice: string) => {
    await importNow();
    const { version, matches: [match] = [] } = (await view()).proposals.find((one) => one.id === id) ?? {};
    await review({ id, version, choice, target: match?.id, previousProviderId: match?.providerId, confirm: true });
  };
  await importNow();
  // The copy looks like the show made from the first listing, so it is proposed. The remap gives
  // it that show, which leaves the first listing without one; it is then proposed in turn and kept
  // as a separate show.
  list('ev_again', listing('ev_sample_4130').values);
  await decide('ev_again', 'remap');
  await decide('ev_sample_4130', 'separate');
  expect(titled('Tuba Amnesty')).toHaveLength(2);
});

test('a ticket run feeds the pace and the order totals, which outlast a failure and go on while imports are off', async () => {
  const desk = '/workspace/staff/show/exit-sign';
  const figures = async () => ({
    ...(await call<TicketPaceView>('GET', `${desk}/pace`)).body.pace,
    ...(await call<TicketReconciliation>('GET', `${desk}/reconciliation`)).body.automatic,
  });
  expect(await figures()).toMatchObject({ stale: true, snapshot: { total: 58 } });
  await run('shows');
  const fed = { snapshot: { total: 64 }, totals: { gross: 70_800 } };
  expect(await figures()).toMatchObject({ ...fed, stale: false, issue: '' });

  // syncOrders keeps the last totals when the seller is down and only adds the issue, so the
  // figures stay the same.
  sourceOf(town, 'ticket').condition = 'down';
  await run('shows');
  expect(await figures()).toMatchObject({ ...fed, issue: expect.stringContaining('did not answer') });
  sourceOf(town, 'ticket').condition = 'importsOff';
  // No run is requested here: the issue must clear by a later reading of the orders, which does
  // not depend on imports being on.
  wait(7 * hour);
  expect(await figures()).toMatchObject({ ...fed, issue: '' });
});
