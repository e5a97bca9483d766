/** Every date that a show might take against every venue, each with its outreach. */

import { path } from '../../kit/answers.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { dotted, facts, stack, stamp } from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { BookingGridView, GridCell } from '../../records/workflow-records.ts';
import { recordFold } from '../shared/record-folds.ts';
import type { StaffPlace, StaffTool } from '../shared/staff-tool.ts';
import './booking-grid.css';

const reserving = ['held', 'confirmed'];

/** The states that a member may give an option; none where they cannot edit it. */
export const choicesFor = (
  { status, conflict, item }: GridCell,
  { admin, edit }: Pick<BookingGridView, 'admin' | 'edit'>,
): string[] => {
  const isLocked = item ? !admin && reserving.includes(item.data.status) : status === 'confirmed';
  if (!edit || isLocked) return [];
  return ['requested', ...(admin && !conflict ? reserving : []), 'released'];
};

const option = (
  cell: GridCell,
  { date, venue }: { date: string; venue: string },
  view: BookingGridView,
  { kit, show }: StaffPlace,
): Value => {
  const { venueId, item } = cell;
  const choices = choicesFor(cell, view);
  const { status, expires, proof, note } = item?.data ?? {};
  return [
    stack(
      [
        cell.conflict ? stamp('conflict', 'Conflict on this date', { family: 'agency' }) : kit.badge(cell.status),
        facts([
          ['Hold expires', dayLabel(expires)],
          ['Contact log', note],
        ]),
      ],
      { gap: 'tight' },
    ),
    choices.length > 0 &&
      recordFold(
        `${date} ${venueId}`,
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
          { id: item?.id ?? '', revision: item?.revision, date, venueId },
        ),
        { line: html`<span class="ops-when-open">${dotted(venue, dayLabel(date))}</span>` },
      ),
  ];
};

/**
 * Its rows are laid out as grids, so that an option that is opened takes a line of its own below them. That would
 * take their meaning from the table's elements, so their roles are written out.
 */
const grid = (view: BookingGridView, place: StaffPlace): Markup =>
  html`<div class="table-frame matrix sideways ops-grid" role="region" tabindex="0" aria-label="Dates and venues">
    <table class="desk-table" role="table" style="--venues: ${view.columns.length}">
      <thead role="rowgroup"><tr role="row"><th scope="col" role="columnheader">Date</th>${view.columns.map(
        ({ name, contact }) =>
          html`<th scope="col" role="columnheader"><strong>${name}</strong>${place.kit.line('Contact', dotted(contact?.name, contact?.email))}</th>`,
      )}</tr></thead>
      <tbody role="rowgroup">${view.rows.map(
        ({ day, options }) =>
          html`<tr role="row"><th scope="row" role="rowheader">${dayLabel(day)}</th>${options.map((cell, at) => {
            const about = { date: day, venue: view.columns[at]?.name ?? '' };
            return html`<td role="cell" style="--column: ${at + 2}">${option(cell, about, view, place)}</td>`;
          })}</tr>`,
      )}</tbody>
    </table>
  </div>`;

export const bookingGrid: StaffTool<BookingGridView> = {
  draw(view, place) {
    const { kit, show } = place;
    return [
      kit.top('Date × venue grid', view.title, [
        kit.pill(path`#/operations/${show}/booking`, 'Booking'),
        kit.pill('#/work/directory', 'Booking contacts'),
        kit.pill(path`#/production/${show}/proposal`, 'Edit request options'),
      ]),
      kit.panel(
        'Booking options',
        view.columns.length && view.rows.length
          ? grid(view, place)
          : kit.note('Add dates and venues in the show request to compare options.'),
      ),
    ];
  },
};
