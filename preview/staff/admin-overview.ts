/** What the Admin Desk holds for each member of the staff. */
import { Hono } from 'hono';
import { opensAdminDesk } from '../../site/kit/session.ts';
import type { AdminOverview } from '../../site/records/staff-records.ts';
import { countsOf } from '../community/standing.ts';
import { type Env, member, refuse } from '../server/http.ts';

export const routes = new Hono<Env>().get('/admin/overview', (call) => {
  const { town } = call.var;
  const account = member(call);
  const { permissions } = account;
  if (!opensAdminDesk({ user: account })) return refuse(403, 'The Admin Desk is for the staff.');
  const single = new Set(permissions.flatMap(({ event_id }) => (event_id === '*' ? [] : event_id)));
  const isGlobal = permissions.some(({ event_id }) => event_id === '*');
  const { approvalCounts, pendingApprovals = 0 } = countsOf(town, account);
  const answer: AdminOverview = {
    permissions,
    staffScope: {
      landing: '#/admin',
      label: isGlobal ? 'All shows' : `${single.size} ${single.size === 1 ? 'show' : 'shows'}`,
    },
    ...(approvalCounts && { approvalCounts, pendingApprovals }),
  };
  return call.json(answer);
});
