/** The filter bar of a list that the server searches. It applies whatever is typed or chosen, without a press. */
import { html, type Markup, type Value } from '../markup.ts';
import { filterBar } from './bars.ts';
import { iconButton } from './buttons.ts';
import type { Extras } from './extras.ts';

interface Search extends Extras {
  /** The labelled search field. */
  search: Value;
  /** Labelled selects. */
  filters?: Value;
  /** What the glass within the field is called; a press on it waits for no pause. */
  apply: string;
  /** How many records are left. */
  count?: Value;
}

const glass = html`<svg viewBox="0 0 20 20" width="18" height="18" fill="none" stroke="currentColor" stroke-width="1.75" stroke-linecap="round" aria-hidden="true">
    <circle cx="8.5" cy="8.5" r="5"/>
    <path d="m12.5 12.5 4 4"/>
  </svg>`;

/** The class of a form above a list that applies itself, for one that brings fields and a button of its own. */
export const searchForm = 'search-bar';

/** It is a form: the attributes carry its hook, and its row sends the reader to the address of what is left. */
export const searchBar = ({ search, apply, ...rest }: Search): Markup =>
  filterBar({ ...rest, className: searchForm, search: [search, iconButton(glass, apply, { submit: true })] });

const barAround = (element: EventTarget | null): HTMLFormElement | null =>
  element instanceof Element ? element.closest<HTMLFormElement>(`.${searchForm}`) : null;

let pause = 0;
document.addEventListener('input', ({ target }) => {
  const bar = barAround(target);
  // A date is typed in three parts, and each would be another day.
  if (!bar || (target as Element).matches('[type="date"]')) return;
  clearTimeout(pause);
  pause = window.setTimeout(() => {
    // Drawn anew meanwhile, the bar has the focus again.
    const present = bar.isConnected ? bar : barAround(document.activeElement);
    // What is asked for now is no change that anybody else makes to the field.
    for (const field of present?.querySelectorAll<HTMLInputElement>('[type="search"]') ?? [])
      field.defaultValue = field.value.trim();
    present?.requestSubmit();
  }, 350);
});
document.addEventListener('submit', () => clearTimeout(pause));
