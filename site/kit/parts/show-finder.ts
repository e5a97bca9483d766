/** The ways to one tool of many shows: a search narrows them, and no more than a few rows stand open. */
import { input } from '../forms/form-controls.ts';
import { narrow } from '../forms/narrow.ts';
import { html, type Markup } from '../markup.ts';
import { dayLabel } from '../time/labels.ts';
import { emptyLine } from './notes.ts';
import './show-finder.css';

interface FoundShow {
  href: string;
  title: string;
  date: string;
}

const wayTo = ({ href, title, date }: FoundShow): Markup => {
  const day = dayLabel(date);
  return html`<li><a href="${href}">${day && html`<time>${day} ·</time> `}${title}</a></li>`;
};

export const showFinder = (shows: readonly FoundShow[]): Markup =>
  html`<div class="show-finder stack tight">
    ${input('find', 'Find a show', '', 'search', html`autocomplete="off"`)}
    <ul class="scrolling-choice">${shows.map(wayTo)}</ul>
    ${emptyLine('No matching shows.', { attributes: html`hidden` })}
  </div>`;

const follow = (finder: Element): void => {
  const typed = finder.querySelector('input')?.value;
  const isAny = narrow(finder.querySelectorAll('li'), typed);
  finder.lastElementChild?.toggleAttribute('hidden', isAny);
};

document.addEventListener('input', ({ target }) => {
  const finder = target instanceof Element && target.closest('.show-finder');
  if (finder) follow(finder);
});
document.addEventListener('kx-redrawn', ({ target }) => {
  for (const finder of (target as Element).querySelectorAll('.show-finder')) follow(finder);
});
