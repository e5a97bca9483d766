/** Assigning a task, reading and editing it, and taking its steps. */
import { Hono } from 'hono';
import { hasPay, payNeeded, taskKinds } from '../../../site/production/shared/work-task.ts';
import type { WorkspaceAnswer } from '../../../site/records/session-records.ts';
import type { AssignmentOptions, CreatedTask, OfferOutcomes, TaskAnswer } from '../../../site/records/task-records.ts';
import { isNightOver } from '../../../site/shows/shared/show-hours.ts';
import { crewPeople } from '../../crew/crew-members.ts';
import { crewMember, workspaceOf } from '../../crew/workspace.ts';
import { body, type Call, type Env, member, once, oneOf, refuse, text } from '../../server/http.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { isOff } from '../../staffing/shifts/shifts.ts';
import { phasePlans } from '../guide/phase-plans.ts';
import { type ShowAtWork, showAtWork, showsWith, workOn } from '../productions.ts';
import { createTask, editTask, fieldsFrom, relativeDeadline } from './edits.ts';
import { checkPlainMove, moveTask, verbFrom } from './moves.ts';
import { checkTask, markSeen, taskFor, taskRights, tasksOn } from './tasks.ts';
import { taskView } from './views.ts';

type Sent = Record<string, unknown>;

/** The task of a call's `:id`. Refuses members who cannot see it. */
export const taskOn = (call: Call) => {
  const { town } = call.var;
  const account = member(call);
  const task = taskFor(town, account, call.req.param('id') ?? '');
  return { town, account, task, rights: taskRights(town, account, task) };
};

/** The tasks of a batch, each with the revision it was listed at. */
export const itemsFrom = (sent: unknown): { id: string; revision: unknown }[] => {
  // The optional chaining lets a null entry reach the checks below instead of throwing here. The
  // revision stays `unknown`, as it is only compared later.
  const items = (Array.isArray(sent) ? sent : []).map((item) => ({ id: text(item?.id), revision: item?.revision }));
  // What is not a list counts as an empty one and is refused here as well.
  if (!items.length || items.length > 50) refuse(400, 'Select from 1 to 50 assignments.');
  // A Set drops repeated ids: a, b, a leaves two against three items, so the batch is refused.
  return new Set(items.map(({ id }) => id)).size === items.length ? items : refuse(400, 'Select each assignment once.');
};

/**
 * Makes a task from a form. The right to assign is settled by the caller, through `workOn`.
 */
const assign = ({ town, account, show }: ShowAtWork, sent: Sent): CreatedTask => {
  const kind = oneOf(taskKinds, sent.kind ?? 'decision', 'Choose a work type.');
  // The empty title stands before the spread, so a form that leaves the title out still has it
  // checked.
  const { title = '', ...fields } = fieldsFrom({ title: '', ...sent }, { kind, due: '', pay: {} });
  // Compared with null, so a pay of 0 counts as an answer. Without an assignee the amount may be
  // left open.
  if (fields.assignee && hasPay(kind) && fields.pay?.expectedPayout == null) refuse(400, payNeeded);
  const phases = phasePlans.map(({ id }) => id);
  const guidePhase = sent.guidePhase ? oneOf(phases, sent.guidePhase, 'Choose a phase of the guide.') : '';
  // Cancelled tasks do not count, and neither does a difference in capitals.
  const isTwin = tasksOn(town, show.id).some(
    (task) => task.status !== 'cancelled' && task.title.toLowerCase() === title.toLowerCase(),
  );
  // The guide's form has no checkbox to confirm a duplicate.
  if (isTwin && !guidePhase && sent.confirmDuplicate !== true)
    refuse(409, 'A task with this title already exists on this show.');
  // Compared with null, since an offset of 0 is a real choice: the day of the show.
  if (sent.dueOffset != null && fields.due) refuse(400, 'Give either a due date or days from the show date, not both.');
  // Spreading an empty string or false adds nothing, so fields that were not chosen are left out.
  // The relative deadline comes last and wins over the empty date in `fields`.
  const { id } = createTask(town, account.id, {
    ...fields,
    show: show.id,
    title,
    kind,
    ...(guidePhase && { guidePhase }),
    ...(sent.dueOffset != null && relativeDeadline(town, show.id, sent.dueOffset)),
  });
  return { id };
};

