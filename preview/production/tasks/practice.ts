/** Optional practice for a show's lead: one task for each phase of the guide. */
import { isFinishedTask } from '../../../site/crew/shared/finished-tasks.ts';
import type { AssignedPromoter } from '../../../site/records/calendar-records.ts';
import type { Town } from '../../server/town.ts';
import { dueOf } from '../guide/deadlines.ts';
import { guidedShow } from '../guide/guides.ts';
import { phasePlans } from '../guide/phase-plans.ts';
import { createTask, editTask } from './edits.ts';
import { tasksOn } from './tasks.ts';

/** Gives a new lead the open practice of the former one and, with `guided`, a task for each phase without one. */
export const assignPractice = (
  town: Town,
  by: string,
  show: string,
  former: string,
  guided: boolean,
): AssignedPromoter => {
  const guide = guidedShow(town, show);
  const assignee = guide.production.lead;
  const held = tasksOn(town, show).filter((task) => task.optionalPhase && task.status !== 'cancelled');
  const moving = held.filter((task) => !isFinishedTask(task) && task.assignee === former && former !== assignee);
  for (const task of moving) editTask(town, task, by, { assignee }, 'Owner changed');
  const missing = phasePlans.filter(({ id }) => guided && !held.some(({ guidePhase }) => guidePhase === id));
  for (const { id, title } of missing)
    createTask(town, by, {
      show,
      assignee,
      guidePhase: id,
      optionalPhase: true,
      due: dueOf(guide, id),
      title: `Practice: ${title}`,
      brief: 'Work through this phase of the show guide. It is optional and holds nothing up.',
    });
  return { created: missing.length, transferred: moving.length };
};
