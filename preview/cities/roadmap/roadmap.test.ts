/*
 * Drives the app through its routes as several people of the sample town, and compares the status
 * codes and what each of them can read afterwards. The tests cover show series, prompt recaps,
 * co-publications, learnings and companion clips. The app and the tests share one town object, so
 * a test can also change a stored record directly and see the effect in the next answer. Within a
 * test the order of calls matters, as saves raise the revisions that later calls must send.
 */
import { beforeEach, expect, test } from 'vitest';
import type { VideoList } from '../../../site/records/music-records.ts';
import type {
  CoPublicationList,
  PostShowLearning,
  PostsOfPage,
  PromptView,
  SeriesOfShow,
  SeriesView,
} from '../../../site/records/roadmap-records.ts';
import type { VideoProject } from '../../../site/records/video-work-records.ts';
import { visit } from '../../../testing/visits.ts';
import type { StoredPost } from '../../posts/posts.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { createApp } from '../../server/app.ts';
import { openTown, type Town } from '../../server/town.ts';

let town: Town;
let app: ReturnType<typeof createApp>;
// A new town for each test keeps edits and raised revisions from reaching the next one.
beforeEach(() => {
  town = openTown();
  app = createApp(town);
});

/**
 * Without a username the calls are those of a visitor. Sending returns just the status, so a
 * refusal is a number to compare and not an exception.
 */
const as = async (username?: string) => {
  const { call } = await visit(app, username);
  return {
    read: async <Answer>(route: string) => (await call<Answer>('GET', route)).body,
    status: async (route: string) => (await call('GET', route)).status,
    send: async (route: string, sent: object, method = 'PUT') => (await call(method, route, sent)).status,
  };
};

test('a series tells of public dates only, and keeps a show that is no longer public', async () => {
  const [visitor, fan, ida] = await Promise.all([as(), as('juno.park'), as('ida.g')]);
  const route = '/entry/show-series/rust-carnival';
  const linked = async () => (await visitor.read<SeriesOfShow>('/entry/show-series?event=rust-carnival')).items.length;
  expect(await linked()).toBe(1);
  // Changes the stored show in place. With a wrong id this would touch an empty object, and the
  // next expectation would fail.
  Object.assign(town.shows.get('rust-carnival') ?? {}, { published: false });
  expect(await linked()).toBe(0);
  const year = town.shows.get('rust-carnival-year-one');
  Object.assign(year ?? {}, { occurrence: { state: 'postponed' } });
  const { record: told, events } = await visitor.read<SeriesView>(route);
  // The unpublished show still counts here: the series keeps both ids, although that show's own
  // page no longer links to it.
  expect(told?.eventIds).toHaveLength(2);
  // A postponed show has no valid date, so the old one moves to previousDate.
  expect(events[0]).toMatchObject({ id: 'rust-carnival-year-one', date: '', previousDate: year?.date });
  expect([await visitor.status('/entry/show-series/vault-sessions'), await fan.status(`${route}?manage=1`)]).toEqual([
    404, 403,
  ]);

  const { record, options } = await ida.read<SeriesView>(`${route}?manage=1`);
  // The options must include the shows already in the series, or saving the form unchanged would
  // lose them.
  expect(options?.map(({ id }) => id)).toEqual(expect.arrayContaining(record?.eventIds ?? []));
  expect(await fan.send(route, { ...record })).toBe(403);
  expect(await ida.send(route, { ...record, eventIds: ['untitled-spring-thing'] })).toBe(400);
  // The same record goes out twice. The first save raises the revision, so the second is out of
  // date and gets 409.
  expect([await ida.send(route, { ...record }), await ida.send(route, { ...record })]).toEqual([200, 409]);
});

