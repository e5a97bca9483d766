/*
 * Drives moderation through the app's own routes, signed in as different sample members, and
 * checks what each side can read and do. The helper `as` gives a member short calls for reporting,
 * reviewing, deciding and appealing, most of which fetch the current version first. Nearly all
 * tests share one town and change it for good, so their order matters and a sample review that one
 * test has decided is no longer fresh for the next. Some tests also reach into the town directly,
 * to set up a state or to read one that no route shows.
 */
import { expect, test } from 'vitest';
import type { AuditExport, AuditIntegrity } from '../../../site/records/audit-records.ts';
import type { OwnCase, StaffCase } from '../../../site/records/case-records.ts';
import type { ModerationCase, ModerationTargets, OwnDecision } from '../../../site/records/moderation-records.ts';
import type { AdminOverview } from '../../../site/records/staff-records.ts';
import { visit } from '../../../testing/visits.ts';
import type { Account } from '../../account/people.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { createApp } from '../../server/app.ts';
import { hour } from '../../server/clock.ts';
import { openTown } from '../../server/town.ts';
import { setRestriction } from '../restrictions.ts';

/**
 * Shared by the tests below and not reset between them.
 */
const town = openTown();
const app = createApp(town);
const cases = '/admin/moderation-cases';
/**
 * The cast hides a miss: an unknown username gives undefined at run time.
 */
const accountOf = (username: string) => town.accounts.get(sampleId(username)) as Account;

/**
 * Signs a member in and bundles their calls. The helpers for changes return the status alone,
 * since most tests only ask whether a step was allowed.
 */
const as = async (username: string) => {
  const { call, ask } = await visit(app, username);
  const read = async (id: string) => (await call<ModerationCase>('GET', `${cases}/${id}`)).body;
  // Goes through both steps as a page does: a preview, then the same fields with its signature. A
  // refused preview is returned as it is, so a test sees the status of the refusal.
  const confirmed = async <Answer>(route: string, sent: object, action = 'apply') => {
    const preview = await call<Answer & { signature: string }>('POST', route, { ...sent, action: 'preview' });
    if (preview.status !== 200) return preview;
    return call<Answer>('POST', route, { ...sent, action, confirm: true, preview: preview.body.signature });
  };
  // Reads the version just before the change, so a 409 does not come from the helper itself.
  // `sent` is spread last, which lets a test put in an old version on purpose.
  const change = async (id: string, sent: object) =>
    (await confirmed(`${cases}/${id}`, { version: (await read(id)).version, reason: 'Staff only.', ...sent })).status;
  // Reviewers take a review by transferring it to themselves.
  const take = (id: string) => change(id, { intent: 'transfer', owner: sampleId(username) });
  const decide = (id: string, decision: string, intent = 'decision') =>
    change(id, { intent, decision, policy: 'House rules', message: 'This is what we decided.' });
  const open = async (type: string, targetId: string, sourceId = '') =>
    (await call<{ id: string }>('POST', cases, { type, targetId, sourceId, reason: 'Staff only.' })).body.id;
  const report = async (targetType: string, targetId: string) =>
    (await call<{ id: string }>('POST', '/reports', { targetType, targetId, category: 'spam', reason: 'Look.' })).body
      .id;
  const own = async (id: string) => (await call<OwnDecision>('GET', `/entry/moderation/${id}`)).body;
  // The version is the one on the member's own page, which is counted differently from the
  // staff's.
  const appeal = async (id: string) =>
    call('POST', `/entry/moderation/${id}`, { body: 'Why?', version: (await own(id)).version });
  return { call, ask, open, report, own, appeal, read, confirmed, change, take, decide };
};

// Opens its own town, because it compares the complete list of urgent entries, which changes made
// by other tests could alter.
test('the overview brings back a decision whose review date has passed', async () => {
  const town = openTown();
  const { call } = await visit(createApp(town), 'gus.m');
  const desk = async () => (await call<AdminOverview>('GET', '/admin/overview')).body.deskOverview;
  const pressing = async () => (await desk())?.urgent.map(({ href }) => href.split('/').at(-1));
  expect(await pressing()).toEqual(['review-backstage']);
  // Puts the review date an hour into the past instead of moving the clock.
  Object.assign(town.moderation.get('decision-1') ?? {}, { nextReview: town.clock.stamp(-hour) });
  expect(await pressing()).toEqual(['review-backstage', 'decision-1']);
});

// The id of the report is tried at the inbox and at the moderation desk. The second administrator
// shows that the 404 is about who was reported and not about a missing record.
test('an administrator who is reported reads nothing of it, at any desk', async () => {
  const id = await (await as('juno.park')).report('profile', sampleId('sol'));
  const statuses = async (username: string) => {
    const { call } = await as(username);
    return [(await call('GET', `/admin/cases/${id}`)).status, (await call('GET', `${cases}/${id}`)).status];
  };
  expect([await statuses('sol'), await statuses('noor.h')]).toEqual([
    [404, 404],
    [200, 200],
  ]);
});

