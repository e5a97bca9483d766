/*
 * Drives the resource and opportunity routes through the whole app, as visitors, members and staff
 * see them. Every test gets a fresh town, and the helper `as` signs somebody in and returns calls
 * that read a record, edit it in two steps or reply to it. Edits and replies start from a new read
 * of the record, so they carry its present version unless a test overrides it. Where a rule
 * depends on something outside the record, such as a venue, a contact or the clock, the tests
 * change the town directly and read again. The order of calls within a test matters, since later
 * expectations build on earlier saves.
 */
import { beforeEach, expect, test } from 'vitest';
import type { ContentList } from '../../../site/records/content-records.ts';
import type { WorkInquiry } from '../../../site/records/directory-records.ts';
import type {
  SceneListPage,
  SceneOpportunity,
  SceneOpportunityEdit,
  SceneResource,
  SceneResourceEdit,
  SceneResourceRow,
} from '../../../site/records/scene-listing-records.ts';
import { visit } from '../../../testing/visits.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { createApp } from '../../server/app.ts';
import { hour } from '../../server/clock.ts';
import { openTown, type Town } from '../../server/town.ts';

let town: Town;
let app: ReturnType<typeof createApp>;
// The app works on the very town that the tests change by hand, so both are renewed together.
// Otherwise an edit of the guide in one test would reach the next.
beforeEach(() => {
  town = openTown();
  app = createApp(town);
});

/**
 * Without a username the calls are those of a visitor who is not signed in.
 */
const as = async (username?: string) => {
  const { call } = await visit(app, username);
  const read = async <Answer>(route: string) => (await call<Answer>('GET', route)).body;
  /** Previews and confirms an edit of the record's present version. */
  const save = async (record: string, intent: string, change: object = {}, more: object = {}) => {
    // The edit route serves both directions: GET gives the entry with its version and revision,
    // POST takes the preview and then the confirmation.
    const route = `${record}/edit`;
    const { entry, version, revision } = await read<Record<string, object>>(route);
    // `change` is merged one level deep, so a nested part such as `editorial` must be passed
    // whole. `more` comes last and can replace the version or the reason.
    const sent = { intent, version, revision, reason: 'Why', entry: { ...entry, ...change }, ...more };
    const looked = await call('POST', route, { ...sent, action: 'preview' });
    // The signature of the preview ties the confirmation to what was looked at, so the same `sent`
    // goes out both times.
    const confirming = {
      action: 'apply',
      preview: looked.body.signature,
      confirm: true,
      requestId: crypto.randomUUID(),
    };
    // A refused preview is returned as it is. Tests can therefore expect an error from `save`
    // without knowing which of the two steps raised it.
    return looked.status === 200 ? call('POST', route, { ...sent, ...confirming }) : looked;
  };
  // The record itself is sent back along with the message, which supplies its version. A test that
  // passes `version: 'old'` overrides that and plays a reader with an outdated page.
  const reply = async (record: string, to: string, more: object = {}) =>
    call<{ id: string }>('POST', `${record}/${to}`, { ...(await read<object>(record)), body: 'Hello', ...more });
  return { call, read, save, reply, status: async (route: string) => (await call('GET', route)).status };
};

const guide = '/scene-resources/your-first-basement-show';
/**
 * The confirmations that publishing asks for. They are left out where the missing confirmation is
 * what is tested.
 */
const consent = { creditConsent: true, publicConsent: true };

test('a visitor reads what is published, and nothing of drafts, editors or pilot scenes', async () => {
  const [visitor, fan, ida] = await Promise.all([as(), as('juno.park'), as('ida.g')]);
  // Reduces a list to its distinct states in alphabetical order, so the expectations do not depend
  // on how many samples share a state or how they are sorted.
  const states = async (reader: typeof ida, route: string) =>
    [...new Set((await reader.read<SceneListPage<SceneResourceRow>>(route)).items.map(({ state }) => state))].sort();
  expect(await states(visitor, '/scene-resources')).toEqual([
    'archive_record',
    'current',
    'needs_review',
    'owner_needed',
  ]);
  // `arrayContaining` leaves room for the published states, which an editor sees in the same list.
  expect(await states(ida, '/scene-resources/manage')).toEqual(expect.arrayContaining(['archived', 'draft', 'review']));
  // 401 asks the visitor to sign in; 403 tells a signed-in member that the page is not for them.
  for (const route of ['/scene-resources/manage', `${guide}/edit`])
    expect([await visitor.status(route), await fan.status(route)]).toEqual([401, 403]);
  for (const id of ['summer-roof-rules', 'flyer-walls-that-are-fair-game', 'three-nights-worth-the-last-bus'])
    expect(await visitor.status(`/scene-resources/${id}`)).toBe(404);

  // Saving keeps the change as a draft beside the published text. The visitor must get the old
  // text, and the editor's account id must not slip into the answer either.
  await ida.save(guide, 'save', { body: 'Unfinished' });
  expect(JSON.stringify(await visitor.read(guide))).not.toMatch(new RegExp(`Unfinished|${sampleId('ida.g')}`));

  // Being in `town.scenes` makes a scene available to members, but `isInPublicScene` looks at the
  // established scenes alone. So the guide, once moved to this one, is gone for visitors and still
  // there for a member.
  town.scenes.set('pilot', { id: 'pilot', name: 'Pilot', timeZone: 'UTC' });
  await ida.save(guide, 'publish', { sceneId: 'pilot' }, consent);
  expect([await visitor.status(guide), await fan.status(guide)]).toEqual([404, 200]);
});

