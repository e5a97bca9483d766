/** How the measurement pages show numbers. An unknown number is named as such, and never shown as 0. */

import { type Markup, spaced } from '../../kit/markup.ts';
import { table } from '../../kit/parts.ts';
import { figure } from '../shared/operator-amounts.ts';

/** A key in words. */
export const words = (key: string): string => (key === 'kx_tv_crew' ? 'K.X TV crew' : spaced(key));

type Cell = string | number | null | undefined;

const cell = (value: Cell): string => {
  if (value === undefined) return '';
  return typeof value === 'string' ? value : figure(value);
};

/** The first column names the row. A column that contains only text is not aligned like numbers. */
export const figureTable = (labels: readonly string[], rows: readonly (readonly Cell[])[]): Markup =>
  table<readonly Cell[]>({
    label: labels.join(', '),
    // A table with few columns is narrow, so that the number stays close to its name.
    ...(labels.length < 3 && { className: 'form-width' }),
    rows,
    columns: labels.map((label, at) => ({
      label,
      cell: (row) => cell(row[at]),
      ...(rows.some((row) => typeof row[at] !== 'string') && { kind: 'number' }),
    })),
    empty: 'No qualifying records in this period. Missing coverage is explained above.',
  });
