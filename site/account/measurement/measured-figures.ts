/** How figures stand on the measurement pages; what is not known is said, never counted as nothing. */
import { html, type Markup } from '../../kit/markup.ts';

const plain = new Intl.NumberFormat('en-US', { maximumFractionDigits: 1 });

export const figure = (value: number | null | undefined): string => (value == null ? 'Unknown' : plain.format(value));

export const money = (cents: number | null | undefined): string =>
  cents == null ? 'Unknown' : `$${(cents / 100).toFixed(2)}`;

/** A key as people read it. */
export const words = (key: string): string => (key === 'kx_tv_crew' ? 'K.X TV crew' : key.replaceAll('_', ' '));

type Cell = string | number | null | undefined;

const cell = (value: Cell): string => {
  if (value === undefined) return '';
  return typeof value === 'string' ? value : figure(value);
};

export const figureTable = (columns: readonly string[], rows: readonly (readonly Cell[])[]): Markup =>
  rows.length
    ? html`<div class="measure-table"><table><thead><tr>${columns.map((column) => html`<th scope="col">${column}</th>`)}</tr></thead>
        <tbody>${rows.map((row) => html`<tr>${row.map((value) => html`<td ${typeof value !== 'string' && html`class="measure-number"`}>${cell(value)}</td>`)}</tr>`)}</tbody></table></div>`
    : html`<p class="muted">No qualifying records in this period. Missing coverage is explained above.</p>`;

export const panel = (title: string, body: Markup): Markup =>
  html`<section class="panel measure-panel"><h2>${title}</h2>${body}</section>`;