test('a resource needs review once a linked venue changes, until it is published again', async () => {
  const ida = await as('ida.g');
  const read = () => ida.read<SceneResource>(guide);
  // The second venue has stale seating facts from the start, yet the guide is current: what counts
  // is a change since publication, not the age of a fact.
  expect(await read()).toMatchObject({
    freshness: { state: 'current' },
    venues: [{ guide: { seating: { stale: false } } }, { guide: { seating: { stale: true, detail: '' } } }],
  });
  // Changes the venue and leaves the guide untouched, which shows that freshness is worked out on
  // reading. Publishing again accepts the new facts, and the state returns to current.
  Object.assign(town.venues.get('corner-cellar')?.guide.seating ?? {}, { state: 'no' });
  expect((await read()).freshness.state).toBe('needs_review');
  await ida.save(guide, 'publish', {}, consent);
  expect((await read()).freshness.state).toBe('current');
});

test('publishing checks what the form asks for; the other editors of stories leave resources alone', async () => {
  const ida = await as('ida.g');
  const { editorial } = (await ida.read<SceneResourceEdit>(`${guide}/edit`)).entry;
  // Replaces one fact and keeps the rest of `editorial`, because `save` would otherwise lose the
  // fields next to it.
  const facts = (change: object) => ({ editorial: { ...editorial, resource: { ...editorial?.resource, ...change } } });
  // Each row breaks a single rule and is right in everything else, so the words prove which check
  // spoke. The consent is there from the second row on, or its absence could be reported instead.
  for (const [change, more, words] of [
    [{}, {}, 'Confirm that you reviewed'],
    [{ resourceOwnerId: sampleId('juno.park') }, consent, 'responsible editor'],
    [facts({ sources: [{ label: 'Here', url: 'javascript:alert(1)' }] }), consent, 'https URL'],
    [facts({ reviewBy: town.clock.day(-1) }), consent, 'has passed'],
    [facts({ venueIds: ['bramble-house'] }), consent, 'no longer public'],
    [{}, { ...consent, version: 'old' }, 'Somebody else changed'],
  ] as const)
    expect((await ida.save(guide, 'publish', change, more)).body.error).toContain(words);

  // The content desk still finds the resource, but only to point to its own editor. Opening it as
  // an ordinary story gives 404 on both desks, so it cannot be edited there without the checks
  // above.
  const { items } = await ida.read<ContentList>('/admin/content-desk/editorial?q=basement show');
  expect(items[0]?.resourceHref).toBe('#/admin/resources/your-first-basement-show');
  for (const desk of ['/admin/content-desk/editorial', '/workspace/marketing/editorial'])
    expect(await ida.status(`${desk}/your-first-basement-show`)).toBe(404);
});

// Sending the same `requestId` twice gives back the first case, so a repeated click does not open
// another. An outdated version is answered with 409, since the correction may be about words that
// have changed.
test('a correction opens one private case and changes nothing', async () => {
  const fan = await as('juno.park');
  const before = await fan.read(guide);
  const first = await fan.reply(guide, 'corrections', { requestId: 'a' });
  const again = await fan.reply(guide, 'corrections', { requestId: 'a' });
  expect(again.body.id).toBe(first.body.id);
  expect(town.cases.get(first.body.id)).toMatchObject({ account: sampleId('juno.park'), lane: 'support' });
  expect(await fan.read(guide)).toEqual(before);
  expect((await fan.reply(guide, 'corrections', { version: 'old' })).status).toBe(409);
});

const shoot = '/scene-opportunities/second-shooter';

