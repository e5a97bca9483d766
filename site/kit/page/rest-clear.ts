/** Lets the page come to rest, after a jump of its own, where neither the window's edge nor the header's cuts a control. */

const controls = 'a, button, input, select, textarea, summary';
/** What shows of a control below the header must be large enough to be hit. */
const enough = 24;
const farthest = 120;

interface Span {
  top: number;
  bottom: number;
}

/**
 * The shortest way to scroll that leaves each control hidden by the header as a whole, or in reach; 0 where there is none.
 * `left` is how far the page can go on.
 */
export const wayClear = (spans: readonly Span[], header: number, left = farthest): number => {
  const isCut = (way: number) =>
    spans.some(({ top, bottom }) => {
      const from = top - way;
      const to = bottom - way;
      return (from < 0 && to > 0 && to <= header) || (from < header && to > header && to < header + enough);
    });
  for (let way = 0; way <= farthest; way++) {
    if (way <= left && !isCut(way)) return way;
    if (!isCut(-way)) return -way;
  }
  return 0;
};

/** `lower` is a bar of the page's own that sticks below the header. */
export const restClear = (lower?: Element | null): void => {
  const header = document.querySelector('.production-sticky');
  const { top, bottom } = header?.getBoundingClientRect() ?? { top: 0, bottom: 0 };
  // Only a header that has stuck lies over the page.
  if (!header || top > 0 || bottom <= 0) return;
  const edge = Math.max(bottom, lower?.getBoundingClientRect().bottom ?? 0);
  const spans = [...(header.parentElement as Element).querySelectorAll(controls)]
    .filter((control) => !header.contains(control) && !lower?.contains(control) && control.checkVisibility())
    .map((control) => control.getBoundingClientRect())
    .filter(({ top, bottom }) => bottom > -farthest && top < edge + farthest);
  const { scrollHeight, clientHeight, scrollTop } = document.documentElement;
  scrollBy({ top: wayClear(spans, edge, scrollHeight - clientHeight - scrollTop), behavior: 'instant' });
};
