/**
 * Sets the two buttons that turn something back and on. The one that leads nowhere is disabled; whoever has just
 * pressed it goes on at the other.
 */
export const setTurnButtons = (
  back: HTMLButtonElement,
  on: HTMLButtonElement,
  { isFirst, isLast }: { isFirst: boolean; isLast: boolean },
): void => {
  const focused = document.activeElement;
  back.disabled = isFirst;
  on.disabled = isLast;
  if (focused === back && isFirst) on.focus({ preventScroll: true });
  if (focused === on && isLast) back.focus({ preventScroll: true });
};
