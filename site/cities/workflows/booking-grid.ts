/** Every date that a show might take against every venue, each with its outreach. */

import { path } from '../../kit/answers.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { dotted, facts, stamp } from '../../kit/parts.ts';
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

const option = (cell: GridCell, date: string, view: BookingGridView, { kit, show }: StaffPlace): Value => {
  const { venueId, item } = cell;
  const choices = choicesFor(cell, view);
  const { status, expires, proof, note } = item?.data ?? {};
  return [
    cell.conflict ? stamp('conflict', 'Conflict on this date', { family: 'agency' }) : kit.badge(cell.status),
    facts([
      ['Hold expires', dayLabel(expires)],
      ['Contact log', note],
    ]),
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
      ),
  ];
};

const grid = (view: BookingGridView, place: StaffPlace): Markup =>
  html`<div class="table-frame matrix sideways ops-grid" role="region" tabindex="0" aria-label="Dates and venues">
    <table class="desk-table">
      <thead><tr><th scope="col">Date</th>${view.columns.map(
        ({ name, contact }) =>
          html`<th scope="col"><strong>${name}</strong>${place.kit.line('Contact', dotted(contact?.name, contact?.email))}</th>`,
      )}</tr></thead>
      <tbody>${view.rows.map(
        ({ day, options }) =>
          html`<tr><th scope="row">${dayLabel(day)}</th>${options.map(
            (cell) => html`<td><div class="stack tight ops-record">${option(cell, day, view, place)}</div></td>`,
          )}</tr>`,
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
