const reactionTime = 400;

/**
 * Personal entries that arrive late make their days higher, and move the days below. A tap right afterwards was aimed at
 * the day that was there before, so it opens that one. Call it before the days are drawn again.
 */
export const keepAim = (grid: Element | null | undefined): void => {
  // A mouse marks the day below it before it is pressed.
  if (!grid || !matchMedia('(pointer: coarse)').matches) return;
  const before = [...grid.querySelectorAll<HTMLElement>('[data-calendar-cell]')].map(
    (day) => [day, day.getBoundingClientRect()] as const,
  );
  const aim = (event: Event): void => {
    const { target, detail, clientX: x, clientY: y } = event as MouseEvent;
    // The press of a key has no place.
    if (!detail || !(target as Element).closest('[data-calendar-cell]')) return;
    const [day, place] =
      before.find(([, { left, right, top, bottom }]) => x >= left && x < right && y >= top && y < bottom) ?? [];
    if (!day || !place || Math.abs(day.getBoundingClientRect().top - place.top) < 2) return;
    event.preventDefault();
    event.stopPropagation();
    day.click();
  };
  grid.addEventListener('click', aim, { capture: true, signal: AbortSignal.timeout(reactionTime) });
};
