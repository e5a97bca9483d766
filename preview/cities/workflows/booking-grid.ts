/** A grid of a show's possible dates and venues. Each option in it is stored as a venue hold. */

import type { BookingGridView, GridCell } from '../../../site/records/workflow-records.ts';
import { type Hold, holdState, isTaken, saveHold, venueName } from '../../booking/holds.ts';
import { checksOf } from '../../booking/show-checks.ts';

import { type ShowAtWork, workOn } from '../../production/productions.ts';
import { namedRow, rowsOn, type Sent } from '../../server/desk-records.ts';
import { refuse } from '../../server/http.ts';
import { toolRoutes } from '../tool-routes.ts';

/**
 * Works out one cell for a date and venue from the show's holds, its own confirmed booking and the
 * claims of other shows. gridOf calls it for every pair of a day and a venue. saveOption calls it
 * again before it writes, so a save is judged by the current records and not by the grid that the
 * user had open.
 */
const cellOf = ({ town, show }: ShowAtWork, date: string, venueId: string): GridCell => {
  const asked = rowsOn(town.holds, show.id).filter((hold) => hold.date === date && hold.venueId === venueId);
  // The latest hold that is still live wins. If all were released or expired, the latest of them
  // is shown, so an option that was asked once does not look unasked.
  const hold = asked.findLast((one) => !['released', 'expired'].includes(holdState(town, one))) ?? asked.at(-1);
  const isBooked = date === show.date && venueId === show.venueId && checksOf(town, show).venue === 'confirmed';
  const conflict = isTaken(town, { show: show.id, venueId, date });
  if (!hold) return { venueId, conflict: conflict && !isBooked, status: isBooked ? 'confirmed' : 'not asked' };
  // The cell shows the state from holdState, while the item carries the stored status for editing.
  // The two can differ.
  const { id, revision, status, expires, note, proof } = hold;
  return {
    venueId,
    conflict: conflict && status !== 'confirmed',
    status: holdState(town, hold),
    item: { id, revision, data: { status, expires, note, proof } },
  };
};

const gridOf = (work: ShowAtWork): BookingGridView => {
  const { town, show, production, rights } = work;
  const holds = rowsOn(town.holds, show.id);
  const { dates, venueIds } = production.dateRequest;
  // Dates from holds are included, so a hold stays visible after its date is taken out of the
  // request. An empty date makes no row.
  const days = new Set([show.date, ...dates, ...holds.map(({ date }) => date)].filter(Boolean).sort());
  const venues = [...new Set([show.venueId ?? '', ...venueIds, ...holds.map(({ venueId }) => venueId)])].filter((id) =>
    town.venues.has(id),
  );
  return {
    title: show.title,
    admin: rights.admin,
    edit: rights.edit,
    columns: venues.map((id) => {
      const contact = [...town.bookingContacts.values()].find(({ venueId }) => venueId === id)?.data;
      return {
        name: venueName(town, id),
        contact: contact && { name: contact.contact || contact.name, email: contact.email },
      };
    }),
    rows: [...days].map((day) => ({ day, options: venues.map((venue) => cellOf(work, day, venue)) })),
  };
};

const saveOption = (work: ShowAtWork, sent: Sent): Hold => {
  const { town, show, rights } = work;
  if (!rights.edit) refuse(403, 'You cannot edit this production.');
  const before = namedRow(town.holds, show.id, sent);
  const cell = cellOf(work, String(sent.date), String(sent.venueId));
  // Any recorded hold blocks a second one here, even a released one. That option is changed
  // through its existing row.
  if (!before && cell.item) refuse(409, 'Somebody recorded this option in the meantime.');
  if (!before && cell.status === 'confirmed') refuse(409, 'This date and venue are confirmed already.');
  // A conflict stops only 'held' and 'confirmed'. Asking a venue that another show has reserved
  // remains possible.
  if (cell.conflict && (sent.status === 'held' || sent.status === 'confirmed'))
    refuse(409, `${venueName(town, cell.venueId)} is reserved for another show on that date.`);
  return saveHold(work, before, sent);
};

export const routes = toolRoutes('/show/:id/booking-grid', {
  open: (call) => workOn(call, 'manage'),
  read: gridOf,
  write: saveOption,
});
