/*
 * Drives a show's safety workspace through requests made as different sample people, then checks
 * the answers and the records they leave behind. The tests share the `town` variable; `as` puts an
 * app over it for one person and returns helpers that read views or send steps on a report. Some
 * tests also change the town directly between requests, which works because the apps use that same
 * object. Within a test the order counts, as later expectations build on earlier steps.
 */
import { beforeEach, expect, test } from 'vitest';
import type { SafetyShowView } from '../../../site/records/safety-records.ts';
import { visit } from '../../../testing/visits.ts';
import type { Account } from '../../account/people.ts';
import { removeAccount } from '../../account/preferences.ts';
import { changeTeam } from '../../crew/promoter-team.ts';
import { showAtWork } from '../../production/productions.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { createApp } from '../../server/app.ts';
import { openTown, type Town } from '../../server/town.ts';

let town: Town;
beforeEach(() => {
  town = openTown();
});

const show = '/workspace/safety/show/rust-carnival';
const as = async (username: string) => {
  const { call } = await visit(createApp(town), username);
  const view = async () => (await call<SafetyShowView>('GET', show)).body;
  const report = async (id: string) => (await view()).reports.find((one) => one.id === id);
  // The revision is read from the town at the moment of sending, so a chain of steps does not trip
  // over its own earlier changes. `more` is spread last and could replace it.
  const step = async (id: string, tail: string, more: object = {}) =>
    call('POST', `${show}/report/${id}${tail}`, { revision: town.safetyReports.get(id)?.revision, ...more });
  /** The id of the new report, which the answer does not name. */
  const start = async (facts: object) => {
    // Finds the new report by comparing the ids before and after. If nothing was added, the result
    // is an empty string.
    const before = (await view()).reports.map(({ id }) => id);
    await call('POST', `${show}/report`, facts);
    return (await view()).reports.find(({ id }) => !before.includes(id))?.id ?? '';
  };
  return { call, view, report, step, start };
};

test('a report reaches its named reviewer alone, with its evidence, and leaves them with a handoff', async () => {
  const guard = await as('gus.m');
  const lead = await as('ines.k');
  const partner = await as('rafa.d');
  const admin = await as('sol');
  const facts = {
    day: '2027-01-08',
    time: '22:00',
    location: 'Yard',
    body: 'A secret',
    immediate: 'none',
    reviewerId: sampleId('rafa.d'),
  };
  // `facts` has no `submit`, so this is still a draft, although it already names its reviewer.
  const id = await guard.start(facts);
  await guard.step(id, '/attachment', { name: 'a.pdf', base64: btoa('%PDF-1'), necessary: true });
  // The link comes from the reporter's own view and is then tried by the others, which tests
  // access to the file itself and not just whether it is listed.
  const href = (await guard.report(id))?.files[0]?.href ?? '';
  const readers = () =>
    Promise.all([partner, lead, admin].map(async ({ call }) => (await call('GET', href)).status === 200));
  expect(await readers()).toEqual([false, false, false]);
  await guard.step(id, '', { ...facts, submit: true });
  // In the order partner, lead, admin: submitting opens the evidence to the named reviewer and the
  // admin, but not to the show's lead.
  expect(await readers()).toEqual([true, false, true]);
  expect(JSON.stringify([...town.notices.values()])).not.toContain('A secret');
  // Reading does not include acting: the admin could open the file above, yet may not acknowledge
  // the report.
  expect((await admin.step(id, '/acknowledge')).status).toBe(403);

  // Two referrals must leave a single case holding the first summary and no files, since matching
  // an array also checks its length.
  for (const summary of ['Just this', 'And again']) await partner.step(id, '/moderation', { summary });
  expect([...town.cases.values()].filter(({ subject }) => subject.startsWith('Referral'))).toMatchObject([
    { messages: [{ body: 'Just this' }], files: [] },
  ]);
  // The handoff moves access along: the partner goes from true to false, the lead from false to
  // true.
  await partner.step(id, '/handoff', { reviewerId: sampleId('ines.k'), reason: 'Yours.' });
  expect(await readers()).toEqual([false, true, true]);
  const submitted = await guard.report(id);
  expect(submitted).toMatchObject({ status: 'submitted', canEdit: false });
  expect(submitted).not.toHaveProperty('moderationId');
});

