/*
 * Checks that hiding, archiving or ending a membership takes effect wherever the thing could still
 * be read. The tests change a fresh town directly through the server's own functions, then read it
 * as a signed-in member through the app, so what counts is the answer and not the store. A crawl
 * over many addresses finds every place that still mentions something. Several tests also undo the
 * change or compare two readers, to show that access is worked out at each reading.
 */
import { beforeEach, expect, test } from 'vitest';
import type { ReportReceipt } from '../../site/records/case-records.ts';
import type { NotificationDetail } from '../../site/records/notification-records.ts';
import type { CommunityPost } from '../../site/records/post-records.ts';
import { visit } from '../../testing/visits.ts';
import type { Account } from '../account/people.ts';
import { endMembership, setArchived } from '../pages/access/membership.ts';
import { lookValues, publishLook } from '../pages/page-looks.ts';
import { join } from '../pages/teams.ts';
import { sampleId } from '../sample/sample-people.ts';
import { createApp } from '../server/app.ts';
import { openTown, type Town } from '../server/town.ts';
import type { StoredCase } from '../staff/cases.ts';
import { reportedTarget, targetOf } from '../staff/moderation/targets.ts';
import { tell } from './notices.ts';
import { addPost } from './posts.ts';
import { samplePicture } from './sample-media.ts';

let town: Town;
let app: ReturnType<typeof createApp>;
// The app is built over the town just opened, so both must be replaced together. Otherwise a
// picture hidden in one test would stay hidden in the next.
beforeEach(() => {
  town = openTown();
  app = createApp(town);
});

const hinge = 'artist:velvet-hinge';
const cass = sampleId('cass.t');
const marisol = sampleId('marisol');
const yuki = sampleId('yuki.b');
/**
 * A function, because the town does not exist yet when this module loads and is another one in
 * each test.
 */
const admin = () => town.accounts.get(sampleId('sol')) as Account;
/**
 * The widest feed there is to ask for. The test of archived pages swaps the text type=all for
 * another type, so those words must stay in it.
 */
const feed = '/feed?mode=explore&period=all&type=all&sort=recent&location=all_locations';

/** The addresses whose answer to this member contains these words. */
const placesOf = async (words: RegExp, username = 'cass.t'): Promise<string[]> => {
  const { call } = await visit(app, username);
  // Stories and galleries are read from the town at each call, so those that a test adds
  // beforehand are visited too.
  const addresses = [
    ...[
      '/bootstrap',
      '/photos',
      feed,
      '/videos?artistId=velvet-hinge',
      '/scene-directory',
      '/connections?tab=following',
    ],
    ...['artist', 'venue', 'people', 'photo', 'post'].map((kind) => `/search?kind=${kind}&scope=all&sort=new`),
    ...['', '/kit', '/tag-notifications'].map((more) => `/bands/velvet-hinge${more}`),
    ...['posts', 'reposts', 'photos'].map((more) => `/shared-pages/artist/velvet-hinge/${more}`),
    ...['/venues/corner-cellar', '/events/second-hand-moon', '/events/coat-check-blues'],
    ...['yuki.b', 'marisol'].flatMap((name) => [`/profiles/${name}`, `/posts?author=${name}`]),
    ...[...town.stories.keys()].map((id) => `/editorial/${id}`),
    ...[...town.galleries.keys()].map((id) => `/galleries/${id}`),
  ];
  const places = [];
  for (const address of addresses) {
    const { status, body } = await call('GET', address);
    // A failed call would contain none of the words and look like a successful removal, so
    // anything but 200 stops the test and names the address.
    expect(status, address).toBe(200);
    // The whole answer is searched as text, so a mention counts in whatever field it stands, links
    // included.
    if (words.test(JSON.stringify(body))) places.push(address);
  }
  return places;
};

test('a picture that moderation hides leaves every page, and comes back with its restoration', async () => {
  const { id } = samplePicture(town, { id: 'band-upload', account: marisol, shot: 'stage' });
  // The current look is spread first, so that only its photo changes.
  publishLook(town, hinge, { ...lookValues(town, hinge), photo: id });
  // With an empty body the picture is all this post has. Its id is part of the pattern below, so
  // the post itself must vanish along with the picture.
  addPost(town, { id: 'only-a-photo', account: marisol, body: '', mediaId: id });
  const ids = [...town.media.keys()];
  // The quote or slash after the id marks its end, so that hinge-8 would not also match an address
  // with hinge-80.
  const shown = new RegExp(`/community/media/(${ids.join('|')})["/]|only-a-photo`);
  const before = await placesOf(shown);
  // Shows that the pattern finds pictures at all; without it, the empty list expected later could
  // prove nothing.
  expect(before).toContain('/events/second-hand-moon');
  for (const id of ids) targetOf(town, 'media', id)?.block?.(true);
  expect(await placesOf(shown)).toEqual([]);
  for (const id of ids) targetOf(town, 'media', id)?.block?.(false);
  // The addresses are visited in a fixed order, so equal lists mean that every place has its
  // pictures back.
  expect(await placesOf(shown)).toEqual(before);
});

