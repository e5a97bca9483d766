/**
 * The one store of tasks. A task is made by `createTask`, edited through `edits.ts` and changes its state through
 * `moves.ts`; all of them end in `changeTask`.
 */

import { isFinishedTask } from '../../../site/crew/shared/finished-tasks.ts';
import { assignmentPath } from '../../../site/production/shared/work-task.ts';
import type { ArtworkVersion } from '../../../site/records/flyer-records.ts';
import type { PayoutTerms } from '../../../site/records/payout-records.ts';
import type {
  TaskChange,
  TaskData,
  TaskDetails,
  TaskFile,
  TaskKind,
  TaskRights,
  TaskStatus,
} from '../../../site/records/task-records.ts';
import { commissionPath } from '../../../site/specialist/flyers/flyer-rules.ts';
import type { Account } from '../../account/people.ts';
import { type Notice, tell } from '../../posts/notices.ts';
import { checkRevision, refuse } from '../../server/http.ts';
import { showRights } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import type { Commission } from '../../specialist/flyers/commissions.ts';

export interface Task extends Omit<TaskData, keyof PayoutTerms | 'deliveries' | 'comments' | 'approvedDeliveryId'> {
  id: string;
  show: string;
  kind: TaskKind;
  status: TaskStatus;
  /** Not called `account`: rows with that field are deleted with the account, but a task stays with its show. */
  assignee: string;
  /** Who assigned it. */
  by: string;
  revision: number;
  created: string;
  updated: string;
  /** The exact time of the deadline on the day `due`, if it has one. */
  dueAt?: string | undefined;
  /** Days from the show's date. With it, the deadline follows that date. */
  dueOffset?: number | undefined;
  pay: PayoutTerms;
  /** Number of the present offer: another assignee, other pay or another deadline makes a new one. */
  offer: number;
  /** When the present assignee accepted it, and when they first handed it in. */
  acceptedAt?: string | undefined;
  submittedAt?: string | undefined;
  /** Keys of the show's requirements, and ids of the tasks, that it waits for. */
  gates: string[];
  dependencies: string[];
  optionalPhase?: boolean;
  /** Its phase of the guide cannot be handed in before this task is done. */
  holdsPhase?: boolean;
  /** The line of the checklist, or the step of a recipe, that made it. */
  templateKey?: string;
  /** A flyer commission with terms of its own, which is answered at the flyer desk. */
  commission?: Commission;
  deliveries: ArtworkVersion[];
  /** The contents are in `privateFiles`. */
  files: TaskFile[];
  approvedDeliveryId?: string | undefined;
  /** By version: the account that made it, if that was an earlier assignee. */
  madeBy?: Record<string, string>;
  comments: { by: string; created: string; body: string }[];
  /** The oldest first; `actor` is an account. */
  history: TaskChange[];
}

export const stores = () => ({ tasks: new Map<string, Task>() });

export const tasksOn = (town: Town, show: string): Task[] =>
  [...town.tasks.values()].filter((task) => task.show === show);

export const tasksAssignedTo = (town: Town, account: string): Task[] =>
  [...town.tasks.values()].filter(({ assignee }) => assignee === account);

/** Neither finished nor practice. */
export const isOpenWork = (task: Task): boolean => !isFinishedTask(task) && !task.optionalPhase;

export const isDone = ({ status }: Task): boolean => status === 'complete' || status === 'final_ready';

/** The deadline as pages get it: an instant, or a day that counts until its end. */
export const deadlineOf = ({ due, dueAt }: Pick<Task, 'due' | 'dueAt'>): string => dueAt ?? due;

export const isOverdue = (town: Town, task: Task): boolean => {
  if (!task.due || !isOpenWork(task)) return false;
  return task.dueAt
    ? task.dueAt < town.clock.stamp()
    : task.due < town.clock.day(0, town.shows.get(task.show)?.timeZone);
};

export const taskRights = (town: Town, account: Account, task: Task): TaskRights => {
  const { assign, review, manage } = showRights(town, account, task.show, []);
  return { own: task.assignee === account.id, assign, review, manage };
};

/** The task, for its assignee or those who run its show. For others it does not exist. */
export const taskFor = (town: Town, account: Account, id: string): Task => {
  const task = town.tasks.get(id);
  return task && (task.assignee === account.id || taskRights(town, account, task).manage)
    ? task
    : refuse(404, 'This assignment is not available to your account.');
};

export const checkTask = (task: Task, revision: unknown): void =>
  checkRevision(revision, task.revision, `“${task.title}” changed since you opened it.`);

/** Those who may review it: a commission's decision owner, the person who assigned it, then the show's lead. */
export const reviewersOf = (town: Town, { show, by, commission }: Pick<Task, 'show' | 'by' | 'commission'>): string[] =>
  [...new Set([commission?.terms.reviewerId ?? by, by, town.productions.get(show)?.lead ?? ''])].filter((id) => {
    const account = town.accounts.get(id);
    return account && showRights(town, account, show, []).review;
  });

const detailsOf = ({ title, due, dueOffset, gates, dependencies }: Task): TaskDetails => ({
  title,
  due,
  dueOffset,
  gates,
  dependencies,
});

/** Every write ends here: the revision moves on, and `action` goes into the history. */
export const changeTask = (
  town: Town,
  task: Task,
  actor: string,
  action: string,
  changes: Partial<Task> = {},
): Task => {
  const created = town.clock.stamp();
  const before = detailsOf(task);
  if (changes.due !== undefined && changes.due !== task.due) task.dueAt = undefined;
  Object.assign(task, changes, { revision: task.revision + 1, updated: created });
  const after = detailsOf(task);
  const same = JSON.stringify(before) === JSON.stringify(after) && { title: task.title, due: task.due };
  task.history.push({ id: crypto.randomUUID(), action, actor, created, before: same || before, after: same || after });
  return task;
};

/** Unread notices about tasks. A task with one counts as new to this member. */
export const newsOfTasks = (town: Town, account: string): Notice[] =>
  [...town.notices.values()].filter((notice) => notice.account === account && notice.task && !notice.seen);

export const markSeen = (town: Town, account: string, task: string): void => {
  for (const notice of newsOfTasks(town, account)) if (notice.task === task) notice.seen = true;
};

/** Tells people "<news>: <task> · <show>". For its assignee the task is new again, and counts once on their badge. */
export const tellOfTask = (town: Town, task: Task, people: readonly string[], actor: string, news: string): void => {
  const text = `${news}: ${task.title} · ${town.shows.get(task.show)?.title ?? 'Unavailable show'}`;
  const href = (task.commission ? commissionPath : assignmentPath)(task.id);
  for (const account of new Set(people)) {
    if (!account) continue;
    const about = { account, text, actor, href, show: task.show, task: task.id };
    tell(town, { ...about, kind: 'work' });
    const isNew = newsOfTasks(town, account).some((notice) => notice.kind === 'task' && notice.task === task.id);
    if (account === task.assignee && !isNew) tell(town, { ...about, kind: 'task', category: 'assignments' });
  }
};
