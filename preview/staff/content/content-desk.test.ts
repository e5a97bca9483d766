/*
 * Exercises the Content Desk through requests to the app and checks both what staff get back and
 * what members then see. Most tests sign in a visitor, read an entry with its version, preview a
 * change and confirm it with the signature from the preview. Some also work on the town directly,
 * to move the clock, edit a record or take away a right. The town and the app are opened anew
 * before each test, but within a test the steps build on one another.
 */
import { beforeEach, expect, test } from 'vitest';
import type { Catalog } from '../../../site/records/catalog-records.ts';
import type { ContentChange, ContentEntry, ContentFields, ContentList } from '../../../site/records/content-records.ts';
import type { EventPage } from '../../../site/records/show-answers.ts';
import { visit as visitTown } from '../../../testing/visits.ts';
import { hold } from '../../book/benefits/reservations.ts';
import { grantEarned } from '../../book/stickers.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { createApp } from '../../server/app.ts';
import { hour } from '../../server/clock.ts';
import { keyOf } from '../../server/http.ts';
import { openTown, type Town } from '../../server/town.ts';

let town: Town;
let app: ReturnType<typeof createApp>;
// The app is built on this same town, so what a test alters in the town directly shows up in the
// next request.
beforeEach(() => {
  town = openTown();
  app = createApp(town);
});
/**
 * Reads the app when it is called, so visitors must sign in inside a test, after beforeEach has
 * opened the current app.
 */
const visit = (username?: string) => visitTown(app, username);
type Browser = Awaited<ReturnType<typeof visit>>;

const desk = '/admin/content-desk';
const read = async (who: Browser, at: string) => (await who.call<ContentEntry>('GET', `${desk}/${at}`)).body;

/** Previews and confirms a change. Returns the first refusal, or the result. */
const confirmed = async (who: Browser, at: string, sent: object, actions: [string, string]) => {
  // A refused preview is returned as it is, so a test can check a refusal in the same way whether
  // it comes from the preview or from the confirmation.
  const preview = await who.call('POST', `${desk}/${at}`, { ...sent, action: actions[0] });
  if (preview.status !== 200) return preview;
  // Sends the same content again with the signature of the preview, which ties the confirmation to
  // what was previewed.
  return who.call('POST', `${desk}/${at}`, {
    ...sent,
    action: actions[1],
    preview: preview.body.signature,
    confirm: true,
  });
};

/**
 * Changes an entry as the desk does: reads it, lays the new fields over it and sends the whole
 * entry back. The intent is also the action that confirms the change.
 */
const change = async (
  who: Browser,
  at: string,
  intent: string,
  fields: ContentFields = {},
  more: Partial<ContentChange> = {},
) => {
  const { entry, version } = await read(who, at);
  // The extra values come last, so a test can replace the version just read with an outdated one.
  const sent = { entry: { ...entry, ...fields }, version, intent, reason: 'Because.', ...more };
  return confirmed(who, at, sent, ['preview', intent]);
};

test('a draft without a scene of its own is found in that of its venue', async () => {
  const ida = await visit('ida.g');
  const titles = async (scene: string) => {
    const { body } = await ida.call<ContentList>('GET', `${desk}/shows?scene=${scene}&q=thaw`);
    return body.items.map(({ title }) => title);
  };
  // The same search is made in two scenes. The second shows that the scene really filters, and
  // that the draft is not simply found everywhere.
  expect(await titles('scene-morvane')).toEqual(['Thaw Party']);
  expect(await titles('scene-elsewhere')).toEqual([]);
});

