/** The form above a list of the Admin Desk: its search field, and further filters in a fold. */
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { button, type Extras, fold, formGrid } from '../../kit/parts.ts';
import './desk-filters.css';

interface DeskFilters extends Pick<Extras, 'attributes'> {
  /** The labelled search field. */
  search: Value;
  /** The fold's name. `open` tells whether it starts open. */
  name: string;
  open?: boolean;
  fields: Value;
}

/** `attributes` has the hook of the form. */
export const deskFilters = ({ search, name, open = false, fields, attributes }: DeskFilters): Markup =>
  html`<form class="line-folds desk-filters" role="search" ${attributes}>
    ${search}
    ${fold(name, formGrid(fields, { columns: 3, short: true }), { open, attributes: html`data-key="filters"` })}
    ${button('Apply filters', { submit: true })}
  </form>`;
