/** Opens every fold that an element lies in. */
export const unfold = (element: Element): void => {
  for (let fold = element.closest('details'); fold; fold = fold.parentElement?.closest('details') ?? null)
    fold.open = true;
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
