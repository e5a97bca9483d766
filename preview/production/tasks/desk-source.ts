/** Tasks in the lists of the production desk: Today, Reviews, the search and a show's files. */
import { isFinishedTask } from '../../../site/crew/shared/finished-tasks.ts';
import { assignmentPath, awaitsReview } from '../../../site/production/shared/work-task.ts';
import type { ShowAsset } from '../../../site/records/desk-records.ts';
import type { DeskSource, WorkItem } from '../../crew/desk-work.ts';
import type { Town } from '../../server/town.ts';
import { withoutUndefined } from '../../server/without-undefined.ts';
import { creditName } from '../../specialist/flyers/commissions.ts';
import { blockersOf } from './prerequisites.ts';
import type { Task } from './tasks.ts';
import { nextStepOf, visibleTasks } from './views.ts';

/**
 * Supplies tasks to the lists of the production desk. Each list starts from `visibleTasks`, which
 * limits it to what the account may see, and then filters and reshapes the result. `itemOf` makes
 * the entries of the two work lists, and `assetsOf` turns the deliveries of a task into files of
 * its show. Nothing here changes a task.
 */
const itemOf = (town: Town, task: Task): WorkItem => {
  const { show, title, kind, status, due, optionalPhase } = task;
  return withoutUndefined({
    show,
    title,
    kind,
    status,
    optionalPhase,
    href: assignmentPath(task.id),
    next: nextStepOf(task),
    due: due || undefined,
    blockers: blockersOf(town, task),
  });
};

const fileTypes = { flyer: 'Flyer', coverage: 'Photos', promo: 'Promotion', decision: 'File' };

/**
 * Only flyers carry a credit. A missing name becomes `undefined`, which `withoutUndefined` then
 * drops from the asset.
 */
const creditOf = (town: Town, task: Task, version: string): ShowAsset['credit'] => {
  const name = task.kind === 'flyer' && creditName(town, task, version);
  return name ? { name } : undefined;
};

/**
 * Gives one entry for each version. Approval replaces the stage: of three drafts with the second
 * approved, the statuses read draft, approved, draft.
 */
const assetsOf = (town: Town, task: Task): ShowAsset[] =>
  task.deliveries.map(({ id, version, stage, fileId, url }) =>
    withoutUndefined({
      title: task.title,
      version,
      fileId,
      href: url || assignmentPath(task.id),
      type: fileId ? fileTypes[task.kind] : 'Delivery link',
      format: task.flyerSpec?.format,
      status: id === task.approvedDeliveryId ? 'approved' : stage,
      mime: task.files.find((file) => file.id === fileId)?.mime,
      credit: creditOf(town, task, id),
    }),
  );

export const taskWork: DeskSource = {
  mine: (town, account) =>
    visibleTasks(town, account)
      .filter(({ task }) => task.assignee === account.id && !task.optionalPhase && !isFinishedTask(task))
      .map(({ task }) => itemOf(town, task)),
  // Accepted coverage is listed too, though nothing was handed in, because a reviewer has to
  // confirm it next.
  review: (town, account) =>
    visibleTasks(town, account)
      .filter(({ rights }) => rights.review)
      .filter(({ task }) => awaitsReview(task) || (task.kind === 'coverage' && task.status === 'accepted'))
      .map(({ task }) => itemOf(town, task)),
  findable: (town, account) =>
    visibleTasks(town, account).flatMap(({ task: { id, title, show, files } }) => {
      const href = assignmentPath(id);
      const subtitle = town.shows.get(show)?.title ?? '';
      // A task with two files gives three results, all leading to the task's page, so a file can
      // be found by its own name.
      return [
        { href, title, subtitle, kind: 'task' },
        ...files.map(({ name }) => ({ href, title: name, subtitle: `${title} · ${subtitle}`, kind: 'file' })),
      ];
    }),
  assets: ({ town, account, show }) => visibleTasks(town, account, show.id).flatMap(({ task }) => assetsOf(town, task)),
};
