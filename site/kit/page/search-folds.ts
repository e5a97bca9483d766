/** Folds that a search opens, and that stand afterwards as somebody had left them. */
const stoodBefore = new WeakMap<HTMLDetailsElement, boolean>();

/** Whether a fold is open by itself, and not because of a search. */
export const standsOpen = (fold: HTMLDetailsElement): boolean => stoodBefore.get(fold) ?? fold.open;

/** Opens a fold for as long as somebody searches; afterwards it stands as they had left it. */
export const openForSearch = (fold: HTMLDetailsElement, isSearched: boolean): void => {
  const before = standsOpen(fold);
  if (isSearched) stoodBefore.set(fold, before);
  else stoodBefore.delete(fold);
  fold.open = isSearched || before;
};
