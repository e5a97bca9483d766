/** The private show-day sheet as plain text, from the saved phases of a show. */
import { dayLabel } from '../../kit/time/labels.ts';
import type { ProductionView } from '../../records/production-records.ts';
import { rowCells } from './phase-rows.ts';

/**
 * Every falsy value counts as unknown, so a missing field, an empty text and an empty list of
 * lines all print the same placeholder.
 */
const known = (text: unknown): string => String(text || '[Not confirmed]');

/**
 * Guest names are printed only if the caller asks for them. Otherwise the sheet ends with a notice
 * that they were left out.
 */
export const daySheet = ({ event, project, guide }: ProductionView, includeGuests = false): string => {
  const field = (phase: string, id: string) => guide?.steps.find((step) => step.id === phase)?.fields[id];
  // A field can hold one text or a list of rows. Wrapping and flattening brings both to a list:
  // `'A'` becomes `['A']`, two rows stay two rows, and a missing field gives an empty text.
  const lines = (phase: string, id: string): string =>
    [field(phase, id) ?? []]
      .flat()
      .map((row) => (typeof row === 'object' ? rowCells(row).join(' · ') : row))
      .join('\n');
  // The order of the keys is the order of the sections on the sheet. The event's own lineup wins
  // over the bands confirmed in the phase.
  const blocks = {
    'CONFIRMED LINEUP': event.lineup || lines('assets', 'confirmedBands'),
    'RUN OF SHOW': lines('structure', 'runOfShow'),
    'CREW + RESPONSIBILITIES': field('final', 'staffNames'),
    'LOAD-IN': field('final', 'loadIn'),
    PARKING: field('final', 'parking'),
    VENDORS: field('final', 'vendorList'),
    'K.X DAY-OF PACKET': field('showweek', 'packet'),
    'MEDIA DELIVERY': field('content', 'photoDestination'),
    ...(includeGuests && { 'PRIVATE GUESTLIST': lines('showweek', 'guestlist') }),
  };
  return [
    'K.X / PRIVATE SHOW-DAY SHEET',
    known(event.title),
    ...(guide?.showState === 'cancelled' || guide?.showState === 'postponed'
      ? [`This show is ${guide.showState}.`]
      : []),
    `Show date: ${known(dayLabel(event.date))}`,
    `Venue: ${known(event.venue)}`,
    `Lead: ${known(project.data.lead?.name)}`,
    'Generated from current saved workspace information. Verify before use.',
    ...Object.entries(blocks).map(([title, text]) => `\n${title}\n${known(text)}`),
    ...(includeGuests
      ? []
      : ['\nGuest names omitted. Include them only when this sheet is for authorized door staff.']),
  ].join('\n');
};
