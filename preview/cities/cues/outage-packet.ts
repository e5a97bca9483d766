/** The day of a show as plain text, for printing. Contains no more than the control room shows the same member. */
import { guestlistLabel } from '../../../site/crew/shared/workspace-guest.ts';
import { dayLabel } from '../../../site/kit/time/labels.ts';
import type { OutagePacketView } from '../../../site/records/cue-records.ts';
import type { ShowDayView } from '../../../site/records/show-day-records.ts';
import { crewRoleName } from '../../../site/staffing/shared/crew-roles.ts';
import { dayView } from '../../operations/day/day-view.ts';
import { workOn } from '../../production/productions.ts';
import { refuse } from '../../server/http.ts';
import { toolRoutes } from '../tool-routes.ts';

/**
 * The falsy members let callers write a condition inline; the helpers below filter them out. A
 * number 0 is dropped in the same way.
 */
type Line = string | number | false | undefined;

const joined = (...pieces: Line[]): string => pieces.filter(Boolean).join(' · ');
/**
 * With one time missing the dash goes too: "19:30" and no end gives "19:30", and neither gives an
 * empty string, which joined then leaves out.
 */
const span = (from = '', to = ''): string => [from, to].filter(Boolean).join(' – ');
/**
 * A fact without a value passes through as that falsy value, so its label is not printed alone.
 */
const labelled = (facts: Record<string, Line>): Line[] =>
  Object.entries(facts).map(([label, value]) => value && `${label}: ${value}`);

/** A titled section. Empty if it has no lines. */
const block = (title: string, lines: Line[]): string =>
  lines.some(Boolean) ? [title.toUpperCase(), ...lines.filter(Boolean)].join('\n') : '';

/**
 * Sections come out as strings, and the empty ones are filtered before joining, so a show without
 * vendors has no bare heading or double gap. The caller decides about guest names: nothing in here
 * checks a right.
 */
const packetText = (day: ShowDayView, withGuests: boolean): string => {
  const { event, briefing } = day;
  return [
    block(event.title, [
      event.calledOff && `This show is ${event.calledOff}.`,
      joined(dayLabel(event.date), event.venue, briefing.address),
      ...labelled({
        'Show lead': briefing.lead,
        Lineup: event.lineup,
        Capacity: briefing.capacity,
        Age: briefing.age,
        Curfew: briefing.curfew,
        'Load-in': day.loadIn,
        Parking: day.parking,
        Access: briefing.accessibility,
        Backline: day.backline,
        'Crew notes': day.packet,
      }),
    ]),
    block(
      'Run of show',
      day.schedule.map(({ dayOffset, time, end, activity, owner, notes }) =>
        joined(dayOffset && 'Next day', span(time, end), activity, owner, notes),
      ),
    ),
    block(
      'Crew',
      day.crew.map(({ name, role, call, out }) => joined(span(call, out), name, crewRoleName(role))),
    ),
    block(
      'Vendors',
      day.vendors.map(({ name, spot, call, contact, phone }) => joined(call, name, spot, contact, phone)),
    ),
    block(
      'Open updates',
      day.notices.map(({ data }) => data.status === 'open' && joined(data.time, data.title, data.message)),
    ),
    block(
      'Guest list',
      withGuests
        ? day.guests
            .toSorted((one, other) => one.last.localeCompare(other.last))
            .map(
              ({ first, last, band, admitted }) =>
                `[${admitted ? 'x' : ' '}] ${joined(`${first} ${last}`, guestlistLabel(band))}`,
            )
        : [],
    ),
    block('If the systems fail', [
      'Count entries and exits on paper, and write down each cash sale.',
      'Enter the counts in the door tally once the connection is back.',
      withGuests && 'This copy names guests. Keep it at the door and destroy it after the show.',
    ]),
  ]
    .filter(Boolean)
    .join('\n\n');
};

/**
 * The text is built from the day view of the member who asks, so what that view leaves out for
 * them is missing on paper too.
 */
export const routes = toolRoutes('/show/:id/packet', {
  open: (call) => workOn(call, 'day'),
  read(work, { guests }): OutagePacketView {
    const canPrintGuests = work.rights.manage || work.rights.door;
    // Asking for names without the right is refused outright and not answered with a shorter copy,
    // so nobody prints a packet believing that the list is in it. Just the exact value "1" asks
    // for names, here and in the line below.
    if (guests === '1' && !canPrintGuests) refuse(403, 'Guest names are for the door and those who produce the show.');
    // The flag is returned even when no names were asked for, so the page can tell whether to
    // offer that copy.
    return { title: work.show.title, canPrintGuests, text: packetText(dayView(work), guests === '1') };
  },
});
