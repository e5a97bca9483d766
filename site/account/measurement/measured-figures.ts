/** How figures stand on the measurement pages; what is not known is said, never counted as nothing. */

import { type Markup, spaced } from '../../kit/markup.ts';
import { table } from '../../kit/parts.ts';
import { figure } from '../shared/operator-amounts.ts';

/** A key as people read it. */
export const words = (key: string): string => (key === 'kx_tv_crew' ? 'K.X TV crew' : spaced(key));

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
