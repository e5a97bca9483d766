/**
 * The common form for the desk's records. This is only its markup: the forms room sends it to
 * `/workspace/agency<path>`, reports the result and redraws the page.
 */

import type { PickerItem } from '../../kit/forms/choices.ts';
import { clockControl } from '../../kit/forms/clock-fields.ts';
import { checked, hiddenField, input, selectField, area as textArea } from '../../kit/forms/form-controls.ts';
import { searchableSelect } from '../../kit/forms/searchable-pickers.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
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
  /** A plain value is shown as readable text. */
  options?: readonly (string | PickerItem)[];
  required?: boolean;
  /** The label of a member picker's empty choice. */
  empty?: string;
  /** For the input of a value, such as an amount or a time. */
  attributes?: Markup;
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

/** Pass `false` for states that this member cannot choose. */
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

/** A required file. It stays chosen after a redraw. */
export const upload = (name: string, label: string, { picturesOnly = false } = {}): Markup =>
  fileLine(name, label, { accept: picturesOnly ? pictures : documents, attributes: html`required data-carried` });

export const confirmationLabel = 'Attach written confirmation (optional · PDF or image up to 4 MB)';

export const confirmationUpload = fileLine('confirmationFile', confirmationLabel, {
  accept: documents,
  attributes: html`data-carried`,
});

export const field = (descriptor: AgencyFormField, held?: unknown): Markup => {
  const { name, label, type, options = [], required = false, empty = 'Choose…', attributes } = descriptor;
  const value = String(held ?? '');
  const rules = html`${required && html`required`} ${attributes}`;
  const items = options.map((item): PickerItem => (typeof item === 'string' ? [item, capitalised(item)] : item));
  switch (type) {
    case 'member':
      return searchableSelect(name, label, items, { value, required, empty, placeholder: 'Name or @username' });
    case 'select':
      // The record's own value is always in the list, so that saving another field does not change it.
      if (value && !items.some(([offered]) => offered === value)) items.push([value, capitalised(value)]);
      return selectField(name, label, items, value, { attributes: rules });
    case 'textarea':
      return textArea(name, label, value, html`rows="2" ${rules}`);
    case 'time':
      return html`<label>${label}${clockControl(name, value, required, attributes)}</label>`;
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

/** A group of fields in a long form. */
interface Group {
  legend: string;
  fields: Fields;
}

/** Markup among the fields is inserted unchanged, for example a file field or the pay editor. */
export type Fields = readonly (AgencyFormField | Group | Markup | false | undefined)[];

export const group = (legend: string, ...fields: Fields): Group => ({ legend, fields });

const drawn = (fields: Fields, data: object): Value =>
  fields.map((one) => {
    if (one && 'legend' in one) return fieldGroup(one.legend, drawn(one.fields, data), { columns: 3 });
    return one && 'name' in one ? field(one, (data as Record<string, unknown>)[one.name]) : one;
  });

export const fieldGrid = (fields: Fields, data: object = {}): Markup => formGrid(drawn(fields, data), { columns: 3 });

export interface FormOptions {
  /** The initial values by name. The default is the record's `data`. */
  data?: object;
  /** The record to change. Without one, a new record is created. */
  record?: { id: string; revision: number; data?: object } | undefined;
  /** There is only one such record, so the form keeps its identity when the first save creates it. */
  single?: boolean;
  button?: string;
  /** Another button on the page is the main one. */
  quiet?: boolean;
  /** Hidden values by name. */
  values?: Record<string, Value>;
  /** Markup before and after the fields. */
  before?: Value;
  after?: Value;
  /** Distinguishes it from another form with the same path, record and button. */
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
