/*
 * Runs the technical packet through the app's own HTTP paths, against a town opened anew for each
 * test. Visitors with different roles read and change the same packet, so what one writes shows in
 * what the next reads. Where the story needs something that happens elsewhere, such as a band
 * sharing a file, a cancelled shift or a merge of two bands, the test changes the town directly
 * and then reads the packet again. Many checks turn on revisions: a write drawn from an older
 * reading has to come back as 409.
 */
import { beforeEach, expect, test } from 'vitest';
import type { ShowDayView } from '../../../site/records/show-day-records.ts';
import type { TechnicalPacket } from '../../../site/records/technical-records.ts';
import { visit } from '../../../testing/visits.ts';
import type { Account } from '../../account/people.ts';
import { keepDocument, shareDocument } from '../../pages/band-workspace.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { createApp } from '../../server/app.ts';
import { openTown, type Town } from '../../server/town.ts';
import { applyMerge, planMerge, undoMerge } from '../../staff/records/merges.ts';

let town: Town;
beforeEach(() => {
  town = openTown();
});

/**
 * Each call makes a new app over the same `town`, so two visitors in one test share its data.
 * `read` returns the body whatever the status, which is why a refused reading can be recognised by
 * its `error` property.
 */
const as = async (username: string, packet: string) => {
  const { call } = await visit(createApp(town), username);
  const address = `/workspace/technical/show/${packet}`;
  const read = async () => (await call<TechnicalPacket>('GET', address)).body;
  return { call, read, post: (tail: string, sent: object) => call('POST', address + tail, sent) };
};

test('a band’s new file makes a new version, unsettles its confirmed fact, and is read only while shared', async () => {
  const lead = await as('ines.k', 'rust-carnival');
  const engineer = await as('kit.a', 'rust-carnival');
  const band = (await lead.read()).artists[0]?.id ?? '';
  // Keeping a file is not enough to put it in a packet; it also has to be shared with the show by
  // name.
  const share = (bytes: string) => {
    keepDocument(town, band, 'input-list', 'inputs.pdf', Buffer.from(bytes));
    shareDocument(town, band, 'input-list', ['rust-carnival']);
  };
  share('%PDF-one');
  // Fetched anew at each call, so that it carries the latest revision.
  const fact = async () => (await lead.read()).sections.find(({ key }) => key === `band:${band}:input`);
  await lead.post('/section', { ...(await fact()), status: 'confirmed', source: 'The band' });
  const seen = await engineer.read();
  await engineer.post('/ack', { confirm: true, basis: seen.basis });
  expect(await engineer.read()).toMatchObject({ version: seen.version, acknowledgement: { current: true } });

  // Held back on purpose: after the second file this copy is out of date, and posting it has to
  // give 409.
  const drawn = await fact();
  share('%PDF-two');
  expect((await lead.post('/section', { ...drawn })).status).toBe(409);
  expect((await fact())?.changed).toBe(true);
  // The old acknowledgement is still there after the new file, but marked as no longer current.
  expect((await engineer.read()).acknowledgement).toMatchObject({ current: false, needsReview: true });
  // Sending the old basis again cannot renew it; the engineer has to read the packet first.
  expect((await engineer.post('/ack', { confirm: true, basis: seen.basis })).status).toBe(409);
  // The link comes from the first reading and is used twice. It answers 200 while the file is
  // shared and 404 after the share list is emptied, because the file path checks the packet at
  // each request.
  const href = seen.documents.find(({ artistId, kind }) => artistId === band && kind === 'input-list')?.href ?? '';
  expect((await engineer.call('GET', href)).status).toBe(200);
  shareDocument(town, band, 'input-list', []);
  expect((await engineer.call('GET', href)).status).toBe(404);
});

test('load-in and parking read the same in the packet and on the day', async () => {
  const { read, call } = await as('ines.k', 'rust-carnival');
  const { sections } = await read();
  const { loadIn, parking } = (await call<ShowDayView>('GET', '/workspace/agency/show/rust-carnival/day')).body;
  const inPacket = (name: string) => sections.find(({ key }) => key === name)?.value;
  // Without this, two missing values would count as equal and the next check would prove nothing.
  expect([loadIn, parking].every(Boolean)).toBe(true);
  expect([inPacket('load-in'), inPacket('parking')]).toEqual([loadIn, parking]);
});

