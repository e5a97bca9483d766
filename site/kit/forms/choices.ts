/** One choice of a list, in two notations; lists of choices as options; and the checkbox that confirms something. */
import { html, type Markup, type Value } from '../markup.ts';

/** Value, label, and further text that a search finds but that is not shown. The empty value means no choice. */
export type PickerItem = readonly [value: string, label: string, search?: string];

export interface Choice {
  value: string | number;
  label: string;
  search?: string | undefined;
  /** Always shown, whatever is searched for: the choice for people who find nothing. */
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
  /** The value to send, if the server needs more than the fact that it was ticked. */
  value?: string | undefined;
  /** The checkbox is not `required`, because at least one button of the form works without it. */
  optional?: boolean;
}

/**
 * A checkbox that must be ticked, unless it is `optional`. After a redraw the tick only stays if the page still says
 * the same.
 */
export const consent = (name: string, label: Value, { value, optional }: ConsentOptions = {}): Markup =>
  html`<label class="checkbox-line"><input type="checkbox" name="${name}" ${value && html`value="${value}"`} ${!optional && html`required`} data-consent>${label}</label>`;
