/** Date, time and place of a show, in one line. */
import { clockText } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { joined } from '../shared/desk-parts.ts';
import type { ShownDay } from './day-copy.ts';

export const whenLine = ({ event }: ShownDay): string =>
  joined(dayLabel(event.date), event.venue, clockText(event.time));
