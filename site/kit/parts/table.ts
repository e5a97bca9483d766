/** Tables and ledgers. When the columns do not fit, each cell becomes a labelled line. */
import { html, type Markup, nothing, type Value } from '../markup.ts';
import { classes, type Extras, optional, outer } from './extras.ts';
import { emptyLine } from './notes.ts';
import type { RowState } from './rows.ts';

export interface Column<Item> {
  label: string;
  /** Shown in the column's head in place of the label. */
  head?: Value;
  cell(item: Item): Value;
  /**
   * The first column without a `kind` is the title of its row. The labels of `tick` and `actions` are only for screen
   * readers.
   */
  kind?: 'text' | 'number' | 'stamp' | 'tick' | 'actions';
  /** For columns that are usually empty: when no row has a value, the column is left out. */
  sparse?: boolean;
}

interface Table<Item> extends Extras {
  /** The name of the table for screen readers. */
  label: string;
  columns: readonly Column<Item>[];
  rows: readonly Item[];
  row?(item: Item): { state?: RowState | false; attributes?: Markup };
  empty?: Value;
  /** The columns only make sense side by side: the table scrolls sideways, and its first column stays in view. */
  matrix?: boolean;
}

export const table = <Item>({ label, columns: every, rows, row, empty, matrix, ...extras }: Table<Item>): Markup => {
  if (!rows.length) return empty ? emptyLine(empty) : nothing;
  const columns = every.filter(({ sparse, cell }) => !sparse || rows.some((item) => cell(item)));
  const title = columns.find(({ kind }) => !kind);
  const cell = (column: Column<Item>, value: Value): Markup =>
    column === title
      ? html`<th scope="row">${value}</th>`
      : html`<td data-label="${column.label}"${optional('data-kind', column.kind)}><div>${value}</div></td>`;
  const head = ({ label, kind, head }: Column<Item>): Markup =>
    html`<th scope="col"${optional('data-kind', kind)}>${head ?? (kind === 'tick' || kind === 'actions' ? html`<span class="sr-only">${label}</span>` : label)}</th>`;
  const line = (item: Item): Markup => {
    const { state, attributes } = row?.(item) ?? {};
    return html`<tr${optional('data-row-state', state)} ${attributes}>${columns.map((column) => cell(column, column.cell(item)))}</tr>`;
  };
  const isNumeric = columns.length > 4 && columns.every((column) => column === title || column.kind === 'number');
  return html`<div ${outer(classes('table-frame', matrix && 'matrix sideways'), extras)}${matrix && html` role="group" tabindex="0" aria-label="${label}"`}>
    <table class="${classes('desk-table', isNumeric && 'numeric')}" aria-label="${label}">
      <thead><tr>${columns.map(head)}</tr></thead>
      <tbody>${rows.map(line)}</tbody>
    </table>
  </div>`;
};

const usd = new Intl.NumberFormat('en-US', { style: 'currency', currency: 'USD' });

/** Cents as dollars. Amounts below zero stand out. */
export const amount = (cents: number | null | undefined, missing = '—'): Markup =>
  cents == null
    ? html`<span class="muted">${missing}</span>`
    : html`<span class="${classes('amount', cents < 0 && 'negative')}">${usd.format(cents / 100 || 0)}</span>`;
