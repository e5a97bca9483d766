/**
 * In a form whose save bar stays in view, what a fold opens may lie behind the bar, and the press would seem to do
 * nothing: its first field comes into sight.
 */
export const showOpenedFolds = (form: HTMLElement, signal: AbortSignal, folds = 'details'): void => {
  form.addEventListener(
    'toggle',
    ({ target }) => {
      const fold = target as HTMLElement;
      if (fold.matches(folds) && fold.matches('[open]'))
        fold.querySelector('input:not([type="hidden"]), select, textarea')?.scrollIntoView({ block: 'nearest' });
    },
    { capture: true, signal },
  );
};