export const routes = new Hono<Env>()
  .basePath('/workspace')
  .get('/assignment-options', (call) => {
    const { town } = call.var;
    const account = crewMember(call);
    const named = call.req.query('eventId');
    // The show that was asked for goes first, and is listed even if it is past or off. The next
    // line leaves it out of the rest, so it does not appear twice.
    const first = named ? [showAtWork(town, account, named, 'assign').show] : [];
    const all = showsWith(town, account, 'assign').filter(({ id }) => id !== first[0]?.id && !isOff(town, id));
    const isPast = (show: ShowRecord) => isNightOver(show, town.clock.now());
    // Past shows need a lead to be listed. `filter` has made a new array, so reversing it leaves
    // `all` in its order.
    const past = all.filter((show) => isPast(show) && town.productions.get(show.id)?.lead).reverse();
    const shows = [...first, ...all.filter((show) => !isPast(show)), ...past];
    // Crew names are sent only to somebody who has a show to assign on.
    return call.json({
      shows: shows.map(({ id, title, date, venue = '' }) => ({ id, title, date, venue })),
      members: shows.length ? crewPeople(town) : [],
    } satisfies AssignmentOptions);
  })
  .post('/shows/:id/tasks', async (call) => {
    const sent = await body(call);
    const work = workOn(call, 'assign');
    // `assign` runs inside `once`, so a repeated `operationId` gets the first answer back and not
    // a complaint about its own title.
    return call.json(await once(work.town, work.account, sent.operationId, () => assign(work, sent)));
  })
  .post('/tasks/accept', async (call) => {
    const sent = await body(call);
    const { town } = call.var;
    const account = member(call);
    // Each item has its own outcome, so an offer that has changed is reported while the others are
    // still taken.
    const outcomes = itemsFrom(sent.items).map(({ id, revision }) => {
      const task = town.tasks.get(id);
      // An unknown id ends here too and gets the same answer as a task of somebody else.
      if (task?.assignee !== account.id || task.commission) return { id, status: 'changed' as const };
      // An offer listed at revision 4 is accepted and then stands at 5. The line below expects
      // just that, 5 - 1 = 4, and it also holds when the same request comes again.
      if (task.status === 'offered' && task.revision === revision) moveTask(town, account, task, 'accept');
      // This may be a repeat: the answer to the first try was lost.
      const isTaken = task.status === 'accepted' && task.revision - 1 === revision;
      return { id, status: isTaken ? ('accepted' as const) : ('changed' as const) };
    });
    return call.json({ outcomes } satisfies OfferOutcomes);
  })
  .get('/tasks/:id', (call) => {
    const { town, account, task } = taskOn(call);
    return call.json(taskView(town, account, task));
  })
  .put('/tasks/:id', async (call) => {
    // The body is read before the task is looked up. Nothing is awaited from there on, so no other
    // request can change the task between the checks and the edit.
    const sent = await body(call);
    const { town, account, task, rights } = taskOn(call);
    // Seeing a task is not enough to edit it, so this right is checked apart from `taskOn`.
    if (!rights.assign) refuse(403, 'You cannot edit this assignment.');
    if (task.commission) refuse(409, 'This is a commission. Amend its terms at the flyer desk.');
    // Comes before the edit, so that one made from an older view does not overwrite newer fields.
    checkTask(task, sent.revision);
    editTask(town, task, account.id, fieldsFrom(sent, task));
    return call.json({ task: taskView(town, account, task) } satisfies TaskAnswer);
  })
  .post('/tasks/:id/action', async (call) => {
    // Read first, for the same reason as in the edit above: the revision check and the move happen
    // without a pause between them.
    const sent = await body(call);
    const { town, account, task } = taskOn(call);
    const verb = verbFrom(sent.action);
    checkTask(task, sent.revision);
    checkPlainMove(task, verb);
    moveTask(town, account, task, verb, { note: text(sent.note, 3000) });
    return call.json({ task: taskView(town, account, task) } satisfies TaskAnswer);
  })
  .post('/tasks/:id/seen', (call) => {
    const { town } = call.var;
    const account = member(call);
    markSeen(town, account.id, call.req.param('id'));
    // Built after the mark is set, so the answer already reflects it.
    return call.json({ workspace: workspaceOf(town, account) } satisfies WorkspaceAnswer);
  });
