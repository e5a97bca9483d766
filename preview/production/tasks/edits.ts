/** Creates tasks, and changes their details and their assignee. */

import { isFinishedTask } from '../../../site/crew/shared/finished-tasks.ts';
import { sceneDayOf, sceneZone } from '../../../site/kit/time/scene-clock.ts';
import { endInstant, wallClock } from '../../../site/kit/time/show-clock.ts';
import { dayAfter, validDay } from '../../../site/kit/time/show-days.ts';
import { assignmentPath, hasPay, mayTake, workTools } from '../../../site/production/shared/work-task.ts';
import type { TaskShow } from '../../../site/records/task-records.ts';
import { isHere } from '../../account/people.ts';
import { personName, qualifiesOf } from '../../crew/crew-members.ts';
import { payoutFrom } from '../../money/payout.ts';
import { checkStillOn } from '../../operations/show-facts.ts';
import { endAccess, tell } from '../../posts/notices.ts';
import { oneOf, refuse, text } from '../../server/http.ts';
import { runsShow } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { isOff } from '../../staffing/shifts/shifts.ts';
import { eventOf } from '../production-event.ts';
import { noteActivity } from '../productions.ts';
import { changeTask, deadlineOf, markSeen, reviewersOf, type Task, tellOfTask } from './tasks.ts';

/**
 * Creates and edits tasks, and keeps them in step with their shows and accounts. Form values
 * become partial tasks, `plannedEdit` checks them without changing anything, and `editTask` writes
 * the result through `changeTask` and sends the notices. When the assignee changes, `handOver`
 * adds the fields that start a new offer. `due` goes through the tasks and makes the changes that
 * time, a moved show or a removed account calls for; its steps depend on their order.
 */
export const briefOf = (town: Town, id: string): TaskShow => {
  const show = town.shows.get(id) ?? refuse(404, 'This show is no longer available.');
  const { description, published, timeZone = sceneZone, ...facts } = eventOf(town, show);
  return { ...facts, timeZone };
};

/**
 * Gives an empty string, which means no deadline, if the show is gone or has no date.
 */
const dayFromShow = (town: Town, show: string, days: number): string => {
  const date = town.shows.get(show)?.date;
  return date ? dayAfter(date, days) : '';
};

/**
 * An empty value clears the deadline. Either way `dueOffset` is cleared as well, or `due` would
 * move the fixed date with the show again.
 */
export const fixedDeadline = (value: unknown): Pick<Task, 'due' | 'dueOffset'> => {
  const due = text(value, 40);
  return !due || validDay(due) ? { due, dueOffset: undefined } : refuse(400, 'Enter a real date for the deadline.');
};

export const relativeDeadline = (town: Town, show: string, value: unknown): Pick<Task, 'due' | 'dueOffset'> => {
  // The pattern is needed because `Number` alone accepts too much: it turns an empty string into 0
  // and "1e1" into 10.
  const days = /^-?\d+$/.test(String(value).trim()) ? Number(value) : Number.NaN;
  // Written as a negated range so that `NaN` is refused too; `days < -180 || days > 90` would let
  // it through.
  if (!(days >= -180 && days <= 90)) refuse(400, 'Enter a whole number of days from -180 to 90.');
  return { due: dayFromShow(town, show, days), dueOffset: days };
};

/** The deadline on another day, at the same time of day. */
export const movedDeadline = (town: Town, { show, dueAt }: Task, due: string): Pick<Task, 'due' | 'dueAt'> => {
  const zone = town.shows.get(show)?.timeZone;
  // Reads the old time of day in the show's zone and sets it on the new day, so 18:00 stays 18:00
  // even if the clocks change in between. A task without `dueAt` stays without one.
  const at = dueAt && endInstant(due, wallClock(Date.parse(dueAt), zone).time, zone);
  return { due, dueAt: at ? new Date(at).toISOString() : undefined };
};

