/** The facts of a row that are looked for down the list: each in a column of its own where there is room. */
import { html, type Markup, type Value } from '../markup.ts';
import { isGiven } from './extras.ts';
import './fact-columns.css';

const drawn = (pieces: readonly Value[], attributes?: Markup): Markup => {
  const first = pieces.findIndex(isGiven);
  return html`<span class="fact-columns" ${attributes}>${pieces.map(
    (piece, at) => html`<span>${isGiven(piece) && html`${at > first && html`<i> · </i>`}${piece}`}</span>`,
  )}</span>`;
};

/** Short facts with dots between them, none of which is left hanging where a line ends. */
export const factLine = (...pieces: Value[]): Markup => drawn(pieces);

/**
 * Stands as the `line` of a row or fold whose list has `columns`. `widths` are the columns in rem; a fact that is
 * missing keeps its column. Where the row is narrow, the facts follow each other with dots between them.
 */
export const factColumns = (widths: readonly number[], pieces: readonly Value[]): Markup =>
  drawn(pieces, html`style="--columns: ${widths.map((width) => `${width}rem`).join(' ')}"`);
