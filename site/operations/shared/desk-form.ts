/**
 * The one form of the desk's records. It is only markup: wherever it stands, the forms room posts it to
 * `/workspace/agency<path>`, says how it went and draws the page again.
 */

import type { PickerItem } from '../../kit/forms/choices.ts';
import { clockControl } from '../../kit/forms/clock-fields.ts';
import { checked, hiddenField, input, selectField, area as textArea } from '../../kit/forms/form-controls.ts';
import { searchableSelect } from '../../kit/forms/searchable-pickers.ts';
import { html, type Markup, nothing, type Value } from '../../kit/markup.ts';
import { button, fieldGroup, fileLine, formFrame, formGrid, moneyField } from '../../kit/parts.ts';
import { pictures } from '../../kit/small-markup.ts';
import { capitalised } from '../../kit/words.ts';

type FieldType =
  | ('text' | 'date' | 'url' | 'email' | 'search' | 'number' | 'money' | 'time')
  | ('select' | 'textarea' | 'checkbox' | 'member');

export interface AgencyFormField {
  name: string;
  label: string;
  type: FieldType;
  /** A bare value is shown in words. */
  options?: readonly (string | PickerItem)[];
  required?: boolean;
  /** The label of a member picker's empty choice. */
  empty?: string;
}

export const fld = (name: string, label: string, type: FieldType = 'text'): AgencyFormField => ({ name, label, type });

export const requiredField = (name: string, label: string, type?: FieldType): AgencyFormField => ({
  ...fld(name, label, type),
  required: true,
});

export const area = (name: string, label: string): AgencyFormField => fld(name, label, 'textarea');

export const opt = (
  name: string,
  label: string,
  options: readonly (string | PickerItem)[],
  required = true,
): AgencyFormField => ({ name, label, type: 'select', options, required });

/** The states that are not offered to this member are given as `false`. */
export const statusField = (...states: (string | PickerItem | false)[]): AgencyFormField =>
  opt('status', 'Status', [['', 'Choose status'], ...states.filter((state) => state !== false)]);

export const memberField = (name: string, label: string, options: readonly PickerItem[]): AgencyFormField => ({
  name,
  label,
  options,
  type: 'member',
  empty: name.startsWith('backup') ? 'No backup' : 'Unassigned',
});

export const documents = `application/pdf,${pictures}`;

/** The one file that a form must send. It stays chosen over a redraw. */
export const upload = (name: string, label: string, { picturesOnly = false } = {}): Markup =>
  fileLine(name, label, { accept: picturesOnly ? pictures : documents, attributes: html`required data-carried` });

export const confirmationLabel = 'Attach written confirmation (optional · PDF or image up to 4 MB)';

export const confirmationUpload = fileLine('confirmationFile', confirmationLabel, {
  accept: documents,
  attributes: html`data-carried`,
});

export const field = (descriptor: AgencyFormField, held?: unknown): Markup => {
  const { name, label, type, options = [], required = false, empty = 'Choose…' } = descriptor;
  const value = String(held ?? '');
  const rules = required ? html`required` : nothing;
  const items = options.map((item): PickerItem => (typeof item === 'string' ? [item, capitalised(item)] : item));
  switch (type) {
    case 'member':
      return searchableSelect(name, label, items, { value, required, empty, placeholder: 'Name or @username' });
    case 'select':
      // What the record says is always a choice, so that saving something else does not change it.
      if (value && !items.some(([offered]) => offered === value)) items.push([value, capitalised(value)]);
      return selectField(name, label, items, value, { attributes: rules });
    case 'textarea':
      return textArea(name, label, value, html`rows="2" ${rules}`);
    case 'time':
      return html`<label>${label}${clockControl(name, value, required)}</label>`;
    case 'checkbox':
      return html`<div class="agency-wide">${checked(name, label, Boolean(held))}</div>`;
    case 'money':
      return moneyField(name, label, typeof held === 'number' ? held : null, rules);
    case 'number':
      return input(
        name,
        label,
        value,
        type,
        html`step="${value.includes('.') ? '0.01' : '1'}" min="0" inputmode="numeric" ${rules}`,
      );
    default:
      return input(name, label, value, type, rules);
  }
};

/** Fields of a long form that belong together. */
interface Group {
  legend: string;
  fields: Fields;
}

/** Markup among the fields stands as it is: a file field, the pay editor. */
export type Fields = readonly (AgencyFormField | Group | Markup | false | undefined)[];

export const group = (legend: string, ...fields: Fields): Group => ({ legend, fields });

const drawn = (fields: Fields, data: object): Value =>
  fields.map((one) => {
    if (one && 'legend' in one) return fieldGroup(one.legend, drawn(one.fields, data), { columns: 3 });
    return one && 'name' in one ? field(one, (data as Record<string, unknown>)[one.name]) : one;
  });

export const fieldGrid = (fields: Fields, data: object = {}): Markup => formGrid(drawn(fields, data), { columns: 3 });

export interface FormOptions {
  /** What the fields start with, by name; without it, the record's `data`. */
  data?: object;
  /** The record that is changed; without one a new record is made. */
  record?: { id: string; revision: number; data?: object } | undefined;
  /** There is only one such record, so the form stays the same one when its first save makes the record. */
  single?: boolean;
  button?: string;
  /** Another button is the main one. */
  quiet?: boolean;
  /** Hidden values by name. */
  values?: Record<string, Value>;
  /** Stand before and after the fields. */
  before?: Value;
  after?: Value;
  /** Tells it apart from another form of the same path, record and button. */
  key?: string;
  attributes?: Markup;
}

export const form = (path: string, fields: Fields, options: FormOptions = {}): Markup => {
  const { record, data = record?.data, button: label = 'Save', values = {}, before, after, key = label } = options;
  const isPress = !fields.length && !before && !after;
  const recordKey = options.single ? 'single' : record?.id;
  return formFrame({
    className: isPress ? 'agency-press' : undefined,
    attributes: html`data-agency-form="${path}" data-key="${path} ${recordKey} ${key}" ${options.attributes}`,
    body: [
      hiddenField('revision', record?.revision ?? 0),
      record && hiddenField('id', record.id),
      Object.entries(values).map(([name, value]) => hiddenField(name, value)),
      before,
      fields.length > 0 && fieldGrid(fields, data),
      after,
    ],
    bar: html`<div class="actions agency-submit" data-primary-actions>${button(label, { submit: true, ...(!options.quiet && { kind: 'primary' }) })}</div>`,
  });
};
