/** Every change of a task's state, for all kinds of work: who may make it, from where, and who hears of it. */
import { isFinishedTask } from '../../../site/crew/shared/finished-tasks.ts';
import { awaitsReview } from '../../../site/production/shared/work-task.ts';
import type { TaskRights, TaskStatus, TaskVerb } from '../../../site/records/task-records.ts';
import type { Account } from '../../account/people.ts';
import { checkStillOn } from '../../operations/show-facts.ts';
import { oneOf, refuse } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { noteActivity } from '../productions.ts';
import { briefOf } from './edits.ts';
import { blockersOf } from './prerequisites.ts';
import { changeTask, isDone, markSeen, reviewersOf, type Task, taskRights, tellOfTask } from './tasks.ts';

/**
 * Holds the states of a task as one table, `moves`, with a row for each verb. `plannedMove` takes
 * a row through its checks and returns the changes without touching the task; `moveTask` calls it,
 * writes the result and sends the notices. A finished or cancelled task can leave others free to
 * go on, and `tellWaiting` looks for those. Neither function turns commissions away: callers that
 * must do so run `checkPlainMove` themselves.
 */
interface Move {
  /** Any of these rights will do. */
  by: (keyof TaskRights)[];
  from(task: Task): boolean;
  /**
   * May refuse, but must not alter the task, since `plannedMove` also runs for previews and trial
   * copies.
   */
  to(task: Task, about: { town: Town; own: boolean; note: string }): Partial<Task>;
  /** The text for the history, and for the beginning of the notices. */
  news: string;
  /** Refused while the task has open prerequisites. */
  waits?: boolean;
  /** If set, the move needs a note, and this is the error message without one. */
  explained?: string;
}

const working: Move['by'] = ['own', 'assign'];
const isOpen = (task: Task) => !isFinishedTask(task);
const isIn =
  (...states: TaskStatus[]) =>
  ({ status }: Task) =>
    states.includes(status);
/**
 * Like `isIn`, but false for every other kind of work, whatever its status.
 */
const coverageIn =
  (...states: TaskStatus[]) =>
  (task: Task) =>
    task.kind === 'coverage' && states.includes(task.status);
const become = (status: TaskStatus) => () => ({ status });

/** Work that its assignee has never accepted is offered again, instead of being in progress. */
const resumed = ({ assignee, acceptedAt }: Task, own: boolean): Partial<Task> => ({
  status: assignee && !acceptedAt && !own ? 'offered' : 'in_progress',
});

/**
 * Flyers need a version and go to `draft_submitted`. For other work a note is enough, and it goes
 * to `review`.
 */
const handIn: Move['to'] = (task, { note }) => {
  const latest = task.deliveries.at(-1);
  if (task.kind !== 'flyer')
    return note || latest ? { status: 'review' } : refuse(400, 'Say what you finished, or add a delivery first.');
  if (!latest) refuse(400, 'Add an image or a delivery link before submitting artwork.');
  // Approved artwork needs something newer: with version 2 approved and still the latest, this
  // refuses; once version 3 is added, it passes.
  if (task.status === 'approved' && latest?.id === task.approvedDeliveryId)
    refuse(400, 'This version is approved already. Add the final exports as a Final delivery.');
  return { status: 'draft_submitted' };
};

/**
 * Approves the latest version, whose stage decides the outcome: a final gives `final_ready`, a
 * draft only `approved`.
 */
const approve: Move['to'] = ({ deliveries }) => {
  const latest = deliveries.at(-1) ?? refuse(409, 'There is no artwork to approve.');
  return { status: latest.stage === 'final' ? 'final_ready' : 'approved', approvedDeliveryId: latest.id };
};

/**
 * The `Record` type demands a row for every verb, so a new `TaskVerb` does not compile until it
 * has one.
 */
const moves: Record<TaskVerb, Move> = {
  accept: {
    by: ['own'],
    from: isIn('offered'),
    // A commission skips `accepted` and is in progress at once.
    to: ({ commission }) => ({ status: commission ? 'in_progress' : 'accepted' }),
    news: 'Accepted',
  },
  decline: { by: ['own'], from: isIn('offered'), to: become('declined'), news: 'Declined' },
  start: {
    by: working,
    from: isIn('requested', 'accepted', 'blocked', 'revisions_requested'),
    // If the assignee starts work that was never accepted, it is in progress. If a show lead
    // starts it for them, it goes to `offered`, so the assignee still has to answer.
    to: (task, { own }) => resumed(task, own),
    news: 'Work started',
  },
  block: {
    by: working,
    from: isOpen,
    to: become('blocked'),
    news: 'Blocker flagged',
    explained: 'Say in the note what is holding this up.',
  },
  submit: {
    by: working,
    // Coverage is handed in with `deliver` instead. An offer has to be answered first, and work
    // that already waits for review cannot be submitted twice.
    from: (task) => isOpen(task) && task.kind !== 'coverage' && !isIn('offered', 'draft_submitted', 'review')(task),
    to: handIn,
    news: 'Submitted for review',
    waits: true,
  },
  approve: { by: ['review'], from: isIn('draft_submitted'), to: approve, news: 'Artwork approved', waits: true },
  revise: {
    by: ['review'],
    // An approval can be taken back this way too, not just a submission that waits for review.
    from: (task) => awaitsReview(task) || task.status === 'approved',
    to: become('revisions_requested'),
    news: 'Changes requested',
    explained: 'Say in the note what should change.',
  },
  confirm: { by: ['review'], from: coverageIn('accepted'), to: become('confirmed'), news: 'Coverage confirmed' },
  attended: { by: ['review'], from: coverageIn('confirmed'), to: become('attended'), news: 'Coverage took place' },
  complete: {
    by: ['review'],
    from: isIn('review', 'delivered'),
    // Work handed in with only a note has no delivery, and `approvedDeliveryId` is then undefined.
    to: ({ deliveries }) => ({ status: 'complete', approvedDeliveryId: deliveries.at(-1)?.id }),
    news: 'Completed',
    waits: true,
  },
  deliver: {
    by: working,
    from: coverageIn('confirmed', 'attended', 'revisions_requested', 'in_progress'),
    to: ({ deliveries }) =>
      deliveries.length ? { status: 'delivered' } : refuse(400, 'Add a gallery link or an image before submitting.'),
    news: 'Photos delivered',
    waits: true,
  },
  refresh_brief: {
    by: ['assign'],
    // Open in every state, even on finished work. It sets no status, which `moveTask` relies on to
    // tell it from a real step.
    from: () => true,
    to: ({ show }, { town }) => ({ briefSnapshot: briefOf(town, show) }),
    news: 'Brief refreshed',
  },
  reopen: {
    by: ['assign'],
    from: isFinishedTask,
    // If the assignee's account is gone, the task waits for a new owner. Otherwise an earlier
    // acceptance decides: with one it is in progress, without one it is offered again. `own` is
    // passed as false, so who reopens it makes no difference.
    to: (task, { town }) =>
      town.accounts.has(task.assignee)
        ? resumed(task, false)
        : { status: 'requested', assignee: '', acceptedAt: undefined },
    news: 'Reopened',
  },
  cancel: { by: ['assign'], from: isOpen, to: become('cancelled'), news: 'Cancelled' },
};

