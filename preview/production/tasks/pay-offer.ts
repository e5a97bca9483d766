/** The offer of a task, as a request for other pay sees it. */
import { assignmentPath } from '../../../site/production/shared/work-task.ts';
import { agreedPay, askablePay } from '../../money/pay-changes/job-pay.ts';
import type { PayOffer } from '../../money/pay-changes/pay-offers.ts';
import type { Town } from '../../server/town.ts';
import { changeTask, reviewersOf, taskRights } from './tasks.ts';

/**
 * Gives undefined for an unknown id, a task without an assignee and a commission, so what follows
 * can rely on an account.
 */
export const taskOffer = (town: Town, id: string): PayOffer | undefined => {
  const task = town.tasks.get(id);
  if (!task?.assignee || task.commission) return undefined;
  const { title: name, show, assignee: account, revision, status } = task;
  return {
    name,
    show,
    account,
    revision,
    href: assignmentPath(id),
    version: task.offer,
    deadline: '',
    standing: status === 'offered' ? 'open' : status === 'expired' ? 'expired' : 'answered',
    pay: askablePay(task.pay),
    // Both are functions, so reviewers and rights are worked out when they are asked for, not when
    // the offer is read.
    reviewers: () => reviewersOf(town, task),
    reviews: (reviewer) => taskRights(town, reviewer, task).assign,
    // Approving accepts the task in the same change. The offer number goes up by one, from 3 to 4
    // for instance, and the new one is returned.
    confirm: (reviewer, pay) =>
      changeTask(town, task, reviewer, 'Accepted with a pay change', {
        status: task.kind === 'coverage' ? 'confirmed' : 'accepted',
        acceptedAt: town.clock.stamp(),
        offer: task.offer + 1,
        pay: agreedPay(pay),
      }).offer,
  };
};
