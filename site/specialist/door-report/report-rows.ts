/** The fields of the door report, and its rows: time windows, staff shifts and merch items. */
import { roleOptions } from '../../crew/shared/crew-people.ts';
import { clockControl } from '../../kit/forms/clock-fields.ts';
import { hiddenField, input, selectField } from '../../kit/forms/form-controls.ts';
import { searchableSelect } from '../../kit/forms/searchable-pickers.ts';
import { html, type Markup, nothing, type Value } from '../../kit/markup.ts';
import { button, fieldset, moneyField } from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import type { DoorReport, MerchItem, PaidShift, TimeWindow } from '../../records/door-report-records.ts';
import { eachOf, merchLabels, positionLabels, type RowGroup } from '../shared/door-report-fields.ts';

type People = DoorReport['people'];
/**
 * Every field is optional, so one type serves the saved rows of each group as well as `{}` for a
 * new, empty row.
 */
export type Row = Partial<TimeWindow & PaidShift & MerchItem>;

export const countField = (name: string, label: string, count?: number): Markup =>
  input(name, label, count, 'number', html`min="0" step="1" inputmode="numeric"`);

/** Invalid amounts (negative, or with more than seven digits) are not shown. */
export const amountField = (name: string, label: string, cents?: number): Markup =>
  moneyField(name, label, cents !== undefined && cents >= 0 && cents < 1e9 ? cents : null);

const timeField = (name: string, label: string, time = '', required = false): Markup =>
  html`<label>${label}${clockControl(name, time, required, html`aria-label="${label}"`)}</label>`;

const textField = (name: string, label: string, text = '', extra = nothing): Markup =>
  html`<div class="door-row-text">${input(name, label, text, 'text', html`maxlength="120" ${extra}`)}</div>`;

/** The picker's value for somebody who was saved by name only. */
export const nameOnly = 'legacy';

/**
 * Also used when the position of a row changes, so that a list with nobody to choose from says so
 * in both cases.
 */
export const pickerWords = (choices: readonly unknown[]) =>
  choices.length
    ? { empty: 'Choose staff', placeholder: 'Name or @username' }
    : { empty: 'No qualified staff', placeholder: 'No qualified staff' };

const staffFields = (row: Row, people: People): Value => {
  // A missing or unknown position falls back to `door`. `hasOwn` keeps inherited names such as
  // `toString` from passing as positions.
  const role = row.role && Object.hasOwn(positionLabels, row.role) ? row.role : 'door';
  // Three cases: a member id is used as it is, a name without an id gets the `nameOnly` value, and
  // an empty row gets no choice.
  const member = row.memberId || (row.name ? nameOnly : '');
  const choices = roleOptions(people, role, { existing: member });
  // A saved person who is not among the choices is put first, or the picker would have no entry
  // for them. A shift with only the name Wen shows "Wen · saved on this report".
  if (member && !choices.some(([id]) => id === member)) choices.unshift([member, `${row.name} · saved on this report`]);
  // The hidden name travels with the row, so that a shift saved by name only can be read back.
  return [
    html`<div class="door-row-text">${selectField('role', 'Position', Object.entries(positionLabels), role)}</div>`,
    searchableSelect('memberId', 'Staff name', choices, { value: member, required: true, ...pickerWords(choices) }),
    hiddenField('name', row.name),
    timeField('call', 'Call', row.call),
    timeField('in', 'Time in', row.in),
    timeField('out', 'Time out', row.out),
    textField('notes', 'Notes', row.notes),
  ];
};

/**
 * An empty time drops out together with the dash: a start alone is shown by itself, and two empty
 * times give an empty text.
 */
export const hoursLabel = (from = '', until = ''): string =>
  [from, until]
    .filter(Boolean)
    .map((time) => clockText(time))
    .join(' – ');

interface Group {
  title: string;
  legend: string;
  add: string;
  remove: string;
  fields(row: Row, people: People): Value;
}

/**
 * What differs between the three kinds of rows is kept here, so that `rowMarkup` and `groupMarkup`
 * work for all of them.
 */
export const groups: Record<RowGroup, Group> = {
  hourly: {
    title: 'Hourly counts',
    legend: 'Time window',
    add: 'Add time window',
    remove: 'Remove window',
    fields: (row) => [
      timeField('start', 'Start', row.start, true),
      timeField('end', 'End', row.end, true),
      countField('cash', 'Cash count', row.cash),
      countField('online', 'Online check-ins', row.online),
      countField('tickets', 'Online tickets', row.tickets),
      textField('notes', 'Notes', row.notes),
    ],
  },
  staff: {
    title: 'Paid staff',
    legend: 'Staff shift',
    add: 'Add staff shift',
    remove: 'Remove shift',
    fields: staffFields,
  },
  merch: {
    title: 'Merch',
    legend: 'Item',
    add: 'Add item',
    remove: 'Remove item',
    // An item has one count for each way of paying. The number sold follows from these, so it has
    // no field of its own.
    fields: (row) => [
      textField('name', 'Item', row.name, html`required`),
      amountField('price', 'Unit price', row.price),
      Object.values(eachOf(merchLabels, (key) => countField(key, merchLabels[key], row[key]))),
    ],
  },
};

/**
 * The editing finds its way by the `data-door-` hooks. The total is left empty for `refresh` to
 * fill, and time windows have none. The key is new at each drawing, so it cannot match a row with
 * its earlier self.
 */
export const rowMarkup = (group: RowGroup, row: Row, people: People): Markup => {
  const { legend, fields, remove } = groups[group];
  return fieldset(
    legend,
    html`<div class="door-row-fields">${fields(row, people)}</div>
      <div class="door-row-foot">
        ${group !== 'hourly' && html`<strong data-door-row-total></strong>`}
        ${button(remove, { kind: 'text', small: true, attributes: html`data-door-remove` })}
      </div>`,
    { attributes: html`data-door-row data-key="${crypto.randomUUID()}"` },
  );
};

/** A hidden field changes whenever a row is added or removed, so that this counts as an unsaved edit. */
export const groupMarkup = (group: RowGroup, { data, people }: DoorReport): Markup =>
  html`<div class="stack" data-door-group="${group}" data-key="${group}">
    <input hidden data-door-rows>
    ${data[group].map((row: Row) => rowMarkup(group, row, people))}
    ${button(groups[group].add, { small: true, attributes: html`data-door-add` })}
  </div>`;