/** The task fields of a form. A field that was not sent keeps its value. */
export const fieldsFrom = (
  sent: Record<string, unknown>,
  before: Pick<Task, 'kind' | 'due' | 'dueAt' | 'pay'>,
): Partial<Task> => {
  // Tells a field that was not sent from an empty one: an empty brief clears the brief, a missing
  // one leaves it.
  const has = (name: string) => sent[name] !== undefined;
  const tools = workTools.map(([key]) => key);
  // Spreading `false` adds no key, so a field that was not sent cannot overwrite anything. A
  // changed deadline drops `dueAt`, which belonged to the old day. Pay has no such test; for kinds
  // with pay, what was sent is laid over the former pay.
  return {
    ...(has('title') && { title: text(sent.title, 180) || refuse(400, 'Add a task title.') }),
    ...(has('brief') && { brief: text(sent.brief, 12_000) }),
    ...(has('channel') && { channel: text(sent.channel, 100) }),
    ...(has('workTool') && { workTool: oneOf(tools, sent.workTool, 'Choose a show tool from the list.') }),
    // An unchanged deadline continues to follow the show's date.
    ...(has('due') && sent.due !== deadlineOf(before) && { ...fixedDeadline(sent.due), dueAt: undefined }),
    ...(has('assignee') && { assignee: text(sent.assignee, 200) }),
    ...(hasPay(before.kind) && { pay: { ...before.pay, ...payoutFrom(sent) } }),
  };
};

/**
 * An empty id passes, since a task may be without an owner. Otherwise the show must still be on,
 * the account active and the member qualified for the kind of work.
 */
const checkAssignee = (town: Town, id: string, { kind, title, show }: Pick<Task, 'kind' | 'title' | 'show'>): void => {
  if (!id) return;
  checkStillOn(town, show);
  const account = town.accounts.get(id);
  const qualifies = account && isHere(account) ? qualifiesOf(town, account) : refuse(400, 'Choose an active member.');
  if (!mayTake({ qualifies }, kind))
    refuse(400, `${personName(town, id)} is not qualified for the work type of “${title}”.`);
};

/** With a `dueOffset` the deadline is worked out. The caller has checked the right to assign. */
export const createTask = (town: Town, by: string, given: Pick<Task, 'show' | 'title'> & Partial<Task>): Task => {
  const created = town.clock.stamp();
  // The order matters: `given` replaces the defaults, and a deadline worked out from `dueOffset`
  // replaces a `due` in `given`.
  const task: Task = {
    id: crypto.randomUUID(),
    kind: 'decision',
    status: given.assignee ? 'offered' : 'requested',
    assignee: '',
    by,
    created,
    updated: created,
    revision: 0,
    offer: 1,
    brief: '',
    due: '',
    channel: '',
    workTool: '',
    pay: {},
    briefSnapshot: briefOf(town, given.show),
    gates: [],
    dependencies: [],
    deliveries: [],
    files: [],
    comments: [],
    history: [],
    ...given,
    ...(given.dueOffset !== undefined && relativeDeadline(town, given.show, given.dueOffset)),
  };
  // Comes before the task is stored, so a refused assignee leaves no task behind.
  checkAssignee(town, task.assignee, task);
  town.tasks.set(task.id, changeTask(town, task, by, 'Created'));
  // Tasks of an optional phase are made quietly, without activity or notice.
  if (task.optionalPhase) return task;
  noteActivity(town, task.show, by, `Task added: ${task.title}`);
  tellOfTask(town, task, [task.assignee], by, 'New assignment');
  return task;
};

/** A new assignee gets a new offer. The versions so far stay the work of the earlier one. */
const handOver = (task: Task, assignee: string): Partial<Task> => ({
  assignee,
  acceptedAt: undefined,
  submittedAt: undefined,
  madeBy: { ...Object.fromEntries(task.deliveries.map(({ id }) => [id, task.assignee])), ...task.madeBy },
  status: assignee ? 'offered' : 'requested',
  offer: task.offer + 1,
});

/** What an edit would change, or a refusal. Nothing is changed yet. */
export const plannedEdit = (town: Town, task: Task, wanted: Partial<Task>): Partial<Task> => {
  const { assignee = task.assignee } = wanted;
  // Naming the present assignee is no handover, so status and offer number stay.
  if (assignee === task.assignee) return wanted;
  // Declined and expired offers may go to somebody else directly; other finished work has to be
  // reopened first.
  if (isFinishedTask(task) && task.status !== 'declined' && task.status !== 'expired')
    refuse(400, `Reopen “${task.title}” before giving it to somebody else.`);
  if (task.commission)
    refuse(400, `“${task.title}” is a commission. Another artist needs one of their own, from the flyer desk.`);
  checkAssignee(town, assignee, task);
  // The handover comes last, so its status and offer number win over the wish. In `madeBy`,
  // earlier entries win: if A made version 1 and B version 2, passing the task to C records B for
  // version 2 and keeps A for version 1.
  return { ...wanted, ...handOver(task, assignee) };
};

/**
 * Joins deadline and pay into one string that can be compared by value. A missing term counts as
 * empty, and a new title or brief is no change of terms.
 */
