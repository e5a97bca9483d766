/** Folds marked `data-open-when-wide` stand open where there is room for them, and follow the window. */
const wide = matchMedia('(width >= 651px)');

/** Whether such a fold is drawn open. */
export const isWide = (): boolean => wide.matches;

wide.addEventListener('change', () => {
  for (const fold of document.querySelectorAll<HTMLDetailsElement>('details[data-open-when-wide]'))
    fold.open = wide.matches;
});
