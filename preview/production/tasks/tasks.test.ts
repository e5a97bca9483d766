/*
 * Sends requests to the app as different people of the sample town, then checks the answers and
 * the records behind them. A new town is opened before each test, and the helpers read it when
 * they are called, so one test does not see another's changes. Where an answer does not show
 * enough, a test reads `town` directly, and some write to it to set up a state. Steps inside a
 * test build on each other and cannot be reordered. The ids and people come from the sample data,
 * so changing that data can break tests here.
 */
import { beforeEach, expect, test } from 'vitest';
import type { DeskShowView } from '../../../site/records/desk-records.ts';
import type { DeskTaskDetail, DeskTaskListing, DeskTaskPreview, WorkTask } from '../../../site/records/task-records.ts';
import { visit } from '../../../testing/visits.ts';
import { removeAccount } from '../../account/preferences.ts';
import { unseen } from '../../posts/notices.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { createApp } from '../../server/app.ts';
import { openTown, type Town } from '../../server/town.ts';
import type { Task } from './tasks.ts';

let town: Town;
beforeEach(() => {
  town = openTown();
});

const held = (id: string) => town.tasks.get(id) as Task;
/**
 * Reads the revision at the moment of the call. An item that is kept while its task changes is
 * therefore out of date, which several tests use on purpose.
 */
const item = (id: string) => ({ id, revision: held(id).revision });

/**
 * Signs a person in. Each visit gets its own app, but all of them work on the same `town`, so one
 * person sees what another did.
 */
const as = async (username: string) => {
  const { call } = await visit(createApp(town), username);
  const post = <Answer = Record<string, unknown>>(path: string, sent: object) =>
    call<Answer>('POST', `/workspace${path}`, sent);
  return {
    call,
    post,
    /** The task's new status, or the HTTP status of the refusal. */
    async act(id: string, action: string, note = '') {
      // The current revision is sent each time, so a refusal here is not due to an outdated view.
      const { status } = await post(`/tasks/${id}/action`, { ...item(id), action, note });
      // A string or a number, so one list can hold steps that worked and steps that were refused.
      return status === 200 ? held(id).status : status;
    },
    // `sent` is spread last and could replace even the id or the revision.
    change: (id: string, sent: object) => post(`/desk/task/${id}`, { ...item(id), ...sent }),
  };
};

test('a task is made once, is new to its assignee alone, and is refused for what the form could not send', async () => {
  const lead = await as('ines.k');
  const kit = await as('kit.a');
  const task = { title: 'Confirm set times', kind: 'decision', assignee: sampleId('kit.a'), dueOffset: -14 };
  const assign = (more: object) => lead.post<{ id: string }>('/shows/exit-sign/tasks', { ...task, ...more });
  const { id } = (await assign({ operationId: 'a' })).body;
  // The repeat has the same title but gets the first id, not a refusal.
  expect((await assign({ operationId: 'a' })).body.id).toBe(id);
  expect((await assign({ operationId: 'b' })).body.error).toMatch(/^A task with this title/);
  // Operation `b` was refused a line above and now succeeds, so a refusal is not remembered as its
  // answer.
  expect((await assign({ operationId: 'b', confirmDuplicate: true, assignee: '' })).status).toBe(200);
  // The valid fields of `task` fill in the rest, so each case is wrong in one respect: a blank
  // title, an offset out of range, and a pay sent as text.
  for (const wrong of [{ title: ' ' }, { dueOffset: 91 }, { kind: 'flyer', payoutBasis: 'flat', expectedPayout: '5' }])
    expect((await assign({ title: 'Other', ...wrong })).status).toBe(400);
  // A member who may not assign gets 403, while somebody who cannot see the task gets 404, as if
  // it did not exist.
  expect((await kit.post('/shows/exit-sign/tasks', task)).status).toBe(403);
  expect((await (await as('lena.w')).call('GET', `/workspace/tasks/${id}`)).status).toBe(404);

  const { tasks, members } = (await kit.call<DeskTaskListing>('GET', '/workspace/desk/assignments')).body;
  // The Set reduces the list to its distinct assignees, which must be this member alone.
  expect([members, new Set(tasks.map(({ assignee }) => assignee))]).toEqual([[], new Set([sampleId('kit.a')])]);
  expect(tasks.filter(({ isNew }) => isNew).map((one) => one.id)).toContain(id);
  // Compared as a difference, because the sample data may hold other unseen tasks.
  const before = unseen(town, sampleId('kit.a'), 'task');
  await kit.post(`/tasks/${id}/seen`, {});
  expect(unseen(town, sampleId('kit.a'), 'task')).toBe(before - 1);
});

