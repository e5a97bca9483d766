/** What the Admin Desk holds for each member of the staff. */
import { Hono } from 'hono';
import { opensAdminDesk } from '../site/kit/session.ts';
import type { AdminOverview } from '../site/staff/staff-records.ts';
import { type Desk, member, refuse } from './desk.ts';
import { countsOf } from './standing.ts';

export const counter = new Hono<Desk>().get('/admin/overview', (call) => {
  const { town } = call.var;
  const account = member(call);
  const { permissions } = account;
  if (!opensAdminDesk({ user: account })) return refuse(403, 'The Admin Desk is for the staff.');
  // Counts each show once, even if several permissions name it, and leaves out `*`. Permissions
  // for A, A and B give the label `2 shows`, and A alone gives `1 show`.
  const single = new Set(permissions.flatMap(({ event_id }) => (event_id === '*' ? [] : event_id)));
  // A single `*` is enough for `All shows`, whatever other shows are named beside it.
  const isGlobal = permissions.some(({ event_id }) => event_id === '*');
  const { approvalCounts } = countsOf(town, account);
  const answer: AdminOverview = {
    permissions,
    staffScope: {
      landing: '#/admin',
      label: isGlobal ? 'All shows' : `${single.size} ${single.size === 1 ? 'show' : 'shows'}`,
    },
    ...(approvalCounts && { approvalCounts }),
  };
  return call.json(answer);
});