test('a hidden post leaves every list, and the notice of it leads nowhere', async () => {
  const { id } = addPost(town, { account: marisol, body: 'Zebra crossing', bandId: 'velvet-hinge' });
  // The notice is sent while the post is still up, so its ending has to come from the later block.
  const notice = tell(town, { account: cass, kind: 'notification', text: 'News', href: `#/post/${id}` });
  const { call } = await visit(app, 'cass.t');
  const isEnded = async () => (await call<NotificationDetail>('GET', `/notifications/${notice?.id}`)).body.accessEnded;
  // Four addresses show the post to cass. Another address in the crawl that lists posts would
  // change this number.
  expect([(await placesOf(/Zebra/)).length, await isEnded()]).toEqual([4, false]);
  targetOf(town, 'post', id)?.block?.(true);
  expect([await placesOf(/Zebra/), await isEnded()]).toEqual([[], true]);
});

test('the report of a repost reaches moderation as one of its photo', async () => {
  const [repost] = town.reposts.values();
  // The type says photo but the id is that of the repost, and moderation has to get from one to
  // the other.
  const report = { requestId: 'r', targetType: 'photo', targetId: repost?.id, category: 'rights', reason: 'Mine.' };
  const { body } = await (await visit(app, 'juno.park')).call<ReportReceipt>('POST', '/reports', report);
  expect(reportedTarget(town, town.cases.get(body.id) as StoredCase)?.account).toBe(yuki);
});

test('an archived page is not introduced in the feed, and takes no reposts', async () => {
  setArchived(town, hinge, true, admin(), 'Split up.');
  const { call } = await visit(app, 'marisol');
  // The text relies on type standing directly before id in the answer, so a change to the order of
  // those fields has to be followed here.
  expect(JSON.stringify((await call('GET', feed.replace('type=all', 'type=artist'))).body)).not.toContain(
    '"type":"artist","id":"velvet-hinge"',
  );
  const repost = await call('POST', '/shared-pages/artist/velvet-hinge/reposts', {
    photoId: 'hinge-8',
    reposted: true,
  });
  expect(repost.status).toBe(403);
});

test('a post’s credit follows a renamed band, and links no photographer who takes no tags', async () => {
  // The stored name Old disagrees with the band's id on purpose: the answer must take the current
  // name, Marrow, from the id.
  const { id } = addPost(town, { account: marisol, body: 'Hi', bandId: 'marrow', band: 'Old', photographerId: yuki });
  Object.assign(town.profiles.get(yuki)?.sharing ?? {}, { tags: 'only_you' });
  const read = async (name: string) => {
    const { body } = await (await visit(app, name)).call<CommunityPost>('GET', `/posts/${id}`);
    return [body.band, body.photographerId, body.photographerUsername];
  };
  // The author still gets the photographer's id back, while another reader gets none. The username
  // is withheld from both.
  expect(await read('cass.t')).toEqual(['Marrow', undefined, undefined]);
  expect(await read('marisol')).toEqual(['Marrow', yuki, undefined]);
});

test.each([
  [hinge, '#/band-workspace/velvet-hinge/rehearsals?poll=1'],
  ['promoter:kx', '#/organization/promoter/kx/manage/credits'],
])('notices of %s end with the membership, until it is given again', async (page, href) => {
  // Only the promoter's case needs this organization; the band is there from the start.
  town.organizers.set('kx', { id: 'kx', name: 'K.X', sceneId: '' });
  const rejoin = () => join(town, { account: cass, page, role: 'member', positions: [] });
  const notice = tell(town, { account: cass, kind: 'work', text: 'News', href });
  const { call } = await visit(app, 'cass.t');
  // The link is asked for anew each time, since the same notice must change its answer as the
  // membership ends and returns.
  const leadsTo = async () => (await call<NotificationDetail>('GET', `/notifications/${notice?.id}`)).body.href;
  rejoin();
  endMembership(town, page, cass, admin(), 'Left town.');
  expect(await leadsTo()).toBe('#/notifications');
  rejoin();
  // The original link comes back, query included, so ending a membership must not overwrite what
  // the notice holds.
  expect(await leadsTo()).toBe(href);
});
