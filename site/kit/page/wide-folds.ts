/** Folds marked `data-open-when-wide` are open on wide screens, and follow changes of the window's width. */
const wide = matchMedia('(width >= 651px)');

/** Whether such a fold is drawn open. */
export const isWide = (): boolean => wide.matches;

wide.addEventListener('change', () => {
  for (const fold of document.querySelectorAll<HTMLDetailsElement>('details[data-open-when-wide]'))
    fold.open = wide.matches;
});
