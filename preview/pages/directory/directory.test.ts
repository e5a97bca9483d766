/*
 * Checks the scene directory, the settings of its listings, the inquiries sent through it and
 * credit corrections, all through the app's routes. The town is put back before each test, so the
 * tests do not depend on one another. `as` signs somebody in and returns helpers that first read
 * the current revision or request id and then send the change. A test thus writes down only what
 * differs from a valid request. Some tests also alter records in the town directly, to reach a
 * state quickly.
 */
import { beforeEach, expect, test } from 'vitest';
import type { PrivateCase } from '../../../site/records/case-records.ts';
import type {
  DirectoryEditorView,
  DirectoryResults,
  InquiryComposer,
  WorkInquiry,
  WorkListingAnswer,
} from '../../../site/records/directory-records.ts';
import type { Made } from '../../../site/records/plain-answers.ts';
import type { CreditRequest, SubmissionReceipt } from '../../../site/records/submission-records.ts';
import { visit } from '../../../testing/visits.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { createApp } from '../../server/app.ts';
import { openTown, startAgain } from '../../server/town.ts';

const town = openTown();
const app = createApp(town);
// Resets the same town object, because the app was created with it and would not notice a new one.
beforeEach(() => startAgain(town));

const person = (username: string) => `person/${sampleId(username)}`;

/**
 * Each call visits the app anew, so a test may hold several people side by side.
 */
const as = async (username: string) => {
  const { call } = await visit(app, username);
  const read = async <Answer>(route: string) => (await call<Answer>('GET', route)).body;
  return {
    call,
    read,
    found: async (query: string) => (await read<DirectoryResults>(`/scene-directory?${query}`)).items,
    // Sends the complete settings back with the change laid over them. The change comes last, so a
    // test can even replace the revision, as the row with an old revision does.
    async save(change: object, listing = person(username)) {
      const { settings, revision } = await read<DirectoryEditorView>(`/directory-settings/${listing}`);
      return call('PUT', `/directory-settings/${listing}`, {
        ...settings,
        contactUserId: undefined,
        revision,
        ...change,
      });
    },
    // The request id comes from the composer, so two calls normally make two inquiries. A test
    // that wants a repetition passes its own id in `change`.
    async ask(listing: string, change = {}) {
      const { requestId, target } = await read<InquiryComposer>(`/directory-contact/${listing}`);
      const terms = {
        purpose: 'press',
        role: target?.roles[0],
        eventTitle: 'Zine',
        city: 'Morvane',
        dateState: 'undecided',
        budgetState: 'undecided',
        message: 'Hello.',
      };
      return call<Made>('POST', `/directory-contact/${listing}`, { ...terms, requestId, ...change });
    },
    async act(id: string, action: string, message = 'So.') {
      // Reads the thread anew before each action, so a refusal in these tests does not come from
      // an outdated revision.
      const { revision } = await read<WorkInquiry>(`/work-inquiries/${id}`);
      return call('POST', `/work-inquiries/${id}`, { revision, action, message });
    },
  };
};

test('a band stands in the scene it plays from, and one on tour from elsewhere in none', async () => {
  const juno = await as('juno.park');
  // Asks for the same words in both scenes and joins the results. One name in the answer thus
  // means that the band stands in that scene and not in the other.
  const scenes = async (q: string) =>
    (
      await Promise.all(
        ['scene-morvane', 'scene-port-ellery'].map((id) => juno.found(`tab=artist&q=${q}&sceneId=${id}`)),
      )
    )
      .flat()
      .map(({ scene }) => scene);
  expect(await scenes('salt ledger')).toEqual(['Port Ellery']);
  expect(await scenes('rest stop oracle')).toEqual([]);
  // Changes the stored record directly. The same band then appears in the home scene without any
  // save.
  Object.assign(town.bands.get('rest-stop-oracle') ?? {}, { local: true });
  expect(await scenes('rest stop oracle')).toEqual(['Morvane']);
});

