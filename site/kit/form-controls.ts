/** Labelled fields, and the checkbox picker for choosing many things from a long list. */
import { type Item, options } from './choices.ts';
import { built, html, type Markup, nothing, type Value } from './markup.ts';
import { searchableSelect } from './searchable-pickers.ts';

export { type Choice, type Item, options, type PickerItem } from './choices.ts';

/* ---- Plain fields; `extra` holds further attributes ---- */

export const input = (name: string, label: string, value: Value = '', type = 'text', extra = nothing): Markup =>
  html`<label>${label}<input name="${name}" type="${type}" value="${value}" ${extra}></label>`;

/** The page reader drops one line break at the start of a text area, so one more is written. */
export const area = (name: string, label: string, value: Value = '', extra = nothing): Markup =>
  html`<label>${label}<textarea name="${name}" ${extra}>${'\n'}${value}</textarea></label>`;

export const checked = (name: string, label: string, value?: unknown): Markup =>
  html`<label class="checkbox-line"><input type="checkbox" name="${name}" ${value === true && html`checked`}>${label}</label>`;

interface SelectLooks {
  attributes?: Markup;
  /** Lets people type to find a choice in a long list. */
  search?: boolean;
}

export const selectField = (
  name: string,
  label: string,
  items: readonly Item[],
  value: string | number = '',
  { attributes = nothing, search = false }: SelectLooks = {},
): Markup => {
  if (!search)
    return html`<label>${label}<select name="${name}" ${attributes}>${options(items, value)}</select></label>`;
  const written = [...(built(html`<select ${attributes}></select>`).firstElementChild as Element).attributes];
  return searchableSelect(name, label, items, {
    value,
    empty: null,
    placeholder: `Search ${label.toLowerCase()}`,
    required: written.some(({ name }) => name === 'required'),
    attributes: html`${written.filter(({ name }) => name !== 'required').map(({ name, value }) => html` ${name}="${value}"`)}`,
  });
};

/** A choice list; long lists of venues and shows can be searched. */
export const select = (
  name: string,
  label: string,
  items: readonly Item[],
  selected: string | number = '',
  extra = nothing,
): Markup =>
  selectField(name, label, items, selected, {
    attributes: extra,
    search: items.length > 8 && (name === 'venueId' || name === 'eventId'),
  });
