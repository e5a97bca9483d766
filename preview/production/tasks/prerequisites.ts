/** What a task waits for: requirements of its show, and other tasks. */
import { isFinishedTask } from '../../../site/crew/shared/finished-tasks.ts';
import type { Production } from '../../../site/records/production-store-records.ts';
import type { TaskBlocker } from '../../../site/records/task-records.ts';
import { refuse, texts } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { productionOf } from '../productions.ts';
import { isDone, type Task, tasksOn } from './tasks.ts';

const hasArtwork = ({ id, artwork }: Production, town: Town): unknown =>
  artwork || town.shows.get(id)?.flyer || tasksOn(town, id).some(({ status }) => status === 'final_ready');

const gates: [key: string, label: string, isMet: (production: Production, town: Town) => unknown][] = [
  ['date', 'Show date approved', ({ dateRequest }) => dateRequest.status === 'approved'],
  ['venue', 'Venue confirmed', ({ checks }) => checks.venue === 'confirmed'],
  ['lineup', 'Lineup confirmed', ({ checks }) => checks.lineup === 'confirmed'],
  ['times', 'Times confirmed', ({ checks }) => checks.times === 'confirmed'],
  ['tickets', 'Tickets confirmed', ({ checks }) => checks.tickets === 'confirmed'],
  ['artwork', 'Flyer approved', hasArtwork],
];

export const gateLabels: Record<string, string> = Object.fromEntries(gates.map(([key, label]) => [key, label]));

/** A task that was cancelled holds nothing up; a declined one does, since it still has to be done. */
export const blockersOf = (town: Town, task: Task): TaskBlocker[] =>
  isFinishedTask(task)
    ? []
    : [
        ...gates
          .filter(([key, , isMet]) => task.gates.includes(key) && !isMet(productionOf(town, task.show), town))
          .map(([, label]) => ({ label: `Waiting for: ${label}` })),
        ...task.dependencies
          .flatMap((id) => town.tasks.get(id) ?? [])
          .filter((other) => !isDone(other) && other.status !== 'cancelled')
          .map(({ id, title }) => ({ id, label: `Waiting for: ${title}` })),
      ];

const waitsFor = (town: Town, from: string, target: string): boolean => {
  const reached = new Set([from]);
  for (const id of reached) for (const next of town.tasks.get(id)?.dependencies ?? []) reached.add(next);
  return reached.has(target);
};

export const prerequisitesFrom = (
  town: Town,
  task: Task,
  ids: unknown,
  keys: unknown,
): Pick<Task, 'gates' | 'dependencies'> => {
  const dependencies = [...new Set(texts(ids))];
  const wanted = [...new Set(texts(keys))];
  if (wanted.some((key) => !Object.hasOwn(gateLabels, key))) refuse(400, 'Choose requirements from the list.');
  for (const id of dependencies) {
    const other = town.tasks.get(id);
    if (other?.show !== task.show || other === task) refuse(400, 'Choose other assignments of this show.');
    if (waitsFor(town, id, task.id)) refuse(400, `“${other?.title}” already waits for this assignment.`);
  }
  return { gates: wanted, dependencies };
};
