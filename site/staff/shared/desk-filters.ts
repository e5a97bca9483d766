/** The form above a list of the Admin Desk: its search, and what else narrows the list in a fold. */
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { button, type Extras, fold, formGrid } from '../../kit/parts.ts';
import './desk-filters.css';

interface DeskFilters extends Pick<Extras, 'attributes'> {
  /** The labelled search field. */
  search: Value;
  /** The words of the fold, and whether it begins open. */
  name: string;
  open?: boolean;
  fields: Value;
}

/** The attributes carry its hook. */
export const deskFilters = ({ search, name, open = false, fields, attributes }: DeskFilters): Markup =>
  html`<form class="line-folds desk-filters" ${attributes}>
    ${search}
    ${fold(name, formGrid(fields, { columns: 3, short: true }), { open, attributes: html`data-key="filters"` })}
    ${button('Apply filters', { submit: true })}
  </form>`;
