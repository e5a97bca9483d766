/** The home of the staff desk. Stores nothing: the tools depend on the member's rights, the shows on their work. */
import type { AssignedShow, StaffHomeView } from '../../../site/records/staff-home-records.ts';
import { isNightOver } from '../../../site/shows/shared/show-hours.ts';
import type { Account } from '../../account/people.ts';
import { ownWork } from '../../crew/own-work.ts';
import { crewMember, workspaceOf } from '../../crew/workspace.ts';
import { briefStates } from '../../money/preparation/briefs.ts';
import { reconfirmationsOn } from '../../money/preparation/reconfirm.ts';
import { backupOf } from '../../money/show-cycle/backup-lead.ts';
import { isEngaged } from '../../operations/partners.ts';
import { comingFirst, producersOf, showsWith } from '../../production/productions.ts';
import { rowsOn } from '../../server/desk-records.ts';
import { holds, isAdministrator, showRights } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { isCovered, isOff, shiftsOn } from '../../staffing/shifts/shifts.ts';
import { memosFor } from '../deals/deal-memos.ts';
import { toolRoutes } from '../tool-routes.ts';
import { nextOn, takesPart } from './handoffs.ts';
import { hasPilotSeat } from './pilot.ts';

/**
 * Works out which tools have something for this member on one show. The flags follow from the
 * member's rights and from rows that name them, so a flag changes as soon as those rows do.
 */
const assignedShow = (town: Town, account: Account, show: ShowRecord): AssignedShow => {
  const { id, title, date } = show;
  const me = account.id;
  const rights = showRights(town, account, id);
  // Includes finished handoffs, so the tool stays on offer after the last one is acknowledged.
  // `next` is narrower: just those that wait for this member now.
  const handoffs = rowsOn(town.showHandoffs, id).filter((handoff) => takesPart(handoff, me));
  // Returning an empty array from `flatMap` drops a shift, so this filters and picks the role in
  // one pass. The partners below are treated the same way.
  const roles = shiftsOn(town, id).flatMap((shift) =>
    shift.account === me && isCovered(shift) ? shift.terms.role : [],
  );
  const trades = rowsOn(town.partners, id).flatMap((one) => (one.owner === me && isEngaged(one) ? one.type : []));
  return {
    id,
    title,
    date,
    manage: rights.manage,
    next: handoffs.filter((one) => nextOn(one) === me).map(({ title, due }) => ({ title, due })),
    pilot: hasPilotSeat(town, me, id),
    handoffs: handoffs.length > 0,
    readiness: rights.manage,
    crew: reconfirmationsOn(town, id).some(({ shift }) => shift.account === me),
    briefs: briefStates(town, show).some(({ brief, recipients }) => brief && recipients.includes(me)),
    backup: backupOf(town, id)?.owner === me,
    agreement: memosFor(town, me).some((memo) => memo.show === id),
    gear: rowsOn(town.gearReservations, id).some(({ owner }) => owner === me),
    photo: roles.includes('photo') || trades.includes('photographer'),
    vendor: rights.vendor || trades.includes('vendor'),
  };
};

/**
 * Shows leave the list when they are called off, or two weeks after their date unless a handoff waits for the member.
 */
const homeOf = (town: Town, account: Account): StaffHomeView => {
  const { canManage = false, canStart = false, vendorDeskTab = false } = workspaceOf(town, account);
  // Shows that the member has work on or a permission for. It is a set because the same show can
  // come from both.
  const given = new Set([
    ...ownWork(town, account.id).map(({ show }) => show),
    ...account.permissions.map(({ event_id }) => event_id),
  ]);
  const isComing = (show: ShowRecord) => !isNightOver(show, town.clock.now());
  // Without the tab, the vendor desk is offered for as long as at least one show that the member
  // manages is not over yet.
  const keepsVendors = vendorDeskTab || showsWith(town, account, 'manage').some(isComing);
  // A show without a date stays. With today as the 20th, a show on the 6th is still listed and one
  // on the 5th is not, unless a handoff waits for the member. A waiting handoff does not keep a
  // show that is called off.
  const isCurrent = ({ id, date }: ShowRecord) =>
    !isOff(town, id) &&
    (!date || date >= town.clock.day(-14) || rowsOn(town.showHandoffs, id).some((one) => nextOn(one) === account.id));
  // Being able to see a show is not enough: the member must have been given something on it or be
  // one of its producers. Otherwise wide rights would fill the home with shows they do not work
  // on.
  const shows = showsWith(town, account).filter(
    ({ id }) => given.has(id) || producersOf(town, id).includes(account.id),
  );
  return {
    canManage,
    vendorDeskTab,
    reference: true,
    plans: canStart,
    admin: isAdministrator(account),
    content: holds(account, 'content'),
    cases: holds(account, 'submissions'),
    canAssign: showsWith(town, account, 'assign').length > 0,
    vendorDesk: keepsVendors,
    shows: comingFirst(town, shows.filter(isCurrent)).map((show) => assignedShow(town, account, show)),
  };
};

/**
 * Only `open` and `read` are given, as the home has nothing of its own to save.
 */
export const routes = toolRoutes('', {
  open: (call) => ({ town: call.var.town, account: crewMember(call) }),
  read: ({ town, account }) => homeOf(town, account),
});
