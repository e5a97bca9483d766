/** After a save: a new record is opened where it stands, and the `headForm` that added it is closed. */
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
