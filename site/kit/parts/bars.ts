/** The bar above a list with its filters, and the bar below a page with its actions. */
import { html, type Markup, type Value } from '../markup.ts';
import { type Extras, isGiven, outer } from './extras.ts';

interface Filters extends Extras {
  /** The labelled search field. */
  search?: Value;
  /** Labelled choice lists, and the button that applies them. */
  filters?: Value;
  /** The active filters, as `filterChip`s. */
  chosen?: Value;
  /** The number of matching records. */
  count?: Value;
}

/** The bar is a form; `attributes` has its hook. */
export const filterBar = ({ search, filters, chosen, count, ...extras }: Filters): Markup =>
  html`<form ${outer('filter-bar', extras)}>
    ${isGiven(search) && html`<div class="filter-search">${search}</div>`}
    ${isGiven(filters) && html`<div class="filter-choices">${filters}</div>`}
    ${isGiven(count) && html`<p class="filter-count" role="status">${count}</p>`}
    ${isGiven(chosen) && html`<div class="chips">${chosen}</div>`}
  </form>`;

/** An active filter. The link opens the list without it. */
export const filterChip = (label: string, without: string): Markup =>
  html`<a class="filter-chip" href="${without}" aria-label="Remove ${label}">${label} <span aria-hidden="true">×</span></a>`;

/** Marks a link to the unfiltered list. It also clears typed filters that were never applied. */
export const clearsForm = html`data-clears-form`;

/** Stays visible as long as its parent is: make it the last child of the form or list that it belongs to. */
export const actionBar = (actions: Value, options: Extras & { status?: Value } = {}): Markup =>
  html`<div ${outer('action-bar', options)}>
    <p role="status">${options.status}</p>
    <div class="actions">${actions}</div>
  </div>`;
