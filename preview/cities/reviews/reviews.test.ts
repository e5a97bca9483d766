/*
 * Checks the review tools through their routes, signed in as different sample people, and compares
 * the answers with the records in the town. Most tests post a series of changes and then look at
 * the list of status codes, so the order of the posts is part of each test: a revision, a
 * submission or an archived plan decides what the next post may do. The expected figures come from
 * the sample data, so a change to the seeds can break them. Where two tools show the same facts,
 * as the closeout and its inbox do, one is checked against the other.
 */
import { expect, test } from 'vitest';
import type { CloseoutReview } from '../../../site/records/closeout-records.ts';
import type {
  BottlenecksView,
  CloseoutInboxView,
  DebriefView,
  SavePlanView,
  ShowAuditView,
  ShowPlansView,
  TicketPaceView,
  WeeklyReviewView,
} from '../../../site/records/show-review-records.ts';
import { staffDesk } from '../../../testing/staff-desk.ts';
import { lessonsFor } from '../../money/closeouts.ts';
import { tasksOn } from '../../production/tasks/tasks.ts';
import { sampleId } from '../../sample/sample-people.ts';

/**
 * `town` gives direct access to the stored records, for effects that no view shows. The path given
 * to `tool` is a prefix, and `view`, `read` and `post` can add the rest.
 */
const { town, tool } = staffDesk();

test('every tool refuses a visitor, a fan and crew without its right', async () => {
  const tabs = ['audit', 'pace', 'debrief', 'save-plan', 'roster', 'set-crowds'].map((tab) => `/show/exit-sign/${tab}`);
  const keys = [...tabs, '/review', '/insights', '/closeout', '/show-plans', '/show-queue', '/cutover'];
  // Without a username the answer must be 401. The two signed-in people lack the right and must
  // get 403.
  for (const username of [undefined, 'juno.park', 'kit.a']) {
    const { read } = await tool(username, '');
    // The second argument of `expect` names the person and the path, because a bare status would
    // not tell which of the combinations failed.
    for (const key of keys) expect((await read(key)).status, `${username} ${key}`).toBe(username ? 403 : 401);
  }
});

test('a draft audit is its author’s alone; a submitted one is fixed, and operations follow it up', async () => {
  const auditsOf = (username: string) => tool<ShowAuditView>(username, '/show/rust-carnival/audit');
  const auditor = await auditsOf('dev.p');
  const operations = await auditsOf('ines.k');
  // The draft that the samples write for this show. If it were missing, `id` would be undefined
  // and the posts below would not concern it.
  const { id } = (await auditor.view()).reports[0] ?? {};
  // Sends revision 1 unless the post names another, and posts as the auditor unless told
  // otherwise.
  const save = async (sent: object, by = auditor) => (await by.post({ id, revision: 1, ...sent })).status;
  expect((await operations.view()).reports).toEqual([]);
  // The posts run one after another. Someone else cannot edit the draft, and it takes no follow-up
  // before it is submitted. Submitting fails without a score and with a sound score of 6. The
  // fifth post succeeds and moves the report to revision 2, so the last three name that revision:
  // the report can no longer be a draft, its auditor may not follow it up, and operations may.
  expect([
    await save({ action: 'draft' }, await auditsOf('sol')),
    await save({ action: 'followup', followupStatus: 'done' }, operations),
    await save({ action: 'submitted' }),
    await save({ action: 'submitted', sound: '6' }),
    await save({ action: 'submitted', sound: '4', entry: '', immediate: true }),
    await save({ action: 'draft', revision: 2 }),
    await save({ action: 'followup', followupStatus: 'done', revision: 2 }),
    await save({ action: 'followup', followupStatus: 'in_progress', revision: 2 }, operations),
  ]).toEqual([403, 400, 400, 400, 200, 409, 403, 200]);
  const [report] = (await auditor.view()).reports;
  expect(report).toMatchObject({ canEdit: false, data: { immediate: true, followupStatus: 'in_progress' } });
  // The empty `entry` must leave no score behind, and the note from the draft must survive a
  // submission that did not send it.
  expect([report?.data.scores, report?.data.notes]).toEqual([{ sound: 4 }, expect.stringContaining('fire barrels')]);
  // The submission with `immediate` set must also have left a notice in the town.
  expect([...town.notices.values()].some(({ text }) => text.includes('asks for an immediate fix'))).toBe(true);
});

