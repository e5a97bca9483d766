/**
 * Filters a list on the page by a typed text, without asking the server. Returns whether any row is left. A row is
 * searched by its visible text, unless `wordsOf` returns another.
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

/** Folds that a search has opened, with their state before it. */
const stoodBefore = new WeakMap<HTMLDetailsElement, boolean>();

/** Whether a fold was open before any search. */
const standsOpen = (fold: HTMLDetailsElement): boolean => stoodBefore.get(fold) ?? fold.open;

/** Opens a fold during a search. Afterwards it gets its earlier state back. */
export const openForSearch = (fold: HTMLDetailsElement, isSearched: boolean): void => {
  const before = standsOpen(fold);
  if (isSearched) stoodBefore.set(fold, before);
  else stoodBefore.delete(fold);
  fold.open = isSearched || before;
};

/**
 * Updates a group of a filtered list: hides it if none of its `rows` are left. A fold shows how many rows it still has,
 * and is open during a search.
 */
export const followSearch = (group: HTMLElement, rows: string, isSearched: boolean): void => {
  const left = group.querySelectorAll(`${rows}:not([hidden])`).length;
  group.hidden = !left;
  if (!(group instanceof HTMLDetailsElement)) return;
  openForSearch(group, isSearched);
  const count = group.querySelector('summary > .record-due');
  if (count) count.textContent = String(left);
};
