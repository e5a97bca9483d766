/** How figures stand on the measurement pages; what is not known is said, never counted as nothing. */

import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { fold, foldList, panel, table } from '../../kit/parts.ts';
import { figure } from '../shared/operator-amounts.ts';
import './measurement.css';

/** A key as people read it. */
export const words = (key: string): string => (key === 'kx_tv_crew' ? 'K.X TV crew' : spaced(key));

/** The stroke is not seen where the second part begins a line. */
export const titleInParts = (first: string, second: Value): Markup =>
  html`<span class="fact-columns measured-title"><span>${first}</span><span><i> / </i>${second}</span></span>`;

/** What the figures are counted for, on a quiet line above them. */
export const periodFold = (title: string, chosen: string, form: Markup): Markup =>
  fold(titleInParts(title, html`<span class="measured-choice">${chosen}</span>`), form, {
    className: 'measured-period',
  });

/** The figures that the page is opened for, and what is folded below them, on one sheet. */
export const measuredSheet = (tiles: Markup, folds: readonly Value[] = []): Markup =>
  panel('', [tiles, foldList(folds)], { className: 'measured-sheet' });

type Cell = string | number | null | undefined;

const cell = (value: Cell): string => {
  if (value === undefined) return '';
  return typeof value === 'string' ? value : figure(value);
};

/** The first column names the row; a column that holds only words is no column of numbers. */
export const figureTable = (labels: readonly string[], rows: readonly (readonly Cell[])[]): Markup =>
  table<readonly Cell[]>({
    label: labels.join(', '),
    // A number never stands far from its only name.
    ...(labels.length < 3 && { className: 'form-width' }),
    rows,
    columns: labels.map((label, at) => ({
      label,
      cell: (row) => cell(row[at]),
      ...(rows.some((row) => typeof row[at] !== 'string') && { kind: 'number' }),
    })),
    empty: 'No qualifying records in this period. Missing coverage is explained above.',
  });
