/** Rules for every assignment, shared by the page and the preview server. */
import { path } from '../../kit/answers.ts';
import { sameValue } from '../../kit/sync/merge.ts';
import { sceneDayOf } from '../../kit/time/scene-clock.ts';
import type { TaskKind, WorkTask, WorkTool } from '../../records/task-records.ts';

/** The show tools that a task can link to, in the order they are offered. */
export const workTools: readonly (readonly [WorkTool, string])[] = [
  ['', 'Auto-detect'],
  ['run-of-show', 'Run of Show'],
  ['booking', 'Lineup and offers'],
  ['flyers', 'Flyer desk'],
  ['crew', 'Crew coverage'],
  ['release', 'Publishing handoffs'],
  ['closeout', 'Show closeout'],
  ['none', 'No linked tool'],
];

export const taskKinds: readonly TaskKind[] = ['decision', 'promo', 'flyer', 'coverage'];

export const assignmentPath = (id: string): string => path`#/assignment/${id}`;

/** Only general tasks are without pay. */
export const hasPay = (kind: string): boolean => kind !== 'decision';

export const payNeeded = 'Choose flat or hourly pay and enter an amount. Enter 0 for unpaid.';

/** A general task needs no qualification. */
export const mayTake = ({ qualifies }: { qualifies?: readonly string[] }, kind: string): boolean =>
  kind === 'decision' || Boolean(qualifies?.includes(kind));

export const awaitsReview = ({ status }: { status: string }): boolean =>
  status === 'review' || status === 'draft_submitted' || status === 'delivered';

/** The day of a deadline in the show's zone, as a value for a date field. */
export const dueDay = ({ data, event }: Pick<WorkTask, 'data' | 'event'>): string =>
  sceneDayOf(data.due, event.timeZone);

/** Whether a field of the show was changed, added or removed since the brief. */
export const briefChanged = (snapshot: object, show: object): boolean => {
  const [then, now] = [snapshot, show] as [Record<string, unknown>, Record<string, unknown>];
  return Object.keys({ ...then, ...now }).some((name) => !sameValue(then[name], now[name]));
};
