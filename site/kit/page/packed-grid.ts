/** Packs the cards of a grid into columns of different heights, without gaps under the short ones. */
import './packed-grid.css';

export interface PackedLayout {
  destroy(): void;
}

const layouts = new WeakMap<Element, PackedLayout>();

/** Keeps the present cards of a grid packed until the grid leaves the page or is packed anew. */
export const packedLayout = (container: HTMLElement): PackedLayout => {
  layouts.get(container)?.destroy();
  const cards = [...container.children] as HTMLElement[];
  let frame = 0;

  const pack = (): void => {
    if (!container.isConnected) {
      destroy();
      return;
    }
    const packed = getComputedStyle(container).gridTemplateColumns.split(' ').length > 1;
    container.classList.toggle('packed-grid', packed);
    if (!packed) {
      for (const card of cards) card.style.gridRowEnd = '';
      return;
    }
    const { rowGap, gridAutoRows } = getComputedStyle(container);
    const gap = Number.parseFloat(rowGap) || 0;
    const row = Number.parseFloat(gridAutoRows) || 4;
    // Every height is read before any span is written, so that the page is laid out once.
    const spans = cards.map((card) =>
      Math.max(1, Math.ceil((card.getBoundingClientRect().height + gap) / (row + gap))),
    );
    for (const [index, card] of cards.entries()) {
      const end = `span ${spans[index]}`;
      if (card.style.gridRowEnd !== end) card.style.gridRowEnd = end;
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
