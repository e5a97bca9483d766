/** Somebody no longer runs a show: notices in their inbox that link to its producers' pages give the reason instead. */
import { path } from '../../site/kit/answers.ts';
import { assignmentPath } from '../../site/production/shared/work-task.ts';
import { commissionPath } from '../../site/specialist/flyers/flyer-rules.ts';
import { endAccess } from '../posts/notices.ts';
import { tasksOn } from '../production/tasks/tasks.ts';
import type { Town } from '../server/town.ts';

export const endProducing = (town: Town, account: string, show: string, why: string): void => {
  const others = tasksOn(town, show).filter(({ assignee }) => assignee !== account);
  const pages = [
    ...[path`#/production/${show}`, path`#/operations/${show}`, path`#/work/booking/${show}`],
    ...[path`#/work/finance/show/${show}`, path`#/work/closeout/show/${show}`],
    ...others.flatMap(({ id }) => [assignmentPath(id), commissionPath(id)]),
  ];
  for (const page of pages) endAccess(town, account, page, why);
};
