/** Arranges the cards of a grid in columns, without gaps below short cards. */
import './packed-grid.css';

export interface PackedLayout {
  destroy(): void;
}

const layouts = new WeakMap<Element, PackedLayout>();
const columnCounts = new WeakMap<Element, number>();

/**
 * Arranges the present cards of a grid until the grid leaves the page or is arranged again. A card goes to the shortest
 * column and stays there: when it grows, only the cards below it move.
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
    // A removed column still appears in the value because of its cards, with a width of 0.
    const widths = getComputedStyle(container).gridTemplateColumns.split(' ');
    const columns = widths.filter((width) => width !== '0px').length;
    container.classList.toggle('packed-grid', columns > 1);
    if ((columnCounts.get(container) ?? columns) !== columns) for (const card of cards) card.style.gridArea = '';
    columnCounts.set(container, columns);
    if (columns === 1) return;
    // Grid rows are one pixel high without a gap, so the distance between cards is part of their height.
    const gap = Number.parseFloat(getComputedStyle(container).columnGap) || 0;
    // Read the size of every card before changing any, so that the browser lays out the page only once.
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
    /** The first free grid row of each column. */
    const free = Array.from({ length: columns }, () => 1);
    for (const { card, rows, column, isWide } of read) {
      const taken = column || free.indexOf(Math.min(...free)) + 1;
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
