/** A grid of all possible dates and venues for a show, each with its outreach. */

import { path } from '../../kit/answers.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { type Column, dotted, emptyLine, facts, linkButton, panel, stack, table } from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { BookingGridView, GridCell } from '../../records/workflow-records.ts';
import { recordFold } from '../shared/record-folds.ts';
import * as kit from '../shared/staff-ops-kit.ts';
import type { StaffPlace, StaffTool } from '../shared/staff-tool.ts';

/**
 * Both the states that lock a recorded option for members who are not admins and the ones that
 * only admins are offered.
 */
const reserving = ['held', 'confirmed'];

/** The states that the member can choose for an option; empty if they cannot edit it. */
export const choicesFor = (
  { status, conflict, item }: GridCell,
  { admin, edit }: Pick<BookingGridView, 'admin' | 'edit'>,
): string[] => {
  // A recorded option is locked by its own status, and not for admins. A cell without a record is
  // locked when it shows as confirmed, and that holds for admins too.
  const isLocked = item ? !admin && reserving.includes(item.data.status) : status === 'confirmed';
  if (!edit || isLocked) return [];
  // An admin gets requested, held, confirmed and released. With a conflict on the date, or for
  // other editors, just requested and released remain.
  return ['requested', ...(admin && !conflict ? reserving : []), 'released'];
};

/**
 * Draws one cell: its state, the known facts and, if there is a state to choose, a folded form.
 * The form sends the date and venue with the id and revision of the record; a new option has an
 * empty id and no revision.
 */
const option = (cell: GridCell, day: string, view: BookingGridView, { show }: StaffPlace): Markup => {
  const { venueId, item } = cell;
  const choices = choicesFor(cell, view);
  // Without a record these are all undefined and the form starts blank. This status is the
  // record's own, while the badge shows that of the cell.
  const { status, expires, proof, note } = item?.data ?? {};
  return stack(
    [
      cell.conflict ? kit.badge('conflict', 'Conflict on this date') : kit.badge(cell.status),
      facts([
        ['Hold expires', dayLabel(expires)],
        ['Contact log', note],
      ]),
      choices.length > 0 &&
        recordFold(
          `${day} ${venueId}`,
          [item ? 'Update option' : 'Record outreach'],
          kit.form(
            kit.showPath(show, 'booking-grid'),
            [
              kit.select('status', 'Status', choices, status),
              kit.input('expires', 'Hold expires', expires, 'date'),
              kit.input('proof', 'Written confirmation', proof, 'url'),
              kit.area('note', 'Who was contacted or what they said', note, 2000),
            ],
            'Save option',
            { id: item?.id ?? '', revision: item?.revision, date: day, venueId },
          ),
        ),
    ],
    { gap: 'tight' },
  );
};

/**
 * Builds a table with the dates as rows and, after the date column, one column per venue.
 */
const grid = (view: BookingGridView, place: StaffPlace): Markup =>
  table({
    label: 'Dates and venues',
    matrix: true,
    className: 'of-records',
    columns: [
      { label: 'Date', cell: ({ day }) => dayLabel(day) },
      ...view.columns.map(
        ({ name, contact }, at): Column<BookingGridView['rows'][number]> => ({
          label: name,
          head: html`${name}${kit.line('Contact', dotted(contact?.name, contact?.email))}`,
          kind: 'text',
          // The options of a row run parallel to view.columns: the third venue reads options[2].
          // Changing the order of one without the other would show outreach under the wrong venue.
          // A missing option leaves its cell empty.
          cell: ({ day, options }) => options[at] && option(options[at], day, view, place),
        }),
      ),
    ],
    rows: view.rows,
  });

export const bookingGrid: StaffTool<BookingGridView> = {
  // The grid needs at least one date and one venue. If either is missing, a hint takes its place,
  // and the links above still lead to where they are entered.
  draw(view, place) {
    const { show } = place;
    return [
      kit.showTop('Date × venue grid', view.title, [
        linkButton(path`#/operations/${show}/booking`, 'Booking'),
        linkButton('#/work/directory', 'Booking contacts'),
        linkButton(path`#/production/${show}/proposal`, 'Edit request options'),
      ]),
      panel(
        'Booking options',
        view.columns.length && view.rows.length
          ? grid(view, place)
          : emptyLine('Add dates and venues in the show request to compare options.'),
      ),
    ];
  },
};