export const verbFrom = (value: unknown): TaskVerb =>
  oneOf(Object.keys(moves) as TaskVerb[], value, 'Choose an action.');

/** What a move would change, or a refusal. Nothing is changed yet. */
export const plannedMove = (town: Town, account: Account, task: Task, verb: TaskVerb, note = ''): Partial<Task> => {
  const { by, from, to, waits, explained } = moves[verb];
  const rights = taskRights(town, account, task);
  // The first check that fails gives the answer: rights, then state, prerequisites and the note,
  // and last what `to` itself refuses.
  if (!by.some((right) => rights[right])) refuse(403, `You cannot take this step on “${task.title}”.`);
  if (!from(task)) refuse(409, `This step is not open on “${task.title}” as it stands now.`);
  if (waits && blockersOf(town, task).length) refuse(409, `Finish the prerequisites of “${task.title}” first.`);
  if (explained && !note) refuse(400, explained);
  const changes = to(task, { town, own: rights.own, note });
  // These states count on the show taking place, so a task cannot be reopened into an offer for a
  // show that is off. A move without a status passes.
  if (['offered', 'accepted', 'confirmed'].includes(changes.status ?? '')) checkStillOn(town, task.show);
  return changes;
};

/** Refuses steps on a commission, which has its own terms and versions. It can only be cancelled or reopened here. */
export const checkPlainMove = (task: Task, verb: TaskVerb): void => {
  if (task.commission && verb !== 'cancel' && verb !== 'reopen')
    refuse(409, `“${task.title}” is a commission with its own terms. Open it at the flyer desk.`);
};

/**
 * Must run after the finished task is changed, as `blockersOf` looks at the present state. If a
 * task waits for A and B, finishing A alone tells nobody; finishing B then does.
 */
const tellWaiting = (town: Town, task: Task, actor: string): void => {
  for (const other of town.tasks.values())
    if (other.dependencies.includes(task.id) && !isFinishedTask(other) && !blockersOf(town, other).length)
      tellOfTask(town, other, [other.assignee], actor, 'Prerequisites finished');
};

/** The caller has checked the revision. */
export const moveTask = (
  town: Town,
  account: Account,
  task: Task,
  verb: TaskVerb,
  { note = '' }: { note?: string } = {},
): Task => {
  // Planned before anything is written, so a refused move leaves no comment and no history entry.
  const changes = plannedMove(town, account, task, verb, note);
  const { news } = moves[verb];
  const created = town.clock.stamp();
  // Read before the change, because reopening can clear the assignee.
  const own = task.assignee === account.id;
  // The note also goes into the comments, as the next decision replaces `lastDecision`.
  if (note) task.comments.push({ by: account.id, created, body: note });
  // The `??` keeps the first times: a second submission after revisions does not move
  // `submittedAt`. Starting or submitting one's own work counts as accepting it, but the same step
  // by a show lead records no acceptance.
  changeTask(town, task, account.id, news, {
    ...changes,
    lastDecision: { action: verb, created, note },
    ...(own && ['accept', 'start', 'submit'].includes(verb) && { acceptedAt: task.acceptedAt ?? created }),
    ...(['submit', 'deliver'].includes(verb) && { submittedAt: task.submittedAt ?? created }),
  });
  if (own) markSeen(town, account.id, task.id);
  if (task.optionalPhase) return task;
  // These verbs come from the working side, so the reviewers hear of them as well; the assignee is
  // on the list for every verb.
  const isForReviewers = ['accept', 'decline', 'block', 'submit', 'deliver'].includes(verb);
  tellOfTask(town, task, [task.assignee, ...(isForReviewers ? reviewersOf(town, task) : [])], account.id, news);
  // The test for a status keeps a refreshed brief on finished work from being announced as
  // finished again, here and in the next line.
  if (isDone(task) && changes.status) noteActivity(town, task.show, account.id, `${news}: ${task.title}`);
  if (changes.status && (isDone(task) || verb === 'cancel')) tellWaiting(town, task, account.id);
  return task;
};
