/** A show's holds, as the booking board shows them, and the comparison of possible time windows. */
import { sceneZone } from '../../../site/kit/time/scene-clock.ts';
import type { BookingVenue, ComparedWindow, VenueHold } from '../../../site/records/booking-records.ts';
import { deskHref } from '../../operations/desk-news.ts';
import { activePages } from '../../pages/access/pages.ts';
import type { ShowAtWork } from '../../production/productions.ts';
import { namedRow, read, rowsOn, type Sent } from '../../server/desk-records.ts';
import { refuse } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { spanOf } from '../../staffing/local-time.ts';
import { scheduleCheck } from '../../staffing/schedule-check.ts';
import { fellThrough, shiftHref, shiftsOn } from '../../staffing/shifts/shifts.ts';
import { presetRoles } from '../../staffing/shifts/views.ts';
import { type Hold, holdState, isTaken, saveHold, venueName } from '../holds.ts';

/**
 * The page keys carry the prefix "venue:", which is cut off to get the id. A page whose venue is
 * not found yields an empty list, and flatMap drops it.
 */
export const venuesOf = (town: Town): BookingVenue[] =>
  activePages(town, 'venue')
    .flatMap((page) => town.venues.get(page.slice('venue:'.length)) ?? [])
    .map(({ id, name, room }) => ({ id, name, room }))
    .sort((one, other) => one.name.localeCompare(other.name));

/**
 * Judged by the computed state and not the stored status, so a hold whose time ran out counts as
 * ended too.
 */
const hasEnded = (town: Town, hold: Hold): boolean => ['released', 'expired'].includes(holdState(town, hold));

/**
 * The link is stored on the later hold, so the search runs from the earlier one to whichever hold
 * on the same show points back at it.
 */
const followupOf = (town: Town, { show, id }: Hold): Hold | undefined =>
  rowsOn(town.holds, show).find(({ priorRequestId }) => priorRequestId === id);

/** The open ones first. */
export const holdsOn = ({ town, show, rights }: ShowAtWork): VenueHold[] =>
  rowsOn(town.holds, show.id)
    .sort((one, other) => Number(hasEnded(town, one)) - Number(hasEnded(town, other)))
    .map((hold) => {
      // These three are taken out so that the spread below does not send them to the page.
      const { show: _, by, confirmation, ...fields } = hold;
      const displayStatus = holdState(town, hold);
      const ended = hasEnded(town, hold);
      const followup = followupOf(town, hold)?.id;
      // An ended hold reports no conflict and cannot be edited. A request can be changed with the
      // edit right; a hold in another open state needs the admin right as well. Asking again is
      // offered under the same condition that requestHold enforces.
      return {
        ...fields,
        displayStatus,
        followup,
        venue: venueName(town, hold.venueId),
        ownerLabel: 'K.X. Booking',
        room: town.venues.get(hold.venueId)?.room,
        conflict: !ended && isTaken(town, hold),
        editable: rights.edit && (displayStatus === 'requested' || (rights.admin && !ended)),
        reask: rights.edit && ended && !followup,
      };
    });

/** `id` is a hold's, or `new`. */
export const requestHold = (work: ShowAtWork, id: string, sent: Sent): Hold => {
  const { town, show } = work;
  // The id from the route comes last in the spread, so an id in the sent body cannot point the
  // change at another hold.
  const before = id === 'new' ? undefined : namedRow(town.holds, show.id, { ...sent, id });
  // An earlier request matters for a new hold alone, and it is looked up among the holds of this
  // show, so one from another show gives a 404.
  const prior =
    !before && sent.priorRequestId
      ? (rowsOn(town.holds, show.id).find(({ id }) => id === sent.priorRequestId) ??
        refuse(404, 'The earlier request is no longer on this show.'))
      : undefined;
  // This keeps the requests in a simple chain: a hold gets at most one follow-up, and not before
  // it has ended.
  if (prior && (!hasEnded(town, prior) || followupOf(town, prior)))
    refuse(409, 'The earlier request is still open, or was asked again already.');
  if (prior && sent.status !== 'requested') refuse(400, 'Asking again makes a request only.');
  // The link is added from the row found above, after every check has passed. Without an earlier
  // request Object.assign receives undefined and adds nothing.
  return Object.assign(saveHold(work, before, sent), prior && { priorRequestId: prior.id });
};

/** Says whether the people in the show's critical roles are free at that time, but never why not. */
const compared = ({ town, show }: ShowAtWork, sent: Sent, number: number): ComparedWindow => {
  const date = read.day(sent.date);
  const call = read.time(sent.start);
  const out = read.time(sent.end);
  const venue = town.venues.get(read.line(sent.venueId));
  if (!venue || !date || !call || !out)
    return refuse(400, `Window ${number} needs a venue, a date, a start and an end.`);
  // Equal times are refused because the window would have no clear length. A window from 22:00 to
  // 02:00 passes this check.
  if (call === out) refuse(400, `Window ${number} must end after it starts.`);
  const timeZone = show.timeZone ?? sceneZone;
  // When the clocks go back a window can have two lengths, so check the longer one.
  const span = spanOf({ date, call, out, timeZone, startFold: 'earlier', endFold: 'later' });
  // Shifts without a person, and those that fell through, are left out, so their roles come out as
  // "not assigned".
  const shifts = shiftsOn(town, show.id).filter((shift) => shift.account && !fellThrough(shift));
  const roles = presetRoles(town, show.id).map((role) => {
    const shift = shifts.find(({ terms }) => terms.role === role);
    if (!shift) return { role, state: 'not assigned', travel: false, booked: false, href: deskHref(show.id, 'crew') };
    // The person is checked against the proposed window and venue, not against the hours of the
    // shift. Of the outcome, the result carries just a state and whether there were warnings.
    const { blocked, warnings } = scheduleCheck(town, shift.account, {
      id: shift.id,
      show: show.id,
      terms: { ...span, location: venue.name },
    });
    // A block outweighs an open offer: somebody who has not replied and is not free reads
    // "unavailable".
    const state = blocked ? 'unavailable' : shift.status === 'offered' ? 'offered, no reply yet' : 'no conflict found';
    return { role, state, travel: warnings.length > 0, booked: true, href: shiftHref(shift) };
  });
  const conflict = isTaken(town, { show: show.id, venueId: venue.id, date });
  return { venue: venue.name, room: venue.room, date, call, out, timeZone, conflict, roles };
};

/**
 * One bad window refuses the whole comparison. Object() turns null into an empty object, which
 * then fails with a message about its window, counted from 1.
 */
export const compareWindows = (work: ShowAtWork, windows: unknown): ComparedWindow[] =>
  Array.isArray(windows) && windows.length >= 2 && windows.length <= 3
    ? windows.map((window, at) => compared(work, Object(window), at + 1))
    : refuse(400, 'Compare two or three windows.');