test('a report and its review follow each other', async () => {
  const juno = await as('juno.park');
  const gus = await as('gus.m');
  const sol = await as('sol');
  const report = await juno.report('profile', sampleId('dev.p'));
  const inInbox = async () => (await sol.call<StaffCase>('GET', `/admin/cases/${report}`)).body;
  const reply = async () => {
    const { version } = (await juno.call<OwnCase>('GET', `/entry/cases/${report}`)).body;
    return (await juno.call('POST', `/entry/cases/${report}`, { action: 'reply', body: 'More.', version })).status;
  };
  // Before a review exists, the report's link leads to the moderation desk under the report's own
  // id.
  expect((await inInbox()).routing.at(-1)?.href).toBe(`#/admin/moderation/${report}`);
  // Naming the report as the source is what ties the two together; the owner that the inbox shows
  // below comes from the review.
  const id = await gus.open('account', sampleId('dev.p'), report);
  await gus.take(id);
  expect(await inInbox()).toMatchObject({ needsTriage: false, owner: { name: 'Gus Moreau' } });

  // A decision is refused if the reporter has added something since the page was loaded.
  const { version } = await gus.read(id);
  // The reporter's reply has to change the version of the review, although nobody touched the
  // review itself.
  expect(await reply()).toBe(200);
  // Sends the version read before the reply. No decision is named, so the 409 also shows that the
  // version is checked before the fields are.
  expect(await gus.change(id, { intent: 'decision', version })).toBe(409);
  expect(await gus.decide(id, 'no_action')).toBe(200);
  // The reply is tried first and the state read after it, so this also shows that a refused reply
  // does not reopen the report.
  expect([await reply(), (await inInbox()).state]).toEqual([400, 'resolved']);

  // Staff can still write to the reporter, without reopening the case.
  const { version: decided } = await inInbox();
  const told = { intent: 'reply', body: 'The account stays.', reason: 'She asked.', version: decided };
  // The inbox confirms under its own action name, hence the third argument.
  expect((await sol.confirmed(`/admin/cases/${report}`, told, 'reply')).status).toBe(200);
  const { state, messages } = (await juno.call<OwnCase>('GET', `/entry/cases/${report}`)).body;
  expect([state, messages.at(-1)?.body]).toEqual(['resolved', 'The account stays.']);
});

// The third value is whether the reporter should hear that the post is gone: yes for the hidden
// one, no for the one that was left alone.
test.each([
  ['hide', 'post-resale', true],
  ['no_action', 'post-9', false],
])('after the decision “%s” a reporter hears whether the post is gone, and no more', async (decision, post, isGone) => {
  const juno = await as('juno.park');
  const gus = await as('gus.m');
  const report = await juno.report('post', post);
  const id = await gus.open('post', post, report);
  await gus.take(id);
  expect(await gus.decide(id, decision)).toBe(200);
  const { outcome } = (await juno.call<OwnCase>('GET', `/entry/cases/${report}`)).body;
  expect(outcome?.text.includes('no longer shown')).toBe(isGone);
  // The message to the affected member, which `decide` sends, must not reach the reporter.
  expect(outcome?.text).not.toContain('This is what we decided.');
});

// Uses two reviews of the same member: in one the block is upheld on appeal, in the other it is
// lifted through a separate review.
test('a block is appealed once, and lifting it in another review answers its appeal', async () => {
  const ada = await as('ada.nash');
  const vera = await as('vera.m');
  const upheld = 'review-ada-cables';
  const lifted = 'review-ada-pedals';
  await ada.appeal(upheld);
  await vera.take(upheld);
  // The entries run one after the other. The first answers the appeal, after which the review is
  // no longer in the appealed state and accepts a plain decision from the same reviewer.
  expect([await vera.decide(upheld, 'no_action', 'appeal_decision'), await vera.decide(upheld, 'no_action')]).toEqual([
    200, 200,
  ]);
  // The block still holds here, but the decided appeal stays on the review, and that rules out
  // another one.
  expect(await ada.own(upheld)).toMatchObject({ appeal: { state: 'decided' }, canAppeal: false });

  await ada.appeal(lifted);
  // A new review of the same post, without an appeal of its own. Restoring the post there has to
  // be recorded in the first review too.
  const other = await vera.open('post', town.moderation.get(lifted)?.target ?? '');
  await vera.take(other);
  await vera.decide(other, 'restore');
  expect((await ada.own(lifted)).appeal?.state).toBe('decided');
});

