/** Opens every fold that an element lies in. */
export const unfold = (element: Element): void => {
  for (let fold = element.closest('details'); fold; fold = fold.parentElement?.closest('details') ?? null)
    fold.open = true;
};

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

/**
 * In a form whose save bar stays in view, what a fold opens may lie behind the bar, and the press would seem to do
 * nothing: its first field comes into sight. A tall fold that closes for it may have taken its own line out of the window.
 */
export const showOpenedFolds = (form: HTMLElement, signal: AbortSignal, folds = 'details'): void => {
  form.addEventListener(
    'toggle',
    ({ target }) => {
      const fold = target as HTMLElement;
      if (!fold.matches(folds) || !fold.matches('[open]')) return;
      for (const part of ['input:not([type="hidden"]), select, textarea', 'summary'])
        fold.querySelector(part)?.scrollIntoView({ block: 'nearest' });
    },
    { capture: true, signal },
  );
};
