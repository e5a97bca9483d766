/** What the Admin Desk holds for each member of the staff. */
import { Hono } from 'hono';
import manifest from '../../package.json' with { type: 'json' };
import { isStaff } from '../../site/kit/session.ts';
import type { AdminOverview } from '../../site/records/staff-records.ts';
import { type Env, member, refuse } from '../server/http.ts';
import { isAdministrator, isReviewer } from '../server/rights.ts';
import { deskOverview } from './desk-overview.ts';
import { approvalsIn } from './waiting-work.ts';

export const routes = new Hono<Env>().get('/admin/overview', (call) => {
  const { town } = call.var;
  const account = member(call);
  if (!isStaff({ user: account })) return refuse(403, 'The Admin Desk is for the staff.');
  const permissions = account.permissions.map(({ capability, event_id }) => ({ capability, event_id }));
  const holdsOnly = (...capabilities: string[]) =>
    permissions.every(({ capability }) => capabilities.includes(capability));
  const shows = new Set(permissions.map(({ event_id }) => event_id));
  const scope = {
    landing: holdsOnly('checkin') ? '#/admin/door' : '#/admin',
    label: isAdministrator(account)
      ? 'Whole Admin Desk'
      : shows.has('*')
        ? 'Granted sections, all shows'
        : `${shows.size} ${shows.size === 1 ? 'show' : 'shows'}`,
  };
  return call.json({
    permissions,
    staffScope: scope,
    deploymentVersion: manifest.version,
    ...(isReviewer(account) && approvalsIn(town, account)),
    // Whoever only approves requests has no cases, shows or totals: the board of their queues is all there is to see.
    ...(!holdsOnly('profile_approval', 'page_approval') && { deskOverview: deskOverview(town, account, scope) }),
  } satisfies AdminOverview);
});
