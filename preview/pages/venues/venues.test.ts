/*
 * Checks venue guides, reviews and arrival requests against one sample town that is reset before
 * each test. The guide tests call venueFrom and keepVenue directly, while the others go through
 * the app as signed-in visitors and compare what each of them may see or do. Much of the checking
 * is about revisions: a decision or an edit based on an older reading must be refused with 409.
 * Steps within a test depend on those before them.
 */
import { beforeEach, expect, test } from 'vitest';
import type { VenueRecord } from '../../../site/records/page-records.ts';
import type { ShowDiscoveryCatalog } from '../../../site/records/show-answers.ts';
import type { ShowPolicyView, VenueGuideView, VenueReviewQueue } from '../../../site/records/venue-records.ts';
import { visit } from '../../../testing/visits.ts';
import { createApp } from '../../server/app.ts';
import { openTown, startAgain } from '../../server/town.ts';
import { keepVenue, venueFrom } from './venues.ts';

const town = openTown();
const app = createApp(town);
// Town and app are shared by all tests, so without this a venue renamed in one would stay renamed
// in the next.
beforeEach(() => startAgain(town));

const venue = (id: string) => town.venues.get(id) as VenueRecord;
/**
 * A complete, valid fact by default, so that a case spoils one thing through its state or more.
 * The table below calls it while tests are being collected, before the first reset.
 */
const fact = (state: string, more = {}) => ({ state, source: 'The door', confirmed: town.clock.day(), ...more });

// Each row is the end of the test's name, the guide to try and the message expected. The messages
// are matched so that a guide refused for another reason does not pass.
test.each([
  [
    'a known fact without its source',
    { seating: fact('yes', { source: '' }) },
    /Seating available: a known fact needs/,
  ],
  ['a yes for a text fact', { curfew: fact('yes') }, /Curfew: choose one/],
  ['a provided fact without its value', { curfew: fact('provided') }, /write the public value/],
  ['a confirmation still to come', { steps: fact('no', { confirmed: '2999-01-01' }) }, /today or earlier/],
  ['a source link that is not https', { steps: fact('no', { sourceUrl: 'javascript:1' }) }, /https/],
])('a guide is refused for %s', (_, guide, message) =>
  expect(() => venueFrom(town, venue('kiln-yard'), { guide })).toThrow(message),
);

test('older facts without a date may stay, and an address that went private stays so, also on its shows', () => {
  // keepVenue stores the result and carries the name and privacy over to the venue's shows, which
  // the next line checks.
  keepVenue(town, venueFrom(town, venue('roller-palace'), { name: 'Roller Castle', addressPrivate: true }));
  expect(town.shows.get('counterclockwise')).toMatchObject({ venue: 'Roller Castle', addressPrivate: true });
  // venueFrom only returns a record. Asking to make the address public and giving one at the same
  // time is ignored without an error, and the guide that was not sent is kept.
  const released = venueFrom(town, venue('roller-palace'), { addressPrivate: false, address: '1500 Lantern Row' });
  expect(released).toMatchObject({ address: '', addressPrivate: true, guide: { seating: { state: 'yes' } } });
});

