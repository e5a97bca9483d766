/** Labelled fields, and the checkbox picker for choosing several items from a long list. */

import { built, html, type Markup, nothing, type Value } from '../markup.ts';
import { sought } from '../words.ts';
import { type Choice, type Item, options } from './choices.ts';
import { fieldMounts } from './field-mounts.ts';
import { searchableSelect } from './searchable-pickers.ts';

export { type Choice, consent, type Item, options, type PickerItem } from './choices.ts';

/* ---- Plain fields; `extra` holds further attributes ---- */

/** A year like 0202 is a typing error. A field's own limits come first in the markup, so they win. */
export const years = (time = '') => html`min="1900-01-01${time}" max="2099-12-31${time}"`;
const limits: Record<string, Markup> = {
  date: years(),
  'datetime-local': years('T00:00'),
  // Browsers without a month field show a text field.
  month: html`min="1900-01" max="2099-12" pattern="\\d{4}-\\d\\d" placeholder="YYYY-MM"`,
  // Browsers accept blanks in an address: a link with words after it would lead nowhere. The keyboard of a phone may add
  // one at the end.
  url: html`pattern="\\s*\\S+\\s*"`,
};

/** For a field that must be filled. */
export const required = html`required`;

/** For a form with several fields, or an element around it: Enter sends it, as it is a lookup or only saves a draft. */
export const sentByEnter = html`data-sent-by="enter"`;

/** For a form with a single field, or an element around it: Enter must not send it, as it reaches others. */
export const sentByButton = html`data-sent-by="button"`;

/** Splits "Age policy / optional" or "Age policy (optional)" into the name and the note. */
export const nameAndNote = (label: string): string[] =>
  label.split(/ ([/—] (?=(?:optional|required|leave)\b)|\((?=optional[^()]*\)$))/);

export const labelWithNote = (label: string): Value => {
  const [name, sign = '', note] = nameAndNote(label);
  return note ? html`<span>${name} <small class="muted">${sign}${note}</small></span>` : label;
};

export const input = (name: string, label: string, value: Value = '', type = 'text', extra = nothing): Markup =>
  html`<label>${labelWithNote(label)}<input name="${name}" type="${type}" value="${value}" ${extra} ${limits[type]}></label>`;

/** Browsers drop a line break at the start of a text area, so an extra one is added. */
export const area = (name: string, label: string, value: Value = '', extra = nothing): Markup =>
  html`<label>${labelWithNote(label)}<textarea name="${name}" ${extra}>${'\n'}${value}</textarea></label>`;

/** A field for the reason of an action. `longest` is the number of characters that the server stores. */
export const reasonField = (label: string, longest?: number): Markup =>
  area('reason', label, '', html`required rows="2" ${longest && html`maxlength="${longest}"`}`);

export const checked = (name: string, label: string, value?: unknown, extra?: Markup): Markup =>
  html`<label class="checkbox-line"><input type="checkbox" name="${name}" ${value === true && html`checked`} ${extra}>${label}</label>`;

/** A checkbox with a value, usually one of several with the same name. */
export const box = (name: string, label: Value, value: string, isTicked = false, attributes?: Markup): Markup =>
  html`<label class="checkbox-line"><input type="checkbox" name="${name}" value="${value}" ${isTicked && html`checked`} ${attributes}><span>${label}</span></label>`;

export const hiddenField = (name: string, value: Value = ''): Markup =>
  html`<input type="hidden" name="${name}" value="${value}">`;

export const hiddenFields = (values: Record<string, Value>): Markup[] =>
  Object.entries(values).map(([name, value]) => hiddenField(name, value));

interface SelectOptions {
  attributes?: Markup;
  /** Adds a search field to a long list. */
  search?: boolean;
}

export const selectField = (
  name: string,
  label: string,
  items: readonly Item[],
  value: string | number = '',
  { attributes = nothing, search = false }: SelectOptions = {},
): Markup => {
  if (!search)
    return html`<label>${labelWithNote(label)}<select name="${name}" ${attributes}>${options(items, value)}</select></label>`;
  const written = [...(built(html`<select ${attributes}></select>`).firstElementChild as Element).attributes];
  return searchableSelect(name, label, items, {
    value,
    empty: null,
    placeholder: `Search ${label.toLowerCase()}`,
    required: written.some(({ name }) => name === 'required'),
    attributes: html`${written.filter(({ name }) => name !== 'required').map(({ name, value }) => html` ${name}="${value}"`)}`,
  });
};

/** A choice list that gets a search field if it is long. */
export const longChoice = (name: string, label: string, items: readonly Item[], value = ''): Markup =>
  selectField(name, label, items, value, { search: items.length > 8 });

/** A choice list. Long lists of venues and shows get a search field. */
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

/* ---- The checkbox picker ---- */

interface ChoiceOptions {
  selected?: readonly (string | number)[];
  /** For choosing many items: a filter for ticked ones, and buttons to tick or untick all that are shown. */
  bulk?: boolean;
  /** The picker starts open. */
  open?: boolean;
  /** The search field's label and placeholder. */
  find?: readonly [label: string, hint: string];
  /** For each checkbox. */
  attributes?: Markup;
}

const bulkFilter = (label: string) =>
  html`<select data-choice-filter aria-label="Filter ${label} by checked state">${options([
    ['all', 'All'],
    ['checked', 'Checked'],
    ['unchecked', 'Unchecked'],
  ])}</select>`;

