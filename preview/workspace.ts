/** What Crew HQ holds for a member. */
import type { WorkspaceSummary } from '../site/kit/session.ts';
import { unseen } from './notices.ts';
import type { Account } from './people.ts';
import { holds, isCrew } from './rights.ts';
import type { Town } from './town.ts';

/**
 * Leading and being crew are separate: a lead who is not crew can start and manage work, though
 * `available` is false. A staffing manager gains only the roster from that right.
 */
export const workspaceOf = (town: Town, account: Account): WorkspaceSummary => {
  const leads = holds(account, 'operations_lead');
  return {
    available: isCrew(town, account),
    unread: unseen(town, account.id, 'work'),
    taskUnread: unseen(town, account.id, 'task'),
    canManage: leads,
    canStart: leads || isCrew(town, account),
    canViewRoster: leads || holds(account, 'staffing_manager'),
    home: '#/work/home',
  };
};
