/** The deadline of an assignment. */
import { isFinishedTask } from '../../crew/shared/finished-tasks.ts';
import { deadlineMarkup } from '../../crew/shared/state-vocabulary.ts';
import type { Markup } from '../../kit/markup.ts';

/** A finished task is never overdue. */
export const taskDeadline = (task: { status: string }, due: string, timeZone: string): Markup =>
  deadlineMarkup(due, timeZone, isFinishedTask(task) ? null : undefined);
