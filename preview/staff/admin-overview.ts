/** The overview of the Admin Desk: the rights of a member of the staff, and the dashboard that these open. */
import { Hono } from 'hono';
import manifest from '../../package.json' with { type: 'json' };
import { isStaff } from '../../site/kit/session.ts';
import type { AdminOverview } from '../../site/records/staff-records.ts';
import type { Account } from '../account/people.ts';
import { type Call, type Env, member, refuse } from '../server/http.ts';
import { isAdministrator, isReviewer } from '../server/rights.ts';
import type { Town } from '../server/town.ts';
import { deskOverview } from './desk-overview.ts';
import { approvalsIn } from './waiting-work.ts';

export const deskStaff = (call: Call): Account => {
  const account = member(call);
  return isStaff({ user: account }) ? account : refuse(403, 'The Admin Desk is for the staff.');
};

const holdsOnly = ({ permissions }: Account, ...capabilities: string[]): boolean =>
  permissions.every(({ capability }) => capabilities.includes(capability));

/** The rights and the scope label that every page of the desk shows in its frame. */
export const frameOf = (town: Town, account: Account) => {
  const permissions = account.permissions.map(({ capability, event_id }) => ({ capability, event_id }));
  const shows = new Set(permissions.map(({ event_id }) => event_id));
  return {
    permissions,
    staffScope: {
      landing: holdsOnly(account, 'checkin') ? '#/admin/door' : '#/admin',
      label: isAdministrator(account)
        ? 'Whole Admin Desk'
        : shows.has('*')
          ? 'Granted sections, all shows'
          : `${shows.size} ${shows.size === 1 ? 'show' : 'shows'}`,
    },
    deploymentVersion: manifest.version,
    ...(isReviewer(account) && approvalsIn(town, account)),
  };
};

export const routes = new Hono<Env>().get('/admin/overview', (call) => {
  const { town } = call.var;
  const account = deskStaff(call);
  const frame = frameOf(town, account);
  // Staff who only approve requests have no dashboard: their review queues show all that they may see.
  const hasDashboard = !holdsOnly(account, 'profile_approval', 'page_approval');
  return call.json({
    ...frame,
    ...(hasDashboard && { deskOverview: deskOverview(town, account, frame.staffScope) }),
  } satisfies AdminOverview);
});
