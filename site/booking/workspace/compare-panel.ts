/** The comparison of booking windows. */

import { timeField } from '../../kit/forms/clock-fields.ts';
import { input, select } from '../../kit/forms/form-controls.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { cards, cluster, emptyLine, fieldset, formGrid, hint, panel, section } from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { capitalised } from '../../kit/words.ts';
import type { BookingBoard, ComparedWindow } from '../../records/booking-records.ts';
import { slashed } from '../shared/offer-terms.ts';
import { bookingForm, showRoute, when } from './booking-markup.ts';
import { marked, venueChoices } from './holds-panel.ts';

/**
 * Without the edit right the panel is a single explanatory line and no form is built. The form's
 * field names end in a zero-based index, and `windowsFrom` in the form body code reads `venue`,
 * `day`, `start` and `end` back with the same 0, 1 and 2, so names and count must change in both
 * places.
 */
export const comparePanel = (board: BookingBoard, show: string): Value => {
  if (!board.rights.edit) return emptyLine('Booking comparison requires production editing access.');
  // The legend counts from one while the names count from zero: `at` 2 gives "Window 3 / optional"
  // with `venue2` and `day2`. The event's date fills in the first window alone. A date already
  // present in the third would make `windowsFrom` send that window even when nobody had touched
  // it.
  const group = (at: number) =>
    fieldset(`Window ${at + 1}${at === 2 ? ' / optional' : ''}`, [
      select(`venue${at}`, 'Venue / room', venueChoices(board)),
      input(`day${at}`, 'Local date', at ? '' : board.event.date, 'date'),
      formGrid([timeField(`start${at}`, 'Start'), timeField(`end${at}`, 'End')], { short: true }),
    ]);
  return section(
    'Compare booking windows',
    bookingForm('compare', {
      route: `${showRoute(show)}/compare`,
      body: cards([0, 1, 2].map(group), { className: 'booking-windows' }),
      button: 'Compare windows',
    }),
  );
};

/**
 * One compared window as a card. Each role gets a row whose link wording depends on `booked`, with
 * the travel remark added only when `travel` is set. An empty role list gets a hint, so that it
 * isn't mistaken for full coverage.
 */
const windowCard = ({ venue, room, date, call, out, timeZone, conflict, roles }: ComparedWindow): Markup =>
  panel(
    slashed(venue, room),
    [
      cluster(conflict ? marked('conflict', 'Room conflict', true) : marked('ok', 'No room conflict found', false)),
      roles.map(({ role, state, travel, href, booked }) =>
        cluster(
          [
            html`<span><strong>${capitalised(spaced(role))}</strong> ${capitalised(spaced(state))}${travel && ' · Review travel time'}</span>`,
            html`<a href="${href}">${booked ? 'Open assignment' : 'Review coverage'}</a>`,
          ],
          { apart: true },
        ),
      ),
      !roles.length && hint('Critical roles have not been recorded.'),
    ],
    { level: 3, line: `${when(date)} · ${clockText(call)} – ${clockText(out)} · ${timeZone}` },
  );

export const comparison = (windows: ComparedWindow[]): Markup =>
  cards(windows.map(windowCard), { className: 'booking-windows' });
