/*
 * Exercises the private case routes from both ends, as the member who sent a case and as the staff
 * who handle it. The tests share one town, one app and the visits opened at the top, so what an
 * earlier test writes is still there for the later ones. `own` fetches the member's view of a case
 * and `read` the staff's view, while `act` takes a staff action through preview and confirmation.
 * That lets a test write on one side and look at what the other side is given.
 */
import sharp from 'sharp';
import { expect, test } from 'vitest';
import type { CaseFileContent, OwnCase, OwnCaseList, StaffCase } from '../../../site/records/case-records.ts';
import { visit } from '../../../testing/visits.ts';
import { createApp } from '../../server/app.ts';
import { openTown } from '../../server/town.ts';

const town = openTown();
const app = createApp(town);
const juno = await visit(app, 'juno.park');
const harriet = await visit(app, 'harriet');
const sol = await visit(app, 'sol');

const own = async (id: string) => (await juno.call<OwnCase>('GET', `/entry/cases/${id}`)).body;
const read = async (id: string, by = harriet) => (await by.call<StaffCase>('GET', `/admin/cases/${id}`)).body;

/** Previews and confirms an action. Returns the refusal, if there is one. */
const act = async (id: string, intent: string, sent: object, by = harriet) => {
  // The version is read afresh for each action, so an earlier write in the same test does not make
  // this one outdated. `sent` is spread last and can replace a default, as the triage test does
  // with `triaged`.
  const body = {
    intent,
    reason: 'Staff only.',
    triaged: false,
    email: false,
    version: (await read(id, by)).version,
    ...sent,
  };
  const looked = (await by.call('POST', `/admin/cases/${id}`, { ...body, action: 'preview' })).body;
  const confirmation = { ...body, action: intent, preview: looked.signature, confirm: true };
  // A refused preview already carries its error, and then no confirmation is sent. Otherwise this
  // is the error of the confirmation, which is undefined when the action went through.
  return looked.error ?? (await by.call('POST', `/admin/cases/${id}`, confirmation)).body.error;
};

// Harriet gets 404 for the same case that sol reads with 200, so the answer does not tell her that
// the case exists. The whole list, which gives away no single case, answers 403 instead.
test.each([
  ['harriet', '/admin/cases/case-resale', 404],
  ['sol', '/admin/cases/case-resale', 200],
  ['pia.v', '/admin/cases', 403],
  ['marisol', '/entry/cases/c101', 404],
  ['marisol', '/entry/cases/c102/files/ticket', 404],
  ['danab', '/entry/cases', 200],
])('%s asks for %s: %i', async (username, route, status) =>
  expect((await (await visit(app, username)).call('GET', route)).status).toBe(status),
);

test('nothing that is for the staff changes what the member is given', async () => {
  const before = await own('c101');
  const { version } = await read('c101');
  // Marking a case as seen must leave its version alone. The upload below sends the version read
  // before this call.
  expect((await harriet.call('POST', '/admin/cases/c101', { action: 'seen' })).body.version).toBe(version);
  // The name says HTML but the bytes begin like a PDF. The kept name ends in `.pdf`, so the
  // content decides the type and not the name.
  const file = { name: 'door-list.html', base64: btoa('%PDF-1.4'), audience: 'staff', version };
  await harriet.call('POST', '/admin/cases/c101/files', file);
  expect(await act('c101', 'note', { body: 'Staff only.' })).toBeUndefined();
  expect(await act('c101', 'assign', { owner: 'person-sol' })).toBeUndefined();
  // Compares the whole view, so any field that a staff upload, note or assignment let through
  // would fail here.
  expect(await own('c101')).toEqual(before);
  const [kept] = (await read('c101')).files;
  expect(kept?.name).toBe('door-list.html.pdf');
  // Knowing the id of a staff file does not help the member: the file is answered as if it did not
  // exist.
  expect((await juno.call('GET', `/entry/cases/c101/files/${kept?.id}`)).status).toBe(404);
});

