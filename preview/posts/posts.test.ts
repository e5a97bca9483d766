/*
 * Exercises drafts, posts, the feed, search and reports through the app's routes as named sample
 * members. Each test gets a fresh town, and visit gives it a member's helpers for publishing,
 * reading the feed and searching. Most checks look at answers and status codes, while some read
 * the town itself for notices, settings or cases. The expectations lean on the sample's people,
 * pages, posts and follows, so a change to the sample can break them. Time moves only where a test
 * sets the town's clock forward.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import type { FeedPage, FeedPreferences, FeedSeen } from '../../site/records/feed-records.ts';
import type { MediaItem } from '../../site/records/media-records.ts';
import type { CommunityPost, DraftFields, PublishedDraft } from '../../site/records/post-records.ts';
import type { SearchPage } from '../../site/records/search-records.ts';
import { visit as visitTown } from '../../testing/visits.ts';
import { startFollowing } from '../account/follow-graph.ts';
import { block } from '../account/preferences.ts';
import { join } from '../pages/teams.ts';
import { sampleId } from '../sample/sample-people.ts';
import { createApp } from '../server/app.ts';
import { ownedBy } from '../server/http.ts';
import { openTown, type Town } from '../server/town.ts';

let town: Town;
let app: ReturnType<typeof createApp>;

// The app is built on the same town that the tests change directly, so a block or a follow made
// there counts for the next request.
beforeEach(() => {
  town = openTown();
  app = createApp(town);
});

const visit = async (username: string) => {
  const { call, ask } = await visitTown(app, username);
  // Returns the body without its status, so a test that expects a refusal uses call instead.
  const get = async <Answer>(route: string) => (await call<Answer>('GET', route)).body;
  return {
    call,
    ask,
    get,
    // Saves a draft at revision 0 and publishes it at revision 1. Only the second answer is
    // returned, so the status a test sees is that of publishing. A body among the fields replaces
    // the default one.
    async publish(fields: Partial<DraftFields>, id: string = crypto.randomUUID()) {
      await call('PUT', `/post-drafts/${id}`, { revision: 0, fields: { body: 'Zebra crossing', ...fields } });
      return call<PublishedDraft>('POST', `/post-drafts/${id}/publish`, { revision: 1 });
    },
    // The extra parameters stand ahead of the defaults, so a type given by a test precedes
    // type=all in the query.
    feed: (more = '') =>
      get<FeedPage>(`/feed?${more}&mode=explore&period=all&type=all&sort=recent&location=all_locations`),
    search: async (query: string) => (await get<SearchPage>(`/search?${query}`)).items,
  };
};

/**
 * A page's key, its kind and id joined by a colon. The same key serves as publisher, as followed
 * source and as muted source.
 */
const hinge = 'artist:velvet-hinge';

