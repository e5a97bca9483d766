/** When a show and its shifts are, in one line each. */
import { clockRange, clockText } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { joined } from '../shared/agency-markup.ts';
import type { ShownDay } from './day-copy.ts';

export const whenLine = ({ event }: ShownDay): string =>
  joined(dayLabel(event.date), event.venue, clockText(event.time));

/** With the day where it is not the show's. */
export const shiftHours = ({ event }: ShownDay, { date, call, out }: ShownDay['crew'][number]): string =>
  joined(date !== event.date && dayLabel(date), clockRange(call, out));
