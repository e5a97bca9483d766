/** The calls that somebody has accepted and that are not over, the earliest first. */
import type { CrewCall } from '../../site/records/crew-call-records.ts';
import { personOf } from '../crew/crew-members.ts';
import { ownedBy } from '../server/http.ts';
import type { Town } from '../server/town.ts';
import { isHeld, isOff, titleOfShow } from '../staffing/shifts/shifts.ts';

export const callsOf = (town: Town, account: string): CrewCall[] =>
  ownedBy(town.shifts, account)
    .filter((shift) => isHeld(shift) && !isOff(town, shift.show) && shift.terms.endsAt > town.clock.stamp())
    .sort((one, other) => one.terms.startsAt.localeCompare(other.terms.startsAt))
    .map(({ id, show, terms, pending }) => {
      const { role, date, timeZone, call, location, briefing } = terms;
      const contact = personOf(town, terms.contactId);
      return {
        ...{ id, role, date, timeZone, call, location, briefing },
        title: titleOfShow(town, show),
        eventId: show,
        contact: contact && { username: contact.username, name: contact.name },
        proposed: pending && { date: pending.terms.date, call: pending.terms.call },
      };
    });
