/** Tables and ledgers. Where there is no room for the columns, cells become labelled lines. */
import { html, type Markup, nothing, type Value } from '../markup.ts';
import { classes, type Extras, optional, outer } from './extras.ts';
import { emptyLine } from './notes.ts';
import type { RowState } from './rows.ts';

export interface Column<Item> {
  label: string;
  /** Stands in the head in place of the label. */
  head?: Value;
  cell(item: Item): Value;
  /** The first column that names no kind is the title of its row. The label of a tick or of actions is only read aloud. */
  kind?: 'text' | 'number' | 'stamp' | 'tick' | 'actions';
  /** It is for exceptions: where no row has one, the others get its room. */
  sparse?: boolean;
}

interface Table<Item> extends Extras {
  /** Names the table for those who cannot see it. */
  label: string;
  columns: readonly Column<Item>[];
  rows: readonly Item[];
  row?(item: Item): { state?: RowState | false; attributes?: Markup };
  empty?: Value;
  /** Its columns only make sense side by side: it scrolls, and the first stays in view. */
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

/** Cents as dollars in a ledger; less than nothing stands out. */
export const amount = (cents: number | null | undefined, missing = '—'): Markup =>
  cents == null
    ? html`<span class="muted">${missing}</span>`
    : html`<span class="${classes('amount', cents < 0 && 'negative')}">${usd.format(cents / 100 || 0)}</span>`;