test('people are listed by their own choice while their page is public; administrators alone are told of the others', async () => {
  const [juno, sol] = await Promise.all([as('juno.park'), as('sol')]);
  // The flag for hidden people is sent by a member who is no administrator, and has no effect.
  for (const q of ['juno', 'quill', 'nadia']) expect(await juno.found(`tab=people&q=${q}&includeGhost=1`)).toEqual([]);
  expect(await sol.found('tab=people&q=quill&includeGhost=1')).toMatchObject([{ adminOnly: true, privacy: 'ghost' }]);
  // Listed, but not yet offering work. The roles and the summary are stored, yet neither shows on
  // the card nor leads the search to it, not even for an administrator.
  await juno.save({ listed: true, roles: ['vendor'], summary: 'Unpublished pins' });
  expect(await sol.found('tab=people&q=juno')).toMatchObject([{ work: false, roles: [] }]);
  expect(await sol.found('tab=people&q=unpublished')).toEqual([]);
  // The summary saved above now counts, so the word "pins" and the role find her under the
  // services.
  await juno.save({ adultConfirmed: true, workEnabled: true });
  expect(await sol.found('tab=services&role=vendor&q=pins')).toMatchObject([{ username: 'juno.park' }]);
});

// Each change is laid over settings that are otherwise valid, so it alone causes the refusal. The
// message is checked too, because another rule could refuse the same request.
test.each([
  ['work without the confirmation of age', { adultConfirmed: false }, /18 or older/],
  ['a link that is no https address', { workLinks: [{ label: 'x', url: 'javascript:alert(1)' }] }, /https/],
  ['a sample of somebody else', { samples: [{ id: 'nope', roles: ['vendor'] }] }, /no longer public/],
  ['a sample under a role that is not offered', { roles: ['vendor'], capabilities: [] }, /matching service role/],
  ['an old revision', { revision: 0 }, /changed since/],
])('settings refuse %s', async (_, change, message) =>
  expect((await (await as('mara.voss')).save(change)).body.error).toMatch(message),
);

test('a listing is edited by its own people, and a hidden photo is no sample any more', async () => {
  const juno = await as('juno.park');
  // One listing of a person and one of an organization; she belongs to neither. An empty change is
  // refused too, so it is the access that is tested.
  for (const listing of [person('mara.voss'), 'service/boiler-room-b'])
    expect((await juno.save({}, listing)).status).toBe(403);
  const samples = async () =>
    (await juno.read<WorkListingAnswer>(`/scene-directory/${person('mara.voss')}`)).listing.samples;
  const [first, ...others] = await samples();
  // Hides the photo itself and leaves the listing alone. The other samples have to remain in their
  // order.
  Object.assign(town.media.get(first?.id ?? '') ?? {}, { hidden: true });
  expect(await samples()).toEqual(others);
});

// All rows write to the same listing, with the sender or one term changed. An amount such as
// "12,5" is refused, while "$1,250.50" in the next test is accepted.
test.each([
  ['a member who has not confirmed their age', 'juno.park', {}, /18\+/],
  ['a ghost', 'quill', {}, /Public or Private/],
  ['nothing for somebody who looks for paid work', 'marisol', { budgetState: 'unpaid' }, /open to collaboration/],
  ['an amount that is none', 'marisol', { budgetState: 'amount', budgetAmount: '12,5' }, /US dollars/],
  ['a known date that is missing', 'marisol', { dateState: 'known' }, /proposed date/],
])('an inquiry is refused: %s', async (_, username, change, message) =>
  expect((await (await as(username)).ask(person('remy.s'), change)).body.error).toMatch(message),
);