// The owner's draft with a budget of 5 comes first, to prove that neither the page nor the inquiry
// picks it up.
test('a response becomes an inquiry on the published terms, for adults and while the listing is open', async () => {
  const [mara, rafa, fan] = await Promise.all([as('mara.voss'), as('rafa.d'), as('juno.park')]);
  await mara.save(shoot, 'save', { terms: 'A private thought', budgetAmount: '5' });
  expect(await fan.read<SceneOpportunity>(shoot)).toMatchObject({ budgetAmount: 120, requiresAdultConfirmation: true });
  // This member is refused even with the confirmation, while the next one is refused only for
  // lacking it: 403 is about the account, 400 about the form.
  expect((await fan.reply(shoot, 'respond', { confirm: true })).status).toBe(403);
  expect((await rafa.reply(shoot, 'respond')).status).toBe(400);
  const { id } = (await rafa.reply(shoot, 'respond', { confirm: true })).body;
  // The inquiry counts in hundredths: the published 120 becomes 12,000. Had the draft been used,
  // it would be 500, and the terms would not mention two sets.
  expect(await mara.read<WorkInquiry>(`/work-inquiries/${id}`)).toMatchObject({
    budgetAmount: 12_000,
    opportunity: { terms: expect.stringContaining('Two sets') },
  });
  expect(await rafa.status('/scene-opportunities/darkroom-share')).toBe(404);

  // Eight days carry the clock beyond the end of the listing. It can still be read, but it says
  // that it is expired and takes no response.
  town.clock.set(town.clock.now() + 8 * 24 * hour);
  const later = await as('rafa.d');
  expect(await later.read(shoot)).toMatchObject({ status: 'expired', canRespond: false });
  expect((await later.reply(shoot, 'respond', { confirm: true })).status).toBe(403);
});

// Both refused attempts leave the published listing as it was, hence the 200 in between. Closing
// the contact preference then hides it without any edit of the listing, so the contact is checked
// again on reading.
test('a listing needs a contact that its owner answers for, and is hidden once that opts out', async () => {
  const [mara, visitor] = await Promise.all([as('mara.voss'), as()]);
  expect((await mara.save(shoot, 'publish', { contactId: sampleId('remy.s') }, consent)).body.error).toContain(
    'opted-in',
  );
  expect((await mara.save(shoot, 'publish')).body.error).toContain('Confirm');
  expect(await visitor.status(shoot)).toBe(200);
  Object.assign(town.workListings.get(`person:${sampleId('mara.voss')}`) ?? {}, { contactPreference: 'closed' });
  expect(await visitor.status(shoot)).toBe(404);
});

// The report is what gives staff access: before it the edit page answers 404, after it they see
// the listing without the owner's unpublished draft.
test('staff close a reported listing: its owner is told the notice, never the reason or the report', async () => {
  const [mara, ida, fan] = await Promise.all([as('mara.voss'), as('ida.g'), as('juno.park')]);
  await mara.save(shoot, 'save', { terms: 'A private thought' });
  expect(await ida.status(`${shoot}/edit`)).toBe(404);
  const report = await fan.reply(shoot, 'reports', { body: 'Suspicious' });
  expect(await mara.status(`/entry/cases/${report.body.id}`)).toBe(404);
  expect(JSON.stringify(await ida.read(`${shoot}/edit`))).not.toContain('A private thought');

  // Staff may pause but not publish for the owner, and a pause needs a notice that the owner can
  // read.
  expect((await ida.save(shoot, 'publish', {}, consent)).status).toBe(403);
  expect((await ida.save(shoot, 'pause')).body.error).toContain('closure notice');
  // Goes both into the entry and beside it, where it replaces the default reason of `save`. The
  // three texts differ so that the search below can tell which one leaked.
  const words = { reason: 'Between staff', memberNotice: 'Please read the rules.' };
  expect((await ida.save(shoot, 'pause', { title: 'Rewritten', ...words }, words)).status).toBe(200);

  // Looks at the edit page and the notifications together, the two places where the owner could
  // learn of the closure. The notice must be there; the reason, the rewritten title and the report
  // must not.
  const own = await mara.read<SceneOpportunityEdit>(`${shoot}/edit`);
  expect(own.notice).toContain(words.memberNotice);
  expect(JSON.stringify([own, await mara.read('/notifications')])).not.toMatch(/Between staff|Rewritten|Suspicious/);
  expect(await fan.status(shoot)).toBe(404);
  // The owner cannot undo the closure by publishing again, even with full consent.
  expect((await mara.save(shoot, 'publish', {}, consent)).status).toBe(400);
});
