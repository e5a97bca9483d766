/** The backup for a show's lead. A backup may only read; the lead itself is changed at the Lead Desk. */
import { path } from '../../../site/kit/answers.ts';
import type { BackupLeadPlan, DueWork } from '../../../site/records/show-cycle-records.ts';
import { toolRoutes } from '../../cities/tool-routes.ts';
import { waitingOn } from '../../cities/workflows/waiting.ts';
import { personName, personOf } from '../../crew/crew-members.ts';
import { tellPeople } from '../../operations/desk-news.ts';
import { commandOf, leadRights } from '../../operations/lead/command.ts';
import { checkStillOn } from '../../operations/show-facts.ts';
import { endAccess } from '../../posts/notices.ts';
import { changeProduction, checkProduction, type ShowAtWork, workOn } from '../../production/productions.ts';
import { isOpenWork, tasksOn } from '../../production/tasks/tasks.ts';
import { onlyRow, read, rowsOn, type Sent, type ShowRow, saveRow } from '../../server/desk-records.ts';
import { oneOf, refuse } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { crewFrom, pickablePeople } from '../../specialist/flow/flow-fields.ts';
import { isOff } from '../../staffing/shifts/shifts.ts';
import { scheduleOf } from '../preparation/schedule.ts';
import { cycleShow } from './cycle-show.ts';

/**
 * One row serves both states: removing a backup keeps the row and empties its owner, so its
 * revision carries on.
 */
interface BackupPlan extends ShowRow {
  /** Empty after the assignment was removed. */
  owner: string;
  note: string;
  /** The time of the assignment. */
  at: string;
}

export const stores = () => ({ backupLeads: new Map<string, BackupPlan>() });

/** The backup, unless they have become the lead or left. */
export const backupOf = (town: Town, show: string): BackupPlan | undefined =>
  rowsOn(town.backupLeads, show).find(
    ({ owner }) => town.accounts.has(owner) && owner !== town.productions.get(show)?.lead,
  );

const mayPlan = ({ rights }: ShowAtWork): boolean => rights.financial || rights.global;

/**
 * Assigns or removes the backup, then records the change on the production and tells the people
 * concerned. The refusals come before the first write, so a rejected request changes nothing here.
 */
export const planBackup = (work: ShowAtWork, sent: Sent): void => {
  const { town, account, show, production } = work;
  if (!mayPlan(work)) refuse(403, 'Only the show’s lead and operations leads name its backup.');
  const assigns = oneOf(['assign', 'remove'], sent.action, 'Choose an action.') === 'assign';
  // Reads the stored row and not `backupOf`, which hides a backup who became the lead or left.
  // Such a row must still be found, so that it is replaced.
  const before = onlyRow(town.backupLeads, show.id, sent);
  checkProduction(production, sent.projectRevision);
  // Only an assignment needs the show to be on. A removal skips this check.
  if (assigns) checkStillOn(town, show.id);
  const owner = assigns ? crewFrom(town, sent.owner) || refuse(400, 'Choose the backup lead.') : '';
  if (assigns && owner === production.lead) refuse(400, 'Choose somebody other than the current lead.');
  const former = before?.owner ?? '';
  const href = path`#/staff-show/${show.id}/backup-lead`;
  // Editing the instructions keeps the time of the assignment, because `planOf` ignores handoffs
  // from before it. Assigned at 18:00, handed over at 20:00, note edited at 21:00: the handoff
  // still counts, as 18:00 is kept.
  const at = before && owner === former ? before.at : town.clock.stamp();
  saveRow(town.backupLeads, show.id, before, { owner, at, note: assigns ? read.upTo(1800)(sent.note) : '' });
  changeProduction(
    town,
    show.id,
    account.id,
    owner ? `Backup lead: ${personName(town, owner)}` : 'Backup lead removed',
  );
  tellPeople(work, [owner], owner === former ? 'your backup instructions changed' : 'you are the backup lead', href);
  // With the same owner only the instructions were saved, so nobody loses access.
  if (owner === former) return;
  endAccess(town, former, href, 'You are no longer the backup lead.');
  // Links to the home page, since the plan itself is closed to a former backup who does not manage
  // the show.
  tellPeople(work, [former], 'you are no longer the backup lead', '#/work/home');
};

const planOf = (work: ShowAtWork): BackupLeadPlan => {
  const { town, account, show, production } = work;
  const plan = backupOf(town, show.id);
  const isOn = !isOff(town, show.id);
  const command = leadRights(town, account, show.id);
  const canPlan = isOn && mayPlan(work);
  // Tasks without a due date go last: '9' sorts after any date whose year starts with 1 or 2.
  // `filter` has already made a new array, so sorting leaves the source list in its order.
  const tasks = tasksOn(town, show.id)
    .filter(isOpenWork)
    .sort((one, other) => (one.due || '9').localeCompare(other.due || '9'));
  // Passes on the date and the title alone, so the backup is not sent the rest of a task or a
  // waiting item.
  const line = ({ due, title }: DueWork) => ({ due, title });
  // Finds the last listed handoff to this backup that is in effect and not older than the
  // assignment. Without a plan there is no owner to match, and `activatedAt` stays empty.
  const takeover = commandOf(town, show.id).handoffs.findLast(
    ({ status, to, effectiveAt }) => status === 'in_effect' && to === plan?.owner && effectiveAt >= plan.at,
  );
  // The revision comes from the stored row, even when `backupOf` hides its owner, because the next
  // save is checked against that row. It is 0 before the first assignment.
  return {
    ...cycleShow(show),
    revision: rowsOn(town.backupLeads, show.id)[0]?.revision ?? 0,
    projectRevision: production.revision,
    lead: personOf(town, production.lead) ?? null,
    backup: personOf(town, plan?.owner) ?? null,
    activatedAt: takeover?.effectiveAt ?? '',
    note: plan?.note ?? '',
    canPlan,
    canTransfer: isOn && Boolean(command?.canCommand),
    members: canPlan ? pickablePeople(town).filter(({ id }) => id !== production.lead) : [],
    tasks: tasks.map(line),
    waiting: waitingOn(town, show.id).map(line),
    schedule: scheduleOf(town, show.id),
  };
};

export const routes = toolRoutes('/show/:id/backup-lead', {
  open(call) {
    const work = workOn(call, 'view');
    // The backup may open the plan without managing the show. Writing is checked separately, in
    // `planBackup`.
    const reads = work.rights.manage || backupOf(work.town, work.show.id)?.owner === work.account.id;
    return reads ? work : refuse(403, 'This plan is for the show’s producers and its backup lead.');
  },
  read: planOf,
  write: planBackup,
});