test('a draft stays private, never undoes an edit made elsewhere, and is published as an edit that savers hear of', async () => {
  const ida = await visit('ida.g');
  const juno = await visit('juno.park');
  const page = async () => (await juno.call<EventPage>('GET', '/events/rust-carnival')).body;
  // A copy is needed because the show is edited in place further down, which would change these
  // expected values along with it.
  const before = structuredClone(town.shows.get('rust-carnival'));
  // Kept from before the first save, so that it is out of date when the second save sends it and
  // gets a 409.
  const { version } = await read(ida, 'shows/rust-carnival');
  await change(ida, 'shows/rust-carnival', 'save', { age: '30+' });
  expect((await page()).event.age).toBe(before?.age);
  expect((await change(ida, 'shows/rust-carnival', 'save', {}, { version })).status).toBe(409);

  // Edits the show behind the back of the saved draft. Publishing the draft must bring the new age
  // and leave this subtitle alone.
  Object.assign(town.shows.get('rust-carnival') ?? {}, { subtitle: 'from the show editor' });
  await change(ida, 'shows/rust-carnival', 'publish');
  const { event, savedUpdate } = await page();
  expect(savedUpdate?.updateDetails).toMatchObject([{ key: 'age', after: '30+' }]);
  const { flyer, endTime, doorsTime, ticketing, publicSchedule, artistIds } = before ?? {};
  // These fields were not touched in the draft. They must come out of publishing as they were,
  // even though the desk sends a whole entry.
  expect(event).toMatchObject({
    subtitle: 'from the show editor',
    flyer,
    endTime,
    doorsTime,
    ticketing,
    publicSchedule,
    artistIds,
  });
  // Only the age counts as edited by hand, not the other fields that were sent along with it.
  expect(await read(ida, 'shows/rust-carnival')).toMatchObject({
    state: 'published',
    source: { manualFields: ['age'] },
  });
  // Publishing can also carry a new edit directly, without saving it first.
  await change(ida, 'shows/rust-carnival', 'publish', { time: '21:15' });
  expect((await page()).event.showTime).toBe('21:15');
  expect((await juno.call('GET', `${desk}/shows`)).status).toBe(403);
});

test('a new show is published and archived', async () => {
  const ida = await visit('ida.g');
  const juno = await visit('juno.park');
  // Looks at a show from both public sides: the status of its page and its presence in the data
  // file. The quotes make sure that the whole id is matched and not the start of a longer one.
  const seen = async () => [
    (await juno.call('GET', '/events/new-2')).status,
    (await (await juno.ask('/data/shows.json')).text()).includes('"new-2"'),
  ];
  // The address shows/new is where a draft is begun, and a show titled "New" ends up at new-2.
  expect((await change(ida, 'shows/new', 'save', { title: 'New' })).body.id).toBe('new-2');
  // Saving accepts a draft without a date, but publishing it does not.
  expect((await change(ida, 'shows/new-2', 'publish')).body.error).toBe('Enter a real date.');
  // Each row holds the intent, the changed fields and what a member should then see. The rows
  // depend on their order: the date saved in the first is what lets the second publish, and the
  // last brings back the archived show.
  const steps: [string, ContentFields, unknown[]][] = [
    ['save', { date: town.clock.day(5) }, [404, false]],
    ['publish', {}, [200, true]],
    ['archive', {}, [404, false]],
    ['publish', {}, [200, true]],
  ];
  for (const [intent, fields, wanted] of steps) {
    expect((await change(ida, 'shows/new-2', intent, fields)).status).toBe(200);
    expect(await seen(), intent).toEqual(wanted);
  }
});

test('a draft gets its address with its name, and is still found where it was opened without one', async () => {
  const ida = await visit('ida.g');
  const unnamed = (await change(ida, 'shows/new', 'save')).body.id;
  expect((await change(ida, `shows/${unnamed}`, 'save', { title: 'Zebra Crossing Night' })).body.id).toBe(
    'zebra-crossing-night',
  );
  // The old address still leads to the draft, and the answer gives its new id.
  expect((await change(ida, `shows/${unnamed}`, 'save', { age: '18+' })).body.id).toBe('zebra-crossing-night');
  // Three saves were made through two addresses, and they must form a single history.
  expect((await read(ida, 'shows/zebra-crossing-night')).history).toHaveLength(3);
  // The first address must not be given out again, or a page opened under it would suddenly show
  // another draft.
  expect((await change(ida, 'shows/new', 'save')).body.id).not.toBe(unnamed);
});