test('a recap holds only what was opted in and selected, for as long as its writer stands by it', async () => {
  const [visitor, juno, host] = await Promise.all([as(), as('juno.park'), as('ines.k')]);
  const route = '/entry/community-prompts/walk-home';
  // Revision 0 stands for a first response, and the missing consent keeps the answer between
  // writer and host.
  const answer = { action: 'respond', answer: 'A lullaby', credit: 'J.', revision: 0 };
  expect([await visitor.send(route, answer), await juno.send(route, answer)]).toEqual([401, 200]);
  expect(JSON.stringify(await visitor.read(route))).not.toMatch(/lullaby|opener/);
  expect(await juno.send(route, { action: 'close', revision: 1 })).toBe(403);
  expect(await host.send(route, { action: 'close', revision: 1 })).toBe(200);
  // The revision is right, so the 400 comes from the closed prompt.
  expect(await juno.send(route, { ...answer, revision: 1 })).toBe(400);

  const { responses = [] } = await host.read<PromptView>(route);
  // Closing raised the prompt from revision 1 to 2. The refused first recap below does not raise
  // it, so 2 fits both calls.
  const recap = (selections: object[]) => host.send(route, { action: 'recap', revision: 2, selections });
  // The full list includes juno's answer without consent, so the whole selection is refused
  // instead of being trimmed.
  expect([await recap(responses), await recap(responses.filter(({ consent }) => consent))]).toEqual([409, 200]);
  expect((await visitor.read<PromptView>(route)).recap).toMatchObject([{ credit: 'Marisol' }]);
  await (await as('marisol')).send(route, { action: 'withdraw', revision: 1 });
  // The only chosen response was withdrawn, so the recap disappears without any act of the host.
  expect((await visitor.read<PromptView>(route)).recap).toBeUndefined();
});

test('a post stands on a page once that has accepted these very words, and never beyond its audience', async () => {
  const [visitor, fan, ines, band] = await Promise.all([as(), as('juno.park'), as('ines.k'), as('marisol')]);
  const route = '/co-publications/post-1';
  const target = 'artist:velvet-hinge';
  const isPlaced = async (reader = fan) =>
    (await reader.read<PostsOfPage>(`/entry/co-publications/page/${target}`)).items.some(
      ({ postId }) => postId === 'post-1',
    );
  // Reads the current revision through the band before each answer, since it changes with every
  // action and with every edit of the post. A refusal then comes from the rights and not from an
  // old number.
  const answer = async (who: typeof fan, action: string) =>
    who.send(route, { action, target, revision: (await band.read<CoPublicationList>(route)).items[0]?.revision });

  expect([
    await fan.send(route, { action: 'invite', target }),
    await ines.send(route, { action: 'invite', target }),
  ]).toEqual([403, 200]);
  expect((await fan.read<CoPublicationList>(route)).items).toEqual([]);
  // The awaits in an array run from left to right, so the second entry shows the state after the
  // refused acceptance.
  expect([await answer(ines, 'accept'), await isPlaced()]).toEqual([403, false]);
  // The fan now sees the post on the page, while a visitor gets nothing, even from an accepted
  // placement.
  expect([await answer(band, 'accept'), await isPlaced(), await isPlaced(visitor)]).toEqual([200, true, false]);

  const post = town.posts.get('post-1') as StoredPost;
  const fields = { ...post, body: 'In other words.', editId: post.id, postRevision: post.revision };
  await ines.send('/post-drafts/edit', { revision: 0, fields });
  expect(await ines.send('/post-drafts/edit/publish', { revision: 1 }, 'POST')).toBe(200);
  const told = [...town.notices.values()].filter(({ text }) => text.startsWith('A post on Velvet Hinge was edited'));
  // Both people who can publish for the band are told, not just the one who accepted.
  expect(told.map(({ account }) => account).sort()).toEqual(['cass.t', 'marisol'].map(sampleId));
  // Hidden after the edit, accepted anew, visible again: the middle call has to run between the
  // two looks.
  expect([await isPlaced(), await answer(band, 'accept'), await isPlaced()]).toEqual([false, 200, true]);
  // Narrows the audience without a new revision, so the placement becomes unavailable and not
  // merely changed. The band still finds its row, but with an empty preview.
  post.audience = 'only_you';
  expect([await isPlaced(), (await band.read<CoPublicationList>(route)).items[0]?.preview.body]).toEqual([false, '']);
  // The right to offer the post is checked before the target, hence 403 and not 400.
  expect(await band.send('/co-publications/post-4', { action: 'invite', target: 'venue:corner-cellar' })).toBe(403);
});