const bulkButtons = html`<div class="actions">
    <button type="button" class="text-button" data-action="select-all">Check visible</button>
    <button type="button" class="text-button" data-action="clear-selection">Uncheck visible</button>
  </div>`;

export const choiceField = (
  name: string,
  label: string,
  items: readonly Choice[],
  {
    selected = [],
    bulk = false,
    open = false,
    find = [`Search ${label}`, `Search ${label.toLowerCase()}`],
    attributes,
  }: ChoiceOptions = {},
): Markup => {
  const chosen = new Set(selected.map(String));
  return html`<details class="choice-picker ${bulk && 'bulk-picker'}" data-picker ${open && html`open`}>
    <summary><span>${labelWithNote(label)}</span> <span data-choice-count>${chosen.size} selected</span></summary>
    <div class="choice-body">
      <div class="staff-picker-filters">
        <input type="search" data-choice-search aria-label="${find[0]}" placeholder="${find[1]}" autocomplete="off">
        ${bulk && bulkFilter(label)}
      </div>
      <div class="kx-selected-choices" data-choice-chips role="group" aria-label="Selected ${label}"></div>
      ${bulk && bulkButtons}
      <div class="choice-options" role="group" aria-label="${label}">${items.map(
        ({ value, label }) =>
          html`<label data-choice-label="${label.toLowerCase()}"><input type="checkbox" name="${name}" value="${value}" ${chosen.has(String(value)) && html`checked`} ${attributes}><span>${label}</span></label>`,
      )}</div>
      <p class="muted small" role="status" data-choice-empty hidden>No matches. Try another name or clear the search.</p>
    </div>
  </details>`;
};

const optionsOf = (picker: Element): HTMLElement[] => [...picker.querySelectorAll<HTMLElement>('[data-choice-label]')];

const boxOf = (option: Element): HTMLInputElement => option.querySelector('input') as HTMLInputElement;

/** Sends both events, as a press on a checkbox does: an open preview of the form only closes on `input`. */
const changed = (element: Element): void => {
  for (const type of ['input', 'change']) element.dispatchEvent(new Event(type, { bubbles: true }));
};

/** Updates the picker for its search, its filter and its checkboxes. */
export const refreshChoicePicker = (picker?: Element | null): void => {
  if (!picker) return;
  const search = picker.querySelector<HTMLInputElement>('[data-choice-search]')?.value ?? '';
  const words = sought(search).split(/\s+/).filter(Boolean);
  const filter = picker.querySelector<HTMLSelectElement>('[data-choice-filter]')?.value ?? 'all';
  const all = optionsOf(picker);
  for (const option of all) {
    const label = sought(option.dataset.choiceLabel ?? '');
    const isFiltered = filter !== 'all' && boxOf(option).checked !== (filter === 'checked');
    option.hidden = option.dataset.scopeHidden === 'true' || isFiltered || !words.every((word) => label.includes(word));
  }
  const chosen = all.filter((option) => boxOf(option).checked);
  const count = picker.querySelector('[data-choice-count]');
  if (count) count.textContent = `${chosen.length} selected`;
  const note = picker.querySelector<HTMLElement>('[data-choice-empty]');
  if (note) note.hidden = all.some(({ hidden }) => !hidden);
  const chips = picker.querySelector<HTMLElement>('[data-choice-chips]');
  if (!chips) return;
  chips.hidden = !chosen.length;
  chips.replaceChildren(...chosen.map((option) => chip(picker, option)));
};

const chip = (picker: Element, option: Element): HTMLButtonElement => {
  const label = option.textContent?.trim() ?? '';
  const box = boxOf(option);
  const button = document.createElement('button');
  button.type = 'button';
  button.className = 'kx-choice-chip';
  button.textContent = `${label} ×`;
  button.ariaLabel = `Remove ${label}`;
  button.disabled = box.disabled;
  button.addEventListener('click', () => {
    box.checked = false;
    changed(box);
    refreshChoicePicker(picker);
    picker.querySelector<HTMLElement>('[data-choice-search]')?.focus({ preventScroll: true });
  });
  return button;
};

const isOffered = (option: HTMLElement): boolean => !option.hidden && !boxOf(option).disabled;

/** Ticks or unticks the first checkbox that the search has left. */
export const flipFirstChoice = (picker: Element): void => {
  // On a busy page, Enter gets here before the list has followed the last letters.
  refreshChoicePicker(picker);
  const first = optionsOf(picker).find(isOffered);
  if (!first) return;
  const box = boxOf(first);
  box.checked = !box.checked;
  changed(box);
};

/** Ticks or unticks all checkboxes that are shown. */
export const checkVisible = (picker: Element, check: boolean): void => {
  for (const option of optionsOf(picker).filter(isOffered)) boxOf(option).checked = check;
  refreshChoicePicker(picker);
  changed(picker);
};

/* ---- Others ---- */

/** The code loads with the first search in a plain choice list. */
export const filterNativeSelect = async (box: HTMLInputElement): Promise<void> =>
  (await import('./select-search.ts')).filterNativeSelect(box);

fieldMounts.add((root) => root.querySelectorAll('[data-picker]').forEach(refreshChoicePicker));