test('the lead gets a report whose reviewer has left; vendors can ask for help too, and strangers get nothing', async () => {
  const orphans = (await (await as('ines.k')).view()).reports.filter(({ reviewerCurrent }) => !reviewerCurrent);
  expect(orphans).toMatchObject([{ canReview: true }]);
  const stall = (await as('mara.voss')).call<SafetyShowView>('GET', '/workspace/safety/show/low-tide-signal');
  expect((await stall).body).toMatchObject({ canReport: true, manage: false, reports: [] });
  for (const username of ['ruth.n', 'juno.park'])
    expect((await (await as(username)).call('GET', show)).status).toBe(403);
  // Coordinating the vendors of every show gives no access to a show that is still being planned.
  expect((await (await as('omar.b')).call('GET', '/workspace/safety/show/untitled-spring-thing')).status).toBe(403);
});

test('a new venue takes the brief and its acknowledgement away', async () => {
  const guard = await as('gus.m');
  // The acknowledgement carries the basis that was just viewed, so it counts for that version of
  // the brief.
  await guard.call('POST', `${show}/ack`, { confirm: true, basis: (await guard.view()).basis });
  expect((await guard.view()).acknowledged).toBe(true);
  // Only the venue's name changes here, and the brief stays. The next change gives another
  // `venueId`, which empties the field and keeps the old text as `previousValue`.
  Object.assign(town.shows.get('rust-carnival') ?? {}, { venue: 'The same, renamed' });
  expect((await guard.view()).fields[0]?.value).toContain('911');
  Object.assign(town.shows.get('rust-carnival') ?? {}, { venue: 'Kiln Yard', venueId: 'elsewhere' });
  const { acknowledged, fields } = await guard.view();
  expect([acknowledged, fields[0]]).toMatchObject([
    false,
    { value: '', changedVenue: true, previousValue: expect.stringContaining('911') },
  ]);
});

const rafa = sampleId('rafa.d');
/**
 * A function, because `town` is still unset when the table of `test.each` is built; it is filled
 * before each test.
 */
const showLead = () => town.accounts.get(sampleId('ines.k')) as Account;

test.each([
  ['is taken off the show', () => changeTeam(showAtWork(town, showLead(), 'rust-carnival'), 'remove', rafa)],
  ['removes their account', () => removeAccount(town, rafa)],
])('the lead hears once of a report whose reviewer %s, and no follow-up is written over', async (_, leave) => {
  const lead = await as('ines.k');
  const partner = await as('rafa.d');
  const ines = sampleId('ines.k');
  const id = (await partner.view()).reports[0]?.id ?? '';
  await partner.step(id, '/resolve', { response: 'First.' });
  await partner.step(id, '/handoff', { reviewerId: ines, reason: 'Once more.' });
  await lead.step(id, '/acknowledge');
  await lead.step(id, '/resolve', { response: 'Second.' });
  // A second resolution is added below the first, with a blank line between them.
  expect((await lead.report(id))?.response).toBe('First.\n\nSecond.');

  // Makes the partner the reviewer again, so that their leaving affects this report.
  await lead.step(id, '/handoff', { reviewerId: sampleId('rafa.d'), reason: 'Back.' });
  leave();
  // Viewed twice, so that a notice repeated on a later view would fail the match below.
  await lead.view();
  await lead.view();
  const told = [...town.notices.values()].filter(
    ({ text, href }) => /needs another reviewer/.test(text) && href.includes(id),
  );
  expect(told).toMatchObject([{ account: ines }]);
});

test('an account takes its drafts and their evidence along, and leaves what it has submitted', async () => {
  const guard = await as('gus.m');
  const facts = { day: '2027-01-08', time: '22:00', location: 'Yard', body: 'Facts', immediate: 'none' };
  // One round leaves a draft and the other a submitted report; the flag in the file name tells
  // their evidence apart after the account is gone.
  for (const submit of [false, true]) {
    const id = await guard.start(facts);
    await guard.step(id, '/attachment', { name: `evidence-${submit}.pdf`, base64: btoa('%PDF-1'), necessary: true });
    await guard.step(id, '', { ...facts, submit, reviewerId: sampleId('ines.k') });
  }
  removeAccount(town, sampleId('gus.m'));
  expect([...town.privateFiles.values()].filter(({ name }) => name?.startsWith('evidence-'))).toMatchObject([
    { name: 'evidence-true.pdf' },
  ]);
});
