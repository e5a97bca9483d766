/*
 * Exercises the pages of one band through the app's routes, as seen by its team, a fan, an
 * administrator and a producer. Nearly all tests share one town that is opened once and never
 * reset, so they have to run in order. Changes made by one test stay for the next: the band is
 * renamed near the end, and the last test looks for it under the new name. `draft` splits writing
 * a draft from publishing it, so that a test can look at the band in between.
 */
import { expect, test } from 'vitest';
import type { BandInquiry, BandInquiryList, BandKit, BandWorkspace } from '../../site/records/band-records.ts';
import type { MyWorkView } from '../../site/records/my-work-records.ts';
import type { ArtistWorkView } from '../../site/records/role-records.ts';
import type { DraftValues, SharedEditSnapshot } from '../../site/records/shared-edit-records.ts';
import { visit } from '../../testing/visits.ts';
import { samplePicture } from '../posts/sample-media.ts';
import { guestsOf, saveGuests } from '../production/guide/guest-list.ts';
import { changeProduction } from '../production/productions.ts';
import { setRunOfShow } from '../production/run-of-show/run-of-show.ts';
import { sampleId } from '../sample/sample-people.ts';
import { createApp } from '../server/app.ts';
import { hour } from '../server/clock.ts';
import { openTown } from '../server/town.ts';
import { bandDraft } from './band-draft.ts';
import { startDraft } from './shared-drafts.ts';

const town = openTown();
const app = createApp(town);
const band = '/bands/velvet-hinge';
/**
 * What they may do shows in the tests below: the owner and the editor answer inquiries, the player
 * opens documents but cannot change them, and the fan is outside the team.
 */
const owner = await visit(app, 'marisol');
const editor = await visit(app, 'cass.t');
const player = await visit(app, 'jude.w');
const fan = await visit(app, 'juno.park');
const admin = await visit(app, 'sol');
const producer = await visit(app, 'ines.k');
type Person = typeof owner;

/**
 * Read afresh at each call, so it tells what is public at that moment.
 */
const seenByFan = async () => (await fan.call<BandKit>('GET', `${band}/kit`)).body;

/** Puts values into a new draft. Returns the function that publishes it. */
const draft = async (values: DraftValues) => {
  const address = '/shared-edit/artist/velvet-hinge';
  // Started directly on the town, without a request. The generation it returns has to go with both
  // the change and the publication, which ties them to this very draft.
  const { generation } = startDraft(town, 'artist:velvet-hinge');
  // Wraps each value as the route expects it: `{ name: 'The Hinges' }` becomes `{ name: { value:
  // 'The Hinges', version: 1 } }`.
  const changes = Object.fromEntries(Object.entries(values).map(([field, value]) => [field, { value, version: 1 }]));
  const { revision } = (await owner.call<SharedEditSnapshot>('PATCH', address, { generation, changes })).body;
  // Keeps the generation and the revision of the saved draft, so the caller may publish later
  // without passing anything.
  return () => owner.call<SharedEditSnapshot>('POST', `${address}/publish`, { generation, revision });
};

test('publishing an untouched draft changes no band', () => {
  // A town of its own, because this test publishes for every band and the tests below expect the
  // shared one untouched.
  const other = openTown();
  for (const [id, held] of other.bands) {
    // A copy is needed because `held` is the record in the store itself. If publishing changed it
    // in place, a comparison without the copy would compare the record with itself and pass.
    const record = structuredClone(held);
    const values = bandDraft.values(other, id);
    bandDraft.publish(other, id, values, other.accounts.get(sampleId('sol')) as never);
    expect([held, bandDraft.values(other, id)]).toEqual([record, values]);
  }
});

test('a draft, its pictures, a hidden history and a feature outside its window are nobody else’s to see', async () => {
  // The picture belongs to the owner's account and is at first used by nothing but the draft.
  samplePicture(town, { id: 'new-photo', account: sampleId('marisol'), shot: 'stage', width: 400, height: 300 });
  const picture = async ({ ask }: Person) => (await ask('/community/media/new-photo')).status;
  const publish = await draft({
    photo: 'new-photo',
    bio: 'Newer.',
    historyVisible: false,
    featureStart: town.clock.stamp(hour),
  });
  // Before publication the editor can open the picture, the fan gets a 404 for it, and the public
  // page still has its old text.
  expect([await picture(editor), await picture(fan), (await seenByFan()).band.bio]).toEqual([
    200,
    404,
    'Bass first, feelings later.',
  ]);

  await publish();
  const page = await seenByFan();
  // The upload replaces the portfolio photo.
  expect([await picture(fan), page.band.photoUrl, page.band.bio]).toEqual([
    200,
    '/community/media/new-photo',
    'Newer.',
  ]);
  // Searches the two answers as one text, so that a private word fails the test in whatever field
  // it turns up.
  expect(JSON.stringify([page, (await fan.call('GET', band)).body])).not.toMatch(/Susan|Pre-order|rosterInactive/);
  // The feature starts one hour ahead, so two hours later it has to be there.
  town.clock.set(town.clock.now() + 2 * hour);
  expect((await fan.call('GET', `${band}/feature`)).body).toHaveProperty('feature.title');
  // The clock belongs to the shared town, and the tests below should not run with this shift.
  town.clock.set();
});

