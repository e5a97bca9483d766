/** A choice list that people search by typing. The real list stays in the form, hidden. */
import { type Item, options } from './choices.ts';
import { html, type Markup, nothing } from './markup.ts';

interface PickerOptions {
  value?: string | number;
  required?: boolean;
  /** The words of the empty choice; `null` for none. */
  empty?: string | null;
  placeholder?: string;
  attributes?: Markup;
  /** The choice stays while a new search is typed. */
  retainSelection?: boolean;
  /** An arrow button that opens the whole list. */
  toggle?: boolean;
}

const withEmpty = (items: readonly Item[], empty: string | null): readonly Item[] =>
  empty === null ? items : [['', empty], ...items];

export const searchableSelect = (
  name: string,
  label: string,
  items: readonly Item[],
  {
    value = '',
    required = false,
    empty = 'Choose…',
    placeholder = 'Type to search',
    attributes = nothing,
    retainSelection = false,
    toggle = false,
  }: PickerOptions = {},
): Markup =>
  html`<div class="crew-picker" data-crew-picker ${retainSelection && html`data-retain-selection`}>
    <label>${label}<input type="text" data-crew-query role="combobox" aria-autocomplete="list" aria-expanded="false" autocomplete="off" placeholder="${placeholder}" ${required && html`required`}></label>
    ${toggle && html`<button type="button" class="crew-picker-toggle" data-crew-toggle aria-label="${label} options" aria-expanded="false"></button>`}
    <select name="${name}" aria-label="${label}" ${required && html`aria-required="true"`} hidden ${attributes}>${options(withEmpty(items, empty), value)}</select>
    <button type="button" class="crew-picker-clear" data-crew-clear aria-label="Clear ${label}" hidden>Clear</button>
    <div class="crew-picker-list" role="listbox" aria-label="${label}" hidden></div>
    <p class="crew-picker-status" role="status" hidden></p>
  </div>`;
