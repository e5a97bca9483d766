/** Facts of a row that people compare down the list: each is in a column of its own, if there is room. */
import { html, type Markup, type Value } from '../markup.ts';
import { isGiven } from './extras.ts';
import './fact-columns.css';

const drawn = (pieces: readonly Value[], attributes?: Markup): Markup => {
  const first = pieces.findIndex(isGiven);
  return html`<span class="fact-columns" ${attributes}>${pieces.map(
    (piece, at) => html`<span>${isGiven(piece) && html`${at > first && html`<i> · </i>`}${piece}`}</span>`,
  )}</span>`;
};

/** Short facts with dots between them. A dot never ends or begins a line. */
export const factLine = (...pieces: Value[]): Markup => drawn(pieces);

/**
 * Use it as the `line` of a row or fold whose list has `columns`. `widths` are the column widths in rem. A missing fact
 * leaves its column empty. In a narrow row, the facts follow each other with dots between them.
 */
export const factColumns = (widths: readonly number[], pieces: readonly Value[]): Markup =>
  drawn(pieces, html`style="--columns: ${widths.map((width) => `${width}rem`).join(' ')}"`);
