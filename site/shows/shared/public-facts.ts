/** Public facts about a show: where it is, and what changed recently. */
import type { Day, PublicShow } from '../../records/show-records.ts';

/** The venue's name, as far as visitors may read it. */
export const publicVenue = ({ addressPrivate, venue = '' }: PublicShow): string =>
  addressPrivate ? 'Private location' : venue;

export const publicShowChanges = (show: PublicShow, formatDate: (day: Day) => string): string[] => {
  const { status, occurrence, previousDate, date, publicChange, venue, addressPrivate } = show;
  if (status === 'cancelled' || occurrence?.state === 'cancelled') return ['Show cancelled'];
  if (occurrence?.state === 'postponed') return ['Postponed · new date pending'];
  const doors = show.doorsTime || show.doors;
  const time = show.showTime || show.time;
  const changed = publicChange?.fields ?? [];
  return [
    previousDate && previousDate !== date && `Previous date: ${formatDate(previousDate)}`,
    changed.includes('doors') && doors && `Doors now ${doors}`,
    changed.includes('time') && time && `Show time now ${time}`,
    changed.includes('venue') && !addressPrivate && venue && `Venue changed to ${venue}`,
  ].filter((note): note is string => Boolean(note));
};