test('every public sample can be published as it is, and an archived gallery comes back whole', async () => {
  const sol = await visit('sol');
  const juno = await visit('juno.park');
  for (const section of ['shows', 'venues', 'achievements', 'benefits', 'galleries', 'editorial'])
    for (const { id, resourceHref } of (await sol.call<ContentList>('GET', `${desk}/${section}?status=published`)).body
      .items) {
      // Entries with a resourceHref are left out of this check.
      if (resourceHref) continue;
      const { body } = await change(sol, `${section}/${id}`, 'publish', {}, { creditConsent: true });
      // The id is the message of the check, so a failure tells which of the samples could not be
      // published.
      expect(body.error, id).toBeUndefined();
    }
  const [id] = town.galleries.keys();
  const gallery = () => juno.call('GET', `/galleries/${id}`);
  // Taken after the loop has published the gallery again, so the comparison at the end concerns
  // only archiving and bringing it back.
  const before = await gallery();
  await change(sol, `galleries/${id}`, 'archive');
  expect((await gallery()).status).toBe(404);
  await change(sol, `galleries/${id}`, 'publish');
  expect(await gallery()).toEqual(before);
});

test('a rule changes only as a reviewed version, and takes nothing from those who relied on it', async () => {
  const sol = await visit('sol');
  const ida = await visit('ida.g');
  const words = { provider: 'Us', value: 'A pin', support: 'Ask', fulfillment: 'At the door' };
  const benefit = { ...words, fulfillmentOwnerId: sampleId('sol') };
  // The name "Odd pin" gives the id odd-pin, which the reservation and the address below use.
  await change(sol, 'benefits/new', 'publish', { name: 'Odd pin', terms: 'One each.', allocation: 5, benefit });
  // Juno reserves the pin under the first terms, so the later version has somebody who relied on
  // them.
  const held = hold(town, { account: sampleId('juno.park'), reward: 'odd-pin' });
  const at = 'benefits/odd-pin';
  const terms = { terms: 'New terms.' };
  // Answers each entry that the desk wants reviewed with its current version and the decision to
  // keep the original terms.
  const reviewedBenefits = ((await read(sol, at)).impact?.reviewRequired ?? []).map(({ id, version }) => ({
    id,
    version,
    decision: 'keep_original' as const,
  }));
  const ruleMode = 'review_existing';
  // Each row departs from the accepted request in one point: the wrong intent, no rule mode, a
  // missing decision, an outdated version of a reviewed entry, or a person without the right. The
  // accepted request itself follows after the loop.
  const refused: [Browser, string, Partial<ContentChange>, number][] = [
    [sol, 'publish', { ruleMode, reviewedBenefits }, 400],
    [sol, 'version', { reviewedBenefits }, 400],
    [sol, 'version', { ruleMode, reviewedBenefits: reviewedBenefits.slice(1) }, 400],
    [sol, 'version', { ruleMode, reviewedBenefits: reviewedBenefits.map((one) => ({ ...one, version: '0' })) }, 409],
    [ida, 'version', { ruleMode, reviewedBenefits }, 403],
  ];
  for (const [who, intent, more, status] of refused)
    expect((await change(who, at, intent, terms, more)).status).toBe(status);
  await change(sol, at, 'version', terms, { ruleMode, reviewedBenefits });
  expect(await read(sol, at)).toMatchObject({ entry: terms, state: 'published', current: { ruleVersion: 2 } });
  // The benefit now has the new terms as rule version 2, while the reservation still has those it
  // was accepted with.
  expect(held.accepted.terms).toBe('One each.');

  const juno = sampleId('juno.park');
  // Raises the threshold to 9000, so that the award is reconsidered under a much stricter rule.
  const criteria = { kind: 'attendance', threshold: 9000, eventId: '', contribution: '' };
  const sticker = 'achievements/attendance-iron';
  const affected = (await read(sol, sticker)).impact?.reviewRequired ?? [];
  const more = { ruleMode, reviewedBenefits: affected.map((one) => ({ ...one, decision: 'keep_original' as const })) };
  expect((await change(sol, sticker, 'version', { criteria }, more)).status).toBe(200);
  grantEarned(town, juno);
  // Comparing with false also requires the award to exist, since a missing one would give
  // undefined.
  expect(town.awards.get(keyOf(juno, 'attendance-iron'))?.reversed).toBe(false);
});

