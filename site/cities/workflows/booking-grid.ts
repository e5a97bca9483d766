/** Every date that a show might take against every venue, each with its outreach. */

import { path } from '../../kit/answers.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { recordList, recordRow, section, stamp } from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { BookingGridView, GridCell } from '../../records/workflow-records.ts';
import { recordFold } from '../shared/record-folds.ts';
import type { StaffPlace, StaffTool } from '../shared/staff-tool.ts';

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
  day: string,
  venue: BookingGridView['columns'][number] | undefined,
  view: BookingGridView,
  { kit, show }: StaffPlace,
): Markup => {
  const { venueId, item } = cell;
  const choices = choicesFor(cell, view);
  const { status, expires, proof, note } = item?.data ?? {};
  return recordRow({
    title: venue?.name,
    line: [
      venue?.contact?.name,
      venue?.contact?.email,
      expires && `Hold expires: ${dayLabel(expires)}`,
      note && `Contact log: ${note}`,
    ],
    stamp: cell.conflict ? stamp('conflict', 'Conflict on this date', { family: 'agency' }) : kit.badge(cell.status),
    more:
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
  });
};

/** Its dates, each with a row for every venue: so all of them are in view on a phone too. */
const grid = (view: BookingGridView, place: StaffPlace): Markup =>
  html`<div class="stack" role="region" aria-label="Dates and venues">${view.rows.map(({ day, options }) =>
    section(
      dayLabel(day),
      recordList(
        options.map((cell, at) => option(cell, day, view.columns[at], view, place)),
        { label: dayLabel(day) },
      ),
      { level: 3 },
    ),
  )}</div>`;

export const bookingGrid: StaffTool<BookingGridView> = {
  draw(view, place) {
    const { kit, show } = place;
    return [
      kit.showTop('Date × venue grid', view.title, [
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