test('artwork is approved twice, and only then frees what waits for it', async () => {
  const lead = await as('ines.k');
  const artist = await as('bea.o');
  const promoter = await as('ruth.n');
  const id = 'exit-sign-flyer';
  // Puts a delivery straight on the record, without an upload.
  const add = (stage: 'draft' | 'final') =>
    held(id).deliveries.push({ id: stage, version: 9, stage, note: '', created: '' });
  // Clears what the sample steps left, so the flyer starts in progress with nothing delivered.
  held(id).deliveries = [];
  held(id).status = 'in_progress';
  expect(await artist.act(id, 'submit')).toBe(400);
  add('draft');
  // The entries of a list are awaited from left to right, so the submit is done before the
  // approval is tried. The artist cannot approve the work.
  expect([await artist.act(id, 'submit'), await artist.act(id, 'approve')]).toEqual(['draft_submitted', 403]);
  // Asking for changes without a note is refused and leaves the status alone, so the approval
  // after it still works.
  expect([await lead.act(id, 'revise'), await lead.act(id, 'approve')]).toEqual([400, 'approved']);
  // An approved draft is not the end: it cannot be submitted again without a final version, and
  // the posters still wait.
  expect([await artist.act(id, 'submit'), await promoter.act('exit-sign-posters', 'submit', 'Up.')]).toEqual([
    400, 409,
  ]);
  add('final');
  // The status after submitting is the same as for the draft, but with a final version on top the
  // approval now leads to `final_ready`.
  expect([await artist.act(id, 'submit'), await lead.act(id, 'approve')]).toEqual(['draft_submitted', 'final_ready']);
  expect(await promoter.act('exit-sign-posters', 'submit', 'Up.')).toBe('review');
  expect(await lead.act(id, 'reopen')).toBe('in_progress');
});

test('nobody is put to work on an offer they did not take, and a task that is handed on closes to its former owner', async () => {
  const lead = await as('ines.k');
  const artist = await as('bea.o');
  const id = 'exit-sign-print-run';
  // A lead cannot accept for the assignee, but can block the task.
  expect([await lead.act(id, 'accept'), await lead.act(id, 'block', 'Shop shut.')]).toEqual([403, 'blocked']);
  // The print run was blocked before anybody accepted it, so starting it again brings back the
  // offer and not work in progress. The declined parking task also returns as an offer.
  expect([await lead.act(id, 'start'), await lead.act('exit-sign-parking', 'reopen')]).toEqual(['offered', 'offered']);
  expect(await artist.act('exit-sign-banner', 'accept')).toBe(409);

  // Taken before the task is handed on, so the first item carries an old revision and an assignee
  // who is about to change.
  const items = [item(id), item('exit-sign-story-art')];
  await lead.change(id, { operation: 'reassign', value: sampleId('kit.a') });
  expect((await artist.call('GET', `/workspace/tasks/${id}`)).status).toBe(404);
  const accept = async () => (await artist.post('/tasks/accept', { items })).body;
  const outcomes = { outcomes: [{ status: 'changed' }, { status: 'accepted' }] };
  // The second call sends the same items. The offer taken by the first is still reported as
  // accepted, as if its answer had been lost.
  expect([await accept(), await accept()]).toMatchObject([outcomes, outcomes]);

  // The request after the removal gives the app an occasion to free the task before it is checked.
  removeAccount(town, sampleId('kit.a'));
  await lead.call('GET', '/session');
  expect(held(id)).toMatchObject({ status: 'requested', assignee: '' });
});

