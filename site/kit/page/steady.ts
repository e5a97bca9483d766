/**
 * Keeps one part of the page in place on the screen when the content above it changes: the part that was touched last,
 * or else the first one that matches `hook`, if it is visible.
 */
export const steadily = (root: Element, hook: string, signal: AbortSignal): ((draw: () => void) => void) => {
  let touched: Element | null = null;
  const note = ({ target }: Event): void => {
    touched = (target as Element).closest(hook);
  };
  root.addEventListener('pointerdown', note, { signal });
  return (draw) => {
    const held = touched?.isConnected ? touched : root.querySelector(hook);
    const { top = 0, bottom = 0 } = held?.getBoundingClientRect() ?? {};
    draw();
    if (held?.isConnected && bottom > 0 && top < innerHeight)
      scrollBy({ top: held.getBoundingClientRect().top - top, behavior: 'instant' });
  };
};
