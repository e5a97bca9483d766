/** The filter bar of a list that the server searches. */
import type { Markup, Value } from '../markup.ts';
import { filterBar } from './bars.ts';
import { button } from './buttons.ts';
import type { Extras } from './extras.ts';

interface Search extends Extras {
  /** The labelled search field. */
  search: Value;
  /** Labelled selects. */
  filters?: Value;
  /** The label of the button. */
  apply: string;
  /** How many records match. */
  count?: Value;
}

/**
 * Renders the bar as a form. Give it the marker of the form row that serves it in `attributes`; that row goes to the
 * address of the filtered list.
 */
export const searchBar = ({ filters, apply, ...rest }: Search): Markup =>
  filterBar({ ...rest, filters: [filters, button(apply, { submit: true })] });