test('what was handed in outlives the next decision and the next owner; a prerequisite is linked only where it opens', async () => {
  const lead = await as('ines.k');
  const promoter = await as('ruth.n');
  await promoter.act('exit-sign-newsletter', 'block', 'Wait.');
  // The link is in the note of the submit. It must still be the last comment once the lead has
  // completed the task.
  await promoter.act('exit-sign-newsletter', 'submit', 'It is at https://example.org/letter');
  await lead.act('exit-sign-newsletter', 'complete');
  expect(held('exit-sign-newsletter').comments.at(-1)?.body).toContain('example.org/letter');

  // The flyer now belongs to nobody, yet the credit has to stay with the artist who made the
  // proofs.
  await lead.change('exit-sign-handbill', { operation: 'reassign', value: '' });
  const { assets } = (await lead.call<DeskShowView>('GET', '/workspace/desk/show/exit-sign')).body;
  expect(assets.find(({ title }) => title.startsWith('Handbill'))?.credit?.name).toBe('Bea Ortiz');

  const blockers = async ({ call }: typeof lead) =>
    (await call<WorkTask>('GET', '/workspace/tasks/exit-sign-posters')).body.blockers.map(({ id }) => id);
  // Both are told of the blocker, but only the lead can open the flyer task. The promoter's entry
  // has no id, so it cannot be linked.
  expect([await blockers(lead), await blockers(promoter)]).toEqual([['exit-sign-flyer'], [undefined]]);
});

test('a batch is applied as it was previewed, whole or not at all', async () => {
  const lead = await as('ines.k');
  const ids = ['exit-sign-inputs', 'exit-sign-riders'];
  // Returns the batch together with the proof of its preview, ready to be applied.
  const previewed = async () => {
    const batch = { operation: 'relative', value: '0', items: ids.map(item) };
    return { ...batch, proof: (await lead.post<DeskTaskPreview>('/desk/tasks/preview', batch)).body.proof };
  };
  const stale = await previewed();
  // The proof belongs to the value that was previewed, so another value with it is refused.
  expect((await lead.post('/desk/tasks/apply', { ...stale, value: '1' })).status).toBe(409);
  // Only the second task changes. The whole batch is then out of date, and the next check shows
  // that the first task was not saved either.
  await lead.change('exit-sign-riders', { operation: 'due', value: '' });
  expect((await lead.post('/desk/tasks/apply', stale)).status).toBe(409);
  expect(held('exit-sign-inputs').dueOffset).toBeUndefined();
  const fresh = await previewed();
  // The second send is answered like the first, although the tasks have changed through it.
  for (const _ of ['sent', 'sent again'])
    expect((await lead.post('/desk/tasks/apply', fresh)).body).toEqual({ saved: 2 });

  // The show moves while its task has an offset of 0. The edit then sends the date the task
  // already has by that offset, which must not turn it into a fixed one.
  Object.assign(town.shows.get('exit-sign') ?? {}, { date: town.clock.day(50) });
  await lead.call('GET', '/session');
  await lead.call('PUT', '/workspace/tasks/exit-sign-inputs', {
    ...item('exit-sign-inputs'),
    title: 'Inputs',
    due: town.clock.day(50),
  });
  expect(held('exit-sign-inputs')).toMatchObject({ title: 'Inputs', due: town.clock.day(50), dueOffset: 0 });
});

test('a commission keeps its deadline and stops no batch, but is refused alone', async () => {
  const lead = await as('ines.k');
  // Gives the number of rows in the preview, or the HTTP status where there are none.
  const preview = async (operation: string, value: string, ...ids: string[]) => {
    const batch = { operation, value, items: ids.map(item) };
    const { status, body } = await lead.post<DeskTaskPreview>('/desk/tasks/preview', batch);
    return body.rows?.length ?? status;
  };
  // Of two tasks one row is left: the commission is passed over. Alone it leaves nothing to change
  // and is refused, while cancelling takes both.
  expect(await preview('due', '', 'exit-sign-inputs', 'exit-sign-banner')).toBe(1);
  expect(await preview('due', '', 'exit-sign-banner')).toBe(400);
  expect(await preview('cancel', 'Off', 'exit-sign-inputs', 'exit-sign-banner')).toBe(2);
});

