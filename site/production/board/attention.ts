/** The assignments that need somebody to act, the most pressing first. */
import type { WorkTaskRow } from '../../records/task-records.ts';
import type { WorkspaceView } from '../../records/work-page-records.ts';
import { awaitsReview } from '../shared/work-task.ts';
import { byDue } from '../task-list/task-order.ts';

/**
 * For both numbers, lower means more pressing.
 */
export type AttentionItem = WorkTaskRow & { reason: string; rank: number; priority: number };

/**
 * These never enter the list, even when they are overdue or have no owner.
 */
const closed = ['complete', 'final_ready', 'cancelled', 'declined'];

/** The first row that applies is the assignment's reason, and its position here is the rank. */
const reasons: [reason: string, holds: (task: WorkTaskRow) => boolean][] = [
  ['Resolve blocker', ({ status }) => status === 'blocked'],
  ['Review delivery', awaitsReview],
  ['Assign an owner', ({ assignee }) => !assignee],
  ['Past deadline', ({ overdue }) => overdue],
];

const priorities: Record<string, number> = { high: 0, medium: 1, low: 2, done: 3 };

/**
 * Sorts by reason first, then by the show's priority, deadline and title. A blocked task (rank 0)
 * of a low-priority show thus stands above a late one (rank 3) of a high-priority show.
 */
export const attentionItems = ({ tasks, projects }: Pick<WorkspaceView, 'tasks' | 'projects'>): AttentionItem[] => {
  const priorityOf = new Map(projects.map(({ event, priority }) => [event.id, priorities[priority]]));
  return tasks
    .flatMap((task) => {
      // The rank is -1 both for closed work and when no reason applies. No row has that index, so
      // `reason` is undefined and `flatMap` drops the task.
      const rank = closed.includes(task.status) ? -1 : reasons.findIndex(([, holds]) => holds(task));
      const [reason] = reasons[rank] ?? [];
      // A show that isn't in the list, or whose priority is unknown, counts as low.
      return reason ? { ...task, reason, rank, priority: priorityOf.get(task.eventId) ?? 2 } : [];
    })
    .sort(
      (one, other) =>
        one.rank - other.rank ||
        one.priority - other.priority ||
        byDue(one, other) ||
        one.title.localeCompare(other.title),
    );
};
