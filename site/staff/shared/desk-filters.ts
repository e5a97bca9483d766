/** The bar above a list of the Admin Desk: its search, what else narrows it in a fold, and on the right how many match. */
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { actions, button, type Extras, filterBar, fold, formGrid, isPhone } from '../../kit/parts.ts';
import './desk-filters.css';

interface DeskFilters extends Pick<Extras, 'attributes'> {
  /** The labelled search field, mostly a `searchField`. */
  search: Value;
  fields: Value;
  /** What the fields do. */
  name?: string;
  /** How many of the fields narrow the list. */
  chosen?: number;
  /** The words of the button. */
  apply: string;
  /** "29 matching cases". */
  count: Value;
}

/** On a phone its name stands within the field, unless there is an example of what can be found. */
export const searchField = (name: string, label: string, value: string, example?: string): Markup => {
  const placeholder = example ?? (isPhone() && label);
  return html`<label><span class="phone-sr-only">${label}</span><input name="${name}" type="search" value="${value}" ${placeholder && html`placeholder="${placeholder}"`}></label>`;
};

/** It is a form: the attributes carry its hook. */
export const deskFilters = ({
  search,
  fields,
  name = 'Filters',
  chosen,
  apply,
  count,
  attributes,
}: DeskFilters): Markup => {
  const submit = button(apply, { submit: true });
  const further = [formGrid(fields, { columns: 3, short: true }), actions(submit)];
  return filterBar({
    search,
    filters: submit,
    count,
    chosen: fold(chosen ? `${name} (${chosen})` : name, further, { attributes: html`data-key="filters"` }),
    className: 'desk-filters',
    attributes,
  });
};
