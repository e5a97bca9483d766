/** The task desk: a member's list, one task's controls and history, and changes to many tasks at once. */
import { Hono } from 'hono';
import type {
  DeskOperation,
  DeskTaskDetail,
  DeskTaskListing,
  DeskTaskPreview,
  DeskTasksSaved,
  PlannedTask,
  TaskVerb,
} from '../../../site/records/task-records.ts';
import type { Account } from '../../account/people.ts';
import { crewPeople, personName, personOf } from '../../crew/crew-members.ts';
import { crewMember } from '../../crew/workspace.ts';
import {
  body,
  type Call,
  digest,
  type Env,
  member,
  once,
  oneOf,
  plannedForAll,
  refuse,
  text,
} from '../../server/http.ts';
import { isAdministrator } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { withoutUndefined } from '../../server/without-undefined.ts';
import { showsWith } from '../productions.ts';
import { editTask, fixedDeadline, plannedEdit, relativeDeadline } from './edits.ts';
import { checkPlainMove, moveTask, plannedMove } from './moves.ts';
import { gateLabels, prerequisitesFrom } from './prerequisites.ts';
import { itemsFrom, taskOn } from './task-routes.ts';
import { checkTask, type Task, taskFor, taskRights, tasksOn } from './tasks.ts';
import { deskTaskRows, taskView } from './views.ts';

/**
 * Serves the task desk: a member's list, the details of one task, single edits, and changes to
 * many tasks that are previewed first. A change is an `Operation`, which checks one task and
 * returns the planned fields together with an `apply` that carries them out. A single edit applies
 * its plan directly. For many tasks, preview and apply both run `plannedBatch`, and apply goes
 * ahead only if the `proof` it works out equals the one that was sent back from the preview.
 */
type Sent = Record<string, unknown>;

/** Checks a change to one task, and says what it would do. */
type Operation = (town: Town, account: Account, task: Task, sent: Sent) => { changes: Partial<Task>; apply(): void };

/**
 * Builds an operation from a function that reads the wanted fields out of the request.
 * `plannedEdit` supplies the preview, while `apply` hands the same wish to `editTask`, which plans
 * it again before writing.
 */
const edit =
  (action: string, wanted: (town: Town, task: Task, sent: Sent) => Partial<Task>): Operation =>
  (town, account, task, sent) => {
    if (!taskRights(town, account, task).assign) refuse(403, `You cannot edit “${task.title}”.`);
    const wish = wanted(town, task, sent);
    // Only a real change of the date is refused. A wish without `due` falls back to the task's own
    // and passes, as does one that names the same day.
    if (task.commission && (wish.due ?? task.due) !== task.due)
      refuse(400, `“${task.title}” is a commission. Amend its deadlines at the flyer desk.`);
    return { changes: plannedEdit(town, task, wish), apply: () => editTask(town, task, account.id, wish, action) };
  };

const move =
  (verb: TaskVerb): Operation =>
  (town, account, task, { value }) => {
    // Only a cancellation uses `value`, as its reason; the other verbs ignore it.
    const note = verb === 'cancel' ? text(value, 1000) || refuse(400, 'Say why these are cancelled.') : '';
    checkPlainMove(task, verb);
    return {
      changes: plannedMove(town, account, task, verb, note),
      apply: () => moveTask(town, account, task, verb, { note }),
    };
  };

/**
 * The same `value` is read anew for each task. With `relative`, -14 gives every task its own date:
 * the 6th for a show on the 20th. With `reassign`, an empty value takes the owner away.
 */
const forMany: Record<DeskOperation, Operation> = {
  due: edit('Deadline changed', (_town, _task, { value }) => fixedDeadline(value)),
  relative: edit('Deadline set from the show date', (town, { show }, { value }) => relativeDeadline(town, show, value)),
  reassign: edit('Owner changed', (_town, _task, { value }) => ({ assignee: text(value, 200) })),
  cancel: move('cancel'),
  start: move('start'),
  reopen: move('reopen'),
  complete: move('complete'),
};

/**
 * Brings back title, deadline and prerequisites as they were before one change in the history.
 * Owner, status and pay are left as they are now.
 */
const restore = edit('Earlier details restored', (town, task, { snapshot }) => {
  const before = task.history.find(({ id }) => id === snapshot)?.before;
  // An entry whose `before` holds no `dependencies` lacks the full set of details, so it is
  // refused rather than restored in part.
  if (!before?.dependencies) return refuse(404, 'This change has no earlier details to restore.');
  const { title, due, dueOffset, dependencies, gates } = before;
  // A deadline that counted from the show is worked out again from the show's present date, so the
  // old `due` is not used for it. The prerequisites pass through the same parser as a fresh edit.
  return {
    title,
    ...(dueOffset === undefined ? fixedDeadline(due) : relativeDeadline(town, task.show, dueOffset)),
    ...prerequisitesFrom(town, task, dependencies, gates),
  };
});

const forOne = {
  due: forMany.due,
  reassign: forMany.reassign,
  dependencies: edit('Prerequisites changed', (town, task, { ids, gates }) =>
    prerequisitesFrom(town, task, ids, gates),
  ),
  restore,
};

/**
 * Picks from the table's own keys, so the lookup cannot reach a name inherited from `Object`.
 */
