/**
 * Updates a pair of buttons for back and forward. The one that leads nowhere is disabled. If it was just pressed, the
 * focus moves to the other.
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