test('a band sees and keeps only what is its own; an offer opens nothing', async () => {
  // The show needs a second band, or there would be no other band's facts to hide, and a date
  // after today.
  const show = [...town.shows.values()].find(
    ({ artistIds, date }) => artistIds.includes('velvet-hinge') && artistIds.length > 1 && date > town.clock.day(),
  );
  const band = await as('marisol', `${show?.id}/artist/velvet-hinge`);
  const { sections, issues } = await band.read();
  expect([sections.map(({ artistId }) => artistId), issues]).toEqual([['velvet-hinge', 'velvet-hinge'], []]);
  // The show's own facts answer 404 here, as if they did not exist, and not 403.
  expect((await band.post('/section', { key: 'power', revision: 0, status: 'missing' })).status).toBe(404);
  // The first pair is the member who has just read the band's packet: the same person gets an
  // error for the packet of the whole show.
  for (const [username, packet] of [
    ['marisol', show?.id],
    ['dev.p', 'rust-carnival'],
  ])
    expect(await (await as(username ?? '', packet ?? '')).read()).toHaveProperty('error');
});

test('a confirmed completion finishes the shift and gives one credit', async () => {
  const lead = await as('rafa.d', 'coat-check-blues');
  const [{ id, revision } = {}] = (await lead.read()).issues;
  // Both calls send the same revision, so the second stands for a repeated click and has to be
  // refused.
  const confirm = () => lead.post(`/issue/${id}`, { action: 'confirm_completion', response: 'Thanks.', revision });
  expect([(await confirm()).status, (await confirm()).status]).toEqual([200, 409]);
  expect(town.shifts.get('coat-check-blues-sound')?.status).toBe('completed');
  // The credit's id is `worked-` followed by the shift's id, which leaves room for one such credit
  // a shift.
  expect(town.participation.get('worked-coat-check-blues-sound')?.type).toBe('worked');
});

test('a fact that was missing follows the file that comes, and a contact who left the show is called no more', async () => {
  const lead = await as('ines.k', 'rust-carnival');
  const { artists, people, contactRevision } = await lead.read();
  const band = artists[0]?.id ?? '';
  const fact = async () => (await lead.read()).sections.find(({ key }) => key === `band:${band}:stage`);
  await lead.post('/section', { ...(await fact()), ownerId: '', status: 'missing', due: '2027-01-02' });
  expect((await fact())?.status).toBe('missing');
  keepDocument(town, band, 'stage-plot', 'plot.pdf', Buffer.from('%PDF-plot'));
  shareDocument(town, band, 'stage-plot', ['rust-carnival']);
  // A file alone moves the fact from missing to requested, not to confirmed: somebody still has to
  // check it. The due date stays.
  expect(await fact()).toMatchObject({ status: 'requested', due: '2027-01-02' });

  const contactId = people.find(({ username }) => username === 'kit.a')?.id;
  await lead.post('/contact', { contactId, revision: contactRevision });
  expect((await lead.read()).contact?.username).toBe('kit.a');
  // The shifts are cancelled in the records, not through `/contact`, so this shows that the
  // contact is checked again at reading.
  for (const shift of town.shifts.values()) if (shift.account === contactId) shift.status = 'cancelled';
  expect((await lead.read()).contact?.username).not.toBe('kit.a');
});

test('a band’s facts follow it into a merge, and back out of it', async () => {
  const lead = await as('ines.k', 'rust-carnival');
  const admin = town.accounts.get(sampleId('sol')) as Account;
  const { artists } = await lead.read();
  const mergeId = artists[0]?.id ?? '';
  // The band that is kept must not play this show yet. Then a fact found under its id can only
  // have come from the merged band.
  const keepId = [...town.bands.keys()].find((id) => !artists.some((one) => one.id === id)) ?? '';
  const factOf = async (band: string) => (await lead.read()).sections.find(({ key }) => key === `band:${band}:input`);
  await lead.post('/section', { ...(await factOf(mergeId)), status: 'requested', value: 'Twelve channels' });
  const merging = { kind: 'artist', keepId, mergeId, choices: {} } as const;
  // `applyMerge` takes the changes that `planMerge` worked out, and what it returns is needed to
  // undo the merge.
  const merge = applyMerge(town, merging, planMerge(town, merging, admin).changes, 'One band.');
  expect((await factOf(keepId))?.value).toBe('Twelve channels');
  undoMerge(town, merge);
  expect((await factOf(mergeId))?.value).toBe('Twelve channels');
});

test('the lead on duty reads tonight’s packet and changes nothing; the one off duty reads none', async () => {
  const onDuty = await as('jo.m', 'low-tide-signal');
  const [section] = (await onDuty.read()).sections;
  // The section is sent back as it was read, with its own key and revision, so the 403 is about
  // the role and not about stale data.
  expect((await onDuty.post('/section', { ...section, status: 'missing' })).status).toBe(403);
  expect(await (await as('ren.a', 'low-tide-signal')).read()).toHaveProperty('error');
});
