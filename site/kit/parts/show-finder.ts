/**
 * A list of shows that leads to one tool of each: it can be searched, and only the next few shows are open at first.
 */
import { input } from '../forms/form-controls.ts';
import { narrow } from '../forms/narrow.ts';
import { html, type Markup } from '../markup.ts';
import { type DatedRow, datedShows, followRows } from './dated-shows.ts';
import { emptyLine } from './notes.ts';
import './show-finder.css';

/** Hides the months and folds without a match, and opens those with one. */
const narrowShows = (list: Element, typed = ''): boolean => {
  const isAny = narrow(list.querySelectorAll<HTMLElement>('.dated-shows > .record-row'), typed);
  followRows(list, Boolean(typed.trim()));
  return isAny;
};

/** Pass a smaller `first` on pages that are mainly about something else. */
export const showFinder = (shows: readonly DatedRow[], { first = 8 } = {}): Markup =>
  html`<div class="show-finder stack">
    ${input('find', 'Find a show', '', 'search', html`autocomplete="off"`)}
    ${datedShows(shows, { level: 3, first })}
    ${emptyLine('No matching shows.', { attributes: html`hidden` })}
  </div>`;

const follow = (finder: Element): void => {
  const isAny = narrowShows(finder, finder.querySelector('input')?.value);
  finder.lastElementChild?.toggleAttribute('hidden', isAny);
};

document.addEventListener('input', ({ target }) => {
  const finder = target instanceof Element && target.closest('.show-finder');
  if (finder) follow(finder);
});
document.addEventListener('kx-redrawn', ({ target }) => {
  for (const finder of (target as Element).querySelectorAll('.show-finder')) follow(finder);
});
