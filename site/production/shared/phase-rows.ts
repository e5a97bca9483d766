/** The rows of a phase's tables as text, and its proof links. */
import { guestlistLabel } from '../../crew/shared/workspace-guest.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { outsideLink } from '../../kit/outside-link.ts';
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

/** In "https://… (the teaser)", only the address is a link. */
export const proofLink = (line: string): Markup => {
  const [address = ''] = line.split(/\s/);
  return html`${outsideLink(address)}${line.slice(address.length)}`;
};