test('a thread is for its two sides, and for administrators once it is reported', async () => {
  const [marisol, remy, isla, sol] = await Promise.all([as('marisol'), as('remy.s'), as('isla.moss'), as('sol')]);
  // The fixed request id makes the second call a repetition, which has to answer with the first
  // thread instead of opening another.
  const send = () =>
    marisol.ask('service/boiler-room-b', { requestId: 'once', budgetState: 'amount', budgetAmount: '$1,250.50' });
  const { id } = (await send()).body;
  expect((await send()).body.id).toBe(id);
  // The administrator is an outsider as long as nobody has reported the thread. The answer is 404,
  // as if there were no such thread.
  for (const outsider of [isla, sol]) expect((await outsider.call('GET', `/work-inquiries/${id}`)).status).toBe(404);
  // The one who asked cannot accept on behalf of the one who was asked.
  expect((await marisol.act(id, 'accept_discussion')).status).toBe(403);

  await remy.act(id, 'seen');
  await remy.act(id, 'report');
  // The amount is held in cents: $1,250.50 is 125,050.
  expect(await remy.read(`/work-inquiries/${id}`)).toMatchObject({ revision: 1, unread: false, budgetAmount: 125_050 });
  // The report lets the administrator read the thread, but not take part in it.
  expect(await sol.read(`/work-inquiries/${id}`)).toMatchObject({ canContinue: false });
  // A map keeps the order of insertion, so the last case is the one that the report has just made.
  const reported = [...town.cases.values()].at(-1);
  expect(reported).toMatchObject({ category: 'safety', submittedReference: `directory-inquiry:${id}` });
  // Both open the same case, each through a different desk, and get a link with a label that fits
  // their side.
  const linkIn = async (reader: typeof sol, desk: string) =>
    (await reader.read<PrivateCase>(`/${desk}/cases/${reported?.id}`)).routing.map(({ label }) => label);
  expect(await linkIn(remy, 'entry')).toEqual(['Open the work inquiry']);
  expect(await linkIn(sol, 'admin')).toEqual(['Review reported work inquiry']);

  // Blocking an organization's contact does not affect the listings of its members.
  await remy.act(id, 'block', '');
  // The block ends the open thread as well as new inquiries to the organization, while the same
  // person's own listing still accepts one.
  expect((await marisol.act(id, 'reply')).status).toBe(403);
  expect([(await marisol.ask('service/boiler-room-b')).status, (await marisol.ask(person('remy.s'))).status]).toEqual([
    403, 200,
  ]);
});

test('a credit correction becomes one case and leaves the photo as it is', async () => {
  const juno = await as('juno.park');
  const [target = ''] = town.portfolio.keys();
  const { photo } = await juno.read<CreditRequest>(`/credit-request?target=${target}`);
  // The request id contains the revision. The two sends with the right revision are therefore one
  // request, and the send with a wrong revision is another.
  const send = (revision: number) =>
    juno.call<SubmissionReceipt>('POST', '/submissions', {
      kind: 'attribution',
      target,
      body: 'I took it.',
      requestId: `try ${revision}`,
      proposedCredits: { noBand: true, venue: 'A yard', credit: 'Juno', revision },
    });
  // A correction that was written against another state of the credits is refused.
  expect((await send(photo.revision + 1)).status).toBe(409);
  const first = await send(photo.revision);
  const again = await send(photo.revision);
  // The repetition gets the very same receipt, with a link to the same case.
  expect(again.body).toEqual(first.body);
  expect(town.cases.get(first.body.href?.split('/').at(-1) ?? '')).toMatchObject({
    lane: 'media',
    proposedCredits: { credit: 'Juno' },
  });
  // The proposal is stored with the case alone; the photo keeps its credit.
  expect(town.media.get(target)?.credits.credit).toBe(photo.credit);
});

test('work samples outlast a save made while the profile was private', async () => {
  const mara = await as('mara.voss');
  const page = town.profiles.get(sampleId('mara.voss')) as { privacy: string };
  const samples = async () =>
    (await mara.read<WorkListingAnswer>(`/scene-directory/${person('mara.voss')}`)).listing.samples.length;
  const before = await samples();
  // Set on the record itself, so that nothing but the privacy changes between the two counts.
  page.privacy = 'private';
  // The save succeeds although it sends no samples. An empty list sent at this time must not
  // delete the four that are stored.
  expect((await mara.save({ samples: [], location: 'Away' })).status).toBe(200);
  page.privacy = 'public';
  expect([before, await samples()]).toEqual([4, 4]);
});

test('every tab has a second page, and a promoter is found by what its own page tells', async () => {
  const juno = await as('juno.park');
  // The tab is passed to `expect` as its message, so a failure tells which of the five it was.
  for (const tab of ['artist', 'venue', 'promoter', 'people', 'services'])
    expect(await juno.found(`tab=${tab}&page=2`), tab).not.toEqual([]);
  // Both the genre and the words have to match the one promoter.
  expect(await juno.found('tab=promoter&genre=Cumbia&q=both+banks')).toMatchObject([
    { name: 'The Saturday Committee', verification: 'Representation confirmed' },
  ]);
});
