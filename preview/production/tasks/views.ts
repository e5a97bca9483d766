/** Tasks, as their own page, the work lists and the task desk receive them. */
import { isFinishedTask } from '../../../site/crew/shared/finished-tasks.ts';
import { sceneZone } from '../../../site/kit/time/scene-clock.ts';
import { assignmentPath, awaitsReview, hasPay } from '../../../site/production/shared/work-task.ts';
import type { ShowRights } from '../../../site/records/production-store-records.ts';
import type {
  DeskTaskRow,
  TaskBlocker,
  TaskStatus,
  WorkTask,
  WorkTaskRow,
  WorkTool,
} from '../../../site/records/task-records.ts';
import { commissionPath } from '../../../site/specialist/flyers/flyer-rules.ts';
import type { Account } from '../../account/people.ts';
import { personName, personOf } from '../../crew/crew-members.ts';
import { showRights } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { withoutUndefined } from '../../server/without-undefined.ts';
import { briefOf } from './edits.ts';
import { blockersOf } from './prerequisites.ts';
import { deadlineOf, isOverdue, newsOfTasks, reviewersOf, type Task, taskRights } from './tasks.ts';

/**
 * The order counts, because `toolOf` takes the first row that matches. The patterns ignore case
 * and may match anywhere in the title: "Book the opener and set times" gets 'run-of-show', since
 * that row stands above 'booking'.
 */
const toolWords: [RegExp, WorkTool][] = [
  [/run of show|set times/i, 'run-of-show'],
  [/lineup|book(ing)? (the )?(bands?|opener)/i, 'booking'],
  [/crew coverage|staffing|door crew/i, 'crew'],
  [/publish/i, 'release'],
  [/closeout|settlement/i, 'closeout'],
];

/**
 * A tool set on the task beats any guess from its title, and 'none' becomes '' so that it also
 * switches the guess off. Titles are searched only for a decision without a `guidePhase`; anything
 * else, or a title that no pattern matches, gets ''.
 */
const toolOf = ({ workTool, kind, title, guidePhase }: Task): WorkTool => {
  if (workTool) return workTool === 'none' ? '' : workTool;
  return kind === 'decision' && !guidePhase ? (toolWords.find(([words]) => words.test(title))?.[1] ?? '') : '';
};

/** A prerequisite names its task only to somebody who may open that. */
const blockersFor = (town: Town, account: Account, task: Task, manage: boolean): TaskBlocker[] =>
  blockersOf(town, task).map(({ id, label }) =>
    id && (manage || town.tasks.get(id)?.assignee === account.id) ? { id, label } : { label },
  );

/**
 * The part that a task's own page and the rows of both lists share. The caller passes in `manage`,
 * so the rights are not worked out again here. The reviewer shown is the first of `reviewersOf`:
 * for a commission that is its decision owner, as long as that account still has the review right,
 * and otherwise the next in line.
 */
const factsOf = (town: Town, account: Account, task: Task, { manage }: { manage: boolean }) => {
  const { id, kind, status, assignee, revision } = task;
  const reviewerName = personOf(town, reviewersOf(town, task)[0])?.name;
  return { id, kind, status, assignee, revision, reviewerName, blockers: blockersFor(town, account, task, manage) };
};

/**
 * The loose `== null` catches null and undefined alike, but lets a payout of 0 through. Spreading
 * the undefined result in `taskView` adds no fields.
 */
const payOf = ({ pay }: Task) => (pay.expectedPayout == null ? undefined : withoutUndefined(pay));

/**
 * It shapes the task but does not decide who may see it, so the caller settles that first, for
 * example with `taskFor`. A commission is cut down to its schema, and the authors of comments
 * leave as names instead of account ids. The guessed tool goes only to those who run the show.
 */
export const taskView = (town: Town, account: Account, task: Task): WorkTask => {
  const { title, brief, channel, guidePhase, workTool, briefSnapshot, deliveries, approvedDeliveryId } = task;
  const { lastDecision, commission, flyerSpec, files } = task;
  const rights = taskRights(town, account, task);
  return withoutUndefined({
    ...factsOf(town, account, task, rights),
    rights,
    files,
    event_id: task.show,
    event: briefOf(town, task.show),
    assigneePerson: personOf(town, task.assignee),
    workTool: rights.manage ? toolOf(task) : '',
    data: withoutUndefined({
      title,
      brief,
      due: deadlineOf(task),
      channel,
      guidePhase,
      workTool,
      briefSnapshot,
      deliveries,
      approvedDeliveryId,
      ...payOf(task),
      lastDecision,
      flyerSpec,
      commission: commission && { schema: commission.schema },
      comments: task.comments.map(({ by, created, body }) => ({ name: personName(town, by), created, body })),
    }),
  });
};

