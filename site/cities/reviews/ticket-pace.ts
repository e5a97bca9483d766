/** A show's issued tickets, compared with its capacity, its break-even point and the previous week. */
import { html, type Value } from '../../kit/markup.ts';
import { figures, meter } from '../../kit/parts/figures.ts';
import { emptyLine, panel } from '../../kit/parts.ts';
import { dayLabel, instantLabel } from '../../kit/time/labels.ts';
import type { TicketPaceView } from '../../records/show-review-records.ts';
import * as kit from '../shared/staff-ops-kit.ts';
import type { StaffTool } from '../shared/staff-tool.ts';
import './reviews.css';

/**
 * Draws a show's ticket counts, once as labelled figures and once as a bar for each daily sample.
 * Both parts read the same `pace` record, which `draw` passes on unchanged. Most missing figures
 * become a phrase that says what is lacking, so they can't be mistaken for a count of zero.
 */
type Pace = TicketPaceView['pace'];

/**
 * A real 0 stays a number, because `??` replaces only null and undefined. Negative days become
 * "Show date passed", 0 stays 0, and unknown days leave a null that `flatMap` drops along with its
 * label.
 */
const counts = ({ daysRemaining: days, snapshot, capacity, breakEven, sevenDayNet }: Pace): Value =>
  figures(
    Object.entries({
      'Days to show': (days ?? 0) < 0 ? 'Show date passed' : days,
      'Issued by Ticket Tailor': snapshot?.total ?? 'No verified counts yet',
      'Issued for paid ticket types': snapshot?.paid ?? 'Not provided',
      'Venue capacity': capacity ?? 'Not verified',
      'Ticket Tailor allocation cap': snapshot?.providerCap ?? 'Not provided',
      'Estimated paid tickets to break even': breakEven ?? 'Awaiting budget inputs',
      'Net issued since last week': sevenDayNet ?? 'Needs more snapshots',
    }).flatMap(([label, value]) => (value == null ? [] : { label, value })),
    { plain: true, className: 'long-labels' },
  );

const dailyBars = ({ samples, capacity }: Pace): Value => {
  // The bars share one scale that no sample can exceed. With a capacity of 300 and totals of 120
  // and 310, the maximum is 310; with no known capacity, the largest total sets it.
  const max = Math.max(capacity ?? 0, ...samples.map(({ total }) => total));
  const bars = samples.map(({ day, total }) =>
    meter({ label: dayLabel(day), value: total, max, text: `${total} issued` }),
  );
  // Reversing in place is harmless to the view, since `map` has already made a new array.
  return html`<div class="pace-days">${bars.reverse()}</div>`;
};

export const ticketPace: StaffTool<TicketPaceView> = {
  draw: ({ event, pace }) => [
    kit.showTop('Ticket pace', event.title),
    panel(
      'Current pace',
      emptyLine(
        pace.configured
          ? 'Counts come from the existing read-only Ticket Tailor sync.'
          : 'Connect a synced Ticket Tailor listing to see provider counts.',
      ),
    ),
    panel('Counts and planning', [
      counts(pace),
      kit.line(pace.stale ? 'Last verified · stale' : 'Last verified', instantLabel(pace.snapshot?.stamp)),
      emptyLine(
        'Issued counts can include complimentary or manually issued tickets. They do not represent attendance or reconciled revenue.',
      ),
    ]),
    pace.samples.length > 0 && panel('Daily snapshots', dailyBars(pace)),
  ],
};
