/*
 * Runs the photography desk through its HTTP routes, with several signed-in people acting on one
 * sample town. The tests follow an assignment from offer to access, tie a brief to its shift,
 * publish and withdraw delivered photos, and save a photographer's preferences. Results are mostly
 * read as status codes, and some as rows in the town's stores. The order of the calls within a
 * test matters, because each step changes the revisions and states that the next one meets.
 */
import { beforeEach, expect, test } from 'vitest';
import type {
  PhotoAccessList,
  PhotoAssignment,
  PhotographerProfileView,
} from '../../../site/records/photography-records.ts';
import { visit } from '../../../testing/visits.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { createApp } from '../../server/app.ts';
import { openTown, type Town } from '../../server/town.ts';

/**
 * Opened afresh before each test, so changes do not leak between tests. The helpers read it when
 * called, so they work only inside a test.
 */
let town: Town;
beforeEach(() => {
  town = openTown();
});

const desk = '/workspace/photography';
/**
 * Signs one person in and returns helpers bound to that visit. People made in the same test share
 * the town, so one sees what another did.
 */
const as = async (username: string) => {
  const { call, ask } = await visit(createApp(town), username);
  const view = async (id: string) => (await call<PhotoAssignment>('GET', `${desk}/${id}`)).body;
  // Fetches the current revisions just before posting, so an ordinary step is never stale. Values
  // in `more` come last and can put an old revision back.
  const step = async (id: string, action: string, more: object = {}) => {
    const { revision, briefRevision } = await view(id);
    return (await call('POST', `${desk}/${id}`, { action, revision, briefRevision, ...more })).status;
  };
  const move = async (id: string, action: string, more: object = {}) =>
    (await call('POST', `${desk}/batch/${id}`, { action, revision: town.photoBatches.get(id)?.revision, ...more }))
      .status;
  // Asks for the thumbnail as this person, which tests the access to the picture itself and not
  // only what a page lists.
  const sees = async (media: string) => (await ask(`/community/media/${media}/thumbnail`)).status === 200;
  return { call, view, step, move, sees };
};

const terms = (more: object = {}) => ({
  shootStart: '18:00',
  shootEnd: '21:30',
  area: 'The pit',
  due: town.clock.day(60),
  credit: 'Mara',
  contactId: sampleId('ines.k'),
  payoutBasis: 'hourly',
  expectedPayout: '$20.00',
  ...more,
});

test('access needs the accepted current brief, and ends with a new brief, a revocation or another night', async () => {
  const lead = await as('ines.k');
  const mara = await as('mara.voss');
  const fan = await as('juno.park');
  const offer = {
    eventId: 'exit-sign',
    owner: sampleId('mara.voss'),
    title: 'Both sets',
    terms: terms(),
    requestId: 'one',
  };
  // Every offer carries the same requestId unless a case overrides it.
  const send = (more: object = {}) => lead.call<{ id: string }>('POST', `${desk}/offer`, { ...offer, ...more });
  for (const wrong of [
    { owner: sampleId('kit.a') },
    { terms: terms({ shootEnd: '' }) },
    { terms: terms({ payoutBasis: '' }) },
  ])
    expect((await send(wrong)).status).toBe(400);
  const { id } = (await send()).body;
  // Repeating the request with the same requestId gives the same assignment back, not a second
  // one.
  expect((await send()).body.id).toBe(id);
  // From 18:00 to 21:30 is 210 minutes, and 3.5 hours at $20.00 come to $70.00, kept as 7000
  // cents.
  expect((await mara.view(id)).terms).toMatchObject({ expectedPayout: 7000, payoutMinutes: 210 });
  expect((await fan.call('GET', `${desk}/${id}`)).status).toBe(404);
  const passes = async () =>
    (await lead.call<PhotoAccessList>('GET', `${desk}/access?eventId=exit-sign`)).body.passes.length;
  const deliver = () => mara.step(id, 'deliver', { mediaIds: ['delivery-1'] });

  // The lead cannot confirm before the photographer has accepted, and cannot accept in her place.
  expect([await lead.step(id, 'confirm'), await lead.step(id, 'accept')]).toEqual([409, 403]);
  // Acceptance alone does not open delivery. The lead has to confirm first.
  expect([await mara.step(id, 'accept'), await mara.step(id, 'confirm'), await deliver()]).toEqual([200, 403, 409]);
  expect([await lead.step(id, 'confirm'), await passes()]).toEqual([200, 1]);
  const { revision, briefRevision } = await mara.view(id);
  // Both calls send the revision from before the first delivery, so the second is refused as stale
  // and the photos are not delivered twice.
  const sameAgain = () => mara.step(id, 'deliver', { mediaIds: ['delivery-1'], revision });
  expect([await sameAgain(), await sameAgain()]).toEqual([200, 409]);

  // Changing the brief takes the pass away at once, from 1 to 0.
  expect([await lead.step(id, 'amend', { terms: terms({ area: 'The balcony' }) }), await passes()]).toEqual([200, 0]);
  // The old revisions were read before the change, so they cannot accept the new brief, and
  // without an acceptance the lead cannot confirm.
  expect([await mara.step(id, 'accept', { revision, briefRevision }), await lead.step(id, 'confirm')]).toEqual([
    409, 409,
  ]);
  expect([await mara.step(id, 'accept'), await lead.step(id, 'confirm'), await passes()]).toEqual([200, 200, 1]);
  // Revoking needs a note: without one it is a 400. After it, delivery is closed again.
  expect([await lead.step(id, 'revoke'), await lead.step(id, 'revoke', { note: 'Flash.' }), await deliver()]).toEqual([
    400, 200, 409,
  ]);
  // Asks for access again, so that the new pay below has something to end.
  await lead.step(id, 'confirm');
  // New pay, offered at the operations desk, is a new agreement, so the access must be confirmed again.
  const anew = {
    id,
    revision: town.partners.get(id)?.revision,
    status: 'offered',
    payoutBasis: 'flat',
    expectedPayout: '5',
  };
  expect((await lead.call('POST', '/workspace/agency/show/exit-sign/partner', anew)).body.error).toBeUndefined();
  expect([await mara.step(id, 'accept'), await passes(), await lead.step(id, 'confirm')]).toEqual([200, 0, 200]);
  // Moves the night directly in the store. No step is taken on the assignment, yet its access
  // reads as out of date.
  Object.assign(town.shows.get('exit-sign') ?? {}, { date: town.clock.day(40) });
  expect((await mara.view(id)).access).toBe('out_of_date');
  expect((await mara.call('GET', `${desk}/access?eventId=exit-sign`)).status).toBe(403);
});

