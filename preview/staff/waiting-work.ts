/** What waits for one of the staff, counted from the records of the queues that they work in. */
import { isOpenCase } from '../../site/staff/shared/case-vocabulary.ts';
import type { Account } from '../account/people.ts';
import { holds } from '../server/rights.ts';
import type { Town } from '../server/town.ts';
import { isUnread } from './cases.ts';
import { casesFor, creditedPhoto } from './inbox/case-views.ts';
import { queues, queuesOf, waitingIn } from './reviews/queues.ts';

/**
 * Returns one count per queue of the account, stored under that queue's `count` name, and a total.
 * With queues of 2 and 3 and 4 unread open cases, the total is 9.
 */
export const approvalsIn = (town: Town, account: Account) => {
  const approvalCounts: Record<string, number> = {};
  for (const name of queuesOf(account)) approvalCounts[queues[name].count] = waitingIn(town, name, account).length;
  const open = casesFor(town, account).filter(isOpenCase);
  // Credits are a part of the open cases, so they must not be added to the total again.
  const credits = open.filter((held) => creditedPhoto(town, held));
  const unread = (cases: typeof open) => cases.filter((held) => isUnread(held, account.id)).length;
  // Summed before the inbox counts join `approvalCounts`; afterwards, unread cases would count
  // twice.
  const pendingApprovals = Object.values(approvalCounts).reduce((sum, count) => sum + count, unread(open));
  if (holds(account, 'submissions'))
    Object.assign(approvalCounts, {
      inbox: unread(open),
      openInbox: open.length,
      credits: unread(credits),
      openCredits: credits.length,
    });
  return { pendingApprovals, approvalCounts };
};
