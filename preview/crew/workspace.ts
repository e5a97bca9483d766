/** What Crew HQ has for a member: the areas that open, and the counts on them. */

import type { WorkspaceSummary } from '../../site/records/session-records.ts';
import type { Account } from '../account/people.ts';
import { hasCityWork } from '../cities/pilots/pilots.ts';
import { hasDeskWork } from '../operations/lead/command.ts';
import { unseen } from '../posts/notices.ts';
import { type Call, member, ownedBy, refuse } from '../server/http.ts';
import { holds, isCrew } from '../server/rights.ts';
import type { Town } from '../server/town.ts';
import { hasVideoWork } from '../specialist/video/projects.ts';
import { openingsFor } from '../staffing/open-work/openings.ts';
import { qualifiesOf } from './crew-members.ts';
import { ownWork } from './own-work.ts';

/**
 * Whether somebody produces shows of K.X itself, and so may use its address book, venue advances and gear. Running a
 * show in a city pilot does not count: it gives that show's work alone.
 */
export const producesForHouse = (town: Town, account: Account): boolean =>
  holds(account, 'operations_lead') ||
  [...town.productions].some(
    ([show, { state, lead, team }]) =>
      state !== 'removed' &&
      (lead === account.id || team.includes(account.id)) &&
      !town.cityPilots.has(town.shows.get(show)?.sceneId ?? ''),
  );

export const workspaceOf = (town: Town, account: Account): WorkspaceSummary => {
  const { id } = account;
  // Removed productions are dropped once here, so that neither leading one, nor being on its team,
  // nor holding a position in it opens an area below.
  const productions = [...town.productions.values()].filter(({ state }) => state !== 'removed');
  const global = holds(account, 'operations_lead');
  const staffs = holds(account, 'staffing_manager');
  // Kept apart from `canManage` because leading a show opens the lead desk, while being on a team
  // does not.
  const leads = productions.some(({ lead }) => lead === id);
  const canManage = global || leads || productions.some(({ team }) => team.includes(id));
  // A permission for one particular show counts as a position; one for all shows, marked `*`, does
  // not.
  const holdsPosition =
    productions.some(({ positions }) => Object.values(positions).flat().includes(id)) ||
    account.permissions.some(({ event_id }) => event_id !== '*');
  const qualifies = qualifiesOf(town, account);
  // A qualified promoter without any show may start one, so the production and marketing areas
  // open before there is anything to manage.
  const canStart = global || qualifies.includes('promoter');
  const flyers = qualifies.includes('flyer');
  const vendorDesk = holds(account, 'vendor_coordinator');
  // Memberships cover several kinds of page, and the prefix picks out those of artists.
  const playsInBand = ownedBy(town.memberships, id).some(({ page }) => page.startsWith('artist:'));
  const photos = qualifies.includes('photo');
  const films = hasVideoWork(town, id);
  // Any single reason opens Crew HQ. `ownWork` lets in somebody whose only tie is a shift or a
  // task addressed to them, so that they can get to it. The roster asks for more than `canManage`:
  // somebody whose only show belongs to a city pilot manages it but does not see the roster,
  // unless they are staffing managers.
  return {
    available:
      isCrew(town, account) ||
      canManage ||
      photos ||
      films ||
      playsInBand ||
      hasCityWork(town, id) ||
      ownWork(town, id).length > 0,
    unread: unseen(town, id, 'work'),
    taskUnread: unseen(town, id, 'task'),
    canManage,
    canStart,
    canViewRoster: staffs || (canManage && producesForHouse(town, account)),
    flyerAssignments: flyers,
    vendorDeskTab: vendorDesk,
    openRoles: openingsFor(town, account).length,
    home: '#/work/home',
    workAreas: {
      production: canStart || canManage,
      marketing: canStart || canManage,
      leadDesk: leads || global || staffs || hasDeskWork(town, id),
      positions: canManage || holdsPosition,
      roles: account.permissions.length > 0 || canManage || holdsPosition || playsInBand,
      photography: canManage || photos,
      video: canManage || films || qualifies.includes('video'),
      vending: qualifies.includes('vendor'),
      flyers,
      vendorDesk,
    },
  };
};

/** The signed-in member if Crew HQ is open to them, or a refusal. */
export const crewMember = (call: Call): Account => {
  // Uses the same `available` flag that the summary reports, so what a member is shown and what
  // the server lets them open follow one rule.
  const account = member(call);
  return workspaceOf(call.var.town, account).available
    ? account
    : refuse(403, 'Crew HQ is for members who work on shows.');
};