test('the answer to a photo shift’s brief is the answer to the shift, and other pay becomes its new terms', async () => {
  const lead = await as('ines.k');
  const mara = await as('mara.voss');
  const id = 'rust-carnival-photo';
  expect([await mara.step(id, 'accept'), town.shifts.get(id)?.status]).toEqual([200, 'accepted']);
  await lead.step(id, 'amend', { terms: terms({ payoutBasis: 'flat', expectedPayout: '175' }) });
  expect(await mara.view(id)).toMatchObject({ status: 'offered', terms: { expectedPayout: 17_500 } });
  // The shift keeps the agreed $150.00 while the new pay is only offered, and takes over $175.00
  // when the photographer accepts.
  expect(town.shifts.get(id)?.terms.expectedPayout).toBe(15_000);
  await mara.step(id, 'accept');
  expect(town.shifts.get(id)?.terms.expectedPayout).toBe(17_500);
});

test('only approved photos that their creator offered become public, and withdrawing takes back just those', async () => {
  const lead = await as('rafa.d');
  const mara = await as('mara.voss');
  const fan = await as('juno.park');
  // This sample batch holds delivery-2 to delivery-5, offers the first three of them for the
  // gallery and still waits for review.
  const id = (await lead.view('coat-check-blues-photo')).batches[0]?.id ?? '';
  const publish = (batch: string, ...mediaIds: string[]) => lead.move(batch, 'publish', { mediaIds });
  expect([await lead.sees('delivery-2'), await fan.sees('delivery-2')]).toEqual([true, false]);
  // Publishing before approval is a 409, and the photographer cannot approve her own batch.
  expect([await publish(id, 'delivery-2'), await mara.move(id, 'approve'), await lead.move(id, 'approve')]).toEqual([
    409, 403, 200,
  ]);
  // Refused are an empty selection and delivery-5, which was delivered but not offered.
  expect([await publish(id), await publish(id, 'delivery-5'), await publish(id, 'delivery-2', 'delivery-3')]).toEqual([
    400, 400, 200,
  ]);
  // Although delivery-4 was offered and approved, it stays private because nobody published it.
  expect([await fan.sees('delivery-2'), await fan.sees('delivery-4')]).toEqual([true, false]);

  const volunteer = (more: object) =>
    mara.call<{ id: string }>('POST', `${desk}/voluntary`, { eventId: 'coat-check-blues', ...more });
  for (const wrong of [
    { mediaIds: ['still-bass-first'] },
    { mediaIds: ['delivery-5'], publicationIds: ['delivery-5'] },
  ])
    expect((await volunteer(wrong)).status).toBe(400);
  // Delivers delivery-3 a second time, so that two batches have put the same photo in the gallery.
  const second = (await volunteer({ mediaIds: ['delivery-3'], publicationIds: ['delivery-3'] })).body.id;
  await lead.move(second, 'approve');
  await publish(second, 'delivery-3');
  expect([await lead.move(id, 'withdraw'), await mara.move(id, 'withdraw')]).toEqual([403, 200]);
  // Withdrawal takes delivery-2 from the fan and the lead alike, while delivery-3 stays public
  // through the second batch.
  expect([await fan.sees('delivery-2'), await lead.sees('delivery-2'), await fan.sees('delivery-3')]).toEqual([
    false,
    false,
    true,
  ]);
  expect(await mara.sees('delivery-2')).toBe(true);
});

test('preferences reach the photographer’s page, with galleries of their own only', async () => {
  const mara = await as('mara.voss');
  const fan = await as('juno.park');
  const { profile, galleries } = (await mara.call<PhotographerProfileView>('GET', `${desk}/profile`)).body;
  const save = async (more: object) => (await mara.call('PUT', `${desk}/profile`, { ...profile, ...more })).status;
  expect(await save({ galleryIds: ['somebody-elses'] })).toBe(400);
  // The second save sends the revision that the first has already used up, so it is refused.
  expect([await save({ style: 'Film', galleryIds: [galleries[0]?.id] }), await save({})]).toEqual([200, 409]);
  // Compares the text of the JSON, so an additional field or another order of fields would fail
  // too. The saved credit is not part of the page.
  expect(JSON.stringify((await fan.call('GET', '/profiles/mara.voss')).body)).toContain(
    `"photography":{"style":"Film","availability":"limited","booking":"contact_links","galleries":${JSON.stringify([galleries[0]])}}`,
  );
});
