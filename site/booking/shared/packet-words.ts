/** An advance packet as text, for its page, its printable copy and its shared links. */

import { clockText } from '../../kit/time/clock-display.ts';
import { capitalised } from '../../kit/words.ts';
import type { RequestedSection } from '../../records/band-records.ts';
import type { AdvancePacket, AdvanceSection, ScheduleRow } from '../../records/booking-records.ts';

export const advanceSections: readonly AdvanceSection[] = [
  ...(['parking', 'backline', 'inputList', 'stagePlot', 'merch'] as const),
  ...(['hospitality', 'venueRules', 'wifi', 'curfew'] as const),
];

/** The sections that a band can be asked to fill in. */
export const requestedSections: readonly RequestedSection[] = [
  ...(['arrival', 'backline', 'inputList', 'stagePlot'] as const),
  ...(['merch', 'hospitality', 'travel'] as const),
];

/** The possible lifetimes of a link to a packet, in hours. */
export const linkHours = [1, 6, 24, 48, 72, 168];

/** `inputList` becomes "Input List". */
export const sectionName = (key: string): string => capitalised(key.replace(/[A-Z]/g, ' $&'));

export const notProvided = 'Not provided / confirm with production';

/** Each text is empty if nothing was approved. */
export const packetLines = (packet: AdvancePacket): [title: string, text: string][] => [
  ['Report to', packet.reportTo],
  ['Load in', packet.loadInNote],
  ['Travel', packet.travelNotes],
  ...advanceSections.map((key): [string, string] => [sectionName(key), packet.advance[key] ?? '']),
];

export const rowDay = ({ dayOffset }: ScheduleRow): string => (dayOffset ? 'Next day' : 'Show date');

export const rowHours = ({ time, end }: ScheduleRow): string =>
  clockText(time) + (end ? ` – ${clockText(end)}${end < time ? ' next day' : ''}` : '');
