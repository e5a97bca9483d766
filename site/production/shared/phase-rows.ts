/** A row of a phase's table in words. */
import { guestlistLabel } from '../../crew/shared/workspace-guest.ts';
import { clockText } from '../../kit/time/clock-display.ts';

/** The cells that say something, in the row's own order. */
export const rowCells = (row: object): string[] =>
  Object.entries(row)
    .filter(([, value]) => value)
    .map(([key, value]) => {
      if (key === 'dayOffset') return 'Next day';
      return key === 'time' || key === 'end' ? clockText(String(value)) : guestlistLabel(String(value));
    });
