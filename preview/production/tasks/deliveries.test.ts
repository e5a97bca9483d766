/*
 * Plays an artist, a colleague who runs the show and a third person against the app's task routes,
 * and checks both the answers and what stays in the town. The town is opened once and not started
 * again, so the tests run in order on the same records: the refusals must leave no trace, and the
 * upload after them relies on that.
 */
import { expect, test } from 'vitest';
import type { TaskAnswer } from '../../../site/records/task-records.ts';
import { visit } from '../../../testing/visits.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { createApp } from '../../server/app.ts';
import { openTown } from '../../server/town.ts';

const town = openTown();
const app = createApp(town);
const bea = await visit(app, 'bea.o');
const ines = await visit(app, 'ines.k');
const kit = await visit(app, 'kit.a');

/**
 * Only the opening bytes resemble a PNG, which is enough for the upload to count as one. Latin-1
 * keeps \x89 a single byte; UTF-8 would make two of it.
 */
const png = Buffer.from('\x89PNG and so on', 'latin1').toString('base64');

/**
 * Fills in the task's current revision and the draft stage; what a test sends comes last and can
 * replace either.
 */
const post = (who: typeof bea, id: string, end: string, sent: object) =>
  who.call<TaskAnswer>('POST', `/workspace/tasks/${id}/${end}`, {
    revision: town.tasks.get(id)?.revision,
    stage: 'draft',
    ...sent,
  });

// All rows are sent as bea.o. A task that belongs to somebody else answers 404, as if it did not
// exist, while a task in the wrong state answers 409.
test.each([
  ['a script for a link', 'exit-sign-flyer', 'delivery', { url: 'javascript:alert(1)' }, 400],
  ['neither file nor link', 'exit-sign-flyer', 'delivery', { url: '' }, 400],
  ['a file that is no picture', 'exit-sign-flyer', 'files', { base64: btoa('<svg/>'), name: 'a.png' }, 400],
  ['an old revision', 'exit-sign-flyer', 'files', { base64: png, revision: 0 }, 409],
  ['submitting an offer that was not taken', 'exit-sign-story-art', 'files', { base64: png, submit: true }, 409],
  ['a finished task', 'rust-carnival-flyer', 'files', { base64: png }, 409],
  ['empty feedback', 'exit-sign-flyer', 'comment', { note: ' ' }, 400],
  ['somebody else’s task', 'exit-sign-haze', 'comment', { note: 'Hello' }, 404],
])('%s is refused, and nothing of it is kept', async (_, id, end, sent, status) => {
  // Turned into text at once, since the task may be changed in place and would then equal itself.
  // The number of private files reveals an upload left behind.
  const kept = () => JSON.stringify([town.tasks.get(id), town.privateFiles.size]);
  const before = kept();
  expect((await post(bea, id, end, sent)).status).toBe(status);
  expect(kept()).toBe(before);
});

test('an uploaded proof is read by its artist and by those who run the show, until the task is given away', async () => {
  const { task } = (await post(bea, 'exit-sign-flyer', 'files', { base64: png, name: 'lamp.png', submit: true })).body;
  expect(task).toMatchObject({ status: 'draft_submitted', files: [{ name: 'lamp.png', mime: 'image/png' }] });
  // Asks for the uploaded file as the artist, as one who runs the show, and as somebody with no
  // part in the task, in that order.
  const readers = () =>
    Promise.all(
      [bea, ines, kit].map(async ({ call }) => (await call('GET', `/workspace/files/${task.files[0]?.id}`)).status),
    );
  expect(await readers()).toEqual([200, 200, 404]);
  // An empty assignee takes the task from its artist. Access follows the task, so only the first
  // answer changes, although she uploaded the file herself.
  await ines.call('PUT', `/workspace/tasks/${task.id}`, { revision: task.revision, assignee: '' });
  expect(await readers()).toEqual([404, 200, 404]);
});

test('feedback reaches the other side', async () => {
  await post(kit, 'exit-sign-haze', 'comment', { note: 'They rang back.' });
  // Notices keep the order in which they were added, so the last one belongs to this comment.
  expect([...town.notices.values()].at(-1)).toMatchObject({ account: sampleId('ines.k'), task: 'exit-sign-haze' });
});
