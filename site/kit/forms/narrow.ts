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

/** Folds that a search opens, and that stand afterwards as somebody had left them. */
const stoodBefore = new WeakMap<HTMLDetailsElement, boolean>();

/** Whether a fold is open by itself, and not because of a search. */
const standsOpen = (fold: HTMLDetailsElement): boolean => stoodBefore.get(fold) ?? fold.open;

/** Opens a fold for as long as somebody searches; afterwards it stands as they had left it. */
export const openForSearch = (fold: HTMLDetailsElement, isSearched: boolean): void => {
  const before = standsOpen(fold);
  if (isSearched) stoodBefore.set(fold, before);
  else stoodBefore.delete(fold);
  fold.open = isSearched || before;
};

/**
 * Of a list that was narrowed, leaves out a group without any of its `rows`. A fold says how many it still holds, and
 * stands open while somebody searches.
 */
export const followSearch = (group: HTMLElement, rows: string, isSearched: boolean): void => {
  const left = group.querySelectorAll(`${rows}:not([hidden])`).length;
  group.hidden = !left;
  if (!(group instanceof HTMLDetailsElement)) return;
  openForSearch(group, isSearched);
  const count = group.querySelector('summary > .record-due');
  if (count) count.textContent = String(left);
};
