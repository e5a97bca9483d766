/** The header of a show, as one member's rights shape it. */
import type { DeskShow } from '../../site/records/desk-records.ts';
import { startTimeOf } from '../../site/shows/shared/show-hours.ts';
import { priorityOf } from '../production/production-view.ts';
import type { ShowAtWork } from '../production/productions.ts';
import { withoutUndefined } from '../server/without-undefined.ts';
import { isOpen } from '../shows/listings.ts';

export const deskShowOf = ({ town, show, production, rights: held }: ShowAtWork): DeskShow => {
  // Naming assignShifts here keeps it out of the rest object, so the rights that go out do not
  // contain it.
  const { assignShifts: _, ...rights } = held;
  const { id, title, date, previousDate, timeZone, venue, venueId, age, status, statusNote, occurrence, flyer } = show;
  const { published, publication, doorsTime: doors } = show;
  // A show that is not open spreads false, which adds nothing, so listing and linkedEventId are
  // missing rather than empty. For an open show both hold its own id. Optional fields without a
  // value, such as a missing previousDate, are passed to withoutUndefined with the rest.
  return withoutUndefined({
    id,
    title,
    date,
    previousDate,
    timeZone,
    venue,
    venueId,
    age,
    status,
    statusNote,
    occurrence,
    flyer,
    published,
    publication,
    doors,
    rights,
    ...(isOpen(show) && { listing: id, linkedEventId: id }),
    time: startTimeOf(show),
    loadIn: production.loadIn,
    pilot: production.pilot,
    door: rights.door,
    priority: priorityOf(town, show),
  });
};
