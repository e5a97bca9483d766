/*
 * Plays out organization pages and show credits through the app's own routes, with sample accounts
 * as visitors. All tests share one town, which is set back before each of them. Where a test needs
 * a change such as a moved date, it writes straight to the town's stores and then asks the routes
 * again. Several expectations list a status and the resulting page together, so the order inside
 * those arrays is the order of events.
 */
import { beforeEach, expect, test } from 'vitest';
import type { BandKit } from '../../../site/records/band-records.ts';
import type { OrganizationPageView, OrganizationShowCredits } from '../../../site/records/organization-records.ts';
import type { EventPage } from '../../../site/records/show-answers.ts';
import type { VenueGuideView } from '../../../site/records/venue-records.ts';
import { visit } from '../../../testing/visits.ts';
import { isWanted } from '../../posts/feed/preferences.ts';
import { addPost } from '../../posts/posts.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { createApp } from '../../server/app.ts';
import { openTown, startAgain } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';

const town = openTown();
const app = createApp(town);
// The town is reset in place and not replaced, since the app was made once with this very object.
beforeEach(() => startAgain(town));

const committee = '/organization-profiles/promoter/the-saturday-committee';

test('a credit is public from its acceptance until the date moves, and gives no right', async () => {
  const [lead, promoter] = await Promise.all([visit(app, 'ines.k'), visit(app, 'ruth.n')]);
  const route = '/organization-show-credits/fridge-royalties';
  const panel = async () => (await lead.call<OrganizationShowCredits>('GET', route)).body;
  const credited = async () =>
    (await lead.call<EventPage>('GET', '/events/fridge-royalties')).body.organizers.map(({ role }) => role);
  const { revision, date } = await panel();
  await lead.call('POST', route, { organizationId: 'loud-library', role: 'co_promoter', reason: 'Posters', revision });
  // The revision is read afresh for each attempt, while the date is the one from the start of the
  // test. The last attempt therefore sends a current revision with an outdated date.
  const accept = async (who: typeof lead) => {
    const credit = (await panel()).requests.at(-1);
    const sent = { action: 'accept', reason: 'Yes', revision: credit?.revision, date };
    return (await who.call('POST', `/organization-credit-decisions/${credit?.id}`, sent)).status;
  };
  // The one who asked for the credit cannot accept it, and until the promoter does, only the
  // presenter is public.
  expect([await accept(lead), await credited()]).toEqual([403, ['presenter']]);
  expect([await accept(promoter), await credited()]).toEqual([200, ['presenter', 'co_promoter']]);
  // Being credited does not open the show's credit panel to the promoter.
  expect((await promoter.call('GET', route)).status).toBe(403);

  // Moving the date takes both credits off the page, the presenter's too.
  (town.shows.get('fridge-royalties') as ShowRecord).date = town.clock.day(200);
  expect([await accept(promoter), await credited()]).toEqual([409, []]);
  expect((await panel()).requests.at(-1)?.staleDate).toBe(true);
});

test('the badge outlasts a new mission but not a new name, and its evidence stays with the staff', async () => {
  const owner = await visit(app, 'rafa.d');
  // A save replaces all values, so the present ones are read and sent back with the change on top.
  // Reading first also gives the new revision that a second save needs.
  const save = async (change: object) => {
    const { editor, revision } = (await owner.call<OrganizationPageView>('GET', committee)).body;
    await owner.call('PUT', committee, { ...editor?.raw, contacts: editor?.contacts, revision, ...change });
    return (await owner.call<OrganizationPageView>('GET', committee)).body;
  };
  const kept = await save({ bio: 'Saturdays.' });
  expect(kept.page).toMatchObject({ bio: 'Saturdays.', verification: { verified: true } });
  // This is the staff's part of the answer. The public badge is in page.verification.
  expect(kept.verification).toBeUndefined();
  // The name is part of the digest that was confirmed, and the bio is not.
  expect((await save({ name: 'The Sunday Committee' })).page.verification.verified).toBe(false);
  const seller = (await owner.call<OrganizationPageView>('GET', '/organization-profiles/partner/stub-stamp')).body;
  expect([seller.page.supportUrl, seller.editor]).toEqual([undefined, undefined]);
});

test('a follower can keep to the updates of their own scene', async () => {
  const { call } = await visit(app, 'theo.l');
  await call('POST', '/follow', { type: 'promoter', id: 'the-saturday-committee', following: true });
  // The follow has to come first, as these settings are refused without it.
  await call('PUT', `${committee}/follow-settings`, { sceneOnly: true, notifications: true });
  // A post without a scene still reaches the follower. One for a scene that is not theirs does
  // not.
  const wanted = ['', 'scene-port-ellery'].map((sceneId) => {
    const post = addPost(town, {
      account: sampleId('rafa.d'),
      publisher: 'promoter:the-saturday-committee',
      body: 'Hi',
      sceneId,
    });
    return isWanted(town, sampleId('theo.l'), post);
  });
  expect(wanted).toEqual([true, false]);
});

test('a postponed show is on no page until it has its new date', async () => {
  const { call } = await visit(app, 'theo.l');
  const show = town.shows.get('the-apology-recital') as ShowRecord;
  const listed = async () => {
    const [promoter, venue, band] = await Promise.all([
      call<OrganizationPageView>('GET', '/organization-profiles/promoter/kitchen-table-booking'),
      call<VenueGuideView>('GET', `/venues/${show.venueId}/guide`),
      call<BandKit>('GET', `/bands/${show.artistIds[0]}/kit`),
    ]);
    return [promoter.body.shows, venue.body.shows, band.body.events].map((shows) =>
      shows.some(({ id }) => id === show.id),
    );
  };
  expect(await listed()).toEqual([false, false, false]);
  // The date stays the same, so the state alone brings the show back to all three pages.
  show.occurrence = { state: 'rescheduled', date: show.date };
  expect(await listed()).toEqual([true, true, true]);
});