test('a picture loses its metadata, and what is neither picture nor PDF is refused', async () => {
  const photo = await sharp({ create: { width: 4, height: 4, channels: 3, background: 'red' } })
    .withExif({ IFD0: { Artist: 'My home' } })
    .jpeg()
    .toBuffer();
  const upload = async (bytes: Buffer) =>
    (
      await juno.call('POST', '/entry/cases/c104/files', {
        name: 'a.jpg',
        mime: 'image/jpeg',
        base64: bytes.toString('base64'),
        version: (await own('c104')).version,
      })
    ).status;
  // The uploads are awaited in this order. The SVG bytes are refused although they are sent as
  // `a.jpg` with a JPEG type, and only the photo gets through.
  expect([await upload(Buffer.from('<svg/>')), await upload(photo)]).toEqual([400, 200]);
  const { base64 } = (
    await juno.call<CaseFileContent>('GET', `/entry/cases/c104/files/${(await own('c104')).files[0]?.id}`)
  ).body;
  // The original has to contain the text, or its absence from the stored copy would prove nothing.
  expect([photo, Buffer.from(base64, 'base64')].map((bytes) => bytes.includes('My home'))).toEqual([true, false]);
});

test('a duplicate stays on its route, and tells nothing of the other reporter', async () => {
  const outcome = 'Somebody asked this already.';
  // The refused merge must leave c105 as it was, because the next line merges the same case into
  // another target.
  expect(await act('c105', 'merge', { targetId: 'c102', outcome })).toMatch(/different privacy routes/);
  expect(await act('c105', 'merge', { targetId: 'c116', outcome })).toBeUndefined();
  // The member learns that the case was merged, but `related` stays empty. The staff's view of
  // c116 does name c105.
  expect(await own('c105')).toMatchObject({ merged: true, state: 'closed', canReply: false, related: [] });
  expect((await read('c116')).related).toMatchObject([{ id: 'c105' }]);
});

test('triage changes only with its own box, and a report stays with the administrators', async () => {
  const update = { state: 'assigned', priority: 'high', category: 'tip', triaged: true };
  expect(await act('case-resale', 'manage', update, sol)).toBeUndefined();
  // `act` sends `triaged: false` with this note by default. The case is still triaged afterwards,
  // so a note does not touch the box.
  expect(await act('case-resale', 'note', { body: 'Read.' }, sol)).toBeUndefined();
  expect(await read('case-resale', sol)).toMatchObject({ triaged: true, lane: 'restricted' });
  // Harriet got 404 for this case in the table above, so she cannot become its owner either.
  expect(await act('case-resale', 'assign', { owner: 'person-harriet' }, sol)).toMatch(/who may read/);
});

test('a show correction and a deletion request are cases, and follow them', async () => {
  const sent = { field: 'price', message: 'It is five dollars.', sourceUrl: 'https://example.org/price' };
  const { id } = (await juno.call<{ id: string }>('POST', '/events/exit-sign/corrections', sent)).body;
  expect((await read(id)).correction).toMatchObject({ source: sent.sourceUrl });
  // The result is not checked here. If the action were refused, the correction would still be in
  // the review list read next.
  await act(id, 'resolve', { decision: 'corrected', outcome: 'Fixed.' });
  expect((await sol.call('GET', '/events/exit-sign/correction-review')).body.items).toEqual([]);

  // Asking twice must give one case, which the length check below confirms.
  for (const _ of [1, 2]) await juno.call('POST', '/account/deletion-request');
  const asked = (await juno.call<OwnCaseList>('GET', '/entry/cases')).body.items.filter(
    ({ category }) => category === 'account_deletion',
  );
  expect(asked).toHaveLength(1);
  await act(asked[0]?.id ?? '', 'reply', { body: 'Are u sure?', state: 'waiting_member' }, sol);
  expect((await juno.call('GET', '/account/preferences')).body.deletionRequest).toEqual({
    status: 'waiting on member',
  });
  const exported = JSON.stringify((await juno.call('POST', '/account/export')).body.submissions);
  // The reply was written to the member and belongs in the export. `Staff only.` is the private
  // reason that `act` sent with that same reply, and must stay out.
  expect([exported.includes('Are u sure?'), exported.includes('Staff only.')]).toEqual([true, false]);
});