/** The tasks that somebody sees, of one show or of all: their own, and all of the shows they run. */
export const visibleTasks = (town: Town, account: Account, show?: string): { task: Task; rights: ShowRights }[] => {
  // Many tasks share a show, so its rights are worked out once per call and looked up here after
  // that.
  const held = new Map<string, ShowRights>();
  return [...town.tasks.values()].flatMap((task) => {
    // Asking for one show also lists a production that was removed. Only the list over all shows
    // leaves those out.
    if (show ? task.show !== show : town.productions.get(task.show)?.state === 'removed') return [];
    const rights = held.get(task.show) ?? showRights(town, account, task.show, []);
    held.set(task.show, rights);
    // A task whose show is no longer in `town.shows` is dropped, even for its assignee.
    return town.shows.has(task.show) && (rights.manage || task.assignee === account.id) ? { task, rights } : [];
  });
};

/**
 * The common base of `workTaskRows` and `deskTaskRows`, which spread `line` first and then add or
 * replace fields. `timeZone` stays beside `event` because one puts it inside the event and the
 * other on the row itself.
 */
const linesOf = (town: Town, account: Account, show?: string) => {
  // Only notices of kind 'task' make a row new. `tellOfTask` also sends one of kind 'work' for the
  // same task, and that must not count here.
  const news = new Set(newsOfTasks(town, account.id).flatMap(({ kind, task }) => (kind === 'task' ? task : [])));
  return visibleTasks(town, account, show).map(({ task, rights }) => {
    const { title, updated, optionalPhase, approvedDeliveryId } = task;
    const { title: name = '', date = '', timeZone = sceneZone } = town.shows.get(task.show) ?? {};
    // A null payout becomes undefined, while 0 stays an amount.
    const data = withoutUndefined({ approvedDeliveryId, expectedPayout: task.pay.expectedPayout ?? undefined });
    const line = {
      ...factsOf(town, account, task, rights),
      title,
      due: deadlineOf(task),
      updated,
      optionalPhase,
      isNew: news.has(task.id),
      data: hasPay(task.kind) ? data : undefined,
    };
    return { task, rights, line, timeZone, event: { id: task.show, title: name, date } };
  });
};

/** For the work board, and for the page of one production. */
export const workTaskRows = (town: Town, account: Account, show?: string): WorkTaskRow[] =>
  linesOf(town, account, show).map(({ task, line, event, timeZone }) =>
    withoutUndefined({
      ...line,
      eventId: task.show,
      event: { ...event, timeZone },
      assigneePerson: personOf(town, task.assignee),
      overdue: isOverdue(town, task),
      guidePhase: task.guidePhase,
    }),
  );

/**
 * A status that is absent here gets its words from `nextStepOf`, which then looks at whether the
 * task is finished or has an assignee.
 */
const nextSteps: Partial<Record<TaskStatus, string>> = {
  offered: 'Accept or decline',
  accepted: 'Start the work',
  blocked: 'Resolve the blocker',
  revisions_requested: 'Make the requested changes',
  approved: 'Send the final artwork',
  confirmed: 'Cover the show',
  attended: 'Deliver the photos',
  declined: 'Choose another owner',
  expired: 'Choose another owner',
  cancelled: 'Cancelled',
};

/**
 * The first rule that fits wins. Work that awaits review comes before the table, and accepted
 * coverage needs its own line because the table would say 'Start the work'. The table in turn
 * beats the usual words, so a cancelled task reads 'Cancelled' and not 'Finished'.
 */
export const nextStepOf = (task: Task): string => {
  if (awaitsReview(task)) return 'Review the submission';
  if (task.kind === 'coverage' && task.status === 'accepted') return 'Confirm the coverage';
  const usual = isFinishedTask(task) ? 'Finished' : task.assignee ? 'Finish and submit' : 'Choose an owner';
  return nextSteps[task.status] ?? usual;
};

/**
 * `due` must come after the spread: it replaces the deadline from `deadlineOf`, which may be an
 * exact time, with the plain day that `dueOffset` belongs to. Pay is added only while an offer is
 * open and is not a commission, as those are answered at the flyer desk.
 */
export const deskTaskRows = (town: Town, account: Account, show?: string): DeskTaskRow[] =>
  linesOf(town, account, show).map(({ task, rights, line, event, timeZone }) =>
    withoutUndefined({
      ...line,
      due: task.due || undefined,
      event,
      timeZone,
      href: (task.commission ? commissionPath : assignmentPath)(task.id),
      owner: personOf(town, task.assignee) ?? null,
      next: nextStepOf(task),
      dueOffset: task.dueOffset,
      canEdit: rights.assign,
      canReview: rights.review,
      versionedFlyer: task.commission && true,
      directOfferPay: task.status === 'offered' && !task.commission ? payOf(task) : undefined,
    }),
  );
