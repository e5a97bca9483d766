/** After a save: opens the new record in its list, and closes the `headForm` that added it. */
export const showAdded = (id: unknown): void => {
  const form = document.querySelector<HTMLDetailsElement>('main .head-form');
  const added = document.querySelector<HTMLDetailsElement>(
    `main details[data-view-anchor="${CSS.escape(String(id))}"]`,
  );
  if (form) form.open = false;
  if (added) added.open = true;
  const summary = (added ?? form)?.querySelector('summary');
  summary?.focus({ preventScroll: true });
  summary?.scrollIntoView({ block: 'center', behavior: 'instant' });
};
