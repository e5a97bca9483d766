/** The cheat sheet of the scene's working terms, and its search. */
import { input } from '../../kit/forms/form-controls.ts';
import { narrow } from '../../kit/forms/narrow.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { emptyLine, panel, section } from '../../kit/parts.ts';
import { prose } from './reference-frame.ts';

/**
 * Matches the marker together with the spaces after it, so removing it from "# 12)  Money" leaves
 * "Money". It has no `g` flag, so `test` keeps no position between calls and the pattern can be
 * shared.
 */
const numbered = /^# \d+\)\s*/;

/** The text before the first numbered heading is left out. */
const sectionsOf = (text: string): [name: string, content: string][] =>
  text
    .split(/^(?=# \d+\))/m)
    .map((piece) => piece.trim().split(/\r?\n/))
    .filter(([heading = '']) => numbered.test(heading))
    .map(([heading = '', ...lines]) => [
      heading.replace(numbered, ''),
      lines
        .map((line) => line.replace(/^(?:---|<p \/>)\s*$/, ''))
        .join('\n')
        .trim(),
    ]);

/** "Hold: the venue keeps a date for us." */
const term = /^([^:]{1,40}:)(\s.+)$/;

/**
 * "Hold: the venue keeps a date" gives a bold "Hold:" and the rest with its leading space, which
 * keeps the two apart. The first colon must be followed by white space, so "Doors at 8:30" stays a
 * plain line.
 */
const meaning = (line: string): Markup => {
  const [, name, words] = term.exec(line) ?? [];
  return name ? html`<strong>${name}</strong>${words}` : html`${line}`;
};

/**
 * Splitting removes the line breaks, so each line after the first gets one back in front of it.
 */
const explained = (content: string): Markup =>
  prose(content.split('\n').map((line, at) => html`${at > 0 && '\n'}${meaning(line)}`));

/**
 * A text without numbered headings yields no cards and is shown whole as prose. The line for no
 * matches is drawn hidden, and `searchTerms` finds it and the cards by their data attributes.
 */
export const lingo = (text: string): Markup => {
  const cards = sectionsOf(text).map(([name, content]) =>
    panel(name, explained(content), { level: 3, attributes: html`data-lingo-card` }),
  );
  return section('Lingo cheatsheet', [
    input('term', 'Find a term', '', 'search', html`data-lingo-search placeholder="Try “hold” or “settlement”"`),
    cards.length ? html`<div class="reference-cards">${cards}</div>` : prose(text),
    emptyLine('No matching sections.', { attributes: html`data-lingo-empty role="status" hidden` }),
  ]);
};

/**
 * The result of `narrow` is the force argument: true sets `hidden` on the empty line, false
 * reveals it.
 */
export const searchTerms = (root: Element, typed: string): void => {
  const isAny = narrow(root.querySelectorAll<HTMLElement>('[data-lingo-card]'), typed);
  root.querySelector('[data-lingo-empty]')?.toggleAttribute('hidden', isAny);
};
