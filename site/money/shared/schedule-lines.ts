import { html, type Markup, type Value } from '../../kit/markup.ts';
import { emptyLine } from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import type { ScheduleLine } from '../../records/preparation-records.ts';
import './schedule-lines.css';

/** Short lines that each begin with a day or time. */
export const datedLines = (
  lines: readonly (readonly [when: Value, what: string])[],
  empty = '',
  className = 'by-day',
): Value =>
  lines.length
    ? html`<ul class="dated-lines ${className}">${lines.map(
        ([when, what]): Markup =>
          html`<li>${when && html`<span class="when">${when}</span><span class="sr-only"> · </span> `}${what}</li>`,
      )}</ul>`
    : empty && emptyLine(empty);

/** "Next day" is above the time, so that all times are aligned. */
const nextDay = html`Next day<span class="sr-only"> · </span><br>`;

/** A short run of show: "Next day · 12:30 AM · Curfew". */
export const scheduleLines = (rows: readonly ScheduleLine[], empty = ''): Value =>
  datedLines(
    rows.map(({ dayOffset, time, activity }) => [
      dayOffset ? html`${nextDay}${clockText(time)}` : clockText(time),
      activity,
    ]),
    empty,
    'by-hour',
  );
