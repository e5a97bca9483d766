/**
 * Narrows a list that is drawn already to the rows that hold what somebody types, without a read, and gives whether any
 * is left. A row's words are those it shows, unless `wordsOf` names others.
 */
export const narrow = (
  rows: Iterable<HTMLElement>,
  typed = '',
  wordsOf = (row: HTMLElement): string | undefined => row.textContent,
): boolean => {
  const words = typed.trim().toLowerCase();
  let isAny = false;
  for (const row of rows) {
    row.hidden = !wordsOf(row)?.toLowerCase().includes(words);
    isAny ||= !row.hidden;
  }
  return isAny;
};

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
