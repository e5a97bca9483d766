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
  /** The words of the button. */
  apply: string;
  /** How many records are left. */
  count?: Value;
}

/** It is a form: the attributes carry its hook, and its row sends the reader to the address of what is left. */
export const searchBar = ({ filters, apply, ...rest }: Search): Markup =>
  filterBar({ ...rest, filters: [filters, button(apply, { submit: true })] });