const termsOf = ({ due, pay }: Task): string =>
  [due, pay.expectedPayout, pay.payoutRate, pay.payoutMinutes].map((term) => term ?? '').join();

/**
 * Somebody who runs the show keeps access to the task. The notice leads to the list of
 * assignments, not to the task that was taken away.
 */
const takeFrom = (town: Town, task: Task, former: string, actor: string): void => {
  markSeen(town, former, task.id);
  if (!runsShow(town, town.accounts.get(former), task.show))
    endAccess(town, former, assignmentPath(task.id), 'This assignment is no longer yours.');
  const text = `No longer assigned to you: ${task.title}`;
  tell(town, { account: former, kind: 'work', text, href: '#/work/assignments', show: task.show, actor });
};

/** Changes a task's details or its assignee, and notifies those whom it concerns. */
export const editTask = (town: Town, task: Task, actor: string, wanted: Partial<Task>, action = 'Edited'): Task => {
  // Owner and terms have to be read now, because `changeTask` alters `task` in place and the
  // comparisons below need the old values.
  const former = task.assignee;
  const terms = termsOf(task);
  changeTask(town, task, actor, action, plannedEdit(town, task, wanted));
  // Changed terms raise the offer number even if the owner stays. Together with a handover, which
  // raises it too, offer 1 becomes offer 3.
  if (termsOf(task) !== terms) task.offer++;
  if (task.optionalPhase) return task;
  if (task.assignee === former) {
    if (!isFinishedTask(task)) tellOfTask(town, task, [former], actor, 'Assignment updated');
    return task;
  }
  if (former) takeFrom(town, task, former, actor);
  tellOfTask(town, task, [task.assignee], actor, 'New assignment');
  return task;
};

/**
 * Also the mark by which `due` knows its own withdrawals in the history. With another wording,
 * offers withdrawn earlier would not come back with their show.
 */
const withdrawn = 'Cancelled with the show';

/**
 * Deadlines that count from a show follow it. Open work of a removed account waits for a new owner, and an offer that
 * is still unanswered when both its deadline and its show are over expires. A cancelled show withdraws its offers, until
 * it is on again.
 */
export const due = (town: Town): void => {
  const today = town.clock.day();
  for (const task of town.tasks.values()) {
    // Only the last entry counts, so a task that somebody cancelled by hand, or changed after the
    // withdrawal, is not offered again.
    const wasWithdrawn = task.status === 'cancelled' && task.history.at(-1)?.action === withdrawn;
    if (wasWithdrawn && !isOff(town, task.show)) {
      changeTask(town, task, '', 'Offered again with the show', { status: 'offered' });
      if (!task.optionalPhase) tellOfTask(town, task, [task.assignee], '', 'Offered again');
    }
    // Stands after the renewed offer, so that a task that has just come back still goes through
    // the steps below.
    if (isFinishedTask(task)) continue;
    // With an offset of -7, a show that moves from the 20th to the 27th takes the deadline from
    // the 13th to the 20th. A fixed deadline compares equal to itself and stays.
    const moved = task.dueOffset === undefined ? task.due : dayFromShow(town, task.show, task.dueOffset);
    if (moved !== task.due)
      changeTask(town, task, '', 'Deadline moved with the show', movedDeadline(town, task, moved));
    // Leaves the task at `requested` without an owner, so the steps for open offers below pass
    // over it.
    if (task.assignee && !town.accounts.has(task.assignee))
      changeTask(town, task, '', 'Owner’s account removed', handOver(task, ''));
    if (task.status === 'offered' && isOff(town, task.show)) {
      changeTask(town, task, '', withdrawn, { status: 'cancelled' });
      markSeen(town, task.assignee, task.id);
    }
    // An offer last changed after its deadline has not lapsed: due on the 10th and updated on the
    // 12th, it stays open. Without a deadline the second comparison fails, as no day sorts before
    // an empty string.
    const hasLapsed = task.due < today && sceneDayOf(task.updated) <= task.due;
    // A show that is gone or has no date counts as today, so its offers do not expire. A show that
    // is on today is not over yet either.
    if (task.status !== 'offered' || !hasLapsed || (town.shows.get(task.show)?.date || today) >= today) continue;
    changeTask(town, task, '', 'Offer expired', { status: 'expired' });
    markSeen(town, task.assignee, task.id);
    if (!task.optionalPhase) tellOfTask(town, task, reviewersOf(town, task), '', 'Offer expired');
  }
};
