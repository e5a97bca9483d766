/** Opens every fold around an element. */
export const unfold = (element: Element): void => {
  for (let fold = element.closest('details'); fold; fold = fold.parentElement?.closest('details') ?? null)
    fold.open = true;
};

/**
 * In a form with a sticky save bar, the content of an opened fold may be hidden behind the bar, so its first field is
 * scrolled into view. If a tall fold closes at the same time, the opened one may have moved out of the window.
 */
export const showOpenedFolds = (form: HTMLElement, signal: AbortSignal, folds = 'details'): void => {
  form.addEventListener(
    'toggle',
    ({ target }) => {
      const fold = target as HTMLElement;
      if (!fold.matches(folds) || !fold.matches('[open]')) return;
      // A refused field opened the fold and has the focus: scrolling would hide the message below the field.
      if (fold.querySelector(':focus:not(summary)')) return;
      for (const part of ['input:not([type="hidden"]), select, textarea', 'summary'])
        fold.querySelector(part)?.scrollIntoView({ block: 'nearest' });
    },
    { capture: true, signal },
  );
};
