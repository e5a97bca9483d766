/** The assignments that serve a phase: those that hold its screenshots, and those that were linked to it. */
import { isFinishedTask } from '../../../site/crew/shared/finished-tasks.ts';
import type { PhaseEvidence } from '../../../site/records/production-records.ts';
import { refuse, text } from '../../server/http.ts';
import { changeProduction, type ShowAtWork } from '../productions.ts';
import { createTask } from '../tasks/edits.ts';
import { changeTask, tasksOn } from '../tasks/tasks.ts';
import { openPhase } from './guides.ts';
import type { PhasePlan } from './phase-plans.ts';
import { keepValues } from './phase-saves.ts';

/**
 * The phase's record holds ids, so the tasks themselves are looked up among the show's. A finished
 * proof task keeps its id in `proofTasks` but is passed over here, so its assignee gets a new one
 * from `evidenceTask` when they next need it.
 */
const openProofTasks = ({ town, show }: ShowAtWork, plan: PhasePlan) =>
  tasksOn(town, show.id).filter(
    (task) => openPhase(town, show.id, plan.id).proofTasks.includes(task.id) && !isFinishedTask(task),
  );

/** Each person gets a proof assignment of their own, as files are added by a task's assignee. */
export const evidenceTask = (work: ShowAtWork, plan: PhasePlan): PhaseEvidence => {
  const { town, account, show, production } = work;
  const kept = openPhase(town, show.id, plan.id);
  const task =
    openProofTasks(work, plan).find(({ assignee }) => assignee === account.id) ??
    createTask(town, account.id, {
      show: show.id,
      assignee: account.id,
      status: 'in_progress',
      guidePhase: plan.id,
      title: `Proof for ${plan.title}`,
      brief: 'Screenshots that go with the phase report. This is complete when the phase has passed.',
    });
  // A second call by the same person finds their open task again, and the Set keeps its id from
  // being listed twice.
  kept.proofTasks = [...new Set([...kept.proofTasks, task.id])];
  keepValues(work, plan, { evidenceTaskIds: [...new Set([...kept.evidenceTaskIds, task.id])] });
  return { revision: production.revision, taskId: task.id, taskRevision: task.revision };
};

export const completeProofTasks = (work: ShowAtWork, plan: PhasePlan): void => {
  // The list is filtered in full before the first change, so completing a task cannot disturb the
  // loop. Linked assignments are not in `proofTasks` and stay open.
  for (const task of openProofTasks(work, plan))
    changeTask(work.town, task, work.account.id, 'Phase passed', { status: 'complete' });
};

export const linkTask = ({ town, account, show }: ShowAtWork, plan: PhasePlan, sent: Record<string, unknown>): void => {
  // The search covers this show's tasks only, so the id of another show's task is refused just
  // like an unknown one.
  const task =
    tasksOn(town, show.id).find(({ id, kind }) => id === sent.taskId && kind === 'decision') ??
    refuse(400, 'Choose a coordination task for this show.');
  const reason = text(sent.reason, 2000) || refuse(400, 'Say why this is the phase assignment.');
  // Only a literal `true` counts, not "true" or 1. The checks all come before the first write, so
  // a refused link changes nothing.
  if (sent.confirm !== true) refuse(400, 'Confirm the link.');
  changeTask(town, task, account.id, `Linked to ${plan.title}`, { guidePhase: plan.id });
  changeProduction(town, show.id, account.id, `“${task.title}” linked to ${plan.title}: ${reason}`);
};
