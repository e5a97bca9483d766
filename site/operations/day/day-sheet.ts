/** The day as plain text, to be kept on a phone or printed. */
import { clockRange, clockText } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { crewRoleName } from '../../staffing/shared/crew-roles.ts';
import { joined } from '../shared/agency-markup.ts';
import type { ShownDay } from './day-copy.ts';

export const whenLine = ({ event }: ShownDay): string =>
  joined(dayLabel(event.date), event.venue, clockText(event.time));

/** With the day where it is not the show's. */
export const shiftHours = ({ event }: ShownDay, { date, call, out }: ShownDay['crew'][number]): string =>
  joined(date !== event.date && dayLabel(date), clockRange(call, out));

export const daySheetText = (day: ShownDay): string => {
  const { event, briefing, vendors = [] } = day;
  const known = { Lineup: event.lineup, 'Load-in': day.loadIn, Parking: day.parking };
  return [
    ...['K.X PRIVATE SHOW-DAY SHEET', event.title, whenLine(day)],
    ...Object.entries(known).map(([label, value]) => `${label}: ${value || '[Unconfirmed]'}`),
    'Run of show',
    ...day.schedule.map(({ time, activity, owner }) => [clockText(time), activity, owner].join(' · ')),
    'Crew',
    ...day.crew.map((shift) => joined(shift.name, crewRoleName(shift.role), shiftHours(day, shift), shift.briefing)),
    vendors.length && 'Vendors',
    ...vendors.map(({ name, spot, call, instructions }) => joined(name, spot, clockText(call), instructions)),
    'Updates',
    ...day.notices.map(({ data }) => data.status === 'open' && `${data.title}: ${data.message}`),
    ...[briefing?.address, briefing?.accessibility, briefing?.age, day.plots, day.backline, day.media],
    ...[briefing?.mediaHandoff, day.packet],
  ]
    .filter(Boolean)
    .join('\n');
};
