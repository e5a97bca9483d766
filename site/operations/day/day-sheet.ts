/** The day as plain text, to save on a phone or print. */
import { saveFile } from '../../kit/page/save-file.ts';
import { clockRange, clockText } from '../../kit/time/clock-display.ts';
import { crewRoleName } from '../../staffing/shared/crew-roles.ts';
import { joined } from '../shared/desk-parts.ts';
import type { ShownDay } from './day-copy.ts';
import { whenLine } from './day-lines.ts';

/**
 * Builds one entry per line and drops the falsy ones at the end, so optional values can stand in
 * the list as they are: no vendors gives 0 and a notice that is not open gives false, and neither
 * leaves a blank line. The headings for the run of show, crew and updates stay even when nothing
 * follows them.
 */
const daySheetText = (day: ShownDay): string => {
  const { event, briefing, vendors = [] } = day;
  // The keys are the printed labels. An empty value still gets its line, such as "Parking:
  // [Unconfirmed]", so the gap shows on paper.
  const known = { Lineup: event.lineup, 'Load-in': day.loadIn, Parking: day.parking };
  return [
    ...['K.X PRIVATE SHOW-DAY SHEET', event.title, whenLine(day)],
    event.calledOff && `This show is ${event.calledOff}.`,
    ...Object.entries(known).map(([label, value]) => `${label}: ${value || '[Unconfirmed]'}`),
    'Run of show',
    ...day.schedule.map(({ time, activity, owner }) => [clockText(time), activity, owner].join(' · ')),
    'Crew',
    ...day.crew.map((shift) =>
      joined(shift.name, crewRoleName(shift.role), clockRange(shift.call, shift.out), shift.briefing),
    ),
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

export const saveDaySheet = (day: ShownDay): void => {
  const file = new Blob([daySheetText(day)], { type: 'text/plain;charset=utf-8' });
  saveFile(file, 'kx-show-day.txt', { keptFor: 1000 });
};