// Each row saves without complaint and is refused only on publishing, with a message that tells
// what is wrong. The last row has seven photos, one more than the limit of six.
test.each<[DraftValues, RegExp]>([
  [{ name: ' ' }, /name/],
  [{ links: 'javascript:alert(1)' }, /https/],
  [{ spotifyUrl: 'https://elsewhere.example/' }, /Spotify/],
  [{ musicContextSource: 'editorial' }, /writer/],
  [{ featureEnd: '' }, /featured link/],
  [{ tourDates: [{ title: '' }] }, /External date 1/],
  [{ pressPhotos: [{ id: 'hinge-press-0', credit: 'Lino', usage: 'press_with_credit' }] }, /authorize/],
  [{ pressPhotos: Array(7).fill({ id: 'hinge-press-0', credit: 'Lino' }) }, /up to 6/],
])('%j may be drafted but not published', async (values, refusal) =>
  expect((await (await draft(values))()).body.error).toMatch(refusal),
);

test('an inquiry reaches owners and the named contact once, and only they answer it', async () => {
  // The request id is the same in both posts below. That is how the second is recognized as a
  // repetition, and why each count is 1 and not 2.
  const sent = { purpose: 'press', message: 'Five questions?', requestId: 'one' };
  const { id, revision } = (await fan.call<BandInquiry>('POST', `${band}/inquiries`, sent)).body;
  await fan.call('POST', `${band}/inquiries`, sent);
  // Counts by the message, since the lists may hold other inquiries.
  const copies = async ({ call }: Person) =>
    (await call<BandInquiryList>('GET', `${band}/inquiries`)).body.items.filter(
      ({ message }) => message === sent.message,
    ).length;
  // The fan sees the inquiry as its sender. The player is on the team and the administrator runs
  // the site, but neither of them receives it.
  expect(await Promise.all([fan, owner, editor, player, admin].map(copies))).toEqual([1, 1, 1, 0, 0]);

  const reply = async ({ call }: Person) =>
    (await call('POST', `${band}/inquiries/${id}`, { status: 'replied', reply: 'Four.', revision })).status;
  // The replies have to go one after another, as all four carry the same revision. The editor's
  // reply uses it up, so the owner, who may answer too, gets a 409 instead of a 403.
  expect([await reply(fan), await reply(player), await reply(editor), await reply(owner)]).toEqual([
    403, 403, 200, 409,
  ]);
});

test('a document opens for the crew of a show that it is shared with, until it is replaced', async () => {
  const plot = `${band}/documents/stage-plot`;
  // Without a show the id in the address is empty, which is how a member of the team opens the
  // band's own document.
  const opens = async ({ call }: Person, show = '') => (await call('GET', `${plot}?showId=${show}`)).status;
  // The producer gets in through one show and not through another that the document is not shared
  // with. The fan names the right show but does not run it.
  expect([
    await opens(player),
    await opens(producer, 'exit-sign'),
    await opens(producer, 'second-hand-moon'),
    await opens(fan, 'exit-sign'),
  ]).toEqual([200, 200, 403, 403]);

  // Read once and used for all four uploads below.
  const { revision } = (await owner.call<BandWorkspace>('GET', `${band}/workspace`)).body.documents;
  const upload = async ({ call }: Person, text: string) =>
    (await call('POST', plot, { action: 'upload', revision: String(revision), name: 'a.pdf', base64: btoa(text) }))
      .status;
  // The order matters. A refused upload leaves the revision alone, so the editor's second try
  // still fits after the 400. That success raises it, and the owner's upload with the old number
  // is then a conflict.
  expect([
    await upload(player, '%PDF-1'),
    await upload(editor, '<html>'),
    await upload(editor, '%PDF-1'),
    await upload(owner, '%PDF-1'),
  ]).toEqual([403, 400, 200, 409]);
  // The upload emptied the list of shows, so the producer who could open the plot above no longer
  // can.
  expect([await opens(producer, 'exit-sign'), (await fan.call('GET', `${band}/workspace`)).status]).toEqual([403, 403]);
});