test('a batch that cannot be taken names every task that stands against it', async () => {
  const lead = await as('ines.k');
  const items = ['exit-sign-inputs', 'exit-sign-riders', 'exit-sign-posters'].map(item);
  // The items were listed before this, so the last two no longer match their tasks. The titles are
  // set to the ids to make the message predictable, and the first task must not be named in it.
  for (const { id } of items.slice(1)) Object.assign(held(id), { title: id, revision: 99 });
  const { status, body } = await lead.post('/desk/tasks/preview', { operation: 'due', value: '', items });
  expect(status).toBe(409);
  expect(body.error).toBe(
    '“exit-sign-riders” changed since you opened it. “exit-sign-posters” changed since you opened it.',
  );
});

test('prerequisites make no circle, and an administrator brings earlier ones back', async () => {
  const lead = await as('ines.k');
  const admin = await as('sol');
  const id = 'exit-sign-posters';
  // The posters already wait for the flyer, so the reverse link would close a circle.
  expect((await lead.change('exit-sign-flyer', { operation: 'dependencies', ids: [id] })).body.error).toContain(
    'already waits',
  );
  await lead.change(id, { operation: 'dependencies', ids: [], gates: ['date'] });
  // The first entry of the history is the latest, here the change made just above.
  const [latest] = (await lead.call<DeskTaskDetail>('GET', `/workspace/desk/task/${id}`)).body.history;
  const restore = { operation: 'restore', snapshot: latest?.id };
  expect((await lead.change(id, restore)).status).toBe(403);
  await admin.change(id, restore);
  // The gate added by that change is gone and the dependency is back, with the offset still in
  // place.
  expect(held(id)).toMatchObject({ gates: [], dependencies: ['exit-sign-flyer'], dueOffset: -10 });
});

test('an approved pay change accepts the task with that pay; practice goes with the show’s lead', async () => {
  const admin = await as('sol');
  const artist = await as('bea.o');
  const id = 'exit-sign-story-art';
  // Read once, before the request is made, so the approval refers to the same offer. The request
  // itself goes from revision 0 to 1.
  const sent = { offerRevision: held(id).revision, confirm: true };
  await artist.post(`/pay-changes/task/${id}`, { ...sent, action: 'request', revision: 0, basis: 'flat', rate: '75' });
  await admin.post(`/pay-changes/task/${id}`, { ...sent, action: 'approve', revision: 1 });
  // A rate of 75 dollars is stored as 7500 cents, and the artist did not have to accept
  // separately.
  expect(held(id)).toMatchObject({ status: 'accepted', pay: { expectedPayout: 7500 } });

  const lead = async (username: string) => {
    // Read again on each call, because changing the lead may change the revision.
    const { revision } = town.productions.get('exit-sign') ?? {};
    return (
      await admin.post('/shows/exit-sign/assign-promoter', { revision, promoter: sampleId(username), guided: true })
    ).body;
  };
  // The first lead gets nine new tasks. The second takes over those nine, so none has to be made.
  expect([await lead('rafa.d'), await lead('ruth.n')]).toEqual([
    { created: 9, transferred: 0 },
    { created: 0, transferred: 9 },
  ]);
});

test('an offer that was withdrawn with its cancelled show is made again when the show is on', async () => {
  const lead = await as('ines.k');
  const task = { title: 'Bring the banner', kind: 'decision', assignee: sampleId('kit.a') };
  const { id } = (await lead.post<{ id: string }>('/shows/exit-sign/tasks', task)).body;
  const show = town.shows.get('exit-sign') as NonNullable<ReturnType<typeof town.shows.get>>;
  const statusAs = async (status: 'cancelled' | 'available') => {
    // Copies the show as it was at first and replaces only the status, so the second call truly
    // puts it back on.
    town.shows.set(show.id, { ...show, status });
    // The listing is requested for its effect on the task, and its answer is not used.
    await lead.call('GET', '/workspace/desk/assignments');
    return held(id).status;
  };
  expect([await statusAs('cancelled'), await statusAs('available')]).toEqual(['cancelled', 'offered']);
  // The assignee has to be told of the renewed offer.
  expect(unseen(town, sampleId('kit.a'), 'task')).toBeGreaterThan(0);
});
