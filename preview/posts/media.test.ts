/*
 * Sends requests to the real routes of an app on a newly opened town, and checks what uploading,
 * publishing, hiding, sharing and reposting do for different members. Two sessions from `visit` in
 * one test share that town, so a change made by one member is observed through the answers another
 * gets. Edits carry the revision of the file they are based on, which is why the helpers read a
 * file before they change it. The tests rely on the town's sample members and pictures, such as
 * `roll-1` and `hinge-1`.
 */
import { beforeEach, expect, test } from 'vitest';
import type { MediaItem, MediaLibraryResult } from '../../site/records/media-records.ts';
import type { PagePhotoMenu, PhotoView, RepostList } from '../../site/records/photo-records.ts';
import type { Profile } from '../../site/records/profile-records.ts';
import { visit as visitTown } from '../../testing/visits.ts';
import { createApp } from '../server/app.ts';
import { openTown } from '../server/town.ts';

/**
 * Replaced before each test, so no upload, credit or hidden file carries over into the next one.
 */
let app: ReturnType<typeof createApp>;
beforeEach(() => {
  app = createApp(openTown());
});
/**
 * Reads `app` when it is called, not when it is defined, and so reaches the town of the running
 * test.
 */
const visit = (username?: string) => visitTown(app, username);
type Browser = Awaited<ReturnType<typeof visit>>;

/**
 * Twelve bytes laid out like the start of a WebP file: RIFF, four bytes in place of the size, then
 * WEBP. No image data follows.
 */
const base64 = Buffer.from('RIFF....WEBP').toString('base64');
const upload = async (who: Browser) => (await who.call<{ id: string }>('POST', '/uploads', { base64 })).body.id;
const file = async (who: Browser, id: string) => (await who.call<MediaItem>('GET', `/media-library/${id}`)).body;
/**
 * Fetches the current revision first, so that a refusal comes from the fields and not from an
 * outdated revision.
 */
const change = async (who: Browser, id: string, fields: object) =>
  who.call('PUT', `/media-library/${id}`, { revision: (await file(who, id)).revision, fields });
/**
 * Sends whole items, each with its current revision, in the order of the ids given.
 */
const bulk = async (who: Browser, action: string, ...ids: string[]) =>
  who.call('POST', '/media-library/bulk', { action, items: await Promise.all(ids.map((id) => file(who, id))) });
/**
 * The answers keep the order of `people`, so a test can compare them by position. `address` may
 * end in `/preview` or `/original`.
 */
const served = (address: string, ...people: Browser[]) =>
  Promise.all(people.map(async ({ ask }) => (await ask(`/community/media/${address}`)).ok));

test('an upload is served to its owner and to the audience of what shows it; the original only to its owner', async () => {
  const juno = await visit('juno.park');
  const theo = await visit('theo.l');
  const visitor = await visit();
  const id = await upload(juno);
  // Saves the same journal entry with sharing on or off; nothing else differs between the two
  // calls.
  const remember = (sharePhotos: boolean) =>
    juno.call('PUT', '/show-journal', { title: 'A night', photos: [id], featured: true, sharePhotos });
  expect(await served(id, juno, theo, visitor)).toEqual([true, false, false]);
  await remember(true);
  expect(await served(`${id}/preview`, juno, theo, visitor)).toEqual([true, true, false]);
  expect(await served(`${id}/original`, juno, theo)).toEqual([true, false]);
  await remember(false);
  expect(await served(id, theo)).toEqual([false]);
  expect((await theo.call('GET', `/media-library/${id}`)).status).toBe(404);
});