describe('drafts', () => {
  test('are private, are published once, and tell the followers who want to know', async () => {
    const marisol = await visit('marisol');
    const juno = await visit('juno.park');
    const mara = await visit('mara.voss');
    const source = `profile:${sampleId('marisol')}`;
    // Muted before anything is published, so of the two members checked at the end only Juno
    // should be told.
    await mara.call('PUT', '/feed/preferences', { revision: 1, action: 'mute', source });
    const { id } = (await marisol.publish({}, 'mine')).body;
    // Publishing the same draft again must give back the first post's id and not make a second
    // post.
    const again = await marisol.call('POST', '/post-drafts/mine/publish', { revision: 1 });
    expect(again.body).toEqual({ id, alreadyPublished: true });
    // Somebody else's draft answers 404 whatever the method, so the answer does not reveal that it
    // exists.
    for (const method of ['GET', 'PUT', 'DELETE'])
      expect((await juno.call(method, '/post-drafts/mine', method === 'GET' ? undefined : {})).status).toBe(404);
    // Counts only notices that lead to the new post, so those already in the sample do not matter.
    const told = (name: string) => ownedBy(town.notices, sampleId(name)).filter(({ href }) => href.endsWith(id)).length;
    expect([told('juno.park'), told('mara.voss')]).toEqual([1, 0]);
  });

  test('the notice of a page’s post does not name its writer', async () => {
    startFollowing(town, sampleId('theo.l'), hinge);
    const { id } = (await (await visit('marisol')).publish({ publisher: hinge })).body;
    const notice = ownedBy(town.notices, sampleId('theo.l')).find(({ href }) => href.endsWith(id));
    // Searches the whole answer as text, so the writer's name would be noticed in whichever field
    // it turned up.
    const told = JSON.stringify(await (await visit('theo.l')).get(`/notifications/${notice?.id}`));
    expect([told.includes('Velvet Hinge posted'), told.includes('Marisol')]).toEqual([true, false]);
  });

  test('a post and its photo keep the same credits, whichever of them is edited', async () => {
    const mara = await visit('mara.voss');
    const { id } = (await mara.publish({ mediaId: 'roll-1', bandId: 'marrow' })).body;
    const { revision, credits } = await mara.get<MediaItem>('/media-library/roll-1');
    // The credits go back whole with one value replaced, under the revision just read. The band
    // was given with the post and the credit with the photo, and the post must show both.
    await mara.call('PUT', '/media-library/roll-1', { revision, fields: { credits: { ...credits, credit: 'Lino' } } });
    expect(await mara.get(`/posts/${id}`)).toMatchObject({ band: 'Marrow', credit: 'Lino' });
  });

  test('a save whose answer was lost can be repeated; another version is refused', async () => {
    const juno = await visit('juno.park');
    const save = async (body: string) =>
      (await juno.call('PUT', '/post-drafts/d', { revision: 0, fields: { body } })).status;
    // All three saves claim revision 0. The second repeats the first word for word and passes as a
    // retry; the third differs and is refused as a conflict. They run one after another, as each
    // is awaited within the list.
    expect([await save('one'), await save('one'), await save('two')]).toEqual([200, 200, 409]);
  });

  // Each row holds a title, the member, the draft's fields and the expected status: 403 when the
  // member may not do it, 400 when the fields cannot be accepted, 409 when the version named is
  // not the current one.
  test.each<[string, string, Partial<DraftFields>, number]>([
    ['an editor, as the band', 'cass.t', { publisher: hinge }, 200],
    ['a member without the right, as the band', 'theo.l', { publisher: hinge }, 403],
    ['an administrator, as the band', 'sol', { publisher: hinge }, 403],
    ['a member without posting access', 'lou.b', {}, 403],
    ['an unconfirmed address', 'remy.c', {}, 403],
    ['nothing', 'juno.park', { body: ' ' }, 400],
    ['a scene that cannot be chosen', 'juno.park', { sceneId: 'scene-saltgate' }, 400],
    ['somebody else’s photo', 'juno.park', { mediaId: 'post-5-photo' }, 400],
    ['an edit of somebody else’s post', 'juno.park', { editId: 'post-3', postRevision: 1 }, 403],
    ['an edit of an older version', 'ines.k', { editId: 'post-1', postRevision: 1 }, 409],
    ['an edit under another author', 'marisol', { editId: 'post-3', postRevision: 1, publisher: hinge }, 400],
    ['a photo whose details changed', 'mara.voss', { mediaId: 'post-5-photo', mediaRevision: 7 }, 409],
  ])('publishing %s', async (_, username, fields, status) => {
    // Makes Theo a member of the band without any positions, so his row tests a missing right and
    // not a missing membership.
    join(town, { account: sampleId('theo.l'), page: hinge, role: 'Band member', positions: [] });
    expect((await (await visit(username)).publish(fields)).status).toBe(status);
  });

  test('an edit by a bandmate keeps the photo, and says what changed', async () => {
    const cass = await visit('cass.t');
    const post = await cass.get<CommunityPost>('/posts/post-9');
    // The whole post is sent back as the draft's fields with only the body changed, so the change
    // log must list the body alone. The revision comes from the post just read, since an older one
    // would be refused.
    await cass.publish({ ...post, body: 'Ten songs.', editId: post.id, postRevision: post.revision });
    expect(await cass.get('/posts/post-9')).toMatchObject({ image: post.image, changeLog: [{ fields: ['body'] }] });
  });
});

test.each<[string, string, string, boolean]>([
  ['for followers', 'post-4', 'juno.park', true],
  ['for followers', 'post-4', 'theo.l', false],
  ['of a private page', 'post-14', 'mara.voss', true],
  ['of a private page', 'post-14', 'juno.park', false],
  ['for nobody', 'post-15', 'sol', false],
  ['hidden by staff', 'post-hidden', 'juno.park', false],
  ['held back', 'post-held', 'juno.park', false],
  ['of somebody who blocked them', 'post-5', 'dev.p', false],
])('page, feed and search agree about a post %s (%s, read by %s)', async (_, id, username, isSeen) => {
  // Applies to every row, but matters only for the last, in which the blocked member is the
  // reader.
  block(town, sampleId('mara.voss'), sampleId('dev.p'));
  const reader = await visit(username);
  // Asks the same question in three places: the post's own address by status, the feed and the
  // search by looking for its id.
  const seen = [
    (await reader.call('GET', `/posts/${id}`)).status === 200,
    (await reader.feed('type=post')).items.some((update) => update.id === id),
    (await reader.search('kind=post&scope=all')).some((hit) => hit.id === id),
  ];
  // Comparing all three at once shows in a failure which place disagrees.
  expect(seen).toEqual([isSeen, isSeen, isSeen]);
});