test('a band is called for the load-in, and never for the doors of the audience', async () => {
  const show = 'fridge-royalties';
  const arrival = async () => {
    const { shows } = (await owner.call<BandWorkspace>('GET', `${band}/workspace`)).body;
    const { arrival: time, arrivalSource } = shows.find(({ id }) => id === show) ?? {};
    return [time, arrivalSource];
  };
  // Makes sure that the show has a time for its doors. Without one, the missing arrival below
  // would prove nothing.
  expect(town.shows.get(show)?.doorsTime).toBeTruthy();
  expect(await arrival()).toEqual([undefined, 'Not set yet. Ask Ines Kaplan.']);
  // The first source to be filled in; the run of show is still without a load-in row.
  changeProduction(town, show, sampleId('ines.k'), '', { loadIn: '16:30' });
  expect(await arrival()).toEqual(['16:30', 'load-in given by production']);
  const row = {
    dayOffset: 0,
    time: '17:00',
    end: '',
    kind: 'load-in' as const,
    activity: 'Load-in',
    owner: '',
    notes: '',
  };
  setRunOfShow(town, show, sampleId('ines.k'), [{ id: 'in', value: row }]);
  // The load-in of 16:30 is still stored, but the row at 17:00 goes before it.
  expect(await arrival()).toEqual(['17:00', 'load-in on the run of show']);
});

test('an assignment in the band’s name shows to the one who has it', async () => {
  const onShow = async ({ call }: Person) =>
    (await call<BandWorkspace>('GET', `${band}/workspace`)).body.shows.find(({ id }) => id === 'exit-sign');
  const { assignment, contact } = (await onShow(owner)) ?? {};
  expect([assignment?.status, contact]).toEqual(['confirmed', 'Ines Kaplan']);
  // The editor sees the same show, but the task belongs to the owner's account.
  expect(await onShow(editor)).not.toHaveProperty('assignment');
  const personal = async ({ call }: Person) =>
    (await call<ArtistWorkView>('GET', '/workspace/roles/artist/velvet-hinge')).body.offers
      .filter(({ personallyAddressed }) => personallyAddressed)
      .map(({ id }) => id);
  // The task is found under the same id in another view, where it is again addressed to the owner
  // alone.
  expect(await personal(owner)).toContain(assignment?.id);
  expect(await personal(editor)).toEqual([]);
});

test('a band that takes a new name keeps its set, its guests, its assignment and its place in the bill line', async () => {
  const show = 'exit-sign';
  const set = { dayOffset: 0, time: '22:00', end: '22:40', kind: 'set' as const, owner: '', notes: '' };
  // The run of show and the guest list hold the band as a written name, so a rename has to reach
  // them as well.
  setRunOfShow(town, show, sampleId('ines.k'), [{ id: 'hinge', value: { ...set, activity: 'Velvet Hinge' } }]);
  saveGuests(town, show, sampleId('ines.k'), [
    { id: 'odile', value: { band: 'Velvet Hinge', first: 'Odile', last: 'F' } },
  ]);
  const plans = async () => {
    const { shows } = (await owner.call<BandWorkspace>('GET', `${band}/workspace`)).body;
    const { sets, assignment } = shows.find(({ id }) => id === show) ?? {};
    return { sets, assignment };
  };
  const before = await plans();
  expect(before).toMatchObject({ sets: [{ time: '22:00' }], assignment: { status: 'confirmed' } });
  // Kept from before the renames, for the comparison at the end. That comparison holds only if a
  // rename stores a new show record and does not change this one in place.
  const listing = town.shows.get(show);
  // The first new name contains a comma, and the bill line is itself separated by commas. The
  // second rename therefore has to find "Hinge, the Band" as one name and not as two.
  await (await draft({ name: 'Hinge, the Band' }))();
  await (await draft({ name: 'The Hinges' }))();
  // Sets and tasks are matched by name, so this would fail if either still had the old one.
  expect(await plans()).toEqual(before);
  expect(guestsOf(town, show)).toMatchObject([{ value: { band: 'The Hinges', first: 'Odile' } }]);
  const { subtitle, viewRevision } = town.shows.get(show) ?? {};
  expect(subtitle?.split(', ')).toContain('The Hinges');
  // The listing counts as changed, since its bill line now reads differently.
  expect(viewRevision).toBeGreaterThan(listing?.viewRevision ?? 0);
});

test('what production still asks of a band stands in My Work, where its nights stand too', async () => {
  // The titles below contain the name that the test above gave the band.
  const { items: work } = (await owner.call<MyWorkView>('GET', '/workspace/my-work')).body;
  const asked = work.filter(({ source }) => source === 'advance');
  expect(asked).toContainEqual(
    expect.objectContaining({ title: 'Stage plot from The Hinges', group: 'waiting_me', reply: true }),
  );
  // Only what is still open is asked for, so the list must lack this one.
  expect(asked.map(({ title }) => title)).not.toContain('Backline from The Hinges');
  const night = work.find(({ source }) => source === 'band');
  expect(night).toMatchObject({ eventId: '', event: { title: 'Second Hand Moon' } });
});