test('ticket pace compares with a week before, and says when the sync has stopped', async () => {
  const { view } = await tool<TicketPaceView>('sol', '/show');
  // Samples are a day apart, so the eighth from the end lies seven days before the last. The
  // seeded totals are 58 on the last day and 28 a week earlier, a net of 30. That last count is 50
  // hours old when it is written, hence stale.
  const { samples, sevenDayNet, stale } = (await view('/exit-sign/pace')).pace;
  expect([sevenDayNet, stale]).toEqual([58 - Number(samples.at(-8)?.total), true]);
  expect((await view('/rust-carnival/pace')).pace.stale).toBe(false);
  // A show without any count is not an error: it answers with a null snapshot.
  expect((await view('/untitled-spring-thing/pace')).pace).toMatchObject({ configured: false, snapshot: null });
});

test('a finding gets one corrective assignment, and its lesson reaches new shows', async () => {
  const lead = await tool<WeeklyReviewView>('ines.k', '/review');
  const admin = await tool('sol', '/review');
  const { items, end } = await lead.view();
  const { id } = items.find(({ category }) => category === 'late_assignment') ?? {};
  // The finding's id is only found again in the same week, so `end` is sent back with it.
  const fix = { id, end, action: 'assign', title: 'Call the station', owner: sampleId('kit.a'), due: end };
  const task = (await lead.post(fix)).body.id ?? '';
  expect(town.tasks.get(task)).toMatchObject({ assignee: fix.owner, status: 'offered' });
  // The finding stays in the list after the assignment and now points to the task.
  expect((await lead.view()).items.find((item) => item.id === id)?.fix).toBe(task);
  const lesson = { id, end, action: 'preset', title: 'Radio first', preset: 'night' };
  // The second assignment meets the first one and gets 409. The lesson is refused to the lead and
  // accepted from the administrator, although the finding already has a fix.
  expect([await lead.post(fix), await lead.post(lesson), await admin.post(lesson)].map(({ status }) => status)).toEqual(
    [409, 403, 200],
  );
  // The lesson belongs to the preset it was sent with and must not appear in another.
  expect(['night', 'day'].map((preset) => lessonsFor(town, preset).includes('Radio first'))).toEqual([true, false]);
  expect((await lead.view(`?end=${town.clock.day(-200)}`)).items).toEqual([]);
});

test('a promoter’s figures and open work are those of their own shows', async () => {
  const own = await tool<BottlenecksView>('ruth.n', '/insights');
  const all = await tool<BottlenecksView>('sol', '/insights');
  expect((await own.view()).shows).toBeLessThan((await all.view()).shows);
  // Uses the first phase only. A longer period must take in decisions that the shorter one leaves
  // out.
  const decisions = async (days: number) => (await all.view(`?days=${days}`)).phases[0]?.decisions ?? 0;
  expect(await decisions(180)).toBeGreaterThan(await decisions(30));
  const shows = async (username: string) =>
    (await (await tool<CloseoutInboxView>(username, '/closeout')).view()).groups.map(({ id }) => id);
  expect(await shows('rafa.d')).toContain('coat-check-blues');
  // Ines manages every show, but only the lead sees its finances.
  expect(await shows('ines.k')).not.toContain('coat-check-blues');
  // Content staff can open these tools, but have no shows there.
  expect(await shows('ida.g')).toEqual([]);
});

