/** The calls that somebody has accepted and that are not over, the earliest first. */
import type { CrewCall } from '../../site/records/crew-call-records.ts';
import { personOf } from '../crew/crew-members.ts';
import { changeHref, changeNoticesFor } from '../operations/changes/changes.ts';
import { ownedBy } from '../server/http.ts';
import type { Town } from '../server/town.ts';
import { isHeld, isOff, openProposal, titleOfShow } from '../staffing/shifts/shifts.ts';

/** The latest change of the show that the member was notified of. */
const changeOn = (town: Town, account: string, show: string): CrewCall['change'] => {
  // Superseded notices are skipped, and so are those whose change is no longer stored. If several
  // remain, the first in the order of `changeNoticesFor` is taken.
  const change = changeNoticesFor(town, account).find(
    ({ id, superseded }) => !superseded && town.showChanges.get(id)?.show === show,
  );
  return change && { before: change.before, after: change.after, seen: change.seen, latestHref: changeHref(change) };
};

/**
 * A call that is under way stays in the list until its `endsAt`; at that exact moment it drops
 * out. The times are compared as text, which needs both to have the same format. `filter` returns
 * a new array, so sorting does not touch the stored shifts.
 */
export const callsOf = (town: Town, account: string): CrewCall[] =>
  ownedBy(town.shifts, account)
    .filter((shift) => isHeld(shift) && !isOff(town, shift.show) && shift.terms.endsAt > town.clock.stamp())
    .sort((one, other) => one.terms.startsAt.localeCompare(other.terms.startsAt))
    .map((shift) => {
      const { id, show, terms } = shift;
      // An open proposal does not replace the terms: the row keeps the present date and call, and
      // the proposed ones are sent beside them.
      const pending = openProposal(town, shift);
      const { role, date, timeZone, call, location, briefing } = terms;
      const contact = personOf(town, terms.contactId);
      return {
        id,
        role,
        date,
        timeZone,
        call,
        location,
        briefing,
        title: titleOfShow(town, show),
        eventId: show,
        change: changeOn(town, account, show),
        contact: contact && { username: contact.username, name: contact.name },
        proposed: pending && { date: pending.terms.date, call: pending.terms.call },
      };
    });