test('a scheduled editorial appears at its time, unless its scheduler has lost the right', async () => {
  const ida = await visit('ida.g');
  const juno = await visit('juno.park');
  const titles = async () => (await juno.call<Catalog>('GET', '/bootstrap')).body.editorial?.map(({ title }) => title);
  const at = 'editorial/basements-of-the-year';
  // One hour ahead. The clock is later moved by two hours, so the time has certainly passed.
  const publishAt = town.clock.stamp(hour);
  // Without the consent to credits the schedule is refused, so the next call repeats it with the
  // consent.
  expect((await change(ida, at, 'schedule', {}, { publishAt })).body.error).toContain('permission');
  await change(ida, at, 'schedule', {}, { publishAt, creditConsent: true });
  expect(await titles()).not.toContain('Basements of the year');
  town.clock.set(town.clock.now() + 2 * hour);
  expect(await titles()).toContain('Basements of the year');

  // Takes the rights away while another editorial is still due. Its time then passes, and it must
  // stay unpublished with the reason recorded.
  Object.assign(town.accounts.get(sampleId('ida.g')) ?? {}, { permissions: [] });
  town.clock.set(town.clock.now() + 10 * 24 * hour);
  // Read by sol, because ida can no longer open the desk.
  const stopped = await read(await visit('sol'), 'editorial/owl-tax-at-their-own-speed');
  expect(stopped).toMatchObject({ published: false, scheduleFailure: expect.stringContaining('content access') });
});

test('a bulk change is made to every selected row or to none', async () => {
  const ida = await visit('ida.g');
  const bulk = async (...ids: string[]) => {
    // Each row is sent with its own current version, as a single change would be.
    const items = await Promise.all(ids.map(async (id) => ({ id, version: (await read(ida, `shows/${id}`)).version })));
    return confirmed(ida, 'shows', { change: 'archive', reason: 'Over.', items }, ['bulk_preview', 'bulk_apply']);
  };
  expect((await bulk('exit-sign', 'thaw-party')).body.error).toContain('Thaw Party is not public');
  // The first show could have been archived on its own. It must remain public because the other
  // one in the selection was refused.
  expect(town.shows.get('exit-sign')?.published).toBe(true);
  expect((await bulk('exit-sign', 'kiln-song')).body).toEqual({ updated: 2 });
  // A total of 2 shows that exactly the shows of the second attempt are archived.
  expect((await ida.call<ContentList>('GET', `${desk}/shows?status=archived`)).body.total).toBe(2);
});

test('a draft names the records that its show and its band were merged into', async () => {
  const sol = await visit('sol');
  const at = `editorial/${[...town.stories.keys()][0]}`;
  // The draft is saved with both names before the merges, so it refers to records that are about
  // to disappear.
  const { editorial } = (await read(sol, at)).entry;
  const named = { eventIds: ['loud-library-spring'], sceneEntries: ['artist:velvet-hinge'] };
  await change(sol, at, 'save', { editorial: { ...Object(editorial), ...named } });
  for (const [kind, keepId, mergeId] of [
    ['event', 'overdue-notices', 'loud-library-spring'],
    ['artist', 'marrow', 'velvet-hinge'],
  ]) {
    const sent = { kind, keepId, mergeId, choices: {}, reason: 'Checked.', confirmSame: true };
    // A merge, too, is previewed first, and the token from the preview has to be sent with it.
    const { token } = (await sol.call('POST', '/admin/records', { ...sent, action: 'preview' })).body;
    expect((await sol.call('POST', '/admin/records', { ...sent, token, action: 'merge' })).status).toBe(200);
  }
  // The draft is not saved again after the merges, yet it must read with the ids that were kept.
  // The scene entry also keeps its artist prefix.
  expect((await read(sol, at)).entry.editorial).toMatchObject({
    eventIds: ['overdue-notices'],
    sceneEntries: ['artist:marrow'],
  });
});
