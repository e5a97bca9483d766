/*
 * Drives the video desk through its HTTP paths as several members of one town, and checks both the
 * desk's answers and the public video list. The first test follows a change of capture owner and
 * what each side can still see. The second takes an approved cut through clearance, release,
 * premiere and publication, then down again. The steps within a test build on each other, so their
 * order matters.
 */
import { beforeEach, expect, test } from 'vitest';
import type { VideoList } from '../../../site/records/music-records.ts';
import type { VideoProject, VideoWorkList } from '../../../site/records/video-work-records.ts';
import { visit } from '../../../testing/visits.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { createApp } from '../../server/app.ts';
import { openTown, type Town } from '../../server/town.ts';

let town: Town;
// A new town for each test, since both change projects, and the second also moves the clock and
// the host's answer.
beforeEach(() => {
  town = openTown();
});

const desk = '/workspace/video';
/**
 * Each visitor gets an app of their own, but all share `town`, so one person's step is visible to
 * the others at once.
 */
const as = async (username: string, id: string) => {
  const { call } = await visit(createApp(town), username);
  const view = async () => (await call<VideoProject>('GET', `${desk}/${id}`)).body;
  // The revision is read at the moment of the call, so steps by others in between do not make it
  // stale. `more` comes last and can replace it.
  const step = async (action: string, more: object = {}) =>
    (await call('POST', `${desk}/${id}`, { action, revision: town.videos.get(id)?.revision, ...more })).status;
  const shown = async () => (await call<VideoList>('GET', `/videos?projectId=${id}`)).body.items[0];
  return { call, view, step, shown };
};

test('a replacement gets an offer and no earlier link; the one replaced keeps only their own submissions', async () => {
  const id = 'low-tide-live';
  const lead = await as('ines.k', id);
  const former = await as('kit.a', id);
  const next = await as('lena.w', id);
  expect((await next.call('GET', `${desk}/${id}`)).status).toBe(404);
  expect((await former.view()).data.edit.compensation).toBeUndefined();
  expect(await former.step('reassign', { role: 'capture', owner: sampleId('lena.w') })).toBe(403);
  // The manager's right admits this step, so the refusal comes from `reassign` itself: 400, not
  // the 403 above.
  expect(await lead.step('reassign', { role: 'publish', owner: sampleId('lena.w') })).toBe(400);
  await lead.step('reassign', { role: 'capture', owner: sampleId('lena.w') });
  const source = {
    title: 'Wide',
    url: 'https://drive.google.com/file/d/1',
    credit: 'Lena',
    uses: ['edit'],
    authorized: true,
  };
  // The capture is offered but not accepted, so `source` is closed. The reply passes the table of
  // steps through `ownCapture`, and is refused inside `reply` because the edit is not hers.
  expect([await next.step('source', source), await next.step('reply', { role: 'edit', response: 'accept' })]).toEqual([
    403, 403,
  ]);
  await next.step('reply', { role: 'capture', response: 'accept' });
  // The second link merely begins like a known host; its real host ends in `example.org`.
  for (const wrong of [
    { url: 'javascript:alert(1)' },
    { url: 'https://dropbox.com.example.org/a' },
    { authorized: false },
  ])
    expect(await next.step('source', { ...source, ...wrong })).toBe(400);
  // The old revision is refused first and changes nothing, so the same source then goes through.
  expect([await next.step('source', { ...source, revision: 1 }), await next.step('source', source)]).toEqual([
    409, 200,
  ]);
  // Her own link is there, but the earlier source comes with an empty one: it was shared with the
  // team before she joined.
  expect((await next.view()).sources.map(({ data }) => data.url)).toEqual([source.url, '']);
  expect((await former.call('GET', `${desk}/${id}`)).status).toBe(404);
  expect(JSON.stringify((await former.call<VideoWorkList>('GET', desk)).body.ownSources)).toContain(`${id}.mp4`);

  // A cut that uses a source without public permission can be approved, but never cleared.
  const sourceIds = (await next.view()).sources.map((one) => one.id);
  await (await as('dev.p', id)).step('version', { ...source, sourceIds, publicAllowed: true });
  const versionId = (await lead.view()).versions[0]?.id;
  expect(await lead.step('review', { versionId, versionRevision: 1, decision: 'approve' })).toBe(200);
  // The wide shot permits `edit` alone, so `obstacleTo` stops the clearance although both notes
  // are given.
  expect(await lead.step('rights', { versionId, state: 'cleared', participants: 'All', note: 'Signed' })).toBe(400);
});

test('a video is public only when cleared, due and found, and comes down with a withdrawn permission', async () => {
  const id = 'last-warm-night-live';
  const reviewer = await as('ines.k', id);
  const publisher = await as('ida.g', id);
  const camera = await as('kit.a', id);
  const details = {
    title: 'The last song',
    url: 'https://www.youtube.com/shorts/abcdefghijk',
    thumbnailId: 'still-bass-first',
    credits: 'Kit, Dev',
    participants: 'The band',
    captionStatus: 'none',
    chaptersVerified: true,
    chapterLines: '0:00 Tuning\n\n1:02:05 The song',
    releaseAt: new Date(town.clock.now() + 3_600_000).toISOString(),
  };
  const publish = () => publisher.step('publish', { playbackConfirmed: true });
  // The sample ends at the approval with its rights pending, so even complete details are refused.
  expect(await publisher.step('release', details)).toBe(400);
  const { approvedVersionId: versionId } = (await reviewer.view()).data;
  await reviewer.step('rights', { versionId, state: 'cleared', participants: 'All', note: 'Signed' });
  for (const wrong of [
    { thumbnailId: 'delivery-1' },
    { chapterLines: 'Tuning' },
    { chaptersVerified: false },
    { captionStatus: 'transcript' },
  ])
    expect(await publisher.step('release', { ...details, ...wrong })).toBe(400);
  // With `captionStatus` at `none` a transcript may be saved, but the public list below must show
  // it empty.
  const drafted = { ...details, transcript: 'Not checked yet' };
  expect([await reviewer.step('release', details), await publisher.step('release', drafted)]).toEqual([403, 200]);
  // Saved details alone show nothing in public, and publishing an hour early is refused. Only the
  // premiere then succeeds.
  expect([await camera.shown(), await publish(), await publisher.step('schedule')]).toEqual([undefined, 400, 200]);

  // Two hours on, the release time has passed by one hour.
  town.clock.set(town.clock.now() + 7_200_000);
  town.videoHost.confirms = false;
  // The unconfirmed link still answers 200, and the video stays listed as scheduled.
  expect([await publish(), (await camera.shown())?.state]).toEqual([200, 'scheduled']);
  town.videoHost.confirms = true;
  await publish();
  expect(await camera.shown()).toMatchObject({
    state: 'published',
    videoId: 'abcdefghijk',
    transcript: '',
    chapters: [{ seconds: 0 }, { seconds: 3725 }],
  });
  // A changed link has not been checked yet, so the video comes down.
  await publisher.step('release', { ...details, url: 'https://youtu.be/another-one' });
  expect(await camera.shown()).toBeUndefined();
  // Puts the video up again, so that the withdrawal below has something to take down.
  await publish();

  const withdraw = `${desk}/source/${(await camera.view()).sources[0]?.id}`;
  expect((await publisher.call('POST', withdraw, { action: 'withdraw', revision: 1 })).status).toBe(404);
  await camera.call('POST', withdraw, { action: 'withdraw', revision: 1 });
  // The withdrawn source belongs to the approved cut, so the clearance no longer holds and
  // publishing again is refused.
  expect([await camera.shown(), await publish()]).toEqual([undefined, 400]);
});
