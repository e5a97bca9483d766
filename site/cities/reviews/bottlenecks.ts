/** Where phase decisions are delayed, and who has the most open work. */

import { emptyLine, panel, table, toned } from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { counted } from '../../kit/words.ts';
import type { BottlenecksView } from '../../records/show-review-records.ts';
import { choiceBar } from '../shared/choice-bar.ts';
import { reviewPeriods } from '../shared/review-periods.ts';
import * as kit from '../shared/staff-ops-kit.ts';
import type { StaffTool } from '../shared/staff-tool.ts';
import './reviews.css';

/**
 * Each number of days becomes a pair of value and label, so 30 would give `[30, '30 days']`.
 */
const periods = reviewPeriods.map((days) => [days, `${days} days`] as const);

/**
 * Null must be tested first, because JavaScript counts `null < 1` as true and would show a missing
 * median as "<1 hour". A median of 0.5 does show as "<1 hour", and from 1 upwards the hours are
 * written out with their unit.
 */
const medianText = (hours: number | null): string =>
  hours === null ? '—' : hours < 1 ? '<1 hour' : counted(hours, 'hour');

/**
 * The tool has no `mount`: the tables are drawn from the figures in the view, and the period bar
 * starts on the period that the view was made for.
 */
export const bottlenecks: StaffTool<BottlenecksView> = {
  // The outer `shows` is the number of shows in scope, while the owners' table reads a `shows` of
  // its own from each row. An overdue count above 0 gets the "stopped" tone, and 0 stays plain.
  draw: ({ days, shows, from, phases, owners }) => [
    kit.top('Production bottlenecks', 'Review turnaround and the people carrying open work.'),
    choiceBar(kit.select('days', 'Review period', periods, String(days)), 'Apply period'),
    panel('Where decisions wait', [
      emptyLine(`${counted(shows, 'show')} in scope · decisions since ${dayLabel(from)}`),
      table({
        label: 'Where decisions wait',
        rows: phases,
        columns: [
          { label: 'Phase', cell: ({ title }) => title },
          { label: 'Waiting now', kind: 'number', cell: ({ waiting }) => waiting },
          { label: 'Decisions', kind: 'number', cell: ({ decisions }) => decisions },
          { label: 'Sent back', kind: 'number', cell: ({ revised }) => revised },
          { label: 'Median to decision', kind: 'number', cell: ({ medianHours }) => medianText(medianHours) },
        ],
      }),
    ]),
    panel(
      'Work by owner',
      table({
        label: 'Work by owner',
        className: 'few-figures',
        rows: owners,
        columns: [
          { label: 'Owner', cell: ({ name }) => name },
          { label: 'Open', kind: 'number', cell: ({ open }) => open },
          { label: 'Overdue', kind: 'number', cell: ({ overdue }) => (overdue ? toned('stopped', overdue) : 0) },
          { label: 'Shows', kind: 'number', cell: ({ shows }) => shows },
        ],
        empty: 'No open assignments.',
      }),
    ),
  ],
};