test('a learning is carried into a later show once, as a task that only its people see', async () => {
  const [rafa, ines, fan] = await Promise.all([as('rafa.d'), as('ines.k'), as('juno.park')]);
  const route = '/workspace/learnings/last-warm-night';
  expect(await fan.status(route)).toBe(403);
  const { record } = await rafa.read<PostShowLearning>(route);
  const carried = { ...record, nextId: 'exit-sign', title: 'Load in earlier' };
  // Rafa may edit the note but is not offered this later show; for Ines the show is fine and the
  // title is missing. Neither refusal raises the revision.
  expect([await rafa.send(route, carried), await ines.send(route, { ...carried, title: '' })]).toEqual([400, 400]);
  // The second call sends the new revision 2, so its 409 is due to the task that is linked
  // already.
  expect([await ines.send(route, carried), await ines.send(route, { ...carried, revision: 2 })]).toEqual([200, 409]);
  const { linked } = await ines.read<PostShowLearning>(route);
  expect(town.tasks.get(linked?.taskId ?? '')).toMatchObject({ show: 'exit-sign', title: 'Load in earlier' });
  // Rafa has no rights on the task: he learns that one exists, but gets neither its title nor a
  // list of later shows.
  expect(await rafa.read(route)).toEqual({
    show: expect.anything(),
    record: { ...record, revision: 2 },
    hasLinked: true,
  });
});

test('a companion clip is public only while it is reviewed, available and its release is out', async () => {
  const [kit, reviewer, publisher, fan] = await Promise.all([as('kit.a'), as('ines.k'), as('ida.g'), as('juno.park')]);
  const route = '/workspace/video/break-room-session';
  // Fetches the revision before each action, so that an expected refusal tests the rule and not an
  // outdated form.
  const step = async (who: typeof kit, action: string, more: object = {}) =>
    who.send(route, { action, revision: (await who.read<VideoProject>(route)).revision, ...more }, 'POST');
  const shown = async () =>
    (await fan.read<VideoList>('/videos?projectId=break-room-session')).items[0]?.companion?.title;
  const clip = {
    title: 'Encore',
    url: 'https://youtube.com/shorts/abcdefghijk',
    credit: 'Kit',
    transcript: 'Hum',
    rightsConfirmed: true,
  };

  expect(await step(kit, 'clip-save', { ...clip, url: 'javascript:alert(1)' })).toBe(400);
  // Publishing fails with 409 while nobody has reviewed the clip.
  expect([await step(kit, 'clip-save', clip), await step(publisher, 'clip-publish')]).toEqual([200, 409]);
  const checked = { captionConfirmed: true };
  // Kit, who saved the clip, cannot approve it; another person has to.
  expect([await step(kit, 'clip-approve', checked), await step(reviewer, 'clip-approve', checked)]).toEqual([403, 200]);
  town.videoHost.confirms = false;
  // An approved clip still needs the video host's confirmation at the moment of publishing.
  expect([await step(publisher, 'clip-publish'), await shown()]).toEqual([400, undefined]);
  town.videoHost.confirms = true;
  expect([await step(publisher, 'clip-publish'), await shown()]).toEqual([200, 'Encore']);

  await step(publisher, 'unpublish');
  await step(publisher, 'publish', { playbackConfirmed: true });
  // Publishing the release again does not bring the clip back. It can still be removed once, and a
  // second removal finds nothing.
  expect([await shown(), await step(kit, 'clip-remove'), await step(kit, 'clip-remove')]).toEqual([
    undefined,
    200,
    409,
  ]);
});
