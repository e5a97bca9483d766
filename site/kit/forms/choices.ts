/** One choice of a list, in either way of writing it, and lists of them as options; and the box that confirms something. */
import { html, type Markup, type Value } from '../markup.ts';

/** Value, label, and further words that match a search but are not shown. The empty value stands for no choice. */
export type PickerItem = readonly [value: string, label: string, search?: string];

export interface Choice {
  value: string | number;
  label: string;
  search?: string | undefined;
  /** Offered whatever is searched for, as what people choose when they find nothing. */
  always?: boolean;
}

export type Item = PickerItem | Choice;

const isPair = (item: Item): item is PickerItem => Array.isArray(item);

export const options = (items: readonly Item[], selected: string | number = ''): Markup =>
  html`${items.map((item) => {
    const { value, label, search, always }: Choice = isPair(item)
      ? { value: item[0], label: item[1], search: item[2] }
      : item;
    return html`<option value="${value}" ${search && html`data-search="${search}"`} ${always && html`data-always`} ${String(value) === String(selected) && html`selected`}>${label}</option>`;
  })}`;

interface ConsentOptions {
  /** What is sent for it, where the server reads more than that it was ticked. */
  value?: string | undefined;
  /** Some button of the form does without it. */
  optional?: boolean;
}

/** It must be ticked, and is never ticked again for somebody. */
export const consent = (name: string, label: Value, { value, optional }: ConsentOptions = {}): Markup =>
  html`<label class="checkbox-line"><input type="checkbox" name="${name}" ${value && html`value="${value}"`} ${!optional && html`required`} data-consent>${label}</label>`;
