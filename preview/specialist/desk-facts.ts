/** Facts about a show, its people and their shifts that all the specialists' desks use. */
import { sceneZone } from '../../site/kit/time/scene-clock.ts';
import type { NamedPerson } from '../../site/records/volunteer-records.ts';
import type { Account } from '../account/people.ts';
import { personOf } from '../crew/crew-members.ts';
import { ownedBy, refuse } from '../server/http.ts';
import type { Town } from '../server/town.ts';
import type { ShowRecord } from '../shows/shows.ts';
import { isCovered, isOff, type Shift } from '../staffing/shifts/shifts.ts';

/** Follows the id of a merged show to the show that replaced it. */
export const showNamed = (town: Town, id = ''): ShowRecord => {
  const show = town.shows.get(id) ?? refuse(404, 'This show is no longer available.');
  return show.mergedInto ? showNamed(town, show.mergedInto) : show;
};

export const eventFacts = (town: Town, { id, title, date, venue = '', timeZone = sceneZone }: ShowRecord) => ({
  id,
  title,
  date,
  venue,
  timeZone,
  status: isOff(town, id) ? 'cancelled' : 'active',
});

export const namedPerson = (town: Town, id: string | undefined): NamedPerson | undefined => {
  const person = personOf(town, id);
  return person && { name: person.name, username: person.username };
};

/** Somebody's shifts that a lead has confirmed, the earliest first. */
export const confirmedShifts = (town: Town, { id }: Account, show?: string): Shift[] =>
  ownedBy(town.shifts, id)
    .filter((shift) => isCovered(shift) && (!show || shift.show === show))
    .sort((one, other) => one.terms.startsAt.localeCompare(other.terms.startsAt));