test('the closeout inbox lists what the closeout of each show has outstanding, and only follow-ups once it is closed', async () => {
  const { view, call } = await tool<CloseoutInboxView>('sol', '/closeout');
  const listed = async (show: string) => (await view()).groups.find(({ id }) => id === show)?.items ?? [];
  const closeout = async (show: string) => (await call<CloseoutReview>('GET', `/workspace/closeout/show/${show}`)).body;
  const { handoffs } = await closeout('coat-check-blues');
  expect(handoffs.length).toBeGreaterThan(3);
  // Needs come before the remaining follow-ups in the inbox, so the first items must match the
  // closeout's handoffs in number and order. Anything after them is not compared here.
  expect((await listed('coat-check-blues')).slice(0, handoffs.length)).toMatchObject(
    handoffs.map(({ label, owner }) => ({ label, owner })),
  );
  const { status, followups } = await closeout('last-warm-night');
  // Once the closeout is closed, the open follow-ups must be the whole list, not just a part of
  // it.
  const open = followups.filter((one) => one.status === 'open').map(({ title }) => title);
  expect([status, (await listed('last-warm-night')).map(({ label }) => label)]).toEqual(['closed', open]);
});

test('a debrief waits for the show, is applied by an administrator, and then stays', async () => {
  const lead = await tool<DebriefView>('rafa.d', '/show');
  const admin = await tool<DebriefView>('sol', '/show');
  const tab = '/coat-check-blues/debrief';
  const save = { action: 'save', lesson: 'Two lines', preset: 'day', phase: 'final' };
  // The revision links the steps: the lead's save creates revision 1, the lead may not apply it,
  // the administrator may, and after that even a save with revision 2 gets 409. The first post is
  // refused because that show has not taken place.
  const answers = [
    await admin.post(save, '/exit-sign/debrief'),
    await lead.post(save, tab),
    await lead.post({ action: 'apply', revision: 1 }, tab),
    await admin.post({ action: 'apply', revision: 1 }, tab),
    await lead.post({ ...save, revision: 2 }, tab),
  ];
  expect(answers.map(({ status }) => status)).toEqual([409, 200, 403, 200, 409]);
  expect(lessonsFor(town, 'day')).toContain('Lesson for Final details: Two lines');
  expect((await admin.view('/rust-carnival/debrief')).attribution.links.map(({ purchases }) => purchases)).toEqual(
    expect.arrayContaining([38, 0, null]),
  );
  expect((await lead.view(tab)).review.map(({ payee }) => payee)).toContain('Lena Whitlock');
});

test('a plan starts one private request with its tasks, and none once it is archived', async () => {
  const admin = await tool<SavePlanView>('sol', '');
  const promoter = await tool<ShowPlansView>('ruth.n', '/show-plans');
  expect((await admin.read('/show/coat-check-blues/save-plan')).status).toBe(409);
  // Tasks are sorted by offset, so this is the one with the earliest deadline in relation to the
  // show.
  const [task] = (await admin.view('/show/last-warm-night/save-plan')).tasks;
  const plan = { title: 'Yard', type: 'venue', lesson: 'One kit', taskIds: [task?.id] };
  const { id } = (await admin.post(plan, '/show/last-warm-night/save-plan')).body;
  const request = { id, action: 'draft', title: 'First Warm Night', date: town.clock.day(90), requestId: 'once' };
  const { eventId = '' } = (await promoter.post(request)).body;
  // The same `requestId` must give the same show again instead of starting a second one.
  expect((await promoter.post(request)).body.eventId).toBe(eventId);
  expect(town.productions.get(eventId)).toMatchObject({
    lead: sampleId('ruth.n'),
    privateDraft: true,
    notes: expect.stringContaining('One kit'),
    dateRequest: { status: 'draft', venueIds: ['dry-dock-4'] },
  });
  // The array must match in length too, so a repeated request that added its tasks again would
  // fail here. The due day moves with the new date: an offset of -10 falls on day 80 from today.
  expect(tasksOn(town, eventId)).toMatchObject([
    { title: task?.title, assignee: '', due: town.clock.day(90 + Number(task?.offset)) },
  ]);
  // A promoter may not archive. The last post needs a new `requestId`, since the old one has its
  // answer already and would not show that the archived plan refuses.
  const answers = [
    await promoter.post({ id, action: 'archive' }),
    await admin.post({ id, action: 'archive' }, '/show-plans'),
    await promoter.post({ ...request, requestId: 'twice' }),
  ];
  expect(answers.map(({ status }) => status)).toEqual([403, 200, 409]);
});
