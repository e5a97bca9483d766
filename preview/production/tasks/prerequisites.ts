/** What a task waits for: requirements of its show, and other tasks. */
import { isFinishedTask } from '../../../site/crew/shared/finished-tasks.ts';
import type { Production } from '../../../site/records/production-store-records.ts';
import type { TaskBlocker } from '../../../site/records/task-records.ts';
import { checksOf } from '../../booking/show-checks.ts';
import { refuse, texts } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { productionOf } from '../productions.ts';
import { isDone, type Task, tasksOn } from './tasks.ts';

/**
 * One of three sources is enough: artwork on the production, a flyer on the show, or a task at
 * `final_ready`. The result is an object, a string or a boolean, so test whether it is truthy and
 * do not compare it with true.
 */
export const hasArtwork = (town: Town, { id, flyer }: ShowRecord): unknown =>
  productionOf(town, id).artwork || flyer || tasksOn(town, id).some(({ status }) => status === 'final_ready');

const isChecked =
  (key: keyof Production['checks']) =>
  (town: Town, show: ShowRecord): boolean =>
    checksOf(town, show)[key] === 'confirmed';

/**
 * A task stores the keys in `gates`, so renaming one here orphans the stored ones. Blockers are
 * listed in this order, whatever order the task has them in.
 */
const gates: [key: string, label: string, isMet: (town: Town, show: ShowRecord) => unknown][] = [
  ['date', 'Show date approved', (town, { id }) => productionOf(town, id).dateRequest.status === 'approved'],
  ['venue', 'Venue confirmed', isChecked('venue')],
  ['lineup', 'Lineup confirmed', isChecked('lineup')],
  ['times', 'Times confirmed', isChecked('times')],
  ['tickets', 'Tickets confirmed', isChecked('tickets')],
  ['artwork', 'Flyer approved', hasArtwork],
];

export const gateLabels: Record<string, string> = Object.fromEntries(gates.map(([key, label]) => [key, label]));

/** A task that was cancelled holds nothing up; a declined one does, since it still has to be done. */
export const blockersOf = (town: Town, task: Task): TaskBlocker[] => {
  const show = town.shows.get(task.show);
  // A finished task waits for nothing, even if a requirement has lapsed since.
  if (!show || isFinishedTask(task)) return [];
  return [
    ...gates
      .filter(([key, , isMet]) => task.gates.includes(key) && !isMet(town, show))
      .map(([, label]) => ({ label: `Waiting for: ${label}` })),
    ...task.dependencies
      .flatMap((id) => town.tasks.get(id) ?? [])
      .filter((other) => !isDone(other) && other.status !== 'cancelled')
      .map(({ id, title }) => ({ id, label: `Waiting for: ${title}` })),
  ];
};

/**
 * Tells whether `from` depends on `target`, directly or through other tasks. The start counts as
 * reached.
 */
const waitsFor = (town: Town, from: string, target: string): boolean => {
  const reached = new Set([from]);
  // A Set also visits what is added while it is being looped over. If A waits for B and B for C,
  // starting at A reaches B and then C. An id that is already in it is not visited again, so even
  // a circle ends.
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
  // `Object.hasOwn` keeps inherited names such as `toString` from passing as requirements.
  if (wanted.some((key) => !Object.hasOwn(gateLabels, key))) refuse(400, 'Choose requirements from the list.');
  for (const id of dependencies) {
    const other = town.tasks.get(id);
    // An unknown id is refused here too, as its show is undefined.
    if (other?.show !== task.show || other === task) refuse(400, 'Choose other assignments on this show.');
    // Without this, two tasks could each wait for the other.
    if (waitsFor(town, id, task.id)) refuse(400, `“${other?.title}” already waits for this assignment.`);
  }
  return { gates: wanted, dependencies };
};
