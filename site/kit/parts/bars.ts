/** The bar above a list that narrows it, and the bar below a page that acts on it. */
import { html, type Markup, type Value } from '../markup.ts';
import { type Extras, isGiven, outer } from './extras.ts';

interface Filters extends Extras {
  /** The labelled search field. */
  search?: Value;
  /** Labelled selects, and the button that applies them. */
  filters?: Value;
  /** What is chosen, as `filterChip`s. */
  chosen?: Value;
  /** How many records are left. */
  count?: Value;
}

/** It is a form: the attributes carry its hook. */
export const filterBar = ({ search, filters, chosen, count, ...extras }: Filters): Markup =>
  html`<form ${outer('filter-bar', extras)}>
    ${isGiven(search) && html`<div class="filter-search">${search}</div>`}
    ${isGiven(filters) && html`<div class="filter-choices">${filters}</div>`}
    ${isGiven(count) && html`<p class="filter-count" role="status">${count}</p>`}
    ${isGiven(chosen) && html`<div class="chips">${chosen}</div>`}
  </form>`;

/** A chosen filter; it leads to the list without it. */
export const filterChip = (label: string, without: string): Markup =>
  html`<a class="filter-chip" href="${without}" aria-label="Remove ${label}">${label} <span aria-hidden="true">×</span></a>`;

/** For a link in such a form to the unfiltered list: it also takes back what was typed and never applied. */
export const clearsForm = html`data-clears-form`;

/** Stays in view while its parent does: make it the last child of the form or the list it acts on. */
export const actionBar = (actions: Value, options: Extras & { status?: Value } = {}): Markup =>
  html`<div ${outer('action-bar', options)}>
    <p role="status">${options.status}</p>
    <div class="actions">${actions}</div>
  </div>`;