describe('the feed', () => {
  test('cuts later pages from the first one’s snapshot', async () => {
    const juno = await visit('juno.park');
    const { nextOffset, until } = await juno.feed();
    // The first page's until goes back as through, which pins the later page to the moment the
    // first was read.
    const second = async () => (await juno.feed(`offset=${nextOffset}&through=${until}`)).items.map(({ id }) => id);
    const before = await second();
    // Puts the new post clearly after the snapshot. Without the step it would carry the same time
    // as the snapshot's end.
    town.clock.set(town.clock.now() + 1000);
    await (await visit('marisol')).publish({});
    // Compares ids in order: a new post let in at the top would push each later one down a place.
    expect(await second()).toEqual(before);
  });

  test('counts followed posts until they were seen, but none of a muted source', async () => {
    const juno = await visit('juno.park');
    const marisol = await visit('marisol');
    const { until: through } = await juno.feed();
    // Each call reports the same moment as seen, so asking for the count does not mark the later
    // post as seen.
    const unread = async () => (await juno.call<FeedSeen>('POST', '/feed/seen', { through })).body.unreadFollowPosts;
    expect(await unread()).toBe(0);
    town.clock.set(town.clock.now() + 1000);
    await marisol.publish({ publisher: hinge });
    expect(await unread()).toBe(1);
    const mute = () => juno.call('PUT', '/feed/preferences', { revision: 1, action: 'mute', source: hinge });
    // The list is evaluated in order. The first mute uses up revision 1, the second sends that
    // revision again and gets 409, and the count is then asked for with the mute in force.
    expect([(await mute()).status, (await mute()).status, await unread()]).toEqual([200, 409, 0]);
    // An update can have several sources, so the keys of all of them are gathered before looking
    // for the muted one.
    expect((await juno.feed()).items.flatMap(({ sources }) => sources.map(({ key }) => key))).not.toContain(hinge);
  });

  test('turns a source’s notifications off for the inbox too', async () => {
    const juno = await visit('juno.park');
    const change = { revision: 1, action: 'notifications', source: hinge, enabled: false };
    const { body } = await juno.call<FeedPreferences>('PUT', '/feed/preferences', change);
    expect(body.notifications[hinge]).toBe(false);
    // The change was sent to the feed's preferences, yet the page must also be in the inbox's own
    // list of muted sources.
    expect(town.noticeSettings.get(sampleId('juno.park'))?.muted).toContain(hinge);
  });
});

test('a search finds ghosts only for an administrator who asks, and tells little of a private page', async () => {
  const juno = await visit('juno.park');
  const sol = await visit('sol');
  const quill = 'kind=people&q=quill';
  // The three results are joined into one list, which is empty only if each search found nothing,
  // the administrator's plain one included.
  expect([await juno.search(quill), await sol.search(quill), await juno.search(`${quill}&suggest=1`)].flat()).toEqual(
    [],
  );
  expect(await sol.search(`${quill}&includeGhost=1`)).toHaveLength(1);
  // Asking for ghosts without the right is refused outright and not answered with an empty list.
  expect((await juno.call('GET', `/search?${quill}&includeGhost=1`)).status).toBe(403);
  const [nadia] = await juno.search('kind=people&q=PETRÓV');
  // The person is still found, but with a reaction total of 0 and, as the next check shows, no
  // accent field at all.
  expect(nadia).toMatchObject({ profileAccessible: false, reactionTotal: 0 });
  expect(nadia).not.toHaveProperty('accent');
});

test('a report sent again is one case', async () => {
  const juno = await visit('juno.park');
  const report = { requestId: 'r', targetType: 'post', targetId: 'post-3', category: 'spam', reason: 'One' };
  const send = async (more = {}) => (await juno.call('POST', '/reports', { ...report, ...more })).status;
  // Both refused reports carry the same requestId as the valid one, so a refusal must not use that
  // id up.
  const refused = [await send({ evidenceLinks: ['javascript:1'] }), await send({ evidenceMediaId: 'post-5-photo' })];
  expect([...refused, await send(), await send()]).toEqual([400, 400, 200, 200]);
  // Matching against a list also checks its length, so a second case for the same post would fail
  // here, as would a second message in the case.
  expect(
    ownedBy(town.cases, sampleId('juno.park')).filter(({ report }) => report?.targetId === 'post-3'),
  ).toMatchObject([{ lane: 'restricted', messages: [{ body: 'One' }] }]);
});
