/** Lists whose rows mostly say the same. */
import { html, type Value } from '../markup.ts';

const wordsOf = (piece: Value): string => String(html`${piece}`);

/** In so few rows an exception beside the rule would take more reading than it spares. */
const few = 4;

/**
 * The rows say the same kinds of things in the same order. What all of them say alike, or most of many, is `common`, to
 * stand once above the list; `own` is what is left to say in each. A kind of thing that some row says nothing of stays
 * in the rows.
 */
export const saidOnce = <Piece extends Value>(rows: readonly (readonly Piece[])[]) => {
  const common = new Map<number, Piece>();
  const enough = rows.length > few ? rows.length / 2 : rows.length - 1;
  for (const at of rows[0]?.keys() ?? []) {
    const alike = Map.groupBy(
      rows.map((row) => row[at] as Piece),
      wordsOf,
    );
    const most = [...alike.values()].find(({ length }) => length > 1 && length > enough);
    if (most && !alike.has('')) common.set(at, most[0] as Piece);
  }
  const isSaid = (piece: Piece, at: number) => common.has(at) && wordsOf(piece) === wordsOf(common.get(at));
  return {
    common: [...common.values()],
    own: rows.map((row) => row.filter((piece, at) => !isSaid(piece, at))),
    /** Stands before what is common where some row differs from it. */
    unless:
      rows.some((row) => row.some((piece, at) => common.has(at) && !isSaid(piece, at))) && 'Unless said otherwise:',
  };
};
