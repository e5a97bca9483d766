/** A row of a phase's table as text. */
import { guestlistLabel } from '../../crew/shared/workspace-guest.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import type { ActivityKind } from '../../records/run-of-show-records.ts';
import { activityKinds } from './run-of-show-rows.ts';

const cellText = ([key, value]: [string, unknown], row: { activity?: string }): string => {
  if (!value) return '';
  if (key === 'dayOffset') return 'Next day';
  if (key === 'time' || key === 'end') return clockText(String(value));
  if (key !== 'kind') return guestlistLabel(String(value));
  const kind = activityKinds[value as ActivityKind];
  // Leaves out the kind if the activity has the same name, as in "Doors".
  return kind === row.activity ? '' : kind;
};

/** The cells that are not empty, in the row's own order. */
export const rowCells = (row: object): string[] =>
  Object.entries(row)
    .map((cell) => cellText(cell, row))
    .filter(Boolean);
