/** What Crew HQ holds for a member, and how their work has gone so far. */

import { Hono } from 'hono';
import type { ReliabilityAnswer, ReliabilityScore } from '../../site/records/reliability-records.ts';
import type { WorkspaceAnswer, WorkspaceSummary } from '../../site/records/session-records.ts';
import { type Account, withUsername } from '../account/people.ts';
import { unseen } from '../posts/notices.ts';
import { type Call, type Env, member, ownedBy, refuse } from '../server/http.ts';
import { holds, isAdministrator, isCrew } from '../server/rights.ts';
import type { Town } from '../server/town.ts';
import { openingsFor } from '../staffing/open-work/openings.ts';
import { qualifiesOf } from './crew-members.ts';
import { ownWork } from './own-work.ts';

export const stores = () => ({
  /** What each crew member has done, by account; the score follows from it. */
  workRecords: new Map<string, Omit<ReliabilityScore, 'score'>>(),
});

export const workspaceOf = (town: Town, account: Account): WorkspaceSummary => {
  const { id } = account;
  const productions = [...town.productions.values()].filter(({ state }) => state !== 'removed');
  const [global, staffs] = [holds(account, 'operations_lead'), holds(account, 'staffing_manager')];
  const leads = productions.some(({ lead }) => lead === id);
  const canManage = global || leads || productions.some(({ team }) => team.includes(id));
  const holdsPosition =
    productions.some(({ positions }) => Object.values(positions).flat().includes(id)) ||
    account.permissions.some(({ event_id }) => event_id !== '*');
  const qualifies = qualifiesOf(town, account);
  const canStart = global || qualifies.includes('promoter');
  const [flyers, vendorDesk] = [qualifies.includes('flyer'), holds(account, 'vendor_coordinator')];
  const playsInBand = ownedBy(town.memberships, id).some(({ page }) => page.startsWith('artist:'));
  return {
    available: isCrew(town, account) || canManage || ownWork(town, id).length > 0,
    unread: unseen(town, id, 'work'),
    taskUnread: unseen(town, id, 'task'),
    ...{ canManage, canStart },
    canViewRoster: canManage || staffs,
    flyerAssignments: flyers,
    vendorDeskTab: vendorDesk,
    openRoles: openingsFor(town, account).length,
    home: '#/work/home',
    workAreas: {
      production: canStart || canManage,
      marketing: canStart || canManage,
      leadDesk: leads || global || staffs,
      positions: canManage || holdsPosition,
      roles: account.permissions.length > 0 || canManage || holdsPosition || playsInBand,
      photography: canManage || qualifies.includes('photo'),
      video: canManage || qualifies.includes('video'),
      vending: qualifies.includes('vendor'),
      ...{ flyers, vendorDesk },
    },
  };
};

/** The signed-in member if Crew HQ is open to them, or a refusal. */
export const crewMember = (call: Call): Account => {
  const account = member(call);
  return workspaceOf(call.var.town, account).available
    ? account
    : refuse(403, 'Crew HQ is for members who work on shows.');
};

/** Work done counts most, then being on time; an incident costs ten points. */
const reliabilityOf = (town: Town, account: string): ReliabilityScore | undefined => {
  const record = town.workRecords.get(account);
  if (!record) return undefined;
  const { tasks, completed, early, onTime, late, incidentDetails } = record;
  const share = (part: number, whole: number) => (whole ? part / whole : 1);
  const score = 70 * share(completed, tasks) + 30 * share(early + onTime, early + onTime + late);
  return { ...record, score: Math.max(0, Math.round(score - 10 * incidentDetails.length)) };
};

export const routes = new Hono<Env>()
  .get('/staff-reliability', (call) => {
    const { town } = call.var;
    const viewer = member(call);
    const username = call.req.query('username');
    const account = username ? withUsername(town, username) : viewer;
    if (account !== viewer && !isAdministrator(viewer)) return refuse(403, 'Only administrators see this of others.');
    return call.json({ reliability: account && reliabilityOf(town, account.id) } satisfies ReliabilityAnswer);
  })
  .post('/workspace/tasks/:id/seen', (call) => {
    const { town } = call.var;
    const account = member(call);
    const notice = town.notices.get(call.req.param('id'));
    if (notice?.account === account.id) notice.seen = true;
    return call.json({ workspace: workspaceOf(town, account) } satisfies WorkspaceAnswer);
  });