test('only the text that was read is published, without its author, and a rewrite waits behind it', async () => {
  const [fan, admin, owner] = await Promise.all([visit(app, 'juno.park'), visit(app, 'sol'), visit(app, 'dolores.m')]);
  const read = async (who = fan) =>
    (await who.call<VenueGuideView>('GET', '/venues/paper-moon/guide')).body.experiences;
  // Reads the current revision before each write, with 0 for the first, so that rewrites are not
  // refused as stale.
  const write = async (text: string, publicConsent = true) =>
    fan.call('POST', '/venues/paper-moon/experience', {
      text,
      publicConsent,
      sound: '4',
      revision: (await read()).mine[0]?.revision ?? 0,
    });
  // Takes the end of the queue, where the newest text is expected. The sample town has other
  // entries waiting ahead of it.
  const waiting = async () =>
    (await admin.call<VenueReviewQueue>('GET', '/venue-guides/review-queue')).body.items.at(-1);
  const approve = (item: Awaited<ReturnType<typeof waiting>>) =>
    admin.call('POST', `/venue-guides/reviews/${item?.id}/moderate`, {
      action: 'approve',
      reason: 'Fine',
      revision: item?.data.revision,
    });
  // Taken before anything is written, for comparison at the end.
  const { count } = (await read()).summary;

  expect((await write('Warm towels', false)).status).toBe(400);
  await write('Warm towels');
  const first = await waiting();
  await write('Cold towels');
  // The item was read before the rewrite, so approving it would publish words the moderator has
  // not seen.
  expect((await approve(first)).status).toBe(409);
  await approve(await waiting());
  // Rewriting after approval puts the new text in the queue while the approved one stays public.
  await write('No towels');
  expect((await waiting())?.data.publicText).toBe('Cold towels');
  const seen = await read(owner);
  expect(seen.items[0]).toMatchObject({ text: 'Cold towels', canReply: true, canWithdraw: false });
  expect(JSON.stringify(seen)).not.toMatch(/juno|No towels/i);

  const { id, revision } = seen.items[0] ?? {};
  // Rights are split: the writer may withdraw but not reply, and the owner may reply but not
  // withdraw. Both refusals are tried with the right revision, so 403 is about the person.
  expect((await fan.call('POST', `/venues/paper-moon/reply/${id}`, { text: 'Thanks', revision })).status).toBe(403);
  await owner.call('POST', `/venues/paper-moon/reply/${id}`, { text: 'Thanks', revision });
  expect((await owner.call('POST', `/venue-guides/reviews/${id}/withdraw`, { revision })).status).toBe(403);
  await fan.call('POST', `/venue-guides/reviews/${id}/withdraw`, { revision });
  // Withdrawing also takes the waiting rewrite out of the queue, not just the public text.
  expect((await waiting())?.data.venueId).not.toBe('paper-moon');
  expect((await read()).items.map((item) => item.id)).not.toContain(id);
  // The score given with the text still counts after the words are withdrawn, hence one more than
  // at the start.
  expect((await read()).summary.count).toBe(count + 1);
});

test('an arrival request is private, is decided by its reviewer only, and then reaches the shows filter', async () => {
  const route = '/venue-guides/show/laundry-day-no-112';
  const [owner, lead, fan] = await Promise.all([
    visit(app, 'dolores.m'),
    visit(app, 'ines.k'),
    visit(app, 'juno.park'),
  ]);
  // Kept for the whole test: it is current for both proposals and must be stale by the PUT at the
  // end.
  const { revision } = (await owner.call<ShowPolicyView>('GET', route)).body;
  const proposal = { revision, key: 'entranceAccess', fact: fact('no'), reason: 'The ramp broke' };
  expect((await fan.call('POST', `${route}/arrival-requests`, proposal)).status).toBe(403);
  await owner.call('POST', `${route}/arrival-requests`, { ...proposal, reason: 'The lift broke' });
  // A second proposal for the same fact. Its id is the one decided below, and the last two notices
  // must both lead to it.
  const { id } = (await owner.call('POST', `${route}/arrival-requests`, proposal)).body;
  const news = [...town.notices.values()].filter(({ text }) => text.includes('proposes an arrival change'));
  const leadsTo = `#/event/laundry-day-no-112?arrivalRequest=${id}`;
  expect(news.slice(-2).map(({ href }) => href)).toEqual([leadsTo, leadsTo]);
  expect(JSON.stringify((await fan.call('GET', route)).body)).not.toContain('ramp broke');

  // Revision 1 belongs to the request itself, not to the show. It still fits on the third try
  // because the two refused decisions leave the request unchanged.
  const decide = (who: typeof fan, confirmPublic: boolean) =>
    who.call('POST', `${route}/arrival-requests/${id}`, {
      revision: 1,
      action: 'apply',
      resolution: 'Seen',
      confirmPublic,
    });
  expect((await decide(owner, true)).status).toBe(403);
  expect((await decide(lead, false)).status).toBe(400);
  expect((await decide(lead, true)).status).toBe(200);
  // Applying the request changed the show's facts and so its revision, which makes the one read at
  // the start too old.
  expect((await lead.call('PUT', route, { revision, age: '', overrides: {}, reason: 'Stale' })).status).toBe(409);
  const { events } = (await fan.call<ShowDiscoveryCatalog>('GET', '/show-discovery')).body;
  expect(events.find((show) => show.id === 'laundry-day-no-112')?.accessFacts?.entranceAccess?.state).toBe('no');
});
