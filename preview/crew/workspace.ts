/** What Crew HQ holds for a member, and how their work has gone so far. */

import { Hono } from 'hono';
import type { ReliabilityAnswer, ReliabilityScore } from '../../site/records/reliability-records.ts';
import type { WorkspaceAnswer, WorkspaceSummary } from '../../site/records/session-records.ts';
import { type Account, withUsername } from '../account/people.ts';
import { unseen } from '../posts/notices.ts';
import { type Env, member, refuse } from '../server/http.ts';
import { holds, isAdministrator, isCrew } from '../server/rights.ts';
import type { Town } from '../server/town.ts';

export const stores = () => ({
  /** What each crew member has done, by account; the score follows from it. */
  workRecords: new Map<string, Omit<ReliabilityScore, 'score'>>(),
});

export const workspaceOf = (town: Town, account: Account): WorkspaceSummary => {
  const leads = holds(account, 'operations_lead');
  const crew = isCrew(town, account);
  return {
    available: crew,
    unread: unseen(town, account.id, 'work'),
    taskUnread: unseen(town, account.id, 'task'),
    canManage: leads,
    canStart: crew,
    canViewRoster: leads || holds(account, 'staffing_manager'),
    home: '#/work/home',
  };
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