test('an appeal is heard by somebody who took no part, and the member reads nothing of the report', async () => {
  const gus = await as('gus.m');
  const vera = await as('vera.m');
  const booker = await as('booker');
  // Refused during the handoff, as this reviewer is not independent for the review.
  expect(await gus.take('review-door-code')).toBe(400);
  // The same decision is refused before the review is taken and accepted after it, so being
  // assigned is what counts.
  expect(await vera.decide('review-door-code', 'restore', 'appeal_decision')).toBe(403);
  await vera.take('review-door-code');
  expect(await vera.decide('review-door-code', 'restore', 'appeal_decision')).toBe(200);
  expect(town.posts.get('post-hidden')?.hidden).toBe(false);

  const own = (await booker.call<OwnDecision>('GET', '/entry/moderation/review-door-code')).body;
  expect(own).toMatchObject({ appeal: { state: 'decided' }, canAppeal: false });
  // The staff's reason, which `change` sends, is among the words looked for in the whole answer.
  expect(JSON.stringify(own)).not.toMatch(/Staff only|their gear|dev/);
  // The member's page gives a reviewer a 404 because the review is not about them, while the
  // staff's page gives the member a 403.
  expect((await gus.call('GET', '/entry/moderation/review-door-code')).status).toBe(404);
  expect((await booker.call('GET', `${cases}/review-door-code`)).status).toBe(403);
});

test('an image that moderation hid stays in its reviewers’ sight, and its owner cannot bring it back', async () => {
  const gus = await as('gus.m');
  const lou = await as('lou.b');
  // Nobody takes the review first, so this relies on the sample having assigned it to this
  // reviewer.
  expect(await gus.decide('review-backstage', 'hide')).toBe(200);
  expect((await gus.ask('/community/media/photo-backstage/thumbnail')).status).toBe(200);
  // Sends the current revision, so that the refusal is due to the block and not to a stale item.
  const items = [{ id: 'photo-backstage', revision: town.media.get('photo-backstage')?.revision }];
  expect((await lou.call('POST', '/media-library/bulk', { action: 'restore', items })).status).toBe(403);
  // The reporter hears that it was looked at, not what was decided.
  expect(town.cases.get(town.moderation.get('review-backstage')?.source ?? '')?.state).toBe('resolved');
});

test('a restriction from another desk can be appealed, and lifting it answers the appeal', async () => {
  const notice = {
    account: accountOf('theo.l'),
    actor: accountOf('sol'),
    reason: '',
    policy: 'P',
    message: 'M',
    reviewAt: '',
  };
  // Calls the function directly, as a desk other than moderation would. The id it returns is that
  // of a review, which the member and the staff open below.
  const { id } = setRestriction(town, true, notice);
  const theo = await as('theo.l');
  const own = async () => (await theo.call<OwnDecision>('GET', `/entry/moderation/${id}`)).body;
  await theo.call('POST', `/entry/moderation/${id}`, { body: 'Why?', version: (await own()).version });
  // Whoever set the restriction has a conflict once it is appealed, even though they never opened
  // a review.
  expect((await (await as('sol')).read(id)).conflicts).toEqual(['you made the decision under appeal']);
  // The same notice is used to lift the restriction, again without a decision at the moderation
  // desk.
  setRestriction(town, false, notice);
  expect((await own()).appeal?.state).toBe('decided');
});

// The administrator records the dispute, then the moderator who holds the review saves an
// assessment with the box empty. The dispute must survive, and the moderator must stay unable to
// decide.
test('an assessment takes back no operator dispute, which keeps moderators from deciding', async () => {
  const sol = await as('sol');
  const gus = await as('gus.m');
  const assessment = { intent: 'triage', severity: 'low', urgency: 'high' };
  await gus.take('review-tickets');
  await sol.change('review-tickets', { ...assessment, operatorDispute: true });
  await gus.change('review-tickets', { ...assessment, operatorDispute: false });
  expect(await gus.read('review-tickets')).toMatchObject({ canDecide: false, moderation: { operatorDispute: true } });
});

test('what members keep private is not found as a target', async () => {
  const { call } = await as('gus.m');
  const found = async (query: string) => (await call<ModerationTargets>('GET', `${cases}/targets?${query}`)).body.items;
  expect(await found('type=post&q=left speaker')).toEqual([]);
  expect(await found('type=media&q=drummer asked')).toEqual([]);
  // Shows that the search does find a post, so the empty answers above are not due to a search
  // that finds nothing at all.
  expect(await found('type=post&q=post-resale')).toHaveLength(1);
});

test('an export holds no reasons, and a changed line shows in the check', async () => {
  const sol = await as('sol');
  // The category matches the start of the action names, and `download` takes the place of the
  // usual confirming action.
  const { body } = await sol.confirmed<AuditExport>(
    '/admin/audit/export',
    { filters: { category: 'moderation' }, page: 1 },
    'download',
  );
  // Leans on the tests above, which hid a post and an image in this town.
  expect(body.data).toContain('moderation.hide');
  // Nearly every change above was made with this reason, so it would show up if reasons were
  // exported.
  expect(body.data).not.toContain('Staff only.');
  const altered = async () =>
    (await sol.call<AuditIntegrity>('GET', '/admin/audit?integrity=1')).body.integrity.altered;
  // Checked before the edit, so that the one found afterwards can only come from it.
  expect(await altered()).toBe(0);
  // Edits a stored line in place and leaves its seal. Exactly one line must be counted, so the
  // line after it still has to match.
  Object.assign([...town.audit.values()][3]?.entry ?? {}, { reason: 'Rewritten.' });
  expect(await altered()).toBe(1);
});
