/** Lets the page come to rest, after a jump of its own, where neither the window's edge nor the header's cuts a control. */

const controls = 'a, button, input, select, textarea, summary';
/** What a control has beyond an edge must be large enough to be hit. */
const enough = 24;
/** So far the page may move by itself to come to rest. */
export const farthest = 120;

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
      return (
        (from < 0 && from > -enough && to > 0 && to <= header) || (from < header && to > header && to < header + enough)
      );
    });
  for (let way = 0; way <= farthest; way++) {
    if (way <= left && !isCut(way)) return way;
    if (!isCut(-way)) return -way;
  }
  return 0;
};

const restClear = (): void => {
  const header = document.querySelector('.production-sticky');
  // The one bar of a page's own that sticks below the header.
  const lower = document.querySelector('.kx-calendar-toolbar');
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

const pointed = `${controls}, label`;
let isWatched = false;

/**
 * From the first call on, a page that jumps, for a press, a link, the Tab key or a reading aid, comes to rest clear of its header. One
 * that a hand has scrolled stays where it is, and nothing is moved away from under a pointer that has just come to it.
 */
export const restAfterJumps = (): void => {
  if (isWatched) return;
  isWatched = true;
  // A link may have led to a part of the page before this code came.
  let hasJumped = true;
  let isUnsettled = true;
  let isByHand = false;
  let restedAt = 0;
  let aimedAt: number | undefined;

  const settle = async () => {
    // Letters that are still on their way move the page once more.
    await document.fonts?.ready;
    if (!isUnsettled || aimedAt === scrollY || document.querySelector('dialog:modal')) return;
    isUnsettled = false;
    restClear();
  };
  const takeInHand = () => {
    isByHand = true;
    hasJumped = false;
    isUnsettled = false;
  };
  const letGo = () => {
    isByHand = false;
    restedAt = scrollY;
    // What a press changes may move the page on.
    isUnsettled = hasJumped;
  };

  const early = { capture: true, passive: true };
  addEventListener('wheel', takeInHand, early);
  addEventListener('touchmove', takeInHand, early);
  addEventListener('keydown', ({ key }) => (key === 'Tab' ? letGo() : takeInHand()), early);
  addEventListener(
    'pointerdown',
    ({ target }) => {
      aimedAt = scrollY;
      // The scroll bar belongs to the root.
      if (target === document.documentElement) takeInHand();
    },
    early,
  );
  addEventListener('click', letGo, early);
  // A fold that opens without a press may put its controls below the header.
  addEventListener(
    'toggle',
    () => {
      isUnsettled = hasJumped;
      void settle();
    },
    early,
  );
  addEventListener(
    'pointermove',
    ({ target, buttons }) => {
      aimedAt = buttons || (target as Element).closest?.(pointed) ? scrollY : undefined;
      if (isUnsettled) void settle();
    },
    early,
  );
  addEventListener('scrollend', () => {
    const isJump = !isByHand && Math.abs(scrollY - restedAt) > farthest;
    restedAt = scrollY;
    if (!isJump) return;
    hasJumped = true;
    isUnsettled = true;
    void settle();
  });
  void settle();
};
