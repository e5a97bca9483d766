/** What is handed in on a task, as a picture or as a link, and the feedback on it. */
import { Hono } from 'hono';
import { isFinishedTask } from '../../../site/crew/shared/finished-tasks.ts';
import { httpsAddress } from '../../../site/kit/outside-link.ts';
import type { TaskAnswer, TaskDelivery } from '../../../site/records/task-records.ts';
import type { Account } from '../../account/people.ts';
import { pictureFrom, typeOf } from '../../server/files.ts';
import { body, type Call, type Env, once, oneOf, refuse, text } from '../../server/http.ts';
import { keepPrivateFile, type PrivateFile } from '../../server/private-files.ts';
import type { Town } from '../../server/town.ts';
import { checkPlainMove, moveTask, plannedMove } from './moves.ts';
import { taskOn } from './task-routes.ts';
import { changeTask, checkTask, reviewersOf, type Task, taskRights, tellOfTask } from './tasks.ts';
import { taskView } from './views.ts';

/**
 * Takes in versions and feedback for a task over three POST routes. Each route goes through
 * `writing`, which reads the body, finds the task and runs the change inside `once`, after
 * `checkTask` has looked at the sent revision. Small parsers turn the form values into a `Version`
 * and refuse bad input; `addVersion` then stores it and can pass it straight on to review. The
 * answer is the task's view, built after the change.
 */
type Sent = Record<string, unknown>;

interface Version extends Pick<TaskDelivery, 'stage' | 'note' | 'url'> {
  file?: PrivateFile & { name: string; type: string };
  /** Goes to review at once. */
  submit?: boolean;
}

/** Adds a version. One whose submission for review would be refused is not stored either. */
export const addVersion = (town: Town, account: Account, task: Task, { file, submit, ...said }: Version): void => {
  const { own, assign } = taskRights(town, account, task);
  if (!own && !assign) refuse(403, 'Only the assigned person and the show lead add versions.');
  // The verb stands for ordinary work in general: a commission is refused here even if `submit` is
  // not set.
  checkPlainMove(task, 'submit');
  if (isFinishedTask(task)) refuse(409, 'This assignment is finished. Reopen it to add a version.');
  // One id serves both the version and its file, so `fileId` equals `id` wherever a file was sent.
  const id = crypto.randomUUID();
  // Versions count from 1: with two deliveries stored, the next is version 3.
  const version = { id, version: task.deliveries.length + 1, created: town.clock.stamp(), ...said };
  const deliveries = [...task.deliveries, file ? { ...version, fileId: id } : version];
  const verb = task.kind === 'coverage' ? 'deliver' : 'submit';
  // A trial run on a copy that already holds the new version, because the move looks at the latest
  // delivery. It has to come before the file is kept and the task is changed, so that a refusal
  // leaves neither behind.
  if (submit) plannedMove(town, account, { ...task, deliveries }, verb);
  if (file) task.files.push({ id: keepPrivateFile(town, file, id), name: file.name, mime: file.type });
  changeTask(town, task, account.id, `Version ${version.version} added`, { deliveries });
  if (submit) moveTask(town, account, task, verb);
};

/**
 * Unlike a version, feedback is also taken on finished tasks and commissions, and it leaves the
 * status alone.
 */
export const addFeedback = (town: Town, account: Account, task: Task, words: string): void => {
  const comment = { by: account.id, created: town.clock.stamp(), body: words };
  changeTask(town, task, account.id, 'Feedback added', { comments: [...task.comments, comment] });
  tellOfTask(town, task, [task.assignee, ...reviewersOf(town, task)], account.id, 'New feedback');
};

/**
 * Only a literal `true` submits; the string "true" just stores the version.
 */
const versionFrom = ({ stage, note, submit }: Sent): Version => ({
  stage: oneOf(['draft', 'final'], stage, 'Choose whether this is a draft or the final version.'),
  note: text(note, 2000),
  submit: submit === true,
});

const linkFrom = (sent: Sent): string => {
  const url = text(sent.url, 2000) || refuse(400, 'Add an image or a delivery link.');
  return httpsAddress(url) || refuse(400, 'Use a link that begins with https://.');
};

/**
 * The type is worked out from the decoded bytes, so a type claimed by the sender has no effect.
 */
const imageFrom = (sent: Sent): NonNullable<Version['file']> => {
  const bytes = pictureFrom(sent.base64);
  return { bytes, type: typeOf(bytes), name: text(sent.name, 255) || 'image' };
};

const writing = (write: (town: Town, account: Account, task: Task, sent: Sent) => void) => async (call: Call) => {
  const sent = await body(call);
  const { town, account, task } = taskOn(call);
  await once(town, account, sent.requestId, () => {
    // Checked inside `once`, so a repeated request is not measured against the task that its first
    // run has already changed.
    checkTask(task, sent.revision);
    write(town, account, task, sent);
  });
  return call.json({ task: taskView(town, account, task) } satisfies TaskAnswer);
};

export const routes = new Hono<Env>()
  .basePath('/workspace/tasks/:id')
  .post(
    '/delivery',
    writing((town, account, task, sent) =>
      addVersion(town, account, task, { ...versionFrom(sent), url: linkFrom(sent) }),
    ),
  )
  .post(
    '/files',
    writing((town, account, task, sent) =>
      addVersion(town, account, task, { ...versionFrom(sent), file: imageFrom(sent) }),
    ),
  )
  .post(
    '/comment',
    writing((town, account, task, { note }) =>
      addFeedback(town, account, task, text(note, 3000) || refuse(400, 'Write your feedback first.')),
    ),
  );
