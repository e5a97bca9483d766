/** After the page has jumped, scrolls it a little, so that no control is cut by the window's edge or the header. */

const controls = 'a, button, input, select, textarea, summary';
/** The visible part of a control must have at least this many pixels. */
const enough = 24;
/** The page may scroll at most this many pixels by itself. */
export const farthest = 120;

interface Span {
  top: number;
  bottom: number;
}

/**
 * The shortest scroll distance after which every control at the header is either fully hidden or large enough to press;
 * 0 if there is none. `left` is how far the page can still scroll down.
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
  // The only other bar that sticks below the header.
  const lower = document.querySelector('.kx-calendar-toolbar');
  const { top, bottom } = header?.getBoundingClientRect() ?? { top: 0, bottom: 0 };
  // The header covers the page only once it sticks.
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
 * After the first call, corrects the position whenever the page has jumped: after a press, a link, the Tab key or a
 * screen reader's command. If a person has scrolled, or the pointer has just reached a control, the page stays as it
 * is.
 */
export const restAfterJumps = (): void => {
  if (isWatched) return;
  isWatched = true;
  // A link may have jumped to a part of the page before this code loaded.
  let hasJumped = true;
  let isUnsettled = true;
  let isByHand = false;
  let restedAt = 0;
  let aimedAt: number | undefined;

  const settle = async () => {
    // Fonts that are still loading will move the page again.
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
    // The effect of a press may move the page further.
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
      // The scroll bar belongs to the root element.
      if (target === document.documentElement) takeInHand();
    },
    early,
  );
  addEventListener('click', letGo, early);
  // A fold that opens without a press may put its controls under the header.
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