test('publishing needs credits and permission, and is done for all selected files or for none', async () => {
  const mara = await visit('mara.voss');
  const juno = await visit('juno.park');
  const view = (id: string) => juno.call<PhotoView>('GET', `/photos/${id}/view`);
  // `roll-2` goes first on purpose: if files were published one by one, it would be public before
  // `roll-1` is refused. The 404 below shows that it is not.
  const refused = await bulk(mara, 'publish', 'roll-2', 'roll-1');
  expect([refused.status, refused.body]).toEqual([
    400,
    { error: expect.stringMatching(/^Photos? [\d, ]+ of your selection: /) },
  ]);
  expect((await view('roll-2')).status).toBe(404);
  // A permitted use without a rights attestation is refused; the next change sends both together.
  expect((await change(mara, 'roll-1', { permittedUses: ['portfolio'] })).body.error).toContain('permission');
  const credits = { bandId: 'velvet-hinge', venue: 'A porch', credit: 'Mara' };
  await change(mara, 'roll-1', {
    creatorName: 'Mara',
    credits,
    rightsAttestation: 'creator',
    permittedUses: ['portfolio'],
  });
  expect((await bulk(mara, 'publish', 'roll-2', 'roll-1')).status).toBe(200);
  // The credits name the band only by its id, so its name in the label has to be looked up.
  expect((await view('roll-1')).body.photo.label).toBe('Velvet Hinge • A porch • Mara');
  // `roll-1` has changed since revision 1, so even an edit without fields is a conflict.
  expect((await mara.call('PUT', '/media-library/roll-1', { revision: 1, fields: {} })).status).toBe(409);
  await change(mara, 'roll-1', { visibility: 'private' });
  expect([(await view('roll-1')).status, ...(await served('roll-1', juno))]).toEqual([404, false]);
});

test('a hidden file leaves portfolio, featured photos, reposts and page images, and comes back to all of them', async () => {
  const yuki = await visit('yuki.b');
  const marisol = await visit('marisol');
  // Looks for the picture's address anywhere in three answers. The quote or slash after the id
  // keeps `hinge-10` from counting as `hinge-1`.
  const shown = async () =>
    Promise.all(
      ['/profiles/yuki.b', '/shared-pages/artist/velvet-hinge/reposts', '/bootstrap'].map(async (address) =>
        /media\/hinge-1["/]/.test(JSON.stringify((await marisol.call('GET', address)).body)),
      ),
    );
  await bulk(yuki, 'hide', 'hinge-1');
  expect([...(await shown()), ...(await served('hinge-1', marisol))]).not.toContain(true);
  await bulk(yuki, 'restore', 'hinge-1');
  expect(await shown()).not.toContain(false);
});

test('a page still saves after its picture was deleted from the library', async () => {
  const juno = await visit('juno.park');
  // The edit revision is read before the picture is deleted, and the save below must still accept
  // it.
  const { photo = '', editRevision } = (await juno.call<Profile>('GET', '/profiles/juno.park')).body;
  await juno.call('DELETE', `/media-library/${photo}`, { revision: 1, confirmation: 'DELETE' });
  const { items } = (await juno.call<MediaLibraryResult>('GET', '/media-library')).body;
  expect(items.map(({ id }) => id)).not.toContain(photo);
  const saved = await juno.call<Profile>('PUT', '/profile', { photo, editRevision });
  expect([saved.status, saved.body.photoUrl]).toEqual([200, undefined]);
});

test.each([
  ['a fan', 'juno.park', {}, 403],
  ['an old revision', 'marisol', { revision: 0 }, 409],
  ['a photo of another band', 'marisol', { featured: ['roll-2'] }, 400],
  ['a banner that its creator forbids', 'marisol', { bannerId: 'hinge-5' }, 400],
  ['an editor', 'cass.t', { featured: ['hinge-5'] }, 200],
])('saving the photo choices of a band: %s', async (_, username, choices, status) => {
  const address = '/shared-pages/artist/velvet-hinge/photos';
  // Marisol reads the settings in every case, so each row starts from the same valid choices and
  // differs only in the member or the one value it overrides.
  const { settings } = (await (await visit('marisol')).call<PagePhotoMenu>('GET', address)).body;
  expect((await (await visit(username)).call('PUT', address, { ...settings, ...choices })).status).toBe(status);
});

test('only a page’s members repost, only what is permitted, and removing one skips no older repost', async () => {
  const marisol = await visit('marisol');
  const juno = await visit('juno.park');
  const address = '/shared-pages/artist/velvet-hinge/reposts';
  expect((await juno.call('POST', address, { photoId: 'hinge-8', reposted: true })).status).toBe(403);
  expect((await marisol.call('POST', address, { photoId: 'hinge-10', reposted: true })).status).toBe(403);
  // The cursor is taken before `hinge-1` is removed. A cursor that counted positions would then
  // skip one repost on the next page; here that page must still start at `hinge-5`.
  const { next } = (await juno.call<RepostList>('GET', address)).body;
  await marisol.call('POST', address, { photoId: 'hinge-1', reposted: false });
  const older = (await juno.call<RepostList>('GET', `${address}?cursor=${encodeURIComponent(next ?? '')}`)).body;
  expect([older.items.map(({ photo }) => photo.id), older.next]).toEqual([['hinge-5', 'hinge-6'], '']);
});
