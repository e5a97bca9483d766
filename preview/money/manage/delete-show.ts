/**
 * Deleting a show. Its row stays behind, unpublished and with a `removed` production, because attendance, stickers and
 * other people's history name it; nobody can open it.
 */

import { endAccessTo } from '../../account/access.ts';
import { withdrawInvitesTo } from '../../account/invites.ts';
import { everybodyOn } from '../../operations/cancellation.ts';
import { isShowDay } from '../../operations/day/progress.ts';
import { tellPeople } from '../../operations/desk-news.ts';
import { changeProduction, type ShowAtWork } from '../../production/productions.ts';
import type { Town } from '../../server/town.ts';
import { rowsOf, type StoreName, workspaceStores } from '../../staff/records/relations.ts';
import { makeMove } from '../../staffing/shifts/moves.ts';
import { isOff, isSettled, shiftsOn } from '../../staffing/shifts/shifts.ts';
import { isCompleted } from '../completion.ts';

/** Kept, as other people agreed to, did or reported these things. They show as cancelled from now on. */
const kept: StoreName[] = [
  ...(['productions', 'shifts', 'openings', 'ambassadorOffers', 'offers', 'partners', 'vendorApplications'] as const),
  ...(['incidents', 'safetyReports', 'doorEntries', 'guestEntries', 'crowdCounts', 'photoBatches'] as const),
];

const textsIn = (value: unknown, found = new Set<unknown>()): Set<unknown> => {
  if (typeof value === 'string') found.add(value);
  else if (value && typeof value === 'object' && !ArrayBuffer.isView(value))
    for (const inner of value instanceof Map ? value : Object.values(value)) textsIn(inner, found);
  return found;
};

/** Deletes the show's work records, and private files that nothing else refers to. */
const clearWorkspace = (town: Town, show: string): void => {
  const gone: unknown[] = [town.productions.get(show)?.artwork];
  delete town.productions.get(show)?.artwork;
  for (const rows of workspaceStores.filter((store) => !kept.includes(store)).map((store) => rowsOf(town, store)))
    for (const [key, row] of rows) if ((key === show || Object(row).show === show) && rows.delete(key)) gone.push(row);
  town.deskFiles.delete(`shows/${show}`);
  town.organizerCredits.delete(show);
  const { privateFiles, ...others } = town;
  const stillNamed = textsIn(others);
  for (const id of textsIn(gone)) if (!stillNamed.has(id)) privateFiles.delete(id as string);
};

export const deleteShow = (work: ShowAtWork): void => {
  const { town, account, show } = work;
  const people = everybodyOn(town, show.id);
  const wasOn = !isOff(town, show.id);
  for (const shift of shiftsOn(town, show.id))
    if (!isSettled(shift) && shift.terms.endsAt > town.clock.stamp())
      makeMove(town, account.id, shift, 'cancel', { note: 'The show was deleted.' });
  clearWorkspace(town, show.id);
  endAccessTo(town, show.id);
  withdrawInvitesTo(town, show.id);
  // Reservations and ambassadors' offers depend on the show's own status, so a coming show is cancelled too.
  const wasAhead = !isCompleted(show) && (show.date >= town.clock.day(0, show.timeZone) || isShowDay(town, show));
  town.shows.set(show.id, {
    ...show,
    published: false,
    publication: 'draft',
    viewRevision: show.viewRevision + 1,
    ...(wasAhead && { status: 'cancelled' }),
  });
  const nobody = { lead: '', team: [], assigners: [], positions: {} };
  changeProduction(town, show.id, account.id, '', { ...nobody, state: 'removed', notes: '', activity: [] });
  for (const notice of town.notices.values())
    if (notice.show === show.id && notice.href.includes(show.id)) notice.ended = { why: 'This show was deleted.' };
  tellPeople(work, people, 'this show was deleted', '#/work/home', { urgent: wasOn });
};
