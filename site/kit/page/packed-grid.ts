/** Packs the cards of a grid into columns of different heights, without gaps under the short ones. */
import './packed-grid.css';

export interface PackedLayout {
  destroy(): void;
}

const layouts = new WeakMap<Element, PackedLayout>();
const columnCounts = new WeakMap<Element, number>();

interface Card {
  /** How many rows it takes. */
  rows: number;
  /** The column that it has already, from 1. */
  column: number;
}

/** So many cards are looked at together, and one may start so many rows above the card before it. */
const together = 8;
const reach = 192;

/** The columns for the last cards of a grid, from 1, with which all columns end as evenly as the cards' order allows. */
const evenColumns = (free: number[], cards: readonly Card[]): number[] => {
  let best = { unevenness: Number.POSITIVE_INFINITY, columns: [] as number[] };
  const place = (ends: number[], columns: number[]): void => {
    const unevenness = ends.reduce((sum, end) => sum + end * end, 0);
    if (unevenness >= best.unevenness) return;
    const card = cards[columns.length];
    if (!card) {
      best = { unevenness, columns };
      return;
    }
    const highest = Math.min(...ends) + reach;
    for (const [at, end] of ends.entries()) {
      const mayTake = card.column ? card.column === at + 1 : end <= highest;
      if (mayTake) place(ends.with(at, end + card.rows), [...columns, at + 1]);
    }
  };
  place(free, []);
  return best.columns;
};

/**
 * Keeps the present cards of a grid packed until the grid leaves the page or is packed anew. A card takes the shortest
 * column and stays there: when one grows, only those below it move. With `data-even-ends` the last cards are shared out
 * so that no column ends far below the others.
 */
export const packedLayout = (container: HTMLElement): PackedLayout => {
  layouts.get(container)?.destroy();
  const cards = [...container.children] as HTMLElement[];
  let frame = 0;

  const pack = (): void => {
    if (!container.isConnected) {
      destroy();
      return;
    }
    // A column that is gone is still held open by its cards, and has no width.
    const widths = getComputedStyle(container).gridTemplateColumns.split(' ');
    const columns = widths.filter((width) => width !== '0px').length;
    container.classList.toggle('packed-grid', columns > 1);
    if ((columnCounts.get(container) ?? columns) !== columns) for (const card of cards) card.style.gridArea = '';
    columnCounts.set(container, columns);
    if (columns === 1) return;
    // The rows are a pixel high and have no gap: each card brings its own, and all are alike.
    const gap = Number.parseFloat(getComputedStyle(container).columnGap) || 0;
    // Every card is read before any is written to, so that the page is laid out once.
    const shown = cards.filter(({ offsetHeight }) => offsetHeight > 0);
    const read = shown.map((card) => {
      const { gridColumnStart, gridColumnEnd } = getComputedStyle(card);
      return {
        card,
        rows: Math.ceil(card.getBoundingClientRect().height + gap),
        column: Number.parseInt(gridColumnStart, 10),
        isWide: gridColumnEnd === '-1',
      };
    });
    /** The first free row of each column. */
    const free = Array.from({ length: columns }, () => 1);
    const evenFrom = 'evenEnds' in container.dataset ? Math.max(0, read.length - together) : read.length;
    let even: number[] = [];
    for (const [at, { card, rows, column, isWide }] of read.entries()) {
      if (at === evenFrom) even = evenColumns(free, read.slice(at));
      const taken = column || even[at - evenFrom] || free.indexOf(Math.min(...free)) + 1;
      const start = isWide ? Math.max(...free) : (free[taken - 1] ?? 1);
      const place = `${start} / span ${rows}`;
      if (card.style.gridRow !== place) card.style.gridRow = place;
      if (!column) card.style.gridColumnStart = String(taken);
      if (isWide) free.fill(start + rows);
      else free[taken - 1] = start + rows;
    }
  };
  const request = (): void => {
    cancelAnimationFrame(frame);
    frame = requestAnimationFrame(pack);
  };

  const destroy = (): void => {
    cancelAnimationFrame(frame);
    sizes.disconnect();
    removeEventListener('resize', request);
  };

  const sizes = new ResizeObserver(request);
  for (const element of [container, ...cards]) sizes.observe(element);
  addEventListener('resize', request);
  pack();

  const layout = { destroy };
  layouts.set(container, layout);
  return layout;
};