const chosen = <Name extends string>(operations: Record<Name, Operation>, { operation }: Sent): Operation =>
  operations[oneOf(Object.keys(operations) as Name[], operation, 'Choose a change.')];

/** Leaves out commissions: they have terms of their own, and this desk can only cancel or reopen them. */
const withoutCommissions = (town: Town, { operation }: Sent, items: ReturnType<typeof itemsFrom>) => {
  if (operation === 'cancel' || operation === 'reopen') return items;
  const others = items.filter(({ id }) => !town.tasks.get(id)?.commission);
  // If only commissions were picked, they all stay in, so that the operation itself answers for
  // them instead of an empty batch being planned.
  return others.length ? others : items;
};

/** Every task is checked before any is changed. */
const plannedBatch = (call: Call, sent: Sent) => {
  const { town } = call.var;
  const account = member(call);
  const shownTask = ({ due, assignee, status }: Task): PlannedTask => ({
    due,
    status,
    owner: personOf(town, assignee)?.name ?? 'Unassigned',
  });
  const items = itemsFrom(sent.items);
  // Builds the plans without running any `apply`, so both the preview and the check before saving
  // can use them.
  const plans = plannedForAll(withoutCommissions(town, sent, items), ({ id, revision }) => {
    const task = taskFor(town, account, id);
    checkTask(task, revision);
    const { changes, apply } = chosen(forMany, sent)(town, account, task, sent);
    // `after` is made from a merged copy; the task itself still has its old values here.
    return { apply, row: { title: task.title, before: shownTask(task), after: shownTask({ ...task, ...changes }) } };
  });
  const rows = plans.map(({ row }) => row);
  // Covers who asks, what was asked and the rows as shown. If a show's date moves after the
  // preview, a relative deadline gives another row, and with it another proof. `items` is the full
  // list as sent, including commissions that were left out.
  return { plans, rows, proof: digest([account.id, sent.operation, sent.value, items, rows]) };
};

export const routes = new Hono<Env>()
  .basePath('/workspace/desk')
  .get('/assignments', (call) => {
    const { town } = call.var;
    const account = crewMember(call);
    // This list belongs to a member and not to one show, so a fixed id and today's date fill the
    // place of the show. `members` is filled only for somebody who may assign on at least one
    // show.
    return call.json({
      show: { id: 'my-tasks', date: town.clock.day() },
      tasks: deskTaskRows(town, account),
      members: showsWith(town, account, 'assign').length ? crewPeople(town) : [],
      today: town.clock.day(),
    } satisfies DeskTaskListing);
  })
  .get('/task/:id', (call) => {
    const { town, account, task, rights } = taskOn(call);
    const { due, dueOffset, gates, dependencies } = task;
    const view = taskView(town, account, task);
    // Rights decide how much is sent: peers and people need `assign`, the history needs `manage`,
    // and without them the lists are empty. An optional-phase task is offered as a peer only if it
    // is a prerequisite already. The history is reversed to put the newest first; `map` has made a
    // new array by then, so the stored order stays.
    return call.json({
      task: view,
      meta: withoutUndefined({ due, dueOffset, gates, dependencies }),
      gates: gateLabels,
      blockers: view.blockers,
      peers: (rights.assign ? tasksOn(town, task.show) : [])
        .filter((other) => other !== task && (!other.optionalPhase || dependencies.includes(other.id)))
        .map(({ id, title }) => ({ id, title })),
      history: (rights.manage ? task.history : [])
        .map((change) => ({ ...change, actor: change.actor && personName(town, change.actor) }))
        .reverse(),
      admin: isAdministrator(account),
      people: rights.assign ? crewPeople(town) : [],
    } satisfies DeskTaskDetail);
  })
  .post('/task/:id', async (call) => {
    const sent = await body(call);
    const { town, account, task } = taskOn(call);
    const operation = chosen(forOne, sent);
    // Compared by identity, so `restore` must be the same object that `forOne` holds.
    if (operation === restore && !isAdministrator(account)) refuse(403, 'Only administrators restore earlier details.');
    checkTask(task, sent.revision);
    // The operation refuses before `apply` is reached, so a refused edit leaves the task as it
    // was.
    operation(town, account, task, sent).apply();
    return call.json({ saved: 1 } satisfies DeskTasksSaved);
  })
  .post('/tasks/preview', async (call) => {
    const { rows, proof } = plannedBatch(call, await body(call));
    return call.json({ rows, proof } satisfies DeskTaskPreview);
  })
  .post('/tasks/apply', async (call) => {
    const sent = await body(call);
    const apply = (): DeskTasksSaved => {
      // Plans everything again on the tasks as they are now, which also repeats the check of
      // rights and revisions.
      const { plans, proof } = plannedBatch(call, sent);
      // This has to run inside `once`: after a successful save the rows differ, and a repeated
      // request would fail here instead of getting its first answer.
      if (sent.proof !== proof) refuse(409, 'This changed since it was previewed. Preview the changes again.');
      for (const plan of plans) plan.apply();
      return { saved: plans.length };
    };
    // The `proof` of a preview works once. Sent again after a lost answer, it gets the first answer again.
    return call.json(await once(call.var.town, member(call), sent.proof, apply));
  });
