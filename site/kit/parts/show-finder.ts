/** The ways to one tool of many shows: a search narrows them, and no more than the next few stand open. */
import { input } from '../forms/form-controls.ts';
import { narrow } from '../forms/narrow.ts';
import { html, type Markup } from '../markup.ts';
import { type DatedRow, datedShows, followRows } from './dated-shows.ts';
import { emptyLine } from './notes.ts';
import './show-finder.css';

/** Leaves out the months and folds that hold no match, and opens those that do. */
const narrowShows = (list: Element, typed = ''): boolean => {
  const isAny = narrow(list.querySelectorAll<HTMLElement>('.dated-shows > .record-row'), typed);
  followRows(list, Boolean(typed.trim()));
  return isAny;
};

/** Where the shows are not what the page is for, fewer of them stand open. */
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
