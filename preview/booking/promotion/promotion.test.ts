/*
 * Drives promotion through the app's routes, as people with different rights, and looks into the
 * town itself where an answer would not show what was stored. Each test starts from a newly opened
 * town with its sample data, so it may change shows, items and teams freely. Writes carry the
 * revision that was last read, and decisions take two calls: a preview, then the same request with
 * the preview's signature. The sample items are found by title, so a test depends on the state in
 * which the seed left its item. The last two tests reach past shows, to stories and the home page.
 */
import { readFileSync } from 'node:fs';
import { beforeEach, expect, test } from 'vitest';
import type * as Records from '../../../site/records/promotion-records.ts';
import { visit } from '../../../testing/visits.ts';
import { join } from '../../pages/teams.ts';
import { createApp } from '../../server/app.ts';
import { openTown, type Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';

const show = '/workspace/marketing/show/rust-carnival';
let town: Town;
let app: ReturnType<typeof createApp>;
beforeEach(() => {
  town = openTown();
  app = createApp(town);
});

/**
 * One person's view of the app. The helpers share that person's `call`, so a test can hold several
 * people at once and compare what they may do.
 */
const as = async (username: string) => {
  const { call } = await visit(app, username);
  const read = async <Answer>(route: string) => (await call<Answer>('GET', route)).body;
  /** Previews and then confirms. Stops at the first refusal. */
  const confirm = async (route: string, body: object, asks: object = { action: 'preview' }) => {
    // `asks` goes with this first call alone. The second sends the same body with `apply` and the
    // signature instead.
    const looked = await call<Records.PromoPreview & { id: string; error: string }>('POST', route, {
      ...body,
      ...asks,
    });
    // The refusal is handed back as it came, so that a test can read its status and its message.
    if (looked.status !== 200) return looked;
    return call<typeof looked.body>('POST', route, {
      ...body,
      action: 'apply',
      preview: looked.body.signature,
      confirm: true,
    });
  };
  const item = async (route: string) => (await read<Required<Records.PromoItemView>>(route)).item;
  // Reads the revision just before it decides, so steps can follow one another without going
  // stale. `more` is spread last and can override any of these fields.
  const decide = async (route: string, intent: string, more = {}) =>
    confirm(route, { intent, revision: (await item(route)).revision, reason: 'Checked.', ...more });
  // An answer without an item gives revision 0.
  const save = async (route: string, fields: object) =>
    call<{ id: string }>('POST', route, { action: 'save', revision: (await item(route))?.revision ?? 0, ...fields });
  return { call, read, confirm, item, decide, save };
};

/**
 * Looks the title up at each call, so it also finds items that the test has just made. An unknown
 * title does not throw here: the route then ends in `undefined`.
 */
const routeOf = (title: string) =>
  `${show}/item/${[...town.promoItems.values()].find((item) => item.title === title && item.show === 'rust-carnival')?.id}`;

/**
 * Stores a changed copy of the show instead of editing it. The venue is one of the promotion's
 * facts, so this is enough to outdate an approval, a pack or something already posted.
 */
const moveVenue = () =>
  town.shows.set('rust-carnival', { ...(town.shows.get('rust-carnival') as ShowRecord), venue: 'The Other Yard' });

test('the operations desk approves no unfinished copy, and leaves a failed handoff its approval', async () => {
  const { call, item, decide } = await as('ines.k');
  const route = routeOf('Countdown');
  const { id, revision } = await item(route);
  const edit = async (fields: object) =>
    (await call('POST', '/workspace/agency/show/rust-carnival/campaign', { id, revision, ...fields })).status;
  // The revision read above serves both edits: the refused one must leave it as it was, or the
  // second would not get its 200.
  expect(await edit({ copy: 'At [confirm venue]', status: 'approved' })).toBe(400);
  expect(await edit({ due: town.clock.day(2) })).toBe(200);
  // The seed leaves this item failed after an approval. A retry leads back to approved and not to
  // draft, although the due day has moved in between.
  await decide(route, 'retry');
  expect((await item(route)).state).toBe('approved');
});

test('only what was approved, for the show as it is, can be recorded as handed over', async () => {
  const { item, decide, save } = await as('ines.k');
  const route = routeOf('Posters along the canal');
  const out = { destination: 'The list', proof: 'https://mail.example.org/1' };
  await save(route, { copy: 'Doors [confirm time]', channel: 'Email' });
  expect((await decide(route, 'approve')).body.error).toMatch(/bracketed/);
  await save(route, { copy: 'Doors at seven' });
  await decide(route, 'approve');
  // A new tag does not touch what people read, so the approval stays and the reason goes into the
  // history.
  await save(route, { metricTag: 'kx_mail', reason: 'New tag.' });
  const { state, history } = await item(route);
  expect([state, history.at(-1)?.reason]).toEqual(['approved', 'New tag.']);
  // The item was moved to Email above, and there a handoff is refused until the audience's consent
  // is stated.
  expect((await decide(route, 'published', out)).body.error).toMatch(/consented/);
  // New words do undo the approval and its approver, while the tag and the flyer stay.
  await save(route, { copy: 'Doors at eight' });
  expect(await item(route)).toMatchObject({
    state: 'draft',
    metricTag: 'kx_mail',
    asset: { format: 'Carnival poster' },
  });
  expect((await item(route)).approver).toBeUndefined();
  await decide(route, 'approve');
  // Nobody edits the item here. The show moves under it, which makes the approval outdated;
  // consent is now given, so that the refusal below can only be about the approval.
  moveVenue();
  expect((await item(route)).current).toBe(false);
  expect((await decide(route, 'published', { ...out, audienceConsent: true })).body.error).toMatch(/approved again/);
  // The seed took this item as far as confirmed, and its text is closed from then on.
  expect((await save(routeOf('Tickets are up'), { copy: 'Rewritten' })).status).toBe(409);
});

test('an owner from outside the team works on their own item and sees nothing else', async () => {
  const route = routeOf('Posters along the canal');
  const gus = [...town.accounts.values()].find(({ username }) => username === 'gus.m')?.id;
  // Sets the owner directly in the town, so that gus.m gets the item without joining any team.
  Object.assign(town.promoItems.get(route.split('/').at(-1) ?? '') ?? {}, { owner: gus });
  const { call, read, decide } = await as('gus.m');
  expect((await read<Records.PromoIndexView>('/workspace/marketing')).rows.total).toBe(1);
  // The first address is the show's own page: owning one item on it does not open it. Each address
  // is also passed as the message, to tell which one failed.
  for (const closed of [
    show,
    routeOf('Countdown'),
    `${show}/item/new`,
    `${show}/attribution`,
    '/workspace/marketing/editorial',
  ])
    expect((await call('GET', closed)).status, closed).toBe(403);
  // The owner may pass the item on but not approve it.
  expect((await decide(route, 'request_review')).status).toBe(200);
  expect((await decide(route, 'approve')).status).toBe(403);
});

test('changed facts are corrected once on each channel', async () => {
  const { read, confirm, item } = await as('ines.k');
  // Shows that the seed brings no changes of its own, so the venue below is the sole one.
  expect((await read<Records.PromoShowView>(show)).changes.changes).toEqual([]);
  moveVenue();
  const { changes, people } = await read<Records.PromoShowView>(show);
  expect(changes.changes).toMatchObject([{ label: 'Venue', after: 'The Other Yard' }]);
  // `basis` comes from the answer that listed the changes and goes back with the wish.
  const wish = {
    basis: changes.basis,
    owner: people[0]?.id,
    due: town.clock.day(1),
    channels: ['Discord'],
    reason: 'Say where.',
  };
  await confirm(`${show}/changes`, wish);
  expect(town.promoItems.get(routeOf('Correction / Discord').split('/').at(-1) ?? '')?.copy).toContain(
    'The Other Yard',
  );
  expect((await item(routeOf('Correction / Discord'))).next).toContain('Say where.');
  // The same wish again is refused, since the venue has not moved since the first correction.
  expect((await confirm(`${show}/changes`, wish)).status).toBe(400);
});

test.each(['withdrawn', 'outdated'])('a kit opens to its band alone, until it is %s', async (end) => {
  const lead = await as('ines.k');
  const { packs, artists } = await lead.read<Records.PromoShowView>(show);
  const pack = packs[0] as Records.PromoKit;
  const band = artists[0]?.id;
  const route = `/workspace/marketing/artist/${band}/pack/${pack.id}`;
  // ines.k may share and withdraw the kit but is not on the band's team, and its page is for that
  // team.
  expect((await lead.call('GET', route)).status).toBe(403);
  const player = [...town.accounts.values()].find(({ username }) => username === 'gus.m')?.id ?? '';
  join(town, { account: player, page: `artist:${band}`, role: 'member', positions: [] });
  const { call, read } = await as('gus.m');
  const [asset] = (await read<Records.ArtistKit>(route)).assets;
  const download = `${route}/asset/${asset?.id}?version=${asset?.version}`;
  // Proves that the download worked before the end, so that the 404 below is due to the end alone.
  expect((await call('GET', download)).status).toBe(200);
  // Here the share itself is not touched: the moved venue outdates the pack, and the kit closes by
  // that.
  if (end === 'outdated') moveVenue();
  else
    await lead.call('POST', `${show}/pack/${pack.id}`, {
      action: 'withdraw',
      revision: pack.revision,
      reason: 'Wrong.',
      confirm: true,
    });
  for (const closed of [route, download]) expect((await call('GET', closed)).status).toBe(404);
});

test('a story keeps what the other editor wrote, and its public version until it is published again', async () => {
  const { call, read, confirm } = await as('ida.g');
  const id = 'three-nights-worth-the-last-bus';
  const route = '/workspace/marketing/editorial/three-nights-worth-the-last-bus';
  // Reads the draft anew at each call and sends all of it back with `more` on top, so a save
  // carries along whatever was written in between.
  const fields = async (more: object) => {
    const { entry, revision } = await read<Records.StoryDraft>(route);
    return { ...entry, ...entry.editorial, revision, reason: 'As a pack.', creditConsent: true, ...more };
  };
  const before = town.stories.get(id);
  await call('POST', route, await fields({ action: 'save', kind: 'scene_pack', sceneEntries: ['artist:marrow'] }));
  // `toBe` compares the object itself: saving a draft must not even replace the public story.
  expect(town.stories.get(id)).toBe(before);
  const atDesk = `/admin/content-desk/editorial/${id}`;
  const { version } = await read<{ version: string }>(atDesk);
  // The content desk goes by a version and not by the draft's revision. This is the other writer,
  // whose credit has to survive the publishing below.
  await confirm(atDesk, { version, intent: 'save', reason: 'Credit.', entry: { editorial: { curatorCredit: 'Ida' } } });
  await confirm(route, await fields({}), { action: 'publish', previewOnly: true });
  expect(town.stories.get(id)?.editorial).toMatchObject({
    heroId: before?.editorial.heroId,
    links: before?.editorial.links,
  });
  // Both sides arrive: the credit from the desk and the entry from the draft.
  expect(await read(`/entry/scene-packs/${id}`)).toMatchObject({ curator: 'Ida', entries: [{ id: 'marrow' }] });
  await confirm(route, await fields({}), { action: 'withdraw', previewOnly: true });
  expect((await call('GET', `/entry/scene-packs/${id}`)).status).toBe(404);
});

test('nothing reaches the home page before its layout is saved', async () => {
  const { call, read } = await as('sol');
  const id = 'family-reunion';
  const route = '/admin/homepage-features/family-reunion';
  const live = () => town.shows.get(id)?.homepageFeature;
  const before = live();
  expect((await (await as('rafa.d')).call('GET', route)).status).toBe(403);
  await call('POST', `/admin/homepage-feature-requests/${id}`, { revision: 3, action: 'approve' });
  const base64 = readFileSync('preview/art/clips/train.mp4').toString('base64');
  await call('POST', `${route}/media`, { revision: 1, slot: 'additional', filename: 'train.mp4', base64 });
  expect(await read(route)).toMatchObject({ requestedMode: 'feature', draft: { main: { filename: 'skates.mp4' } } });
  // The request is approved and the second clip is in, yet the show still holds the very same
  // feature.
  expect(live()).toBe(before);
  // The order matters. The stale revision and the feature without its main clip are refused and
  // leave revision 2 in force; the plain save comes last because it uses that revision up, and the
  // next call sends 3.
  for (const [sent, status] of [
    [{ revision: 1 }, 409],
    [{ remove: ['main'] }, 400],
    [{}, 200],
  ] as const)
    expect((await call('PUT', route, { revision: 2, mode: 'feature', ...sent })).status).toBe(status);
  expect(live()).toMatchObject({ mode: 'feature', videos: [{ mime: 'video/mp4' }, { mime: 'video/mp4' }] });
  await call('PUT', route, { revision: 3, mode: 'off' });
  expect(live()).toEqual({ mode: 'off', videos: [] });
});
